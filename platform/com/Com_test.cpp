/*
 * Checks ids, strings, errors and memory streams at their edges. The error info belongs to the
 * thread, so its test follows it from SetErrorInfo through Check into the exception. The stream
 * test is one sequence: its seeks from the current position depend on the read before them.
 */
#include "platform/com/Com.h"

#include <gtest/gtest.h>
#include <limits>

#include "platform/Text.h"
#include "platform/com/Bstr.h"
#include "platform/com/ComError.h"
#include "platform/com/Stream.h"

namespace dtm {

TEST(Guid, ReadsItsOwnText) {
  Guid guid;
  ASSERT_TRUE(FromString(u"036D1499-387B-11D4-86E1-00E0987270B9", guid));
  EXPECT_EQ(guid, (Guid{0x036D1499, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}}));
  EXPECT_EQ(ToString(guid), u"{036D1499-387B-11D4-86E1-00E0987270B9}");
  // One text for each way to fail: nothing at all, an unmatched brace, a wrong separator, and a
  // digit beyond F.
  for (const auto* text : {u"", u"{036D1499-387B-11D4-86E1-00E0987270B9", u"036D1499+387B-11D4-86E1-00E0987270B9",
                           u"036D1499-387B-11D4-86E1-00E0987270BG"}) {
    EXPECT_FALSE(FromString(text, guid)) << ToUtf8(text);
  }
}

TEST(Bstr, KeepsInnerZerosAndTakesNullForEmpty) {
  // The explicit length keeps the inner zero; without it the view would end after the first
  // letter.
  const std::u16string_view text(u"a\0b", 3);
  EXPECT_EQ(Bstr(text).View(), text);
  EXPECT_EQ(Bstr().View(), u"");
  EXPECT_EQ(ViewText(nullptr), u"");
}

TEST(ComError, TellsTheSystemsMessage) {
  const std::pair<HRESULT, const char16_t*> cases[] = {
      {E_POINTER, u"Invalid pointer"},
      {static_cast<HRESULT>(0x80010108), u"The object has left its clients"},
      {static_cast<HRESULT>(0x80040201), u"IDispatch error #1"},
      {static_cast<HRESULT>(0x80040200), u"Unknown error 0x80040200"},
  };
  for (const auto& [result, message] : cases) EXPECT_EQ(ComError(result).Message(), message);
}

TEST(ComError, TakesTheThreadsErrorInfo) {
  SetErrorInfo({IUnknown::kIid, u"Some.Class", u"What went wrong"});
  try {
    Check(E_FAIL);
    FAIL() << "a failure must throw";
  } catch (const ComError& error) {
    EXPECT_EQ(error.Description(), u"What went wrong");
    EXPECT_EQ(error.Source(), u"Some.Class");
  }
  // Check has moved the info into the exception, so the thread has none left.
  EXPECT_EQ(TakeErrorInfo().description, u"");
}

TEST(Stream, EndsWhereItsBytesEnd) {
  const auto stream = CreateMemoryStream({1, 2, 3});
  std::uint8_t bytes[5] = {};
  std::uint32_t read = 0;
  EXPECT_EQ(ReadFully(*stream, bytes, 5, &read), S_OK);
  EXPECT_EQ(read, 3u);
  // The read left the position at 3, so -4 would land before the start. Further down, 3 plus the
  // largest offset would exceed the signed 64-bit range.
  EXPECT_EQ(stream->Seek(-4, SeekOrigin::kCurrent, nullptr), E_INVALIDARG);
  EXPECT_EQ(stream->Seek(std::numeric_limits<std::int64_t>::min(), SeekOrigin::kCurrent, nullptr), E_INVALIDARG);
  EXPECT_EQ(stream->Seek(std::numeric_limits<std::int64_t>::max(), SeekOrigin::kCurrent, nullptr), E_INVALIDARG);
  std::uint64_t position = 0;
  EXPECT_EQ(stream->Seek(-1, SeekOrigin::kEnd, &position), S_OK);
  EXPECT_EQ(position, 2u);
  // Seeking far past the end succeeds; it is the write there that fails.
  EXPECT_EQ(stream->Seek(std::numeric_limits<std::int64_t>::max(), SeekOrigin::kStart, nullptr), S_OK);
  EXPECT_EQ(stream->Write(bytes, 1, nullptr), E_OUTOFMEMORY);
}

}  // namespace dtm
