#include "dtm/DTMLanguage.h"

#include <cstdint>
#include <mutex>
#include <utility>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

namespace {

std::mutex share_mutex;  // held while the last DTM drops what a new one may just be asking for
std::uint32_t dtm_count = 0;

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
  auto& texts = GetLanguageSupport();
  const auto shared = texts.GetLanguage();  // another DTM may have changed it
  texts.SetLanguageFromFile(file_, language, false);
  const auto known = std::exchange(language_, texts.GetLanguage());
  return language_ != shared || language_ != known;
}

}  // namespace dtm
