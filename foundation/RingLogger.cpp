#include "foundation/Logger.h"

namespace {

// Stands in until the log can be configured: drops every entry.
class SilentLogger : public CLogger {
 public:
  bool IsLogged(LogKind, std::int32_t) const override { return false; }
  bool LogEx(LogKind, std::int32_t, std::u16string_view, std::u16string_view, std::u16string_view,
             std::u16string_view) override {
    return false;
  }
  bool Configure(std::u16string_view) override { return false; }
};

}  // namespace

CLogger& GetLogger() {
  static SilentLogger logger;
  return logger;
}
