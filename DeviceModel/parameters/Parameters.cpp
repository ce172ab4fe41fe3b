#include "DeviceModel/parameters/Parameters.h"

#include <stdexcept>

#include "foundation/LanguageSupport.h"
#include "platform/Text.h"

namespace dtm {

bool CParameters::AddVirtualMemory(CVirtualMemory& image, std::int32_t key) {
  if (!images_.emplace(key, &image).second) return false;
  image.SetKey(key);
  return true;
}

CVirtualMemory& CParameters::Find(std::int32_t key) const {
  const auto image = images_.find(key);
  if (image == images_.end()) throw std::runtime_error(ToUtf8(Translate(u"UNKNOWN_VIRTUAL_MEMORY")));
  return *image->second;
}

}  // namespace dtm
