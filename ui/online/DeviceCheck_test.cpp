/*
 * Checks what an online window tells its user while the DTM checks the device, and when the user
 * may go on. The tests disturb a simulated detector, its link, or the frame, and then wait for
 * texts, readings and messages. Some use two windows on the same DTM: the inherited helpers act on
 * the current one, and GoToOther exchanges it with the second. In those tests the order of
 * opening, swapping and closing decides which window a check is about.
 */
#include <QProgressBar>
#include <QPushButton>
#include <algorithm>

#include "ui/OnlineControl_test.h"

namespace dtm {

namespace {

class DeviceCheck : public OnlineControl {
 protected:
  // Opens a second window, and goes on there.
  void OpenOther() {
    // Swaps first, so that the present window is kept and the new one takes the free place. The
    // second window must be closed before this is called again.
    GoToOther();
    Check(CreateObject(prog_id_, control_));
    widget_ = Place(control_, other_window_);
    ASSERT_EQ(Init(control_, u"8", workplace_.GetDtm().Get()), std::pair(S_OK, true));
  }
  void GoToOther() {
    std::swap(control_, other_control_);
    std::swap(widget_, other_widget_);
  }

 private:
  ComPtr<IDtmActiveXControl> other_control_;
  QWidget other_window_;
  QWidget* other_widget_ = nullptr;
};

}  // namespace

TEST_F(DeviceCheck, ShowsHowFarItIsAndLetsTheUserGoOn) {
  // Makes the check last long enough for its progress to be seen.
  workplace_.GetDetector().SetLinkSpeed(1200);
  Open();
  EXPECT_FALSE(IsFree());
  const auto* progress = widget_->findChild<QProgressBar*>();
  EXPECT_TRUE(WaitUntil([&] { return progress->isVisible() && progress->value() > 0; }));
  TakePicture("1");
  // The link breaks in the middle of the check. The user must get free all the same, and readings
  // must follow without opening the window again.
  workplace_.GetChannel().LoseConnection();
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  EXPECT_FALSE(progress->isVisible());
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0 && Shows("Connected"); }));
  Close();
}

TEST_F(DeviceCheck, RefusesAnotherDeviceAndTakesTheRightOneLater) {
  auto& detector = workplace_.GetDetector();
  detector.SetIdentity(1, 2, 3);
  Open();
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Settle();
  TakePicture("1");
  EXPECT_TRUE(WaitUntil([&] {
    return std::ranges::any_of(frame_->TakeLines(),
                               [](const auto& line) { return line.find("Another device is connected") != line.npos; });
  }));
  // Zero stands for no reading: values of the wrong device must not show.
  EXPECT_EQ(GetReading(), 0);
  // The window stays open, so the DTM has to find out by itself that the right device answers now.
  detector.SetIdentity(0xE3, 0x73, 1);
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Close();
}

// The detector refuses its settings, and an engineer wants to see the gas all the same.
TEST_F(DeviceCheck, ShowsTheReadingsOfADetectorThatStaysBusy) {
  constexpr int kForLong = 1'000'000;
  auto& detector = workplace_.GetDetector();
  // Waits for the reading to change so many times, which shows that it is still being read. Since
  // last begins at 0, the first reading counts as a change: moves(2) needs one reading and then a
  // different one.
  const auto moves = [this](int times) {
    for (double last = 0; times > 0; --times) {
      if (!WaitUntil([&] { return GetReading() > 0 && GetReading() != last; })) return false;
      last = GetReading();
    }
    return true;
  };
  // The dashes stand in a field that has no value yet.
  const auto has_all = [this] {
    return std::ranges::none_of(FindReadings(), [](auto* shown) { return shown->text() == "- - -"; });
  };
  // The detector gets busy before the window opens in the first pass, and after all readings have
  // shown in the second.
  for (const bool is_open : {false, true}) {
    if (is_open) {
      Open();
      EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0 && has_all(); }));
    }
    detector.SetBusy(kForLong);
    if (!is_open) Open();
    EXPECT_TRUE(WaitUntilTold("The device stays busy"));
    EXPECT_TRUE(WaitUntil([&] { return IsFree() && Shows("Some values can't be read yet"); }));
    EXPECT_TRUE(moves(2));
    // Drops the messages up to here. From now on, neither progress nor the busy device may be
    // reported again, even though the link is lost once more below.
    frame_->TakeLines();
    EXPECT_TRUE(moves(10));
    EXPECT_TRUE(IsFree());
    EXPECT_FALSE(has_all());
    TakePicture(is_open ? "2" : "1");
    workplace_.GetChannel().LoseConnection();
    EXPECT_TRUE(moves(10));
    for (const auto& line : frame_->TakeLines()) {
      EXPECT_FALSE(line.starts_with("OnProgress") || line.find("stays busy") != line.npos) << line;
    }
    detector.SetBusy(0);
    // Once the detector takes requests again, the missing values have to follow by themselves.
    EXPECT_TRUE(WaitUntil(has_all));
    Close();
  }
}

// A page of a method waits for its user in another window, and the link was lost meanwhile.
TEST_F(DeviceCheck, TellsWhyTheUserWaitsForAnotherWindow) {
  Open();
  Start("Calibration of sensor 1", "Start calibration of sensor 1");
  ASSERT_TRUE(WaitFor("Starts the calibration"));
  workplace_.GetChannel().LoseConnection();
  // One of these is enough, since the reason may change while the DTM looks for the device.
  constexpr const char* kReasons[] = {"Reading from the device", "Checking which device answers",
                                      "The device can't be read", "Another window runs a method"};
  // In the first pass the second window closes while it still waits. In the second it stays open,
  // to see it get free when the method is cancelled.
  for (const bool waits_in_vain : {true, false}) {
    OpenOther();
    for (const auto* news : {u"<DTMInfo languageChanged='1'/>", u"<DTMInfo state='CommunicationSet'/>"}) {
      control_.As<IUpdateUI>()->UpdateUI(1, Variant::Of(std::u16string(news)));
      const auto begin = Clock::Elapsed();
      WaitUntil([&] {
        // The function serves to check at each poll, not to wait for something: for 30 s the user
        // must be held up and told why. A failure ends it early.
        EXPECT_FALSE(IsFree());
        const bool has_reason = std::ranges::any_of(kReasons, [this](const auto* reason) { return Shows(reason); });
        EXPECT_TRUE(has_reason);
        return HasFailure() || Clock::Elapsed() - begin > std::chrono::seconds(30);
      });
      workplace_.GetChannel().LoseConnection();
    }
    TakePicture("1");
    if (waits_in_vain) Close();
    GoToOther();
  }
  // The loop has gone back to the first window, where the method's page is open.
  Press("Cancel");
  GoToOther();
  EXPECT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  EXPECT_FALSE(Shows("Reading from the device"));
  Close();
  GoToOther();
  Close();
}

TEST_F(DeviceCheck, TellsOfAMethodInAnotherWindow) {
  constexpr auto kReason = "Another window runs a method";
  Open();
  OpenOther();
  Start("Calibration of sensor 1", "Start calibration of sensor 1");
  ASSERT_TRUE(WaitFor("Starts the calibration"));
  EXPECT_FALSE(Shows(kReason)) << "its user knows";
  GoToOther();
  EXPECT_TRUE(WaitUntil([&] { return Shows(kReason); }));
  Close();
  // Opens the second window anew, while the method in the first still runs. It gets no news of the
  // start and has to learn of it in another way.
  Open();
  EXPECT_TRUE(Shows(kReason)) << "also to who comes later";
  TakePicture("1");
  GoToOther();
  Press("Cancel");
  GoToOther();
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0 && !Shows(kReason); }));
  Close();
  GoToOther();
  EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

// The DTM already looks for the device again, unseen, when another window opens.
TEST_F(DeviceCheck, TellsEachWindowThatTheDeviceIsGone) {
  const auto is_lost = [&] { return IsFree() && Shows("The device can't be read"); };
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  workplace_.GetDetector().SetGone(true);
  ASSERT_TRUE(WaitUntil(is_lost));
  // Slow answers stretch the search for the device, so that the windows below can open in the
  // middle of it.
  workplace_.GetDetector().SetAnswerDelay(std::chrono::seconds(2));
  for (int i = 0; i < 10; ++i) {
    const auto begin = Clock::Elapsed();
    // Opens the window a little later in each pass, from 0 to 4.5 s, to meet the search at
    // different moments. For i = 3 it waits 1.5 s.
    WaitUntil([&] { return Clock::Elapsed() - begin > i * std::chrono::milliseconds(500); });
    OpenOther();
    EXPECT_TRUE(WaitUntil(is_lost)) << i;
    Close();
    GoToOther();
  }
  Close();
}

// A transfer holds up the readings of a slow link.
TEST_F(DeviceCheck, TellsOfATransferWhileTheReadingsStandStill) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  workplace_.GetDetector().SetLinkSpeed(1200);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  // The second request is accepted while the first is still under way and waits behind it.
  for (const auto* id : {u"1", u"2"}) {
    workplace_.GetDtm().As<IDtmOnlineParameter>()->UploadRequest(Bstr(id).Get(), nullptr, &accepted);
    ASSERT_EQ(accepted, VARIANT_TRUE);
  }
  EXPECT_TRUE(WaitUntil([&] { return GetReading() == 0 && Shows("Values are being transferred"); }));
  TakePicture("1");
  EXPECT_TRUE(WaitUntilTold("OnUploadFinished 1"));
  Settle();
  // The end of the first upload must not clear the text while the other one is still to be done.
  EXPECT_TRUE(Shows("Values are being transferred")) << "the second one";
  Close();
  Open();
  EXPECT_TRUE(Shows("Values are being transferred")) << "also to who comes later";
  TakePicture("2");
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  EXPECT_TRUE(WaitUntil([&] { return !Shows("Values are being transferred"); }));
  Close();
}

TEST_F(DeviceCheck, TellsOnceOfALinkThatComesAndGoes) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  frame_->TakeLines();
  auto& channel = workplace_.GetChannel();
  std::atomic<int> answers = 0;
  channel.SetDamage([&](auto&) {
    // Every fifth answer breaks the link, so it keeps recovering and failing for the two minutes.
    // The user is to get one message for all of this, not one for each break.
    if (++answers % 5 == 0) channel.LoseConnection();
  });
  const auto begin = Clock::Elapsed();
  WaitUntil([&] { return Clock::Elapsed() - begin > std::chrono::minutes(2); });
  std::vector<std::string> messages;
  std::ranges::copy_if(frame_->TakeLines(), std::back_inserter(messages),
                       [](const auto& line) { return line.starts_with("OnErrorMessage"); });
  EXPECT_EQ(messages.size(), 1u) << testing::PrintToString(messages);
  // The function refers to a local counter and must be gone before the test ends.
  channel.SetDamage({});
  Close();
}

// Somebody else has the data set, and a sensor is blind to gas.
TEST_F(DeviceCheck, LetsTheUserEndACalibrationThoughTheDeviceIsLocked) {
  // The frame refuses the lock, so the window opens without the right to edit.
  frame_->Set("LockDataSet", {.accepts = false});
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  EXPECT_TRUE(Shows("Device locked"));
  ShowView("Calibration of sensor 1");
  // A text that no button in the view has counts as not enabled, so this can be polled while the
  // view is still loading.
  const auto is_enabled = [&](const char* text) {
    const auto buttons = FindInView<QPushButton>();
    const auto found = std::ranges::find(buttons, text, [](const auto* button) { return button->text(); });
    return found != buttons.end() && (*found)->isEnabled();
  };
  // Ending a calibration has to be possible without the lock, while starting one is not.
  EXPECT_TRUE(WaitUntil([&] { return is_enabled("Abort calibration"); }));
  EXPECT_FALSE(is_enabled("Start calibration of sensor 1"));
  EXPECT_TRUE(
      WaitUntil([&] { return Shows("The data set was locked when this window opened. To edit, open it again."); }));
  TakePicture("1");
  Close();
  frame_->Set("LockDataSet", {});
}

}  // namespace dtm
