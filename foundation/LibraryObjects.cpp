#include <atomic>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/log/RingLogger.h"
#include "platform/com/Library.h"

namespace dtm {

namespace {

// The objects that exist once in the library. They are built in this order when the library is loaded, and destroyed in
// reverse order when it is unloaded.
struct LibraryObjects {
  CXMLLoader xml_loader;
  CLanguageSupport language;
  CRingLogger logger;
  std::atomic<CLogger*> current_logger = &logger;
};

// Builds the objects at the first call, since other static objects may need them earlier.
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
