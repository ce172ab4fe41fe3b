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

CVirtualMemory& CParameters::GetVirtualMemory(std::int32_t key) const {
  const auto image = images_.find(key);
  if (image == images_.end()) throw std::runtime_error(ToUtf8(Translate(u"UNKNOWN_VIRTUAL_MEMORY")));
  return *image->second;
}

CVirtualMemory& CParameters::GetSelectedVirtualMemory() const {
  for (auto selection = selections.rbegin(); selection != selections.rend(); ++selection) {
    if (selection->first == this) return *selection->second;
  }
  if (!selected_) throw std::runtime_error(ToUtf8(Translate(u"UNKNOWN_VIRTUAL_MEMORY")));
  return *selected_;
}

CParameters::Selection::Selection(const CParameters& parameters, std::int32_t key) {
  selections.emplace_back(&parameters, &parameters.GetVirtualMemory(key));
}

CParameters::Selection::~Selection() { selections.pop_back(); }

bool CParameters::IsModified(std::int32_t key) const {
  const std::lock_guard lock(lock_);
  return GetVirtualMemory(key).IsModified();
}

}  // namespace dtm
