#pragma once

#include <string>
#include <string_view>

namespace dtm {

// Text is UTF-16 everywhere; it becomes UTF-8 only in files, in the XML parser and in what(). What is not valid in one
// form becomes U+FFFD in the other.
std::string ToUtf8(std::u16string_view text);
std::u16string FromUtf8(std::string_view text);

}  // namespace dtm
