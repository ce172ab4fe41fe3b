/*
 * Splits a version text into a major number before the first point and single digits after the
 * last one.
 */
#include "HART/SchemaVersion.h"

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

void SchemaVersion::Parse(std::u16string_view text) try {
  const auto point = text.find(u'.');
  if (point == text.npos) throw CBaseException(HERE, kErrorSchemaVersion);
  major = CConversions::ToLong(text.substr(0, point), 10);

  auto digits = text.substr(text.rfind(u'.') + 1);
  for (auto* number : {&minor, &release, &build}) {
    if (digits.empty()) return;
    // Another character counts as 0: "1.2x" gives minor 2 and release 0, and build stays.
    const char16_t digit = digits.front();
    *number = digit >= u'0' && digit <= u'9' ? digit - u'0' : 0;
    digits.remove_prefix(1);
  }
} catch (...) {
  LogCaught(HERE);
}

}  // namespace dtm
