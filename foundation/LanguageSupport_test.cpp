/*
 * Checks how texts are chosen, kept and replaced when languages are loaded from XML and from the
 * binary form. Most tests use an object of their own and compare what GetText gives after each
 * load, where "##" before the key means that no text was found. One test works on the library's
 * shared object instead, because error texts are looked up there while another thread changes it.
 */
#include "foundation/LanguageSupport.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "foundation/errors/BaseException.h"
#include "platform/TemporaryFolder.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// Busy.xml comes in after the first text of B, so its "Busy" replaces "old". German has no B, and
// the last text has no key and is passed over.
constexpr auto kTexts = R"(<!DOCTYPE Texts [<!ENTITY busy SYSTEM "Busy.xml">]><Texts>
  <languages><language lcid="1033" code="en"/><language lcid="7" code="de"/></languages>
  <text key="A"><locale code="en">Alarm</locale><locale code="de">Alarm!</locale></text>
  <text key="B"><locale code="en">old</locale></text>
  &busy;
  <text><locale code="en">without a key</locale></text>
</Texts>)";

// Builds the binary form: the LCID 1033, which is 0x409 and so begins with the bytes 9 and 4, then
// for each text its count of characters, the characters and a zero. Keys and texts take turns.
std::string Binary(std::initializer_list<std::u16string_view> texts) {
  std::string bytes = {9, 4, 0, 0};
  for (const auto text : texts) {
    const auto count = static_cast<std::uint32_t>(text.size());
    bytes.append(reinterpret_cast<const char*>(&count), 4);
    bytes.append(reinterpret_cast<const char*>(text.data()), text.size() * 2).append(2, '\0');
  }
  return bytes;
}

}  // namespace

TEST(LanguageSupport, ChangesItsLanguageAtRunTime) {
  const TemporaryFolder folder;
  const auto file = folder.Write("Language.xml", kTexts);
  folder.Write("Busy.xml", "<text key='B'><locale code='en'>Busy</locale></text>");
  CLanguageSupport language;
  language.SetLanguageFromFile(file, u"1033", false);
  EXPECT_EQ(language.GetText(u"A"), u"Alarm");
  EXPECT_EQ(language.GetText(u"B"), u"Busy");

  language.SetText(u"B", u"Own");
  // The file has no 1031, so German is found under 7. It lacks B, and the kept "Own" goes before
  // the English "Busy".
  language.SetLanguageFromFile(file, u"1031", true);
  EXPECT_EQ(language.GetText(u"A"), u"Alarm!");
  EXPECT_EQ(language.GetText(u"B"), u"Own");

  language.SetLanguageFromFile(file, u"1033", false);
  // 1036 is reduced to 12, which the file lacks too. The English texts loaded before must survive
  // this.
  EXPECT_THROW(language.SetLanguageFromFile(file, u"1036", false), CBaseException) << "no French";
  EXPECT_EQ(language.GetText(u"A"), u"Alarm");
  language.SetLanguageFromFile(file, u"1031", false);
  EXPECT_EQ(language.GetLanguage(), u"7");
  EXPECT_EQ(language.GetText(u"B"), u"Busy");
  EXPECT_EQ(language.GetText(u"C"), u"##C");

  // The file is no longer XML, so reading it again would raise an error.
  folder.Write("Language.xml", "gone");
  EXPECT_NO_THROW(language.SetLanguageFromFile(file, u"1031", false)) << "the same file is not read again";
}

// Otherwise the line that tells of an alarm could be missing, or have no meaning to its reader.
TEST(LanguageSupport, ShowsInEnglishWhatALanguageLacks) {
  // Each source lists German as 7 and gives English the number in the first column. In the last
  // case that number is empty, so "en" doesn't count as English and can't fill the gap.
  const struct {
    const char* english;  // its number in the file
    const char* texts;
    std::u16string_view asked;
    std::u16string_view shown;
  } kCases[] = {
      {"9", "<locale code='en'>Alarm</locale>", u"1031", u"Alarm"},
      {"1033", "<locale code='en'>Alarm</locale><locale code='de'/>", u"1031", u"Alarm"},
      {"9", "<locale code='de'> \n </locale><locale code='en'>Alarm</locale>", u"1031", u"Alarm"},
      {"9", "<locale code='en'>Alarm</locale><locale code='de'>Alarm!</locale><locale code='de'/>", u"1031", u"Alarm!"},
      {"9", "<locale code='en'>Alarm</locale><locale code='en'/>", u"1033", u"Alarm"},
      {"1033", "<locale code='en'>Alarm</locale>", u"9", u"Alarm"},
      {"9", "<locale code='en'/><locale code='de'/>", u"1031", u""},  // such as a unit
      {"1033", "<locale code='en'/>", u"1033", u""},
      {"9", "<locale code='de'/>", u"1031", u"##A"},
      {"", "<locale code='en'>Alarm</locale><locale code='de'/>", u"1031", u"##A"},
  };
  for (const auto& [english, texts, asked, shown] : kCases) {
    CLanguageSupport language;
    const auto file = std::string("<Texts><languages><language lcid='7' code='de'/><language lcid='") + english +
                      "' code='en'/></languages><text key='A'>" + texts + "</text></Texts>";
    EXPECT_NO_THROW(language.SetLanguageFromString(FromUtf8(file), asked, false)) << file;
    EXPECT_EQ(language.GetText(u"A"), shown) << file;
  }

  // Two kinds of English, each with texts of its own.
  CLanguageSupport language;
  const auto* file =
      u"<Texts><languages><language lcid='9' code='en'/><language lcid='1033' code='en-US'/></languages>"
      u"<text key='A'><locale code='en-US'/></text><text key='B'><locale code='en'>Busy</locale></text></Texts>";
  // Whichever English is asked for, the other one fills its gaps. A is empty on purpose and adds
  // nothing to the joined text; if it were missing, "##A" would show.
  for (const auto* asked : {u"1033", u"9"}) {
    language.SetLanguageFromString(file, asked, false);
    EXPECT_EQ(language.GetText(u"A") + language.GetText(u"B"), u"Busy") << ToUtf8(asked);
  }
}

// Otherwise a user could see the marker of a missing text, "##ERROR_TEXT_575".
TEST(LanguageSupport, GivesAnErrorItsTextDuringAChangeOfLanguage) {
  std::atomic<bool> ends = false;
  std::thread changes([&ends] {
    while (!ends) {
      // Between these two calls the key exists, and after the second it doesn't. A lookup made in
      // two steps could fall between them and return the marker.
      GetLanguageSupport().SetText(u"ERROR_TEXT_575", u"Falsches Geraet");
      GetLanguageSupport().Clear();
    }
  });
  for (int i = 0; i < 50'000; ++i) {
    const auto text = CBaseException(HERE, 575).GetErrorText();
    if (text == u"Falsches Geraet" || text == u"Device type not supported") continue;
    ADD_FAILURE() << ToUtf8(text);
    // The loop is left without a return, since the thread must still be joined: destroying a
    // joinable std::thread ends the program.
    break;
  }
  ends = true;
  changes.join();
}

TEST(LanguageSupport, KeepsItsTextsWhenASourceFails) {
  CLanguageSupport language;
  language.SetText(u"A", u"text");
  // XML without the wanted language gives 520, and text that isn't XML gives 526.
  const std::pair<const char16_t*, std::uint16_t> cases[] = {{u"<a/>", 520}, {u"no xml", 526}};
  for (const auto& [xml, code] : cases) {
    try {
      language.SetLanguageFromString(xml, u"1' or '1'='1", false);
      ADD_FAILURE();
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), code);
    }
  }
  EXPECT_THROW(language.SetLanguageFromBinaryFile("/no/such/file", false), CBaseException);

  const TemporaryFolder folder;
  EXPECT_THROW(language.SetLanguageFromBinaryFile(folder.Path(), false), CBaseException);
  EXPECT_THROW(language.SetLanguageFromFile(folder.Path(), u"1033", false), CBaseException);
  const auto huge = folder.Write("huge", "");
  // This is one byte more than the limit of 4294967295, so the file is refused before its content
  // is read.
  std::filesystem::resize_file(huge, std::uintmax_t{1} << 32);
  EXPECT_THROW(language.SetLanguageFromBinaryFile(huge, false), CBaseException);
  EXPECT_EQ(language.GetText(u"A"), u"text");
}

TEST(LanguageSupport, ReadsTheBinaryFormUpToItsDamage) {
  const TemporaryFolder folder;
  const auto whole = Binary({u"A", u"Alarm", u"B", u"Busy"});
  CLanguageSupport language;
  language.SetLanguageFromBinaryFile(folder.Write("whole", whole), false);
  EXPECT_EQ(language.GetLanguage(), u"1033");
  EXPECT_EQ(language.GetText(u"B"), u"Busy");

  // Without the last byte, 9 bytes are left for "Busy" and its zero, which need 10. B is dropped
  // with its text, while A stands before the damage.
  language.SetLanguageFromBinaryFile(folder.Write("cut", whole.substr(0, whole.size() - 1)), false);
  EXPECT_EQ(language.GetText(u"A"), u"Alarm");
  EXPECT_FALSE(language.FindText(u"B"));

  for (const char count : {'\x7F', '\xFF'}) {  // a length that wraps
    auto damaged = whole;
    // The bytes from offset 4 are the count of the first key, so nothing after the LCID can be
    // read.
    damaged.replace(4, 4, 4, count);
    // Each count gets a file name of its own, because a path that is already loaded is not read
    // again.
    language.SetLanguageFromBinaryFile(folder.Write(std::string("damaged") + count, damaged), false);
    EXPECT_FALSE(language.FindText(u"A"));
  }
  // Only the LCID is left, so the language from before stays.
  language.SetLanguageFromBinaryFile(folder.Write("short", whole.substr(0, 4)), true);
  EXPECT_EQ(language.GetLanguage(), u"1033");
}

}  // namespace dtm
