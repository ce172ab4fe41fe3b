#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "HART/CommunicationProvider.h"
#include "dtm/state/DTMStateMachine.h"
#include "dtm/state/FrameEvents.h"
#include "dtm/state/IFrame.h"
#include "dtm/toframe/FrameCalls.h"
#include "foundation/data/StringObject.h"
#include "platform/com/Proxy.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/FrameInterfaces.h"

namespace dtm {

// The views that SignalExplorerView can tell. Frame and DTM agree on what the two texts of each view mean.
enum class ExplorerView : std::uint8_t { k1, k2, k3 };

// The frame application that holds this DTM. All calls of the DTM to the frame go through this class. A frame may lack
// any of its services, refuse and fail; the log tells what the frame did. Before Connect and after Disconnect there is
// no frame, and the calls do nothing.
class CFrame : public IFrame,
               public IFrameAccess,
               public IFdtInterfaceAccess,
               public IStateObserver,
               public std::enable_shared_from_this<CFrame> {
 public:
  // The tag names the DTM in the log.
  explicit CFrame(std::shared_ptr<const CStringObject> tag) : tag_(std::move(tag)) {}

  // The frame knows the DTM by its system tag.
  void Connect(std::u16string_view system_tag, IFdtContainer* container);
  // Sets the frame's channel to the device. Null takes the channel back.
  void SetCommunication(IFdtCommunication* channel);
  // Releases everything that belongs to the frame.
  void Disconnect();
  // Returns another object for the same frame, for events that the frame must hear even after Disconnect.
  std::shared_ptr<CFrame> Keep() const;

  // The folder with the schemas of FDT's documents; empty when the frame does not tell it.
  std::filesystem::path GetSchemaPath() const;
  ComPtr<IFdtContainer> GetContainer() const override;
  std::u16string GetSystemTag() const override;
  ComPtr<IFdtCommunication> GetCommunication() override;

  void OnStateChanged(DtmState, DtmState state, std::u16string_view) override { state_ = state; }
  void VerifyCondition(FrameCall call) const override;

  bool LockDataSet() override;
  bool UnlockDataSet() override;
  bool SignalSaveRequest() override;
  void SignalParameterChanged() override;

  void CloseActiveXRequest(std::u16string_view invoke_id) override;
  void SignalApplicationClosed(std::u16string_view invoke_id) override;
  void SignalFunctionChanged() override;
  bool OpenActiveXRequest(std::u16string_view function_call) override;
  void SignalFunctionFinished(std::u16string_view invoke_id, bool succeeded) override;

  void Post(std::function<void()> function) override;

  FdtVersion GetFdtVersion() const override { return version_; }
  // The version decides which calls the frame may get in which state, and what its documents may hold. 0 is FDT 1.2,
  // the version at the beginning; 1 is FDT 1.2.1. Any other number is logged and counts as 0.
  void SetFdtVersion(std::int32_t version);
  void SignalOnlineStateChanged(bool is_online) override;
  void SignalStateTransition(std::u16string_view transition) override;

  void SignalError(std::u16string_view text) override;
  void SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) override;
  void SignalUploadFinished(std::u16string_view invoke_id, bool succeeded);
  void SignalDownloadFinished(std::u16string_view invoke_id, bool succeeded);
  void SignalPreparedToReleaseCommunication();
  // This is the last event. Raises kErrorComCaught for a frame that takes no events.
  void SignalPreparedToRelease(CFrameEvents& events) const;
  void SignalPrint(std::u16string_view function_call);
  // Tells what a scan below a channel has found. The response is in FDT's form or in the form of the channel's
  // protocol. A frame that takes only FDT's form gets a response without devices in place of the protocol's form; with
  // FDT 1.2.1, it gets nothing.
  void SignalScanResponse(std::u16string_view invoke_id, std::u16string_view response);

  // The frame's record of changes. Events stand between the start and the end of a transaction. Returns false when the
  // frame refuses the start or the end, or keeps no record. An event that breaks its schema is logged and not sent.
  bool SignalAuditTrailTransaction(bool starts);
  void SignalAuditTrailEvent(std::u16string_view event);
  // Shows the texts in the frame's own view of what DTMs report. Returns false when the frame has no such view.
  bool SignalExplorerView(ExplorerView view, std::u16string_view first, std::u16string_view second);

  // Another DTM of the project, for use on the calling thread; null when the frame does not know it. The DTM goes back
  // to the frame with the last pointer.
  std::shared_ptr<IDtm> BorrowDtm(std::u16string_view system_tag);

 private:
  // What the frame is asked for once, in Connect. An event is then a single call.
  struct Services {
    GlobalInterface<IFdtContainer> container;
    GlobalInterface<IDtmEvents> events;
    GlobalInterface<IDtmEvents2> events_2;
  };

  template <typename Interface>
  ComPtr<Interface> Get(const GlobalInterface<Interface>& kept) const;
  // One of the frame's services, for use on the calling thread; empty when the frame lacks it.
  template <typename Interface>
  ComPtr<Interface> GetService() const;
  // Calls one of the frame's services. Returns S_FALSE when the frame lacks the service. An error that the call raises
  // is logged, and gives S_FALSE as well.
  template <typename Interface, typename Call>
  HRESULT Use(const Place& place, Call call) const;
  template <typename Events = IDtmEvents, typename Call>
  void Signal(const Place& place, std::u16string_view failure, Call call) const;
  bool ChangeLock(const Place& place, FrameCall call, HRESULT (IFdtContainer::*operation)(BSTR, VARIANT_BOOL*),
                  std::u16string_view success, std::u16string_view failure) const;
  void ReturnDtm(std::u16string_view system_tag) const;
  void Log(std::int32_t level, const Place& place, std::u16string_view message, std::u16string_view details = {}) const;

  const std::shared_ptr<const CStringObject> tag_;
  std::atomic<DtmState> state_ = DtmState::kUp;
  std::atomic<FdtVersion> version_ = FdtVersion::k1_2;
  mutable std::mutex mutex_;  // guards the rest; never held while the frame is called
  std::u16string system_tag_;
  std::filesystem::path schema_path_;
  Services services_;
  GlobalInterface<IFdtCommunication> channel_;
};

}  // namespace dtm
