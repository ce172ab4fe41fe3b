#include "DeviceModel/parameters/Parameters.h"

#include <stdexcept>

#include "foundation/LanguageSupport.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// What the thread selected, the latest last.
thread_local std::vector<std::pair<const CParameters*, CVirtualMemory*>> selections;

}  // namespace

bool CParameters::AddVirtualMemory(CVirtualMemory& image, std::int32_t key) {
  if (!images_.emplace(key, &image).second) return false;
  image.SetKey(key);
  if (!selected_) selected_ = &image;
  return true;
}

CVirtualMemory& CParameters::Find(std::int32_t key) const {
  const auto image = images_.find(key);
  if (image == images_.end()) throw std::runtime_error(ToUtf8(Translate(u"UNKNOWN_VIRTUAL_MEMORY")));
  return *image->second;
}

LockedImage CParameters::GetSelectedVirtualMemory() const {
  for (auto selection = selections.rbegin(); selection != selections.rend(); ++selection) {
    if (selection->first == this) return {*selection->second, mutex_};
  }
  if (!selected_) throw std::runtime_error(ToUtf8(Translate(u"UNKNOWN_VIRTUAL_MEMORY")));
  return {*selected_, mutex_};
}

CParameters::Selection::Selection(const CParameters& parameters, std::int32_t key) {
  selections.emplace_back(&parameters, &parameters.Find(key));
}

CParameters::Selection::~Selection() { selections.pop_back(); }

}  // namespace dtm
