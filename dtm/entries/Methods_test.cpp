#include <random>

#include "DtmSpecific/DetectorDescription.h"
#include "dtm/Dtm_test.h"

namespace dtm {

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// A control whose user reads each page, and answers when the test says so.
class MethodView : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL*) override { return S_OK; }
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    if (code == static_cast<std::int32_t>(NotificationCode::kMethodPage)) {
      pages.push_back(value.text.value_or(u""));
      if (on_page) on_page(pages.back());
    }
    if (code == static_cast<std::int32_t>(NotificationCode::kMethodEnded)) ++ended;
    told.Set();
    return S_OK;
  }

  std::function<void(std::u16string_view page)> on_page;
  std::vector<std::u16string> pages;
  int ended = 0;
  Event told{Event::Reset::kAutomatic};
};

class MethodEntries : public DtmTest {
 protected:
  MethodEntries() {
    BringIntoService();
    Core().GetUIManager().RegisterControl(u"View", u"1", view_.Get());
    frame_->TakeLines();
  }

  bool Run(std::u16string_view method) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(dtm_->RunMethod(Bstr(u"View").Get(), Bstr(method).Get(), &accepted), S_OK);
    return accepted == VARIANT_TRUE;
  }
  void Cancel() {
    VARIANT_BOOL done = VARIANT_FALSE;
    EXPECT_EQ(dtm_->CancelMethod(Bstr(u"View").Get(), &done), S_OK);
    EXPECT_EQ(done, VARIANT_TRUE);
  }
  HRESULT Answer(std::u16string_view page) {
    VARIANT_BOOL done = VARIANT_FALSE;
    return dtm_->SetMethodResponse(Bstr(page).Get(), &done);
  }
  bool Release() {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->PrepareToReleaseCommunication(&accepted);
    return accepted == VARIANT_TRUE;
  }
  template <typename Condition>
  void WaitUntil(Condition condition) {
    while (!condition()) Wait::For(view_->told, Clock::kForever, Pump::kMessages);
  }
  void WaitForPage(std::size_t count) {
    WaitUntil([&] { return view_->pages.size() >= count; });
  }
  void WaitForEnd(int count) {
    WaitUntil([&] { return view_->ended >= count; });
  }

  const ComPtr<MethodView> view_ = MakeCom<MethodView>();
};

}  // namespace

TEST_F(MethodEntries, RunAMethodWithItsPages) {
  EXPECT_TRUE(Run(u"METHOD_Clear_Config_Chg_Flag"));
  WaitForPage(1);
  EXPECT_EQ(Answer(u"no page"), E_FAIL);
  EXPECT_EQ(Answer(view_->pages[0]), S_OK);
  EXPECT_EQ(Answer(view_->pages[0]), S_OK) << "a second click is no answer to the next page";
  WaitForPage(2);
  EXPECT_EQ(view_->ended, 0);
  Answer(view_->pages[1]);
  WaitForEnd(1);
  EXPECT_EQ(view_->pages.size(), 2u);
  EXPECT_FALSE(Run(u"no method"));
}

// Also one that still waits behind another.
TEST_F(MethodEntries, CancelWhatWasStarted) {
  EXPECT_TRUE(Run(u"warning_message"));
  EXPECT_TRUE(Run(u"return_to_normal"));
  WaitForPage(1);
  Cancel();
  WaitForEnd(2);
  EXPECT_EQ(view_->pages.size(), 1u);
  Cancel();

  EXPECT_TRUE(Run(u"warning_message")) << "the last cancel was for nobody";
  WaitForPage(2);
  Cancel();
  WaitForEnd(3);
}

TEST_F(MethodEntries, EndOnlyWhatTheControlStarted) {
  const auto other = MakeCom<MethodView>();
  const auto run = [&] {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->RunMethod(Bstr(u"Other").Get(), Bstr(u"return_to_normal").Get(), &accepted);
  };
  Core().GetUIManager().RegisterControl(u"Other", u"2", other.Get());
  EXPECT_TRUE(Run(u"warning_message"));
  WaitForPage(1);
  run();
  VARIANT_BOOL done = VARIANT_FALSE;
  dtm_->CancelMethod(Bstr(u"Other").Get(), &done);
  while (other->ended == 0) Wait::For(other->told, Clock::kForever, Pump::kMessages);
  run();
  dtm_->UnregisterActiveXControl(Bstr(u"2").Get(), VARIANT_FALSE, &done);
  Answer(view_->pages[0]);
  WaitForPage(2);
  EXPECT_EQ(view_->ended, 0);
  Answer(view_->pages[1]);
  WaitForEnd(1);
}

TEST_F(MethodEntries, TellThatThereIsNoConnection) {
  EXPECT_TRUE(Release());
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
  EXPECT_FALSE(Run(u"METHOD_Calibrate_Start1"));
  EXPECT_TRUE(frame_->WaitFor("OnErrorMessage GD-1 There is no connection to the device."));
}

TEST_F(MethodEntries, EndAMethodWhoseControlIsGone) {
  Clock::SetSpeed(100);
  EXPECT_TRUE(Run(u"warning_message"));
  WaitForPage(1);
  Core().GetUIManager().UnregisterControl(u"1");
  Event served(Event::Reset::kManual);
  Push([&](auto&) { served.Set(); });
  Wait::For(served, Clock::kForever, Pump::kMessages);
  Clock::SetSpeed(1);
}

// The page that waits was for the user of the first control. Nobody else would answer it.
TEST_F(MethodEntries, EndAMethodWhoseControlIsOpenedAnew) {
  EXPECT_TRUE(Run(u"warning_message"));
  WaitForPage(1);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm_->UnregisterActiveXControl(Bstr(u"1").Get(), VARIANT_FALSE, &accepted);
  dtm_->RegisterActiveXControl(Bstr(u"View").Get(), Bstr(u"2").Get(), view_.Get(), VARIANT_FALSE, &accepted);
  Event served(Event::Reset::kManual);
  Push([&](auto&) { served.Set(); });
  EXPECT_TRUE(Wait::For(served, kLongTime, Pump::kMessages));
}

TEST_F(MethodEntries, LeaveNoControlLockedWhenTheDtmEnds) {
  EXPECT_TRUE(Run(u"warning_message"));
  EXPECT_TRUE(Run(u"return_to_normal"));
  WaitForPage(1);
  dtm_->Terminate();
  EXPECT_EQ(view_->ended, 2);
}

// The user cancels in the middle of a calibration, or the frame takes its channel back. The calibration waits for the
// user, or for an answer that never comes.
TEST_F(MethodEntries, TellOfASensorThatIsLeftInCalibration) {
  Clock::SetSpeed(100);
  int ended = 0;
  for (const bool is_silent : {false, true}) {
    for (const bool is_cancelled : {false, true}) {
      view_->pages.clear();
      channel_->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
      EXPECT_TRUE(Run(u"METHOD_Calibrate_Start2"));
      WaitForPage(1);
      Answer(view_->pages[0]);
      WaitForPage(2);
      if (is_silent) {
        channel_->SetAnswers(CommunicationChannel::Answers::kNever);
        Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
      }
      frame_->TakeLines();
      if (is_cancelled) {
        Cancel();
        WaitForEnd(ended + 1);
      }
      EXPECT_TRUE(Release());
      while (!frame_->WaitFor("OnPreparedToReleaseCommunication GD-1")) {
      }
      EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Sensor 2 may not be measuring")));
      WaitForEnd(++ended);
      VARIANT_BOOL released = VARIANT_FALSE;
      dtm_->ReleaseCommunication(&released);
      DtmInstance(dtm_, frame_).Connect(channel_.Get());
    }
  }
  Clock::SetSpeed(1);
}

TEST_F(MethodEntries, EndCalibrationsAlsoWhenTheFrameIsInAHurry) {
  const auto measures = [&](std::uint8_t sensor) { return detector_.Exchange(158, std::array{sensor})->data[1] == 1; };
  for (std::uint8_t sensor = 0; sensor < 2; ++sensor) detector_.Exchange(192, std::array<std::uint8_t, 2>{sensor, 4});
  EXPECT_TRUE(Run(u"METHOD_Calibrate_Abort"));
  WaitForPage(1);
  Answer(view_->pages[0]);
  while (!measures(0)) Wait::For(view_->told, Clock::milliseconds(1), Pump::kMessages);
  EXPECT_TRUE(Release());
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
  EXPECT_TRUE(measures(1));
}

TEST_F(MethodEntries, KeepTheChannelUntilTheirNoticeIsRead) {
  EXPECT_TRUE(Run(u"METHOD_Alarm_Acknowledge"));
  WaitForPage(1);
  Answer(view_->pages[0]);
  WaitForPage(2);
  EXPECT_THAT(ToUtf8(view_->pages[1]), HasSubstr("<Response clicked=\"cancel\"><Value/></Response>"));
  frame_->TakeLines();
  EXPECT_FALSE(Release());
  EXPECT_THAT(frame_->TakeLines(), ElementsAre(HasSubstr("can't be cancelled")));
  Cancel();
  WaitUntil([&] { return view_->pages.back().find(u"returned to automatic") != std::u16string::npos; });
  Cancel();  // he pressed twice, and has not read it yet
  EXPECT_FALSE(Release());
  Answer(view_->pages.back());
  WaitForEnd(1);
  EXPECT_TRUE(Release());
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
}

// Each accepted start ends once for its control, whatever user, frame and channel do meanwhile.
TEST_F(MethodEntries, EndOnceForEachStart) {
  Clock::SetSpeed(1000);
  std::mt19937 random(1);
  const auto methods = GetDetectorDescription().methods;
  view_->on_page = [&](std::u16string_view page) {
    if (random() % 8 != 0) Answer(page);
  };
  int accepted = 0;
  const std::function<void()> actions[] = {
      [&] { accepted += Run(methods[random() % methods.size()].name); },
      [&] { accepted += Run(methods[random() % methods.size()].name); },
      [&] { accepted += Run(methods[random() % methods.size()].name); },
      [&] { Apartment::PumpMessages(); },
      [&] { Wait::For(view_->told, std::chrono::seconds(5), Pump::kMessages); },
      [&] { Cancel(); },
      [&] { channel_->LoseConnection(); },
      [&] { detector_.SetBusy(20); },
      [&] {
        frame_->TakeLines();
        if (!Release()) return;
        while (!frame_->WaitFor("OnPreparedToReleaseCommunication GD-1")) {
        }
        VARIANT_BOOL released = VARIANT_FALSE;
        dtm_->ReleaseCommunication(&released);
        DtmInstance(dtm_, frame_).Connect(channel_.Get());
      },
  };
  for (int i = 0; i < 3000; ++i) actions[random() % std::size(actions)]();
  Cancel();
  view_->on_page = [&](std::u16string_view page) { Answer(page); };  // a notice may follow
  if (!view_->pages.empty()) Answer(view_->pages.back());
  WaitForEnd(accepted);
  EXPECT_EQ(view_->ended, accepted);
  EXPECT_GT(accepted, 100);
  EXPECT_FALSE(Core().GetDeviceModel().GetMethods().IsMethodRunning());
  Clock::SetSpeed(1);
}

TEST_F(MethodEntries, LetTheFrameAskTheUser) {
  frame_->Set("UserDialog", {.answer = u"<FDT resultMessage='buttonNo'/>"});
  std::int32_t answer = 0;
  EXPECT_EQ(dtm_->ShowMessageWithResult(2, Bstr(u"Title").Get(), Bstr(u"Sure?").Get(), 4, 6, &answer), S_OK);
  EXPECT_EQ(answer, 7);
  EXPECT_EQ(dtm_->ShowMessageWithResult(2, Bstr(u"Title").Get(), Bstr(u"Sure?").Get(), 4, 6, nullptr), E_POINTER);
  EXPECT_EQ(dtm_->ShowMessage(9, Bstr(u"Title").Get(), Bstr(u"Done").Get()), S_OK);
  EXPECT_THAT(
      frame_->TakeLines(),
      ElementsAre(
          HasSubstr(R"(messageType="messageQuestion" messageButtons="buttonsYesNo" messageDefault="buttonNo")"),
          HasSubstr(R"(messageType="messageInformation" messageButtons="buttonsOk" messageDefault="buttonOk")")));
}

}  // namespace dtm
