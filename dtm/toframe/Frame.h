#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "HART/CommunicationProvider.h"
#include "dtm/state/DTMStateMachine.h"
#include "dtm/state/EventQueue.h"
#include "dtm/state/IFrame.h"
#include "dtm/toframe/FrameCalls.h"
#include "foundation/data/StringObject.h"
#include "platform/com/Proxy.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/FrameInterfaces.h"

namespace dtm {

// Frame and DTM agree on what the texts of each one mean.
enum class ExplorerView : std::uint8_t { k1, k2, k3 };

// The frame application that holds this DTM: every call of the DTM to it. A frame may lack any of its services, refuse
// and fail; the log tells what it did. Before Connect and after Disconnect there is no frame, and nothing happens.
class CFrame : public IFrame,
               public IFrameAccess,
               public IFdtInterfaceAccess,
               public IStateObserver,
               public std::enable_shared_from_this<CFrame> {
 public:
  // The tag names the DTM in the log.
  explicit CFrame(std::shared_ptr<const CStringObject> tag) : tag_(std::move(tag)) {}

  // Under its system tag the frame knows the DTM.
  void Connect(std::u16string_view system_tag, IFdtContainer* container);
  // The way to the device; none takes it back.
  void SetCommunication(IFdtCommunication* channel);
  // Gives up everything that belongs to the frame.
  void Disconnect();
  // The same frame, for what it is owed also after Disconnect.
  std::shared_ptr<CFrame> Keep() const;

  // Where the schemas of FDT's documents are; empty when the frame does not tell.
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
  void SingalApplicationClosed(std::u16string_view invoke_id) override;
  void SignalFunctionChanged() override;
  bool OpenActiveXRequest(std::u16string_view function_call) override;
  void SignalFunctionFinished(std::u16string_view invoke_id, bool succeeded) override;

  FdtVersion GetFdtVersion() const override { return version_; }
  // Which calls the frame may get in which state, and what its documents may hold: FDT 1.2 unless somebody sets another
  // one (1 is FDT 1.2.1).
  void SetFdtVersion(std::int32_t version);
  void SignalOnlineStateChanged(bool is_online) override;
  void SignalStateTransition(std::u16string_view transition) override;

  void SignalError(std::u16string_view text) override;
  void SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) override;
  void SignalUploadFinished(std::u16string_view invoke_id, bool succeeded);
  void SignalDownloadFinished(std::u16string_view invoke_id, bool succeeded);
  void SignalPreparedToReleaseCommunication();
  // Comes through the queue, and also when the DTM has disconnected by then. Raises error 549 for a frame that takes no
  // events.
  void SignalPreparedToRelease(CEventQueue& events) const;
  void SignalPrint(std::u16string_view function_call);
  // What a scan below a channel has found, in FDT's form or in the one of the channel's protocol. A frame that takes
  // only the first hears of an end without devices.
  void SignalScanResponse(std::u16string_view invoke_id, std::u16string_view response);

  // The frame's record of changes. Events stand between start and end of a transaction, each of which it may refuse. A
  // document that breaks its schema is logged and not sent.
  bool SignalAuditTrailTransaction(bool starts);
  void SignalAuditTrailEvent(std::u16string_view event);
  // The frame's own view of what DTMs report. False for a frame without one.
  bool SignalExplorerView(ExplorerView view, std::u16string_view first, std::u16string_view second);

  // Another DTM of the project, for the calling thread; none when the frame does not know it. It goes back to the frame
  // with the last pointer.
  std::shared_ptr<IDtm> BorrowDtm(std::u16string_view system_tag);

 private:
  // Calls one of the frame's services, and answers S_FALSE for one that the frame lacks.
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
  GlobalInterface<IFdtContainer> container_;
  GlobalInterface<IFdtCommunication> channel_;
};

}  // namespace dtm
