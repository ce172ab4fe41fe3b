/*
 * Checks that the user hears of a real outage, but not of an exchange that the DTM or the frame
 * cut short itself. The LookForAlarm tests start with the worker in the middle of an unanswered
 * exchange, interrupt it in different ways and expect no error line. The last test breaks the link
 * under a running series of readings and expects the message.
 */
#include "dtm/connection/ConnectedDevice.h"

#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "dtm/requests/OnlineValues.h"

namespace dtm {

namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// A window is open, and the worker looks for an alarm at a detector that owes its answer.
class LookForAlarm : public DtmTest {
 protected:
  LookForAlarm() {
    Clock::SetSpeed(10);
    BringIntoService();
    Core().GetUIManager().RegisterControl(u"View", u"1", view_.Get());
    Push([](CDTMCoreImpl& core) { ReachDevice(core); });
    Finish();
    frame_->TakeLines();
    // The first connection is complete and its lines are dropped, so the tests see only what
    // follows. Answers stop until one request hangs, and then come again, so that later requests
    // can succeed.
    channel_->SetAnswers(CommunicationChannel::Answers::kNever);
    Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
    channel_->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
  }

  ~LookForAlarm() override { Clock::SetSpeed(1); }

  // Waits until the worker has ended the look.
  void Finish() {
    // The work holds a reference to this local event, so the wait must last until the event is
    // set.
    Event done(Event::Reset::kManual);
    Push([&](CDTMCoreImpl&) { done.Set(); });
    Wait::For(done, Clock::kForever, Pump::kMessages);
    dtm_->FinishEvents();
  }

  const ComPtr<Listener> view_ = MakeCom<Listener>();
};

// Loses the connection inside the next command 0, when it is told to.
class LooseEnd : public IHartDevice {
 public:
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    // The exchange with false pulls the link once only, so the command 0 of the next connection
    // gets its answer.
    if (command == 0 && is_pulled.exchange(false)) channel->LoseConnection();
    Clock::Sleep(Clock::milliseconds(400));
    return detector_.Exchange(command, data);
  }

  const ComPtr<CommunicationChannel> channel = MakeCom<CommunicationChannel>(*this);
  std::atomic<bool> is_pulled = false;

 private:
  SimulatedDetector detector_;
};

}  // namespace

TEST_F(LookForAlarm, TakesANewAddressForNoOutage) {
  EXPECT_TRUE(DtmInstance(dtm_, frame_).SetParameters(u"PUMP 8", u"6"));
  Finish();
  Push([](CDTMCoreImpl& core) { EXPECT_TRUE(ReachDevice(core)); });
  Finish();
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(HasSubstr("OnErrorMessage"))));
}

TEST_F(LookForAlarm, LeavesTheConnectionWhenTheLastWindowCloses) {
  // IsExpected would also be true after a new connection. Only the unchanged number shows that the
  // old one was kept.
  const auto connection = Core().GetHartAccess().GetConnectionNumber();
  Core().GetUIManager().UnregisterControl(u"1");
  Finish();
  EXPECT_TRUE(Core().GetConnectedDevice().IsExpected());
  EXPECT_EQ(Core().GetHartAccess().GetConnectionNumber(), connection);
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(HasSubstr("OnErrorMessage"))));
}

TEST_F(LookForAlarm, KnowsThatTheFrameTookItsChannel) {
  Core().ReleaseCommunication();
  Finish();
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(HasSubstr("OnErrorMessage"))));
}

// A reading first asks whether somebody has changed a setting.
TEST_F(DtmTest, TellsOfALinkThatWasLostBeforeAReading) {
  Clock::SetSpeed(50);
  LooseEnd device;
  device.channel->SetAnswers(CommunicationChannel::Answers::kLater);
  BringIntoService(device.channel);
  const auto view = MakeCom<Listener>();
  Core().GetUIManager().RegisterControl(u"View", u"1", view.Get());
  const auto read_for = [&](std::chrono::minutes time) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Event never(Event::Reset::kManual);
    for (const auto end = Clock::Elapsed() + time; Clock::Elapsed() < end;) {
      dtm_->ReadParameterFromDevice(2, Bstr(u"View").Get(), ids::VAR_sensorValue_1, VARIANT_FALSE, &accepted);
      // Nobody sets this event: the wait is a pause of one second that still serves messages, so
      // readings are asked for about once a second.
      Wait::For(never, std::chrono::seconds(1), Pump::kMessages);
    }
  };
  Push([](CDTMCoreImpl& core) { ReachDevice(core); });
  // Two minutes are longer than the minute for which a link must hold before its loss is news
  // again.
  read_for(std::chrono::minutes(2));
  frame_->TakeLines();
  device.is_pulled = true;
  read_for(std::chrono::minutes(1));
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("The connection to the device was lost. It is there again.")));
  Clock::SetSpeed(1);
  // The channel refers to the local device, so the DTM must end before the device goes out of
  // scope.
  EndDtm();
}

}  // namespace dtm
