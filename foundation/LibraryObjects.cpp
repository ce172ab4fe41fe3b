#include <atomic>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/log/RingLogger.h"

namespace dtm {

namespace {

// What exists once in the library: built in this order when the library is loaded, destroyed the other way round.
struct LibraryObjects {
  CXMLLoader xml_loader;
  CLanguageSupport language;
  CRingLogger logger;
  std::atomic<CLogger*> current_logger = &logger;
};

LibraryObjects& Objects() {
  static LibraryObjects objects;
  return objects;
}

[[maybe_unused]] const auto& built_at_load = Objects();

}  // namespace

CXMLLoader& GetXMLLoader() { return Objects().xml_loader; }
CLanguageSupport& GetLanguageSupport() { return Objects().language; }
CLogger& GetLogger() { return *Objects().current_logger; }
CLogger* ReplaceLogger(CLogger* logger) { return Objects().current_logger.exchange(logger); }

}  // namespace dtm
