/*
 * Stores texts in streams as a byte count followed by the UTF-16 units, and compares, replaces and
 * trims texts. Both stream functions turn a failed transfer into a StreamError. The trimming
 * functions copy nothing: they return views into the caller's text, which must outlive them.
 * Comparison without case relies on ToLower, which maps one UTF-16 unit at a time and so keeps the
 * length.
 */
#include "foundation/text/StringUtilities.h"

#include <algorithm>
#include <locale.h>
#include <vector>
#include <wctype.h>

#include "platform/Format.h"
#include "platform/Text.h"
#include "platform/com/Library.h"

namespace dtm {

namespace {

constexpr std::u16string_view kWhiteSpace = u"\t\n\r ";

// A short write that the stream answers with S_OK is raised as E_FAIL, while the message keeps the
// original answer.
[[noreturn]] void ThrowStreamError(const char* operation, HRESULT result) {
  throw CStringUtilities::StreamError(
      "CStringUtilities::" + std::string(operation) + ": Failed writing to stream. HRESULT=" + std::to_string(result),
      result == S_OK ? E_FAIL : result);
}

// A locale that knows the capitals of all languages.
struct Letters {
  ~Letters() {
    if (locale) freelocale(locale);
  }
  const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
};

}  // namespace

namespace CStringUtilities {

void WriteToStream(std::u16string_view text, IStream& stream) {
  // Counts bytes, not units: "abc" gives 6.
  const auto size = static_cast<std::uint32_t>(text.size() * 2);
  const auto write = [&stream](const void* data, std::uint32_t count) {
    std::uint32_t written = 0;
    const HRESULT result = stream.Write(data, count, &written);
    if (result != S_OK || written != count) ThrowStreamError("WriteToStream", result);
  };
  write(&size, sizeof(size));
  if (size > 0) write(text.data(), size);
}

std::u16string ReadFromStream(IStream& stream) {
  // In blocks, so that a damaged count never asks for more memory than the stream has data.
  constexpr std::uint32_t kBlock = 1 << 16;
  const auto read = [&stream](void* data, std::uint32_t count) {
    std::uint32_t got = 0;
    const HRESULT result = ReadFully(stream, data, count, &got);
    if (result != S_OK) ThrowStreamError("ReadFromStream", result);
    return got;
  };
  const auto refuse = [] { throw StreamError("CStringUtilities::ReadFromStream: The text is damaged", E_FAIL); };

  std::int32_t size = 0;
  const auto got = read(&size, sizeof(size));
  // No byte at all is the regular end and gives an empty text; one to three bytes are a count cut
  // short.
  if (got == 0) return {};
  if (got != sizeof(size) || size < 0) refuse();

  std::vector<std::uint8_t> bytes;
  while (bytes.size() < static_cast<std::uint32_t>(size)) {
    const std::size_t start = bytes.size();
    // A text of 100000 bytes is read as 65536 and then 34464.
    const auto count = std::min(kBlock, static_cast<std::uint32_t>(size) - static_cast<std::uint32_t>(start));
    bytes.resize(start + count);
    if (read(bytes.data() + start, count) != count) refuse();
  }
  std::u16string text(bytes.size() / 2, u'\0');
  std::copy_n(bytes.data(), text.size() * 2, reinterpret_cast<std::uint8_t*>(text.data()));
  return text;
}

std::u16string ToLower(std::u16string_view text) {
  static const LibraryObject<const Letters> letters;
  std::u16string result(text);
  // Without the locale the text stays as it is, and EqualsIgnoreCase then compares exactly.
  if (letters->locale) {
    for (auto& c : result) c = static_cast<char16_t>(towlower_l(c, letters->locale));
  }
  return result;
}

bool EqualsIgnoreCase(std::u16string_view text, std::u16string_view other) {
  return text.size() == other.size() && ToLower(text) == ToLower(other);
}

std::u16string Replace(std::u16string_view text, std::u16string_view placeholder, std::u16string_view value) {
  std::u16string result(text);
  const auto position = text.find(placeholder);
  // An empty placeholder is found at 0, so the value is put in front.
  if (position != text.npos) result.replace(position, placeholder.size(), value);
  return result;
}

std::u16string_view TrimLeft(std::u16string_view text) {
  const auto first = text.find_first_not_of(kWhiteSpace);
  return first == text.npos ? std::u16string_view() : text.substr(first);
}

std::u16string_view TrimRight(std::u16string_view text) {
  // When all is white space, npos + 1 wraps to 0 and the result is empty.
  return text.substr(0, text.find_last_not_of(kWhiteSpace) + 1);
}

std::u16string_view Trim(std::u16string_view text) { return TrimLeft(TrimRight(text)); }

std::u16string PutReasonFirst(std::u16string_view reason, std::u16string_view subject) {
  // "No answer." and "Motor" give "No answer: Motor".
  if (reason.ends_with(u'.')) reason.remove_suffix(1);
  return std::u16string(reason) + u": " + std::u16string(subject);
}

}  // namespace CStringUtilities

}  // namespace dtm
