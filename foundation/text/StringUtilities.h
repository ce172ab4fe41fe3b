#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/com/Stream.h"

namespace dtm {

// Text operations with rules of their own. Where the standard library has the operation, use that.
namespace CStringUtilities {

// Raised when a stream does not take or give a whole text. `result` is the stream's answer, or E_FAIL when the stream
// answered with success.
struct StreamError : std::runtime_error {
  StreamError(const std::string& message, HRESULT answer) : std::runtime_error(message), result(answer) {}
  HRESULT result;
};

// The stored form of a text: the count of its bytes (32 bit), then its UTF-16 units, all little-endian. Both functions
// raise StreamError.
void WriteToStream(std::u16string_view text, IStream& stream);
// Refuses a count that is negative or greater than what the stream holds. Of an odd count, the last byte is dropped. At
// the end of the stream the text is empty.
std::u16string ReadFromStream(IStream& stream);

bool EqualsIgnoreCase(std::u16string_view text, std::u16string_view other);
std::u16string ToLower(std::u16string_view text);

// Replaces the first occurrence only.
std::u16string Replace(std::u16string_view text, std::u16string_view placeholder, std::u16string_view value);

// White space is tab, line feed, carriage return and blank, and nothing else.
std::u16string_view TrimLeft(std::u16string_view text);
std::u16string_view TrimRight(std::u16string_view text);
std::u16string_view Trim(std::u16string_view text);

// A message for a place that may show only its beginning: the reason, and then what it is about.
std::u16string PutReasonFirst(std::u16string_view reason, std::u16string_view subject);

}  // namespace CStringUtilities

}  // namespace dtm
