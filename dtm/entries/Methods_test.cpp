/*
 * Runs methods of the device through the DTM's COM entries against a simulated detector, and
 * checks what the users, the frame and the detector get to know. The fixture registers a view as
 * the control "View" with id "1"; it collects pages and ends, and sets an event that wakes the
 * waiting test. The tests pump messages while they wait, and answer by sending a page back. The
 * clock's speed is shared, so a test that raises it sets it back to 1. The last part lets two
 * users act at random over a link that loses and damages telegrams.
 */
#include <random>

#include "DtmSpecific/DetectorDescription.h"
#include "dtm/Dtm_test.h"
#include "dtm/requests/OnlineValues.h"
#include "platform/Format.h"

namespace dtm {

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// A control whose user reads each page, and answers when the test says so.
class MethodView : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL*) override { return S_OK; }
  // Each notification sets the event, also one that is not recorded, so a waiter has to check its
  // condition again after it wakes.
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    const auto page = value.text.value_or(u"");
    const bool is_waiting = page.find(u"Please wait") != page.npos;  // with nothing to answer
    if (code == static_cast<std::int32_t>(NotificationCode::kMethodPage) && !is_waiting) {
      pages.push_back(page);
      // Runs before the event is set: when a waiting test wakes, the callback has already dealt
      // with the page.
      if (on_page) on_page(pages.back());
    }
    if (code == static_cast<std::int32_t>(NotificationCode::kMethodEnded)) ++ended;
    told.Set();
    return S_OK;
  }

  std::function<void(std::u16string_view page)> on_page;
  std::vector<std::u16string> pages;
  int ended = 0;
  // Several notifications can merge into one wake, so tests look at the pages and the count of
  // ends and don't count wakes.
  Event told{Event::Reset::kAutomatic};
};

// Loses and damages telegrams, and lets the detector refuse requests, while it is bad. Knows what has come through.
class BadLink : public IHartDevice {
 public:
  explicit BadLink(SimulatedDetector& detector) : detector_(detector) {}

  // One draw from 0 to 79 picks the fault, and 80 stands for none. With 0 and 1 the detector never
  // sees the request, and 2 to 4 refuse it in the detector's place. With 5 and 6 the detector has
  // carried it out, but the answer is lost or cut to half.
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    constexpr std::uint8_t kRefusals[] = {2, 7, 16, 32, 64};
    // Noted before a fault is applied, so an order that gets lost counts as well. The first byte
    // is the sensor, counted from 0.
    if (command == 192 || command == 194) ordered_at[data[0]] = Clock::Elapsed();
    const auto fault = is_bad ? random_() % 80 : 80;
    if (fault == 0) return std::nullopt;
    if (fault == 1) return HartAnswer{0x88, 0, {}};
    if (fault < 5) return HartAnswer{kRefusals[random_() % std::size(kRefusals)], 0, {}};
    // Comes after the faults that stop a request, so it tells just of steps that the detector
    // gets, even if their answer is lost afterwards.
    if (command == 194 && on_step) on_step(data[0]);
    auto answer = detector_.Exchange(command, data);
    if (fault == 5) return std::nullopt;
    if (fault == 6) answer->data.resize(answer->data.size() / 2);
    // The size check leaves out halved answers: 5 bytes become 2. Bytes 0x41 and 0xC8 are kept as
    // 0x41C8, the form that kGases uses.
    if (command == 138 && answer->data.size() == 5) gas_for_step[data[0]] = answer->data[1] << 8 | answer->data[2];
    // A lost answer has returned above and a halved one has a single byte, so these hold only
    // modes that the DTM has really been told.
    if (command == 158 && answer->data.size() == 2) told_modes[data[0]] = modes_for_step[data[0]] = answer->data[1];
    return answer;
  }

  std::atomic<bool> is_bad = false;
  std::function<void(std::uint8_t sensor)> on_step;
  std::atomic<int> told_modes[2] = {1, 1};
  std::atomic<int> modes_for_step[2] = {};  // told since a user has agreed to a step
  std::atomic<int> gas_for_step[2] = {};    // likewise, the first bytes of the value
  // A million milliseconds, nearly 17 minutes, before the clock's zero. A sensor that never got an
  // order thus passes the test for "more than a minute ago" from the start.
  std::atomic<Clock::milliseconds> ordered_at[2] = {Clock::milliseconds(-1000000), Clock::milliseconds(-1000000)};

 private:
  SimulatedDetector& detector_;
  std::minstd_rand random_;
};

class MethodEntries : public DtmTest {
 protected:
  // The messages of the start are dropped, so that a test sees only what it causes itself.
  MethodEntries() {
    BringIntoService();
    Core().GetUIManager().RegisterControl(u"View", u"1", view_.Get());
    frame_->TakeLines();
  }

  // A refused method is no failed call: the entry gives S_OK, and the flag tells whether the
  // method was queued.
  bool Run(std::u16string_view method) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(dtm_->RunMethod(Bstr(u"View").Get(), Bstr(method).Get(), &accepted), S_OK);
    return accepted == VARIANT_TRUE;
  }
  // The entry also reports success when there is nothing to cancel, so this can be called at any
  // time.
  void Cancel() {
    VARIANT_BOOL done = VARIANT_FALSE;
    EXPECT_EQ(dtm_->CancelMethod(Bstr(u"View").Get(), &done), S_OK);
    EXPECT_EQ(done, VARIANT_TRUE);
  }
  HRESULT Answer(std::u16string_view page) {
    VARIANT_BOOL done = VARIANT_FALSE;
    return dtm_->SetMethodResponse(Bstr(page).Get(), &done);
  }
  // True means only that the DTM agrees to release. The channel is free once the frame has got
  // OnPreparedToReleaseCommunication, which callers wait for.
  bool Release() {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->PrepareToReleaseCommunication(&accepted);
    return accepted == VARIANT_TRUE;
  }
  // Nobody sets the event, so the wait lasts its whole time and serves messages meanwhile.
  static void WaitALittle() {
    Event never(Event::Reset::kManual);
    Wait::For(never, std::chrono::seconds(2), Pump::kMessages);
  }
  // Looks at the condition before it waits, so a page that is already there does not block. The
  // condition has to depend on something that sets the view's event, or nothing wakes the loop.
  template <typename Condition>
  void WaitUntil(Condition condition) {
    while (!condition()) Wait::For(view_->told, Clock::kForever, Pump::kMessages);
  }
  // Counts the pages since a test last cleared the list.
  void WaitForPage(std::size_t count) {
    WaitUntil([&] { return view_->pages.size() >= count; });
  }
  // The count of ends is not cleared along with the pages, so a test with several runs passes the
  // total so far.
  void WaitForEnd(int count) {
    WaitUntil([&] { return view_->ended >= count; });
  }

  const ComPtr<MethodView> view_ = MakeCom<MethodView>();
};

}  // namespace

TEST_F(MethodEntries, RunAMethodWithItsPages) {
  EXPECT_TRUE(Run(u"METHOD_Clear_Config_Chg_Flag"));
  WaitForPage(1);
  // Text that is no page is turned down and leaves the waiting page open, as the next answer
  // shows.
  EXPECT_EQ(Answer(u"no page"), E_FAIL);
  EXPECT_EQ(Answer(view_->pages[0]), S_OK);
  EXPECT_EQ(Answer(view_->pages[0]), S_OK) << "a second click is no answer to the next page";
  WaitForPage(2);
  // The method still waits on its second page, so the repeated answer was accepted but not used.
  EXPECT_EQ(view_->ended, 0);
  Answer(view_->pages[1]);
  WaitForEnd(1);
  EXPECT_EQ(view_->pages.size(), 2u);
  EXPECT_FALSE(Run(u"no method"));
}

// Also a method that still waits behind another.
TEST_F(MethodEntries, CancelWhatWasStarted) {
  // The first method stops at its page, which keeps the second one in the queue.
  EXPECT_TRUE(Run(u"warning_message"));
  EXPECT_TRUE(Run(u"return_to_normal"));
  WaitForPage(1);
  Cancel();
  WaitForEnd(2);
  // Two ends but one page: the queued method is reported as ended without ever having started.
  EXPECT_EQ(view_->pages.size(), 1u);
  Cancel();

  EXPECT_TRUE(Run(u"warning_message")) << "the last cancel was for nobody";
  WaitForPage(2);
  Cancel();
  WaitForEnd(3);

  EXPECT_TRUE(Run(u"warning_message"));
  EXPECT_TRUE(Run(u"return_to_normal"));
  WaitForPage(3);
  VARIANT_BOOL done = VARIANT_FALSE;
  // This name has no registered control and so no id, and nothing is cancelled. With an empty
  // name, the missing id means all controls.
  dtm_->CancelMethod(Bstr(u"Gone").Get(), &done);
  EXPECT_EQ(view_->ended, 3);
  dtm_->CancelMethod(Bstr().Get(), &done);  // no name means all
  EXPECT_EQ(done, VARIANT_TRUE);
  // Three ends from before, one for the running method and one for the queued one.
  WaitForEnd(5);
  EXPECT_EQ(view_->pages.size(), 3u);
}

// The second user learns at once that he has to wait.
TEST_F(MethodEntries, BelongToTheControlThatStartedThem) {
  const auto other = MakeCom<MethodView>();
  Core().GetUIManager().RegisterControl(u"Other", u"2", other.Get());
  EXPECT_TRUE(Run(u"warning_message"));
  WaitForPage(1);
  frame_->TakeLines();
  // Starts as true, so that false below can only come from the entry.
  VARIANT_BOOL done = VARIANT_TRUE;
  dtm_->RunMethod(Bstr(u"Other").Get(), Bstr(u"METHOD_Calibrate_Abort").Get(), &done);
  EXPECT_EQ(done, VARIANT_FALSE);
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Another window runs a method")));
  // Neither a cancel by the other control nor its closing may touch this method. The second page,
  // after the answer below, proves that it goes on.
  dtm_->CancelMethod(Bstr(u"Other").Get(), &done);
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
  // After the release the queue takes no more requests, so the start is refused at once and not
  // left waiting for a connection.
  EXPECT_FALSE(Run(u"METHOD_Calibrate_Start1"));
  EXPECT_TRUE(frame_->WaitFor("OnErrorMessage GD-1 There is no connection to the device."));
}

TEST_F(MethodEntries, EndAMethodWhoseControlIsGone) {
  Clock::SetSpeed(100);
  EXPECT_TRUE(Run(u"warning_message"));
  WaitForPage(1);
  Core().GetUIManager().UnregisterControl(u"1");
  Event served(Event::Reset::kManual);
  // This request stands behind the method in the queue. It is served only after the method has
  // ended, though nobody has answered its page.
  Push([&](auto&) { served.Set(); });
  Wait::For(served, Clock::kForever, Pump::kMessages);
  Clock::SetSpeed(1);
}

// The next control has the name of the first one, but nothing to do with its method: it gets neither a page that nobody
// would answer, nor the end of the method. Until the method has ended, it learns why it has to wait.
TEST_F(MethodEntries, EndAMethodWhoseControlIsOpenedAnew) {
  Clock::SetSpeed(20);
  EXPECT_TRUE(Run(u"METHOD_Calibrate_Start1"));
  WaitForPage(1);
  // Without answers the method hangs in a request to the device, so it can't end at once when its
  // control closes below.
  channel_->SetAnswers(CommunicationChannel::Answers::kNever);
  Answer(view_->pages[0]);
  Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
  const auto next = MakeCom<MethodView>();
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm_->UnregisterActiveXControl(Bstr(u"1").Get(), VARIANT_FALSE, &accepted);
  // The new control takes over both the name and the id, so neither of them tells it apart from
  // the one that started the method.
  dtm_->RegisterActiveXControl(Bstr(u"View").Get(), Bstr(u"1").Get(), next.Get(), VARIANT_FALSE, &accepted);
  EXPECT_FALSE(Run(u"METHOD_Calibrate_Start2"));
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("An earlier method of the device has not ended yet")));

  Event served(Event::Reset::kManual);
  // Served once the old method has given up. From then on the new control can start one of its
  // own.
  Push([&](auto&) { served.Set(); });
  EXPECT_TRUE(Wait::For(served, kLongTime, Pump::kMessages));
  EXPECT_TRUE(Run(u"warning_message"));
  while (next->pages.empty()) Wait::For(next->told, Clock::kForever, Pump::kMessages);
  // Neither the end of the old method nor one of its own may have come, since its own method waits
  // at its page.
  EXPECT_EQ(next->ended, 0);
  Clock::SetSpeed(1);
}

TEST_F(MethodEntries, LeaveNoControlLockedWhenTheDtmEnds) {
  EXPECT_TRUE(Run(u"warning_message"));
  EXPECT_TRUE(Run(u"return_to_normal"));
  WaitForPage(1);
  dtm_->Terminate();
  // There is no wait in between: by the time Terminate returns, the running and the queued method
  // must both have reported their end.
  EXPECT_EQ(view_->ended, 2);
}

// The user cancels in the middle of a calibration, or the frame takes its channel back. The calibration waits for the
// user, or for an answer that never comes.
TEST_F(MethodEntries, TellOfASensorThatIsLeftInCalibration) {
  Clock::SetSpeed(100);
  int ended = 0;
  // Four rounds: the calibration waits for the user or for a silent device, and is stopped by a
  // cancel or by the release alone.
  for (const bool is_silent : {false, true}) {
    for (const bool is_cancelled : {false, true}) {
      view_->pages.clear();
      // The round before may have left the channel silent.
      channel_->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
      EXPECT_TRUE(Run(u"METHOD_Calibrate_Start2"));
      WaitForPage(1);
      Answer(view_->pages[0]);
      WaitForPage(2);
      if (is_silent) {
        channel_->SetAnswers(CommunicationChannel::Answers::kNever);
        Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
      }
      // Older messages are dropped here, so the warning checked below must come from the cancel or
      // the release.
      frame_->TakeLines();
      if (is_cancelled) {
        Cancel();
        WaitForEnd(ended + 1);
      }
      EXPECT_TRUE(Release());
      EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
      EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Sensor 2 may not be measuring")));
      // One end for each round, whichever way it was stopped: after a cancel, the release must not
      // add another.
      WaitForEnd(++ended);
      VARIANT_BOOL released = VARIANT_FALSE;
      dtm_->ReleaseCommunication(&released);
      // Connects again for the next round, as the release has taken the channel away.
      DtmInstance(dtm_, frame_).Connect(channel_.Get());
    }
  }
  Clock::SetSpeed(1);
}

// The everyday way: a step has come to its end, and the engineer goes, at once or after a while.
TEST_F(MethodEntries, TellOfACalibrationThatWaits) {
  Clock::SetSpeed(100);
  VARIANT_BOOL done = VARIANT_FALSE;
  // The request queued after the closing shows when the work before it is done. Only then are the
  // events finished and the frame's messages complete.
  const auto close = [&] {
    dtm_->UnregisterActiveXControl(Bstr(u"1").Get(), VARIANT_FALSE, &done);
    Event served(Event::Reset::kManual);
    Push([&](auto&) { served.Set(); });
    Wait::For(served, Clock::kForever, Pump::kMessages);
    dtm_->FinishEvents();
  };
  const auto release = [&] {
    EXPECT_TRUE(Release());
    EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
  };
  EXPECT_TRUE(Run(u"METHOD_Calibrate_Start2"));
  WaitForPage(1);
  Answer(view_->pages[0]);
  WaitForEnd(1);
  dtm_->FinishEvents();
  const auto is_told = Contains(HasSubstr("Sensor 2 may not be measuring"));
  // Taking the lines empties them, so the end of the step, the closing of the control and the
  // release must each bring a warning of their own.
  EXPECT_THAT(frame_->TakeLines(), is_told);
  close();
  EXPECT_THAT(frame_->TakeLines(), is_told);
  release();
  EXPECT_THAT(frame_->TakeLines(), is_told);

  dtm_->ReleaseCommunication(&done);
  DtmInstance(dtm_, frame_).Connect(channel_.Get());
  // Goes straight to the detector, so the DTM learns of it only by asking. Index 1 is the sensor
  // that messages call 2.
  detector_.Exchange(193, std::array<std::uint8_t, 1>{1});  // somebody ends it
  Clock::Sleep(std::chrono::seconds(3));
  release();
  EXPECT_THAT(frame_->TakeLines(), Not(is_told));
  Clock::SetSpeed(1);
}

// The user leaves a page open, and somebody works at the detector's panel.
TEST_F(MethodEntries, TellOfASensorThatStopsMeasuringWhileAPageWaits) {
  Clock::SetSpeed(100);
  // Looks for up to a minute of the clock and takes the lines each time, so a message serves only
  // one check. A check for false lasts the whole minute.
  const auto is_told = [&](const char* text) {
    const auto begin = Clock::Elapsed();
    while (Clock::Elapsed() - begin < std::chrono::minutes(1)) {
      if (testing::Value(frame_->TakeLines(), Contains(HasSubstr(text)))) return true;
      WaitALittle();
    }
    return false;
  };
  // Works on the detector directly, past the DTM's channel, as somebody at the panel would. Index
  // 0 is sensor 1.
  const auto use_panel = [&](std::uint16_t command, std::uint8_t value) {
    detector_.Exchange(command, std::array<std::uint8_t, 2>{0, value});
  };
  Push([](auto& core) { ReachDevice(core); });
  for (const auto* method : {u"METHOD_Alarm_Acknowledge", u"METHOD_Calibrate_Abort"}) {
    SCOPED_TRACE(ToUtf8(method));
    view_->pages.clear();
    EXPECT_TRUE(Run(method));
    WaitForPage(1);
    EXPECT_FALSE(is_told("Sensor")) << "both measure";
    use_panel(181, 0);
    EXPECT_TRUE(is_told("Sensor 1 is switched off"));
    use_panel(181, 1);
    EXPECT_TRUE(is_told("Sensor 1 is switched on"));
    use_panel(192, 4);
    EXPECT_TRUE(is_told("Sensor 1 may not be measuring"));
    use_panel(193, 0);
    EXPECT_TRUE(is_told("Sensor 1 measures again"));
    Cancel();
    // The view keeps its count of ends over both methods, so the second one brings it to 2.
    WaitForEnd(method == std::u16string_view(u"METHOD_Alarm_Acknowledge") ? 1 : 2);
  }

  // Sends each page that has an ok button straight back, so that the calibration below runs to its
  // end without the test.
  view_->on_page = [this](std::u16string_view page) {
    if (page.find(u"tag=\"ok\"") != page.npos) Answer(page);
  };
  EXPECT_TRUE(Run(u"METHOD_Calibrate_Sensor"));
  WaitForEnd(3);
  EXPECT_FALSE(is_told("Sensor")) << "the pages of a calibration tell of it themselves";
  Clock::SetSpeed(1);
}

// Meanwhile, somebody at the panel has ended the calibration that the page tells of, and has begun his own.
TEST_F(MethodEntries, AskAgainOnAnOldPageOfACalibration) {
  Clock::SetSpeed(100);
  std::atomic<int> looks = 0;  // at the modes of both sensors
  // Changes nothing in the answers. It only counts those to command 158, to show when the DTM has
  // looked at the modes.
  channel_->SetDamage([&](const std::u16string& answer) { looks += answer.find(u"\"158\"") != answer.npos; });
  const auto use_panel = [&](std::uint16_t command, int seconds) {
    detector_.Exchange(command, std::array<std::uint8_t, 2>{0, 4});
    // Lets the given time pass in steps of two seconds: 14 makes seven waits, and 0 returns at
    // once.
    for (; seconds > 0; seconds -= 2) WaitALittle();
  };
  use_panel(192, 14);
  // The number tells which page asks the question. The second method shows another page first,
  // which has to be answered.
  const std::tuple<const char16_t*, const char*, std::size_t> cases[] = {
      {u"METHOD_Calibrate_Step1", "waits for the next step", 1}, {u"METHOD_Calibrate_Start1", "may be under way", 2}};
  int ended = 0;
  for (const auto& [method, question, number] : cases) {
    SCOPED_TRACE(ToUtf8(method));
    view_->pages.clear();
    EXPECT_TRUE(Run(method));
    if (number == 2) {
      WaitForPage(1);
      Answer(view_->pages[0]);
    }
    WaitForPage(number);
    use_panel(193, 0);
    // Waits until the DTM can have noticed that the calibration was ended, before a new one begins
    // below.
    for (const int before = looks; looks < before + 3;) WaitALittle();  // the first may have begun earlier
    use_panel(192, 30);
    Answer(view_->pages.back());
    // The old page's answer must lead to another page with the same question, and not to a step in
    // the calibration that somebody else has begun.
    WaitForPage(number + 1);
    EXPECT_THAT(ToUtf8(view_->pages.back()), HasSubstr(question));
    Cancel();
    WaitForEnd(++ended);
  }
  // The hook refers to a local counter, so it has to go before the test returns.
  channel_->SetDamage({});
  Clock::SetSpeed(1);
}

// Otherwise the user would do to the wrong detector what he was told to do, and also what he does next.
TEST_F(MethodEntries, TellOfACalibrationThatWaitsWhenAnotherDetectorAnswers) {
  Clock::SetSpeed(100);
  EXPECT_TRUE(Run(u"METHOD_Calibrate_Start2"));
  WaitForPage(1);
  Answer(view_->pages[0]);
  WaitForEnd(1);
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(HasSubstr("Another detector")))) << "it is the first one";

  const auto tag = Core().GetTag().GetValue();
  const auto read = [&] {
    Core().GetConnectedDevice().Reset();  // or the device would be left alone for a while
    Push([](auto& core) { PrepareOnlineValues(core); });
  };
  // Run in order, each against a new detector. The third case leaves a page open, which the fourth
  // one cancels before it asks for an upload.
  const std::pair<std::string, std::function<void()>> cases[] = {
      {"OnErrorMessage GD-1 Sensor 2 of the detector with", read},  // now there is another type of device
      {"device id 101.", read},
      {"device id 102.", [&] { Run(u"warning_message"); }},  // whose page waits
      {"device id 103.",
       [&] {
         EXPECT_EQ(Core().GetTag().GetValue(), tag) << "the new one may be the wrong one";
         Cancel();
         // The second end in this test: the first was that of the calibration step above.
         WaitForEnd(2);
         VARIANT_BOOL accepted = VARIANT_FALSE;
         dtm_->UploadRequest(Bstr(u"1").Get(), Bstr().Get(), &accepted);
       }},
  };
  std::uint32_t device_id = 100;
  for (const auto& [told, reach] : cases) {
    // The first round has id 100 and another device type. The later ones have the first type
    // again, with ids 101 to 103, which the messages have to name.
    detector_.SetIdentity(227, device_id == 100 ? 1 : 115, 1);
    detector_.SetDeviceId(device_id++);
    // The detector is exchanged before the connection breaks, so the DTM meets the new one when it
    // connects again.
    channel_->LoseConnection();
    reach();
    const auto is_told = [&](const std::string& line) { return line.find(told) != line.npos; };
    while (std::ranges::none_of(frame_->TakeLines(), is_told)) WaitALittle();
  }
  Clock::SetSpeed(1);
}

// While a page waits, nobody else asks the device whether it is still there.
TEST_F(MethodEntries, TakeALostAnswerForNoOutage) {
  Clock::SetSpeed(100);
  Push([](auto& core) { PrepareOnlineValues(core); });
  EXPECT_TRUE(Run(u"warning_message"));
  WaitForPage(1);
  std::atomic<int> answers = 0;
  channel_->SetDamage([&](std::u16string& answer) {
    // Only the first answer is lost. The test goes on after the third, when the DTM has asked
    // again and been answered.
    if (answers++ == 0) answer.clear();
  });
  while (answers < 3) WaitALittle();
  channel_->SetDamage({});
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(HasSubstr("OnErrorMessage"))));
  EXPECT_EQ(Core().GetStatus().GetState(), DtmState::kOnline);
  Clock::SetSpeed(1);
}

TEST_F(MethodEntries, EndCalibrationsAlsoWhenTheFrameIsInAHurry) {
  // The second byte of the answer to command 158 is the sensor's mode, and 1 means that it
  // measures.
  const auto measures = [&](std::uint8_t sensor) { return detector_.Exchange(158, std::array{sensor})->data[1] == 1; };
  for (std::uint8_t sensor = 0; sensor < 2; ++sensor) detector_.Exchange(192, std::array<std::uint8_t, 2>{sensor, 4});
  EXPECT_TRUE(Run(u"METHOD_Calibrate_Abort"));
  WaitForPage(1);
  Answer(view_->pages[0]);
  while (!measures(0)) Wait::For(view_->told, Clock::milliseconds(1), Pump::kMessages);
  // The release comes as soon as the first sensor measures. The method must still bring back the
  // second one before the channel is given up.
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
  // At this point the method can't be cancelled, so the release is refused, with a single message
  // that says why.
  EXPECT_FALSE(Release());
  EXPECT_THAT(frame_->TakeLines(), ElementsAre(HasSubstr("can't be cancelled")));
  Cancel();
  // This cancel does not end the method but leads to one more page, a notice that the user has to
  // confirm.
  WaitUntil([&] { return view_->pages.back().find(u"returned to automatic") != std::u16string::npos; });
  Cancel();  // he pressed twice, and has not read it yet
  // The second cancel must not remove the unread notice, so the method still holds the channel.
  EXPECT_FALSE(Release());
  Answer(view_->pages.back());
  WaitForEnd(1);
  EXPECT_TRUE(Release());
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
}

namespace {

// Two users at their windows, and a technician at the detector's panel. Each round, they and all around them do what
// they like. Then everybody comes to his end, and one user leaves.
class TwoPeople : public MethodEntries {
 protected:
  TwoPeople() {
    Clock::SetSpeed(500);
    // Replaces the fixture's channel by the one over the bad link, which is still good at this
    // time.
    ChangeChannel();
    link_.on_step = [this](std::uint8_t sensor) {
      ++steps;
      // A step may be sent only in the mode that its user saw. Read sets the told mode to 0 when
      // the user agrees, so this also fails if the DTM has not asked for the mode again since
      // then.
      EXPECT_EQ(link_.modes_for_step[sensor], seen_modes_[sensor]) << "sensor " << sensor + 1;
      const int gas = seen_gas_[sensor];
      const int present = link_.gas_for_step[sensor];
      EXPECT_TRUE(gas == 0 || present == 0 || gas == present) << "sensor " << sensor + 1;  // 0: an answer was lost
      // Counts the steps whose gas the user saw, so that the test can prove that the comparison
      // above had something to compare.
      gases += gas != 0;
    };
    for (auto& user : users_) {
      user.view->on_page = [this](std::u16string_view page) { Read(page); };
      Enter(user);
    }
  }
  ~TwoPeople() override { Clock::SetSpeed(1); }

  void DoWhatTheyLike() {
    is_patient_ = false;
    link_.is_bad = true;
    lines_.clear();
    // The order decides who starts first, and the other's start may be refused while that method
    // runs.
    std::ranges::shuffle(users_, random_);  // the first one gets his method
    started = {};
    for (auto& user : users_) {
      user.view->pages.clear();
      const auto method = ChooseMethod();
      dtm_->RunMethod(Bstr(user.name).Get(), Bstr(method).Get(), &done_);
      user.accepted += done_ == VARIANT_TRUE;
      accepted += done_ == VARIANT_TRUE;
      started += ToUtf8(method) + " ";
    }
    // Between 0 and 29 short waits. After each, trouble comes with a chance of 1 in 15 and an
    // order from the panel with 1 in 10.
    for (auto left = random_() % 30; left > 0; --left) {
      WaitALittle();
      if (OneIn(15)) MakeTrouble(users_[random_() % 2]);
      if (OneIn(10)) UsePanel();
    }
  }

  // Each accepted start ends once for its control.
  void ComeToTheirEnd() {
    is_patient_ = true;
    link_.is_bad = false;
    for (auto& user : users_) {
      Cancel(user);
      // The latest page may be answered many times over, as a repeated answer does not count for
      // the next page. A user who has closed his control gets no ends, so he is not waited for.
      while (user.view->ended < user.accepted && !user.is_gone) {
        if (!user.view->pages.empty()) Answer(user.view->pages.back());
        WaitALittle();
      }
      EXPECT_TRUE(user.view->ended == user.accepted || user.is_gone);
    }
    WaitForWorker();
    EXPECT_FALSE(Core().GetDeviceModel().GetMethods().IsMethodRunning());
    for (auto& user : users_) {
      if (!std::exchange(user.is_gone, false)) continue;
      // The ends of his methods never reached his view. Evening out the counts lets the next round
      // start balanced.
      user.view->ended = user.accepted;
      Enter(user);
    }
    bad_channel_->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
    if (std::exchange(may_lose_orders_, false)) {  // the DTM can't know whether an order has reached the detector
      // With the present time here, Leave does not insist on silence about a sensor that has last
      // told that it measures.
      for (auto& time : link_.ordered_at) time = Clock::Elapsed();
    }
    detector_.SetBusy(0);
  }

  // The user who leaves is told of each sensor that does not measure, and of no other, as far as the detector has told.
  void Leave() {
    Event go_on(Event::Reset::kManual);
    Event has_left(Event::Reset::kManual);
    int told_modes[2] = {};
    // Closing the control and the request after it are both queued before the worker goes on, so
    // nothing comes between them.
    Occupy(go_on);         // nobody else looks at the sensors meanwhile
    dtm_->FinishEvents();  // a message that the frame still shows does not come again
    Listen();
    // Keeps what the frame has been told in this round before the lines are cleared. Afterwards,
    // IsTold speaks only of messages that the closing has caused.
    for (std::size_t sensor = 0; sensor < 2; ++sensor) is_known_[sensor] |= IsTold(sensor);
    lines_.clear();
    const auto left_at = Clock::Elapsed();
    Close(users_[0]);
    Push([&](auto&) {
      // Copied right behind the work of the closing, before a later look at the sensors can change
      // the modes.
      std::ranges::copy(link_.told_modes, told_modes);
      has_left.Set();
    });
    go_on.Set();
    Wait::For(has_left, Clock::kForever, Pump::kMessages);
    dtm_->FinishEvents();
    Listen();
    Enter(users_[0]);
    for (std::size_t sensor = 0; sensor < 2; ++sensor) {
      SCOPED_TRACE("sensor " + std::to_string(sensor + 1) + testing::PrintToString(lines_));
      const int mode = told_modes[sensor];
      // A sensor that waits for its next step must be named each time somebody leaves, even if an
      // earlier message has named it.
      if (mode == 6 || mode == 10) {
        EXPECT_TRUE(IsTold(sensor));
        ++waiting;
      } else if (mode != 1) {
        // For the remaining modes an earlier warning is enough.
        EXPECT_TRUE(IsTold(sensor) || is_known_[sensor]);
      } else if (left_at - link_.ordered_at[sensor].load() > std::chrono::minutes(1)) {
        EXPECT_FALSE(IsTold(sensor));
        ++measuring;
      }
      // Forgotten as soon as the sensor measures, so that the next calibration needs a new
      // warning.
      is_known_[sensor] = mode != 1 && (IsTold(sensor) || is_known_[sensor]);
    }
  }

  std::string started;  // in this round
  int accepted = 0;
  std::atomic<int> steps = 0;  // of calibrations, that were sent
  std::atomic<int> gases = 0;  // that their users had seen
  int waiting = 0;             // sensors, when somebody left
  int measuring = 0;

 private:
  struct User {
    std::u16string name;
    std::u16string id;
    ComPtr<MethodView> view = MakeCom<MethodView>();
    int accepted = 0;
    bool is_gone = false;  // closed his control
  };

  bool OneIn(unsigned count) { return random_() % count == 0; }
  void Listen() { std::ranges::move(frame_->TakeLines(), std::back_inserter(lines_)); }
  bool IsTold(std::size_t sensor) const {
    const auto text = "Sensor " + std::to_string(sensor + 1) + " may not be measuring";
    return testing::Matches(Contains(HasSubstr(text)))(lines_);
  }
  void WaitForWorker() {
    Event served(Event::Reset::kManual);
    Push([&](auto&) { served.Set(); });
    Wait::For(served, Clock::kForever, Pump::kMessages);
    dtm_->FinishEvents();
  }
  void Enter(User& user) {
    dtm_->RegisterActiveXControl(Bstr(user.name).Get(), Bstr(user.id).Get(), user.view.Get(), VARIANT_FALSE, &done_);
  }
  void Close(const User& user) { dtm_->UnregisterActiveXControl(Bstr(user.id).Get(), VARIANT_FALSE, &done_); }
  void Cancel(const User& user) { dtm_->CancelMethod(Bstr(user.name).Get(), &done_); }
  void ChangeChannel() {
    Listen();
    // The old channel then stays in use, and nothing else changes.
    if (!Release()) return;  // a notice is to be read
    EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
    dtm_->ReleaseCommunication(&done_);
    DtmInstance(dtm_, frame_).Connect(bad_channel_.Get());
  }

  void Read(std::u16string_view text) {
    auto page = XmlDocument::FromText(text);
    // A patient user answers each page that has an ok button; otherwise one in ten is left open.
    if (!page.Select(u"//FdtButtonControl[@tag='ok']") || (!is_patient_ && OneIn(10))) return;
    if (auto choice = page.Select(u"//Response/Value/@value"); choice && OneIn(2)) choice.SetText(u"1");
    if (!is_patient_ && OneIn(15)) page.Select(u"//@clicked").SetText(u"cancel");
    for (std::size_t sensor = 0; sensor < 2; ++sensor) {
      const auto awaited =
          FormatText(u"Sensor %d waits for the next step of its calibration, in operating mode ", sensor + 1);
      if (const auto at = text.find(awaited); at != text.npos) {
        // The text goes on with the mode itself, so "6" gives 6 and anything else is taken as 10.
        seen_modes_[sensor] = text.substr(at + awaited.size()).starts_with(u"6") ? 6 : 10;
        link_.modes_for_step[sensor] = 0;
        seen_gas_[sensor] = 0;
        // A page with "Span gas value: 25.00" gives 0x41C8. Without a known value it stays 0,
        // which the check at the step lets pass.
        for (const auto& [gas, bytes] : kGases) {
          if (text.find(FormatText(u"Span gas value: %d.00", gas)) != text.npos) seen_gas_[sensor] = bytes;
        }
        // Like the mode, cleared before the answer goes out, as the DTM may ask the detector as
        // soon as it has the answer.
        link_.gas_for_step[sensor] = 0;
      }
    }
    Answer(page.Xml());
  }

  std::u16string_view ChooseMethod() {
    // Mostly goes on with a calibration that waits, sensor 1 before sensor 2, or steps would be
    // rare. One time in four it is passed over.
    for (std::size_t sensor = 0; sensor < 2; ++sensor) {
      const int mode = link_.told_modes[sensor];
      if ((mode == 6 || mode == 10) && !OneIn(4)) {
        return sensor == 0 ? u"METHOD_Calibrate_Step1" : u"METHOD_Calibrate_Step2";
      }
    }
    constexpr std::size_t kCalibrations = 7;  // are the first ones
    const auto methods = GetDetectorDescription().methods;
    // Half the draws come from the calibrations alone, so this relies on their place at the front
    // of the description.
    return methods[random_() % (OneIn(2) ? kCalibrations : methods.size())].name;
  }

  void MakeTrouble(User& user) {
    constexpr std::size_t kWithTheChannel = 3;  // the first ones
    const std::function<void()> troubles[] = {
        [&] { bad_channel_->LoseConnection(); },
        [&] { bad_channel_->SetAnswers(CommunicationChannel::Answers::kNever); },
        [&] { ChangeChannel(); },
        [&] { Cancel(user); },
        [&] {
          Close(user);
          user.is_gone = true;
        },
        [&] { detector_.Exchange(42, {}); },
        [&] { detector_.SetBusy(20); },
    };
    const auto trouble = random_() % std::size(troubles);
    // Relies on the order of the list: the first three entries disturb the channel, and an order
    // may get lost on the way.
    may_lose_orders_ |= trouble < kWithTheChannel;
    troubles[trouble]();
  }

  void UsePanel() {
    // Repeated entries raise the chance of an order: 3 in 7 for 190 and 2 in 7 for 194.
    constexpr std::uint16_t kOrders[] = {192, 193, 194, 194, 190, 190, 190};
    const auto order = kOrders[random_() % std::size(kOrders)];
    std::vector<std::uint8_t> data{static_cast<std::uint8_t>(random_() % 2)};
    if (order == 192) data.push_back(4);
    if (order == 190) {
      const auto bytes = kGases[random_() % std::size(kGases)].second;
      // The value goes out with its high byte first: 25 becomes 0x41, 0xC8, 0, 0 after the
      // sensor's number.
      data.insert(data.end(), {static_cast<std::uint8_t>(bytes >> 8), static_cast<std::uint8_t>(bytes), 0, 0});
    }
    // Does not pass through the link, so steps from the panel are not checked against what a user
    // has seen.
    detector_.Exchange(order, data);
  }

  // Values of the span gas with the first bytes of their numbers.
  static constexpr std::pair<int, int> kGases[] = {{25, 0x41C8}, {50, 0x4248}};

  std::mt19937 random_{1};
  BadLink link_{detector_};
  // Built on the link, which is built on the detector, so these members have to stay in this
  // order.
  const ComPtr<CommunicationChannel> bad_channel_ = MakeCom<CommunicationChannel>(link_);
  User users_[2] = {{u"First", u"11"}, {u"Second", u"12"}};
  VARIANT_BOOL done_ = VARIANT_FALSE;
  bool is_patient_ = false;              // reads each page, and goes on
  bool may_lose_orders_ = false;         // the channel, in this round
  std::vector<std::string> lines_;       // of the frame
  std::atomic<int> seen_modes_[2] = {};  // on the latest page for a step that a user has agreed to
  std::atomic<int> seen_gas_[2] = {};
  bool is_known_[2] = {};  // that the sensor does not measure
};

}  // namespace

TEST_F(TwoPeople, LeaveNobodyWaitingAndNoSensorBlindWithoutAWord) {
  constexpr int kRounds = 300;
  // Stops at the first failure, so that the trace names the round and the methods that led to it.
  for (int round = 0; round < kRounds && !HasFailure(); ++round) {
    DoWhatTheyLike();
    SCOPED_TRACE(std::to_string(round) + " " + started);
    ComeToTheirEnd();
    Leave();
  }
  std::cout << accepted << " runs, " << steps << " steps; left with " << waiting << " sensors that waited, "
            << measuring << " that measured\n";
  EXPECT_GT(accepted, kRounds / 2);
  // The checks sit behind conditions. These counts prove that each kind of case has come up.
  EXPECT_TRUE(steps > 0 && gases > 0 && waiting > 0 && measuring > 0);
}

TEST_F(MethodEntries, LetTheFrameAskTheUser) {
  frame_->Set("UserDialog", {.answer = u"<FDT resultMessage='buttonNo'/>"});
  std::int32_t answer = 0;
  EXPECT_EQ(dtm_->ShowMessageWithResult(2, Bstr(u"Title").Get(), Bstr(u"Sure?").Get(), 4, 6, &answer), S_OK);
  // The frame's buttonNo comes back as the number 7.
  EXPECT_EQ(answer, 7);
  // Without a place for the answer the user is not asked at all: the frame's lines below hold just
  // one question.
  EXPECT_EQ(dtm_->ShowMessageWithResult(2, Bstr(u"Title").Get(), Bstr(u"Sure?").Get(), 4, 6, nullptr), E_POINTER);
  EXPECT_EQ(dtm_->ShowMessage(9, Bstr(u"Title").Get(), Bstr(u"Done").Get()), S_OK);
  EXPECT_THAT(
      frame_->TakeLines(),
      ElementsAre(
          HasSubstr(R"(messageType="messageQuestion" messageButtons="buttonsYesNo" messageDefault="buttonNo")"),
          HasSubstr(R"(messageType="messageInformation" messageButtons="buttonsOk" messageDefault="buttonOk")")));
}

}  // namespace dtm
