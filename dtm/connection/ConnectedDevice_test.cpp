#include "dtm/connection/ConnectedDevice.h"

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
    channel_->SetAnswers(CommunicationChannel::Answers::kNever);
    Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
    channel_->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
  }

  ~LookForAlarm() override { Clock::SetSpeed(1); }

  // Waits until the worker has ended the look.
  void Finish() {
    Event done(Event::Reset::kManual);
    Push([&](CDTMCoreImpl&) { done.Set(); });
    Wait::For(done, Clock::kForever, Pump::kMessages);
    dtm_->FinishEvents();
  }

  const ComPtr<Listener> view_ = MakeCom<Listener>();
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

}  // namespace dtm
