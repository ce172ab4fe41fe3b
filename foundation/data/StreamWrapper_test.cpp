/*
 * Checks the stored format byte by byte, then the way back, damaged input, failing streams and
 * block copies. Most cases build a memory stream from hex text or compare what was written with
 * hex text, so a change of the format shows up as a changed string. The wrapper and the raw stream
 * beside it share one position, which the helpers rely on. Errors are told apart by their code and
 * by the HRESULT in their details.
 */
#include "foundation/data/StreamWrapper.h"

#include <gtest/gtest.h>

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Text.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

// Takes the current position as the length, so the wrapper must stand at the end of what was
// written. Reading the bytes brings the stream back to that place, and writing can go on.
std::u16string Content(CStreamWrapper& wrapper, const ComPtr<IStream>& stream) {
  std::vector<std::uint8_t> bytes(wrapper.GetPosition());
  wrapper.SetPosition(0);
  std::uint32_t read = 0;
  EXPECT_EQ(ReadFully(*stream, bytes.data(), static_cast<std::uint32_t>(bytes.size()), &read), S_OK);
  return CConversions::ByteArrayToString(bytes);
}

// Answers each operation with the same HRESULT, so a test can see that the wrapper passes it on
// unchanged.
class LockedStream : public Unknown<IStream> {
  HRESULT Read(void*, std::uint32_t, std::uint32_t*) override { return E_ACCESSDENIED; }
  HRESULT Write(const void*, std::uint32_t, std::uint32_t*) override { return E_ACCESSDENIED; }
  HRESULT Seek(std::int64_t, SeekOrigin, std::uint64_t*) override { return E_ACCESSDENIED; }
};

CStreamWrapper Holding(std::u16string_view bytes) {
  return CStreamWrapper(CreateMemoryStream(CConversions::to_byte_array(bytes)));
}

}  // namespace

TEST(StreamWrapper, WritesTheStoredForm) {
  const struct {
    // The lambdas capture nothing, so they convert to plain function pointers and fit in a table.
    void (*write)(CStreamWrapper&);
    const char16_t* bytes;
  } cases[] = {
      {[](CStreamWrapper& s) { s.WriteString(u"AB"); }, u"0400000041004200"},
      {[](CStreamWrapper& s) { s.WriteString(u""); }, u"00000000"},
      {[](CStreamWrapper& s) { s.WriteVariant(Variant::Of(5)); }, u"030005000000"},
      {[](CStreamWrapper& s) { s.WriteVariant(Variant::Of(true)); }, u"0B00FFFF"},
      {[](CStreamWrapper& s) { s.WriteVariant(Variant::Of(u"")); }, u"0800020000000000"},
      {[](CStreamWrapper& s) {
         // A text that is absent has the count 0. The empty text in the case above has the count 2
         // and a closing zero, so the two stay different when stored.
         s.WriteVariant({VarType::kText, 0, {}, {}});
       },
       u"080000000000"},
      {[](CStreamWrapper& s) {
         // Two bytes of type, then 16 zero bytes in place of a class id.
         s.WriteVariant({VarType::kUnknown, 0, {}, {}});
       },
       u"0D0000000000000000000000000000000000"},
      {[](CStreamWrapper& s) { CRepository().WriteToStream(s); }, u"00000000"},
      {[](CStreamWrapper& s) {
         CRepository repository;
         // B is set before A, yet A comes first in the bytes because the items are sorted by key.
         repository.SetItem(u"B", Variant::Of(true));
         repository.SetItem(u"A", Variant::Of(5));
         repository.WriteToStream(s);
       },
       u"02000000"
       u"020000004100"
       u"030005000000"
       u"020000004200"
       u"0B00FFFF"},
  };
  for (const auto& test : cases) {
    const auto stream = CreateMemoryStream();
    CStreamWrapper wrapper(stream);
    test.write(wrapper);
    EXPECT_EQ(ToUtf8(Content(wrapper, stream)), ToUtf8(test.bytes));
  }
}

TEST(StreamWrapper, ReadsBackWhatItWrote) {
  CStreamWrapper stream(CreateMemoryStream());
  CRepository repository;
  repository.SetItem(u"text", Variant::Of(u"20 %LEL"));
  repository.SetItem(u"number", Variant::Of(-5));
  repository.WriteToStream(stream);
  stream.FindInitialReadPosition();  // the stream stands at its end, so it is read from its start

  CRepository read;
  read.ReadFromStream(stream);
  // Loading sets items, which marks a repository as modified, so this shows that the mark is
  // cleared at the end.
  EXPECT_FALSE(read.IsModified());
  EXPECT_EQ(read.GetItem(u"text"), Variant::Of(u"20 %LEL"));
  EXPECT_EQ(read.GetItem(u"number"), Variant::Of(-5));
  EXPECT_EQ(read.GetItem(u"other"), Variant());
}

TEST(StreamWrapper, RefusesDamagedStreams) {
  const auto read_text = [](CStreamWrapper& s) { s.ReadString(); };
  const auto read_value = [](CStreamWrapper& s) { s.ReadVariant(); };
  const auto read_items = [](CStreamWrapper& s) { CRepository().ReadFromStream(s); };
  // In the variant cases the first two bytes are the type and the next four the count. 01001000 is
  // 0x100001, one byte above the limit; in 4100FF00 the last character is 0x00FF where a zero must
  // stand. The items case promises 0xFFFFFFFF items but ends inside the first value.
  const std::tuple<void (*)(CStreamWrapper&), const char16_t*, const char*> cases[] = {
      {read_text, u"040000004100", "a text that is cut"},
      {read_text, u"FEFFFFFF4100", "a negative count"},
      {read_text, u"FEFFFF7F4100", "a count of 2 GB"},
      {read_text, u"0400", "a cut count"},
      {read_value, u"0300050000", "a cut number"},
      {read_value, u"08000100000000", "half a character"},
      {read_value, u"0800040000004100FF00", "a text without its end"},
      {read_value, u"0800010010004100", "a text that is too long"},
      {read_value, u"08000400", "a text without its count"},
      {read_value, u"0E0004000000350000000000", "a kind of value that is not known"},
      {read_value, u"0D0001000000000000000000000000000000", "an object"},
      {read_items, u"FFFFFFFF0200000041000300", "items that are missing"},
  };
  for (const auto& [read, bytes, what] : cases) {
    auto stream = Holding(bytes);
    try {
      read(stream);
      // Records the failure without leaving the loop, so the remaining cases still run.
      ADD_FAILURE() << what;
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), 522) << what;
    }
  }
  // Without a stream the error has another code, so only its type is checked.
  EXPECT_THROW(CStreamWrapper(nullptr).ReadDWORD(), CBaseException);
}

// Data sets of old versions hold fewer texts than are asked for today.
TEST(StreamWrapper, ReadsNothingBehindTheLastField) {
  auto stream = Holding(u"");
  // Both reads meet the end at once. A number of which some bytes exist is an error instead, as
  // the cut count above shows.
  EXPECT_EQ(stream.ReadDWORD(), 0u);
  EXPECT_EQ(stream.ReadString(), u"");
}

TEST(StreamWrapper, TellsWhatTheStreamAnswered) {
  void (*const cases[])(CStreamWrapper&) = {
      [](CStreamWrapper& s) { s.ReadDWORD(); },    [](CStreamWrapper& s) { s.WriteDWORD(1); },
      [](CStreamWrapper& s) { s.ReadString(); },   [](CStreamWrapper& s) { s.WriteString(u"A"); },
      [](CStreamWrapper& s) { s.SetPosition(0); }, [](CStreamWrapper& s) { s.FindInitialReadPosition(); },
  };
  for (const auto& use : cases) {
    CStreamWrapper stream(MakeCom<LockedStream>());
    try {
      use(stream);
      // The loop variable is a reference into the array, so the difference of the addresses is the
      // index of the case.
      ADD_FAILURE() << "case " << &use - cases;
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), 522);
      // This is E_ACCESSDENIED, 0x80070005, written as a signed decimal number.
      EXPECT_EQ(ToUtf8(error.GetDetails()), "-2147024891") << "case " << &use - cases;
    }
  }
}

TEST(StreamWrapper, CopiesWhatIsAskedFor) {
  auto source = Holding(u"0102030405");
  const auto stream = CreateMemoryStream();
  CStreamWrapper target(stream);
  source.SetPosition(1);
  CopyStream(source, target, 3);
  EXPECT_EQ(Content(target, stream), u"020304");
  // The first copy took bytes 1 to 3 and left the source at 4, where one byte remains, so asking
  // for two fails.
  EXPECT_THROW(CopyStream(source, target, 2), CBaseException);
}

TEST(StreamWrapper, CopiesInBlocksWhateverSizeIsTold) {
  std::vector<std::uint8_t> bytes(100'000);
  // 251 does not divide the block size of 16384, so neighbouring blocks differ and a repeated or
  // swapped block would show.
  for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<std::uint8_t>(i % 251);
  CStreamWrapper source(CreateMemoryStream(bytes));
  const auto stream = CreateMemoryStream();
  CStreamWrapper target(stream);
  CopyStream(source, target, static_cast<std::uint32_t>(bytes.size()));
  EXPECT_EQ(Content(target, stream), CConversions::ByteArrayToString(bytes));

  source.SetPosition(0);
  // The copy fails at the seventh block, where 1696 bytes are left instead of 16384.
  EXPECT_THROW(CopyStream(source, target, 0xFFFFFFFF), CBaseException);
}

TEST(StreamWrapper, RoundsAnOddCountDown) {
  auto stream = Holding(u"03000000410042");
  EXPECT_EQ(stream.ReadString(), u"A");
  // Four bytes of count and three of text: the odd byte is passed over, so the next read would
  // start behind it.
  EXPECT_EQ(stream.GetPosition(), 7u);
}

TEST(StringUtilities, KeepTheirOwnRules) {
  using namespace CStringUtilities;
  // Only the first match is replaced.
  EXPECT_EQ(Replace(u"{0} {0}", u"{0}", u"x"), u"x {0}");
  // The no-break space is not trimmed, while space, tab and line ends are.
  EXPECT_EQ(Trim(u" \t\u00A0x \r\n"), u"\u00A0x");
  EXPECT_EQ(TrimRight(u"   "), u"");
  EXPECT_TRUE(EqualsIgnoreCase(u"\u00C4BC", u"\u00E4bc"));
  EXPECT_FALSE(EqualsIgnoreCase(u"ab", u"abc"));
}

}  // namespace dtm
