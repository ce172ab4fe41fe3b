#include "DeviceModel/parameters/Parameters.h"

#include <stdexcept>
#include <utility>

#include "foundation/LanguageSupport.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// The thread's latest selection, which knows the earlier ones.
constinit thread_local const CParameters::Selection* latest_selection = nullptr;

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
  for (const auto* selection = latest_selection; selection; selection = selection->earlier_) {
    if (&selection->parameters_ == this) return {selection->image_, mutex_};
  }
  if (!selected_) throw std::runtime_error(ToUtf8(Translate(u"UNKNOWN_VIRTUAL_MEMORY")));
  return {*selected_, mutex_};
}

CParameters::Selection::Selection(const CParameters& parameters, std::int32_t key)
    : Selection(parameters, parameters.Find(key)) {}

CParameters::Selection::Selection(const CParameters& parameters, CVirtualMemory& image)
    : parameters_(parameters), image_(image), earlier_(std::exchange(latest_selection, this)) {}

CParameters::Selection::~Selection() { latest_selection = earlier_; }

}  // namespace dtm
