/*
 * Opens the online window inside a plain Qt widget, with a frame object and a simulated detector
 * behind the channel. It waits up to a minute for a reading, then ends in order: the control
 * prepares for its release, and after that the DTM is disconnected and ended.
 */
#include <OpenOnlineWindow.h>
#include <QVBoxLayout>

#include "ui/OnlineControl_test.h"

namespace dtm {

namespace {

class Readme : public WindowTest {};

}  // namespace

TEST_F(Readme, ShowsHowAFrameOpensTheOnlineWindow) {
  const InstalledDtm installation;
  for (const auto* library : {"libCommunicationEvents_library.so", "libVelmor_Zemla_DTM_OnlineUI.so"}) {
    Check(RegisterLibrary(installation.Library().parent_path() / library));
  }
  SimulatedDetector detector;
  const auto channel = MakeCom<CommunicationChannel>(detector);
  const auto frame = MakeCom<FrameApplication>();
  frame->Set("SaveRequest", {.accepts = false});
  QWidget window;
  new QVBoxLayout(&window);
  window.resize(900, 700);
  window.show();
  auto [dtm, control] = OpenOnlineWindow(frame.Get(), channel.Get(), &window);
  const auto shows_reading = [&window] {
    return std::ranges::any_of(window.findChildren<QLabel*>(),
                               [](const auto* label) { return label->isVisible() && label->text().toDouble() > 0; });
  };
  EXPECT_TRUE(QTest::qWaitFor(shows_reading, 60000));
  TakePicture("Open");

  VARIANT_BOOL accepted = VARIANT_FALSE;
  control->PrepareToRelease(&accepted);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  DtmInstance instance(dtm, frame);
  instance.Disconnect();
  instance.End();
}

}  // namespace dtm
