#pragma once

#include <algorithm>
#include <functional>
#include <gmock/gmock.h>
#include <memory>
#include <string>
#include <vector>

#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/Transfers.h"
#include "foundation/errors/LogCapture_test.h"
#include "frame/CommunicationChannel.h"
#include "frame/DtmInstance.h"
#include "frame/SimulatedDetector.h"
#include "platform/System.h"
#include "platform/TemporaryFolder.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/ClassRegistry.h"

namespace dtm {

constexpr Clock::milliseconds kLongTime = std::chrono::minutes(1);  // only a fault reaches it
constexpr DtmState kWayToCommunication[] = {DtmState::kNewCreated, DtmState::kNewEnabled, DtmState::kRunning,
                                            DtmState::kConfigured, DtmState::kCommunicationSet};

// A DTM whose entries a test may run with its own work.
class TestDtm : public CDTMCore {
 public:
  using CDTMCore::Answer;
  using CDTMCore::AnswerOrExplain;
  using CDTMCore::GetCore;

  // Waits until the frame has heard all queued events.
  void FinishEvents() {
    Event never(Event::Reset::kManual);
    while (!GetCore()->GetFrameEvents().IsIdle()) Wait::For(never, Clock::milliseconds(1), Pump::kMessages);
  }
};

// A request that does what the test wants.
class TestRequest : public CRequest {
 public:
  explicit TestRequest(std::function<void(CDTMCoreImpl&)> work) : work_(std::move(work)) {}
  void Execute(CDTMCoreImpl& core) override { work_(core); }

 private:
  const std::function<void(CDTMCoreImpl&)> work_;
};

class Control : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL* accepted) override {
    if (on_close) on_close();
    *accepted = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT UpdateUI(std::int32_t, const Variant& value) override {
    texts.push_back(ToUtf8(value.text.value_or(u"")));
    if (meanwhile) meanwhile();
    return S_OK;
  }

  std::vector<std::string> texts;
  std::function<void()> meanwhile;
  std::function<void()> on_close;
};

// A control that notes each notification as a line, such as "100 54".
class Listener : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL*) override { return S_OK; }
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    lines.push_back(std::to_string(code) + " " + ToUtf8(value.text.value_or(u"")));
    if (code == 1600) ++running_actions;
    if (code == 1601) --running_actions;
    told_.Set();
    return S_OK;
  }
  // Waits until a line begins so.
  void WaitFor(std::string_view begin) {
    const auto has_come = [&] {
      return std::ranges::any_of(lines, [&](const auto& line) { return line.starts_with(begin); });
    };
    while (!has_come()) Wait::For(told_, Clock::kForever, Pump::kMessages);
  }

  std::vector<std::string> lines;
  int running_actions = 0;  // while there are any, the control is locked

 private:
  Event told_{Event::Reset::kAutomatic};
};

// A DTM and its frame, which knows it as GD-1. A simulated detector waits behind the frame's channel.
class DtmTest : public testing::Test {
 protected:
  DtmTest() {
    ClassRegistry::SetFile(folder_.Path() / "classes.txt");
    Check(RegisterLibrary(GetModuleDirectory(&living_objects) / "libCommunicationEvents_library.so"));
    dtm_ = MakeCom<TestDtm>();
    dtm_->GetCore()->GetFrame().Connect(u"GD-1", frame_.Get());
    frame_->TakeLines();
  }
  ~DtmTest() override { EndDtm(); }

  // Waits until nobody holds the DTM. For tests whose frame or detector uses more than these members.
  void EndDtm() {
    if (!dtm_ || !dtm_->GetCore()) return;
    const auto watched = Watch();
    dtm_.Reset();
    WaitForEndOf(watched);
  }

  // Sets up a new instance and gives it the channel.
  void BringIntoService() { BringIntoService(channel_); }
  void BringIntoService(const ComPtr<CommunicationChannel>& channel) {
    DtmInstance instance(dtm_, frame_);
    instance.SetUp();
    instance.Connect(channel.Get());
  }

  CDTMCoreImpl& Core() { return *dtm_->GetCore(); }
  bool Push(std::function<void(CDTMCoreImpl&)> work) {
    return Core().GetRequests().PushBack(std::make_unique<TestRequest>(std::move(work)));
  }
  // Keeps the worker waiting for `go_on`, which must outlive that.
  void Occupy(Event& go_on) {
    Event begun(Event::Reset::kManual);
    Push([&begun, &go_on](auto&) {
      begun.Set();
      Wait::For(go_on, Clock::kForever);
    });
    Wait::For(begun, Clock::kForever, Pump::kMessages);
  }
  // Waits until the worker has done all that is queued, also what waits for an answer, and everybody was told.
  void FinishTransfers() {
    bool is_transferring;
    do {
      is_transferring = IsTransferring(Core());  // its end is told when this has become false
      Event done(Event::Reset::kManual);
      const auto tell = [&](void*) { done.Set(); };
      Push([end = std::shared_ptr<void>(nullptr, tell)](auto&) {});  // which may be dropped
      Wait::For(done, Clock::kForever, Pump::kMessages);
    } while (is_transferring);
    dtm_->FinishEvents();
  }
  // Returns what to watch for the end of the DTM: the frame, as the DTM knows it, is among the last parts that end.
  std::weak_ptr<CFrame> Watch() { return dtm_->GetCore()->GetFrame().weak_from_this(); }
  static void WaitForEndOf(const std::weak_ptr<CFrame>& frame) {
    Event never(Event::Reset::kManual);
    while (!frame.expired()) Wait::For(never, Clock::milliseconds(1), Pump::kMessages);
  }

  const Apartment::Scope apartment_;
  const TemporaryFolder folder_;
  LogCapture log_;
  SimulatedDetector detector_;
  const ComPtr<CommunicationChannel> channel_ = MakeCom<CommunicationChannel>(detector_);
  const ComPtr<FrameApplication> frame_ = MakeCom<FrameApplication>();
  ComPtr<TestDtm> dtm_;
};

}  // namespace dtm
