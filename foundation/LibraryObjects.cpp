#include <atomic>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/log/RingLogger.h"
#include "platform/com/Library.h"

namespace dtm {

namespace {

// What exists once in the library: built in this order when the library is loaded, destroyed the other way round when
// it is unloaded.
struct LibraryObjects {
  CXMLLoader xml_loader;
  CLanguageSupport language;
  CRingLogger logger;
  std::atomic<CLogger*> current_logger = &logger;
};

// Other static objects may ask for them first.
LibraryObjects& Objects() {
  static const LibraryObject<LibraryObjects> objects;
  return *objects;
}

[[maybe_unused]] const auto& built_at_load = Objects();

}  // namespace

CXMLLoader& GetXMLLoader() { return Objects().xml_loader; }
CLanguageSupport& GetLanguageSupport() { return Objects().language; }
CLogger& GetLogger() { return *Objects().current_logger; }
CLogger* ReplaceLogger(CLogger* logger) { return Objects().current_logger.exchange(logger); }

}  // namespace dtm
