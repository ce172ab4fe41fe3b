/*
 * Runs DTMs while no further thread can be had, and checks that uploads, notifications and closing
 * still come to their end. NoMoreThreads sets the limit for as long as it is in scope, so each
 * test prepares its DTMs before that.
 */
#include "DtmSpecific/MenuTable.h"
#include "dtm/Dtm_test.h"
#include "foundation/threads/NoMoreThreads_test.h"

// The computer or its user may reach a limit of threads for a while.

namespace dtm {

namespace {

using FewThreads = DtmTest;

// Members end in reverse order: the DTM is let go first, and the device that the channel was made
// with goes last.
struct Detector {
  SimulatedDetector device;
  ComPtr<CommunicationChannel> channel = MakeCom<CommunicationChannel>(device);
  ComPtr<FrameApplication> frame = MakeCom<FrameApplication>();
  ComPtr<TestDtm> dtm = MakeCom<TestDtm>();
};

void BeginUpload(TestDtm& dtm) {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  // Only the acceptance is checked here. The upload goes on afterwards, and its end is awaited by
  // the caller.
  dtm.UploadRequest(Bstr(u"1").Get(), nullptr, &accepted);
  EXPECT_EQ(accepted, VARIANT_TRUE);
}

}  // namespace

// The first event stands in a dialog, and its user is away.
TEST_F(FewThreads, HoldUpNoControlAndLoseNoEvent) {
  const auto control = MakeCom<Listener>();
  Event answer(Event::Reset::kManual), is_open(Event::Reset::kManual);
  BringIntoService();
  Core().GetUIManager().RegisterControl(kOnlineControl, u"1", control.Get());
  // Clears the queue of what the set-up has caused, so that the event pushed below is the first
  // one.
  dtm_->FinishEvents();
  {
    const NoMoreThreads none;
    Core().GetFrameEvents().Push([&] {
      is_open.Set();
      Wait::For(answer, Clock::kForever);
    });
    Wait::For(is_open, Clock::kForever);
    BeginUpload(*dtm_);
    // The control must hear of the success although the frame's first event is still waiting for
    // its answer.
    control->WaitFor("503 Success");
  }
  // The limit has ended but the dialog is still open, so the frame hears of the upload before the
  // earlier event returns.
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished 1 yes"));
  answer.Set();
  // The pushed event uses the local events by reference and must be over before they are.
  dtm_->FinishEvents();
}

TEST_F(FewThreads, LetAHundredDtmsCloseAtOnce) {
  std::vector<Detector> plant(100);
  for (auto& [device, channel, frame, dtm] : plant) {
    DtmInstance instance(dtm, frame);
    instance.SetUp();
    instance.Connect(channel.Get());
    BeginUpload(*dtm);
  }
  for (auto& detector : plant) EXPECT_TRUE(detector.frame->WaitFor("OnUploadFinished 1 yes"));
  const NoMoreThreads none;
  const auto begin = Clock::Elapsed();
  // All are asked before any is awaited, so that the closings overlap. The ten seconds below are
  // for the hundred together, about 100 ms each if they went one by one.
  for (auto& detector : plant) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    detector.dtm->PrepareToReleaseCommunication(&accepted);
    EXPECT_EQ(accepted, VARIANT_TRUE);
  }
  for (auto& detector : plant) EXPECT_TRUE(detector.frame->WaitFor("OnPreparedToReleaseCommunication GD-1"));
  EXPECT_LT(Clock::Elapsed() - begin, std::chrono::seconds(10));
}

}  // namespace dtm
