#include "foundation/LanguageSupport.h"

#include "platform/Format.h"

std::u16string CLanguageSupport::GetErrorKey(std::int32_t code) { return FormatText(u"ERROR_TEXT_%d", code); }
