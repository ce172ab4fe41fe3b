/*
 * Throws, rethrows and catches errors of many kinds and checks what CBaseException then reports:
 * its trail, code, texts, HRESULT and what(). Worker builds a three-step call chain for the trail,
 * Foreign is an error known only by its interface, and Catch turns whatever a function throws into
 * a CBaseException through Caught. The tests share the process-wide language texts and class
 * registry, so a test that changes the texts has to clear them again for those that expect the
 * English defaults.
 */
#include "foundation/errors/BaseException.h"

#include <gtest/gtest.h>

#include "foundation/LanguageSupport.h"
#include "platform/TemporaryFolder.h"
#include "platform/Text.h"
#include "platform/com/ClassRegistry.h"

namespace dtm {

namespace {

struct Worker {
  static void Inner() { throw CBaseException(HERE, 575, u"details"); }
  // The function try block makes the whole body the guarded part. Rethrow has to leave by
  // throwing, or Outer would see a normal return.
  void Middle() const try { Inner(); } catch (...) {
    Rethrow(HERE);
  }
  // Being a template, called with T = int, it shows that the trail names plain Worker::Outer
  // without template arguments.
  template <typename T>
  static T Outer(T value) {
    try {
      Worker().Middle();
    } catch (...) {
      Rethrow(HERE);
    }
    return value;
  }
};

// Its text is empty, so the "Function not found" expected below comes from the default for code
// 530.
class Foreign : public ::IBaseExceptionAdapter {
  std::uint16_t GetErrorCode() const override { return 530; }
  std::u16string GetErrorText() const override { return {}; }
  std::u16string GetLocation() const override { return u"elsewhere"; }
  std::u16string GetDetails() const override { return u"foreign details"; }
};

template <typename Function>
CBaseException Catch(Function function) {
  try {
    function();
  } catch (...) {
    return Caught(HERE);
  }
  // Stands outside the try block, so the handler above can't turn it into a result; a function
  // that throws nothing fails the test.
  throw std::logic_error("nothing was thrown");
}

}  // namespace

TEST(BaseException, ShowsItsTrailNewestFirst) {
  const auto error = Catch([] { Worker::Outer(1); });
  const auto trail = ToUtf8(error.GetLocation());
  const auto outer = trail.find("Worker::Outer (foundation/errors/BaseException_test.cpp:");
  const auto middle = trail.find("Worker::Middle (");
  const auto inner = trail.find("Worker::Inner (");
  // find returns npos, the largest value, for a missing name, so each of these comparisons fails
  // when its left name is missing. Only the last name needs a check of its own.
  EXPECT_LT(trail.find("Catch ("), outer) << trail;
  EXPECT_LT(outer, middle) << trail;
  EXPECT_LT(middle, inner) << trail;
  EXPECT_NE(inner, trail.npos) << trail;
  EXPECT_EQ(error.GetCode(), 575);
  EXPECT_EQ(error.GetDetails(), u"details");
}

TEST(BaseException, NamesThePlaceByClassAndMethod) {
  // The return type may itself hold parentheses, as in std::function<int(char)>, so the first one
  // doesn't mark the parameters. Namespaces, template arguments and lambda parts drop out as well.
  const std::pair<const char*, const char16_t*> cases[] = {
      {"std::function<int(char)> CFoo::Bar() const", u"CFoo::Bar (f.cpp:7)"},
      {"std::vector<U> CFoo<T>::Bar(U) [with U = int; T = char]", u"CFoo::Bar (f.cpp:7)"},
      {"void {anonymous}::CFoo::Bar(int)::<lambda(auto:1)> [with auto:1 = int]", u"CFoo::Bar (f.cpp:7)"},
      {"const char* {anonymous}::Bar(const std::pair<int, int>&)", u"Bar (f.cpp:7)"},
      {"dtm::Bar dtm::{anonymous}::CFoo::Bar(dtm::Foo)", u"CFoo::Bar (f.cpp:7)"},
      {"CFoo::~CFoo()", u"CFoo::~CFoo (f.cpp:7)"},
      {"bool CFoo::operator==(const CFoo&) const", u"CFoo::operator== (f.cpp:7)"},
  };
  for (const auto& [function, location] : cases) {
    EXPECT_EQ(ToUtf8(FormatLocation(Place{function, "f.cpp", 7})), ToUtf8(location));
  }
}

TEST(BaseException, TakesItsTextFromTheLanguageElseTheDefault) {
  auto& language = GetLanguageSupport();
  language.Clear();
  EXPECT_EQ(CBaseException(HERE, 575).GetErrorText(), u"Device type not supported");
  language.SetText(u"ERROR_TEXT_575", u"Falsches Geraet");
  EXPECT_EQ(CBaseException(HERE, 575).GetErrorText(), u"Falsches Geraet");
  EXPECT_EQ(CBaseException(HERE, 600).GetErrorText(), u"_not_found_");
  // The default table has "Not specified" for this code, but an error without its own text reports
  // an empty one.
  EXPECT_EQ(CBaseException(HERE, kErrorWithText).GetErrorText(), u"");
  language.Clear();
}

TEST(BaseException, KnowsTheSixKindsOfThrownThings) {
  // Lambdas without captures convert to the plain function pointer, so each row can carry its own
  // throw statement. The int in the last row matches no known kind and ends as 516.
  struct {
    void (*raise)();
    std::uint16_t code;
    const char16_t* text;
    const char16_t* details;
  } const cases[] = {
      {[] { throw CBaseException(HERE, u"own text", u"own details"); }, 512, u"own text", u"own details"},
      {[] {
         throw ComError(E_POINTER, {{}, u"Source", u"Info"});
       },
       549, u"Caught COM wrapper exception",
       u"Report:\nDescription: Info\nError Message: Invalid pointer\nSource: Source\n"},
      {[] { throw std::u16string(u"a thrown text"); }, 512, u"a thrown text", u""},
      {[] { throw std::runtime_error("what"); }, 550, u"Caught standard C++ exception", u"what"},
      {[] { throw Foreign(); }, 530, u"Function not found", u"foreign details"},
      {[] { throw 5; }, 516, u"Unknown error", u""},
  };
  for (const auto& test : cases) {
    const auto error = Catch(test.raise);
    EXPECT_EQ(error.GetCode(), test.code);
    EXPECT_EQ(error.GetErrorText(), test.text);
    EXPECT_EQ(error.GetDetails(), test.details);
  }
}

TEST(BaseException, EndsTheTrailOfAForeignErrorWithALineFeed) {
  const auto trail = Catch([] { throw Foreign(); }).GetLocation();
  // In a trail with text, the first line feed at the last index means that there is just one.
  EXPECT_EQ(trail.find(u'\n'), trail.size() - 1) << ToUtf8(trail);
}

TEST(BaseException, BecomesAnHresultWithErrorInfo) {
  const TemporaryFolder folder;
  ClassRegistry::SetFile(folder.Path() / "classes.txt");
  constexpr Guid kClassId{1};
  ClassRegistry::Add({kClassId, u"Some.Class", "library.so"});
  for (const auto& [class_id, source] : {std::pair(kClassId, u"Some.Class"), std::pair(Guid(), u"")}) {
    // The low word is the error code: 575 is 0x23F, added to 0x80040000.
    EXPECT_EQ(CBaseException(HERE, 575).ToHRESULT(class_id, IUnknown::kIid), static_cast<HRESULT>(0x8004023F));
    const auto info = TakeErrorInfo();
    EXPECT_EQ(info.interface_id, IUnknown::kIid);
    EXPECT_EQ(info.description, u"Device type not supported");
    EXPECT_EQ(info.source, source);
  }
}

TEST(BaseException, FillsAPatternOnePlaceholderAfterAnother) {
  CBaseException error(HERE, u"100 %d", u"details");
  // %m is filled first and gives "100 %d|%d". The details then go to the first %d, which came from
  // the message, and the pattern's own %d stays.
  EXPECT_EQ(error.Format(u"%m|%d"), u"100 details|%d");
}

TEST(BaseException, TellsItsReasonToWhoKnowsOnlyStandardErrors) {
  try {
    throw CBaseException(HERE, u"zu heiß", u"85 °C");
  } catch (const std::exception& error) {
    EXPECT_TRUE(std::string_view(error.what()).starts_with("zu heiß\n85 °C\n")) << error.what();
  }
}

}  // namespace dtm
