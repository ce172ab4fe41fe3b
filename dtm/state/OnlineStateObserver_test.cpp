#include "dtm/state/OnlineStateObserver.h"

#include <gmock/gmock.h>

#include "dtm/state/FrameStandIn_test.h"
#include "foundation/documents/CommunicationError.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/com/Waits.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using enum DtmState;

class Controls : public IUIManager {
 public:
  void NotifyControl(std::u16string_view, NotificationCode, std::u16string_view) override {}
  bool HasControl(std::u16string_view) const override { return true; }
  void NotifyAllControls(NotificationCode, std::u16string_view text) override { heard.push_back(ToUtf8(text)); }

  std::vector<std::string> heard;
};

class OnlineStateObserver : public testing::Test {
 protected:
  void Move(std::initializer_list<DtmState> states) {
    for (const auto state : states) machine_.SetState(state);
  }
  // Waits until the frame has heard everything, and returns what it was told.
  std::vector<std::string> Told() {
    Event all(Event::Reset::kManual);
    // The queue keeps its order, so when this function runs, the frame has got all that was pushed
    // before. The wait must have no limit, as the function refers to the local event.
    events_.Push([&] { all.Set(); });
    Wait::For(all, Clock::kForever);
    return frame_->Take();
  }

  const std::shared_ptr<FrameStandIn> frame_ = std::make_shared<FrameStandIn>();
  CEventQueue events_;
  Controls controls_;
  COnlineStateObserver observer_{frame_, events_, controls_};
  // Stays last: it points to the observer, which itself refers to the queue and the controls
  // above.
  CDTMStateMachine machine_{{&observer_}};
};

}  // namespace

TEST_F(OnlineStateObserver, TellsHowAConnectionComesAndGoes) {
  // ExistingCreated and Running reach nobody, and the failed try to go online is no news for a 1.2
  // frame, which leaves only the new channel.
  Move({kExistingCreated, kRunning, kConfigured, kCommunicationSet, kGoingOnline, kCommunicationSet, kGoingOnline});
  EXPECT_THAT(Told(), ElementsAre("functions changed"));
  Move({kOnline, kGoingOffline, kOnline, kGoingOffline, kCommunicationSet, kGoingOnline, kOnline});
  // For a 1.2 frame the details are never parsed. That they aren't empty is enough to turn
  // CommunicationSet into Aborted for the controls.
  machine_.SetState(kCommunicationSet, u"<a communication error/>");
  Move({kConfigured});
  EXPECT_THAT(Told(), ElementsAre("online", "offline", "online", "offline", "functions changed"));
  // Starts with the quote that closes the state and leaves its own value open, because the loop
  // below adds the same ending to each text.
  const std::string lost = "' isDeviceLost='1";
  std::vector<std::string> heard;
  for (const auto& state :
       {std::string("Configured"), std::string("CommunicationSet"), std::string("GoingOnline"),
        "CommunicationSet" + lost, "GoingOnline" + lost, std::string("Online"), std::string("GoingOffline"),
        std::string("Online"), std::string("GoingOffline"), "CommunicationSet" + lost, "GoingOnline" + lost,
        std::string("Online"), "Aborted" + lost, std::string("Configured")}) {
    heard.push_back("<DTMInfo state='" + state + "' />");
  }
  EXPECT_EQ(controls_.heard, heard);
}

TEST_F(OnlineStateObserver, GivesANewerFrameTheTransitionWithItsCause) {
  LogCapture log;
  frame_->version = FdtVersion::k1_2_1;
  Move({kExistingCreated, kRunning, kConfigured, kCommunicationSet});
  // Drops "functions changed", so that the list below holds documents only.
  Told();
  Move({kGoingOnline, kOnline});
  machine_.SetState(kCommunicationSet,
                    CreateCommunicationErrorXml(CommunicationError::kAbort, u"GD-1", {}, {}, u"x-schema:Any.xml"));
  Move({kGoingOnline});
  // Details that can't be parsed cost the frame only the cause: the last document below has both
  // states and no error, and the log gets one entry.
  machine_.SetState(kCommunicationSet, u"no document");

  const std::string head =
      "<FDT xmlns=\"x-schema:DTMStateSchema.xml\" xmlns:fdt=\"x-schema:FDTDataTypesSchema.xml\">"
      "<DtmStateTransition><PreviousState fdt:dtmStateMachine=\"";
  const std::string tail = "</DtmStateTransition></FDT>";
  const auto middle = std::string("\"/><CurrentState fdt:dtmStateMachine=\"");
  EXPECT_THAT(Told(), ElementsAre(head + "communicationSet" + middle + "goingOnline\"/>" + tail,
                                  head + "goingOnline" + middle + "online\"/>" + tail,
                                  head + "online" + middle + "communicationSet\"/>" +
                                      "<fdt:CommunicationError communicationError=\"abort\" tag=\"GD-1\"/>" + tail,
                                  head + "communicationSet" + middle + "goingOnline\"/>" + tail,
                                  head + "goingOnline" + middle + "communicationSet\"/>" + tail));
  EXPECT_EQ(log.Take().size(), 1u);
}

// The connection changes the state under its lock, and a frame that hears of it asks about the connection.
TEST_F(OnlineStateObserver, LeavesTheFrameFreeToAskTheDtm) {
  std::mutex connection;
  frame_->on["online"] = [&] { const std::lock_guard lock(connection); };
  Move({kExistingCreated, kRunning, kConfigured, kCommunicationSet, kGoingOnline});
  {
    // Telling the frame within Move would lock this mutex twice on one thread. Through the queue,
    // the "online" action just waits for the end of this block, which must come before Told, or
    // Told would wait forever.
    const std::lock_guard lock(connection);
    Move({kOnline, kGoingOffline, kCommunicationSet});
  }
  EXPECT_THAT(Told(), ElementsAre("functions changed", "online", "offline"));
}

}  // namespace dtm
