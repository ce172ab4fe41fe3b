#pragma once

#include <string>
#include <string_view>

namespace dtm {

// Text is UTF-16 everywhere; it becomes UTF-8 only in files, in the XML parser and in what(). Both functions replace
// invalid parts with U+FFFD.
std::string ToUtf8(std::u16string_view text);
std::u16string FromUtf8(std::string_view text);

}  // namespace dtm
