/*
 * Tests what a frame gets when it sets a language, asks for functions, invokes one or allows
 * private dialogs. FrameServices sets a DTM up and then empties the frame's lines and the log, so
 * that a test sees only what its own calls cause. The language is common to all DTMs, so some
 * tests let a second DTM change it behind the back of the first.
 */
#include "dtm/Dtm_test.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class FrameServices : public DtmTest {
 protected:
  FrameServices() {
    DtmInstance(dtm_, frame_).SetUp();
    frame_->TakeLines();
    log_.Take();
  }
  // A refused language is no error: the call returns S_OK, and only accepted tells.
  bool SetLanguage(std::int32_t language) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(dtm_->SetLanguage(language, &accepted), S_OK);
    return accepted == VARIANT_TRUE;
  }
};

}  // namespace

TEST_F(FrameServices, SpeakAnyEnglishAndKeepItWhenAskedForAnotherLanguage) {
  constexpr std::int32_t kAmerican = 1033, kBritish = 2057, kFrench = 1036;
  EXPECT_TRUE(SetLanguage(kAmerican));
  EXPECT_THAT(frame_->TakeLines(), IsEmpty());
  EXPECT_TRUE(SetLanguage(kBritish));
  EXPECT_THAT(frame_->TakeLines(), ElementsAre("OnFunctionChanged GD-1"));
  EXPECT_FALSE(SetLanguage(kFrench));
  EXPECT_FALSE(SetLanguage(-1));
  EXPECT_THAT(frame_->TakeLines(), IsEmpty());
  EXPECT_EQ(Translate(u"DTMCOREIMPL_ABOUTDTM_FUNCTION_LABEL"), u"About");
}

TEST_F(FrameServices, SpeakTheLanguageThatTheFrameAskedForLast) {
  const auto other = MakeCom<TestDtm>();
  other->GetCore()->SetLanguage(u"9");
  // The other DTM has set the shared language to 9 meanwhile. So 1033 is a change and the frame is
  // told; when it is asked for again below, it is none.
  EXPECT_TRUE(SetLanguage(1033));
  EXPECT_EQ(GetLanguageSupport().GetLanguage(), u"1033");
  EXPECT_THAT(frame_->TakeLines(), ElementsAre("OnFunctionChanged GD-1"));
  EXPECT_TRUE(SetLanguage(1033));
  EXPECT_THAT(frame_->TakeLines(), IsEmpty());
}

// The texts are shared: a DTM that refuses another language, as it is online, has them all the same.
TEST_F(FrameServices, TellTheWindowsOfAllDtmsAboutAnotherLanguage) {
  const auto window = MakeCom<Listener>();
  Core().GetUIManager().RegisterControl(u"window", u"1", window.Get());
  const auto other = MakeCom<TestDtm>();
  std::thread([&other] { other->GetCore()->SetLanguage(u"9"); }).join();
  window->WaitFor("1 <DTMInfo languageChanged='1'/>");
  other->GetCore()->SetLanguage(u"9");
  SetLanguage(9);
  window->lines.clear();
  // Serves as a mark: a needless message about the language that still waits would stand before
  // 120 in the list.
  Core().GetUIManager().NotifyAllControls(NotificationCode::kLayoutChanged, u"");
  window->WaitFor("120");
  EXPECT_THAT(window->lines, ElementsAre("120 ")) << "it has the language already";
  Core().GetUIManager().UnregisterControl(u"1");
}

// Thousands of DTMs may come and go while one of them gets another language.
TEST_F(FrameServices, ChangeTheLanguageWhileDtmsEnd) {
  std::atomic<int> left = 20;
  // Declared after left, so it is destroyed before the counter that it reads. Its loop stops once
  // the one below has brought left to 0.
  const Thread changes([&] {
    for (int i = 0; left > 0; ++i) Core().SetLanguage(i % 2 == 0 ? u"9" : u"1033");
  });
  // Nobody sets this event, so each wait lasts its full millisecond and handles calls meanwhile.
  Event never(Event::Reset::kManual);
  for (; left > 0; --left) {
    MakeCom<TestDtm>();
    Wait::For(never, Clock::milliseconds(1), Pump::kCalls);
  }
}

TEST_F(FrameServices, TellWhatTheDtmOffers) {
  constexpr std::u16string_view kPhase =
      u"<FDT xmlns='x-schema:FDTOperationPhaseSchema.xml'><OperationPhase operationPhase='runtime'/></FDT>";
  Bstr functions;
  EXPECT_EQ(dtm_->GetFunctions(Bstr(kPhase).Get(), functions.Out()), S_OK);
  EXPECT_THAT(ToUtf8(functions.View()), HasSubstr("functionId=\"10\""));
  EXPECT_EQ(dtm_->GetFunctions(nullptr, functions.Out()), S_OK);
  EXPECT_EQ(functions.View(), u"");

  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(dtm_->InvokeFunctionRequest(nullptr, Bstr(MakeFunctionCall(kOfflineFunction)).Get(), &accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_FALSE) << "the frame opens its control";
  EXPECT_THAT(frame_->TakeLines(), IsEmpty());
  Core().GetFunctionManager().AddFunction({.id = 20});
  EXPECT_EQ(dtm_->InvokeFunctionRequest(Bstr(u"a").Get(), Bstr(MakeFunctionCall(20)).Get(), &accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  EXPECT_THAT(frame_->TakeLines(), ElementsAre("OnInvokedFunctionFinished a no"));

  // The second yes changes nothing, and the 1 switches the dialogs off again, hence two lines for
  // three calls.
  for (const VARIANT_BOOL enabled : {VARIANT_TRUE, VARIANT_TRUE, VARIANT_BOOL(1)}) {
    EXPECT_EQ(dtm_->PrivateDialogEnabled(enabled, &accepted), S_OK);
    EXPECT_EQ(accepted, VARIANT_TRUE);
  }
  EXPECT_FALSE(dtm_->GetCore()->GetStatus().IsPrivateDialogEnabled()) << "1 is no clear yes";
  EXPECT_THAT(frame_->TakeLines(), ElementsAre("OnFunctionChanged GD-1", "OnFunctionChanged GD-1"));
}

}  // namespace dtm
