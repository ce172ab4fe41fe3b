#include "dtm/DTMLanguage.h"

#include <cstdint>
#include <mutex>
#include <set>
#include <utility>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "platform/com/Library.h"

namespace dtm {

namespace {

std::mutex share_mutex;  // held while the last DTM drops what a new one may just be asking for
std::uint32_t dtm_count = 0;

std::mutex change_mutex;  // held until all listeners know of a change; guards them
const LibraryObject<std::set<const CLanguageListener*>> listeners;

}  // namespace

CDTMLanguage::CDTMLanguage(const std::filesystem::path& library_folder) : file_(library_folder / "NLS/Language.xml") {
  const std::lock_guard lock(share_mutex);
  ++dtm_count;
}

CDTMLanguage::~CDTMLanguage() {
  const std::lock_guard lock(share_mutex);
  if (--dtm_count > 0) return;
  GetXMLLoader().ReleaseSchemaCache();
  GetLanguageSupport().Clear();
}

void CDTMLanguage::SetUp() try {
  language_ = GetLanguageSupport().GetLanguage();
  if (language_.empty()) Change(u"1033");
} catch (...) {
  LogCaught(HERE);
}

bool CDTMLanguage::Change(std::u16string_view language) {
  const std::lock_guard lock(change_mutex);
  auto& texts = GetLanguageSupport();
  const auto shared = texts.GetLanguage();  // another DTM may have changed it
  texts.SetLanguageFromFile(file_, language, false);
  const auto known = std::exchange(language_, texts.GetLanguage());
  if (language_ != shared) {
    for (const auto* listener : *listeners) listener->on_change_();
  }
  return language_ != shared || language_ != known;
}

CLanguageListener::CLanguageListener(std::function<void()> on_change) : on_change_(std::move(on_change)) {
  const std::lock_guard lock(change_mutex);
  listeners->insert(this);
}

CLanguageListener::~CLanguageListener() {
  const std::lock_guard lock(change_mutex);
  listeners->erase(this);
}

}  // namespace dtm
