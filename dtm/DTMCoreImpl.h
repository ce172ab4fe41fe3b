#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <string_view>

#include "DeviceModel/views/BrandingManager.h"
#include "HART/BusInformation.h"
#include "dtm/DTMLanguage.h"
#include "dtm/DTMSettings.h"
#include "dtm/DTMStatus.h"
#include "dtm/DeviceModelSlot.h"
#include "dtm/Request.h"
#include "dtm/connection/ConnectedDevice.h"
#include "dtm/documents/UserInfo.h"
#include "dtm/functions/FunctionManager.h"
#include "dtm/state/OnlineStateObserver.h"
#include "dtm/state/TagObserver.h"
#include "dtm/toframe/Frame.h"
#include "dtm/toframe/UserDialog.h"
#include "foundation/threads/ProgressTicker.h"

namespace dtm {

// Everything that one DTM is made of. Its parts may be used from any thread unless they say otherwise.
class CDTMCoreImpl : public std::enable_shared_from_this<CDTMCoreImpl>, private IStateObserver, private IDataSet {
 public:
  // `library_folder` is the folder of the DTM's library. Raises an error for a DTM that could not work.
  static std::shared_ptr<CDTMCoreImpl> Create(const std::filesystem::path& library_folder);
  CDTMCoreImpl(const CDTMCoreImpl&) = delete;
  CDTMCoreImpl& operator=(const CDTMCoreImpl&) = delete;

  // For the frame's thread: ends all that goes on, and gives up what belongs to the frame. The parts stay until the
  // last pointer to this object goes, and do nothing any more.
  void Terminate();

  // The frame learns of a new language, and the controls of all DTMs. Raises kErrorLanguageNotSupported for a language
  // without texts.
  void SetLanguage(std::u16string_view language);

  // Asks the frame to print a function. Raises kErrorFunctionNotFound for a function that can't be printed.
  void SignalPrint(std::int32_t function_id);
  // Shows the texts in the frame's own view of what DTMs report, and in the control that shows the same.
  void SignalExplorerView(ExplorerView view, std::u16string_view first, std::u16string_view second);

  const DTMSettings& GetSettings() const { return settings_; }
  CStringObject& GetTag() { return *tag_; }
  // For the frame's thread.
  CSlaveAddressInfo& GetSlaveAddress() { return slave_address_; }
  CFrame& GetFrame() { return *frame_; }
  CDTMStatus& GetStatus() { return status_; }
  CUIManager& GetUIManager() { return ui_manager_; }
  CUserDialog& GetUserDialog() { return user_dialog_; }
  // For what the frame is told under a lock, or where nobody may wait for the frame, as on the worker.
  CFrameEvents& GetFrameEvents() { return frame_events_; }
  IDTMNotification& GetMessages() { return frame_events_; }
  CFunctionManager& GetFunctionManager() { return functions_; }
  CPersistenceManager& GetPersistenceManager() { return data_set_; }
  // For the frame's thread.
  CUserInfo& GetUserInfo() { return user_info_; }
  const ComPtr<IFdtChannelCollection>& GetChannels() const { return channels_; }

  // Reads the file at each call: the branding is needed rarely, and a thousand DTMs would each hold a copy.
  CBrandingManager LoadBranding() const;

  // Lets the device model and the next connection know the bus address of the data set.
  void UseSlaveAddress();
  // Has the frame save what changed in the data set. Without the frame's lock nothing happens. Never raises.
  void PublishChanges();
  // The same on another thread, while the worker runs. The worker itself may not wait for the frame, which may ask its
  // user, nor for others who use the data set meanwhile.
  void QueuePublish();
  // Locks the data set until the last pointer goes, on whatever thread: nobody waits for the frame then. What was
  // queued to be published comes first. Returns null when the frame refuses.
  std::shared_ptr<void> LockDataSet();

  // The device model starts when the DTM takes its device type, on the frame's thread. Raises kErrorNotInitialized
  // before that.
  CHARTDeviceModel& GetDeviceModel() const { return device_model_.Get(); }

  // Takes the frame's channel, the way to the device, and starts to serve requests. After an error, the DTM has no
  // channel.
  void SetCommunication(IFdtCommunication* channel);
  CHartAccessSynchron& GetHartAccess() { return connected_device_.GetAccess(); }
  CConnectedDevice& GetConnectedDevice() { return connected_device_; }
  bool IsDeviceLost() const { return online_state_.IsDeviceLost(); }
  // Ends on another thread what goes on with the device, and then tells the frame; when a second call comes meanwhile,
  // the same event answers both. Returns false, and tells the user, while a method runs that can't be cancelled.
  bool PrepareToReleaseCommunication();
  // For the worker while no request waits, and for a method's page that waits for the user. As long as a window is
  // open, reconnects after an outage, and looks for an alarm and for sensors that do not watch for gas when the device
  // has not told for a while whether there is an alarm. Does not make the first connection. Returns the time after
  // which to call again. Never raises.
  Clock::milliseconds WatchDevice();
  // Whether a window is open that can show what the device tells.
  bool IsWatched() const { return !IsClosing() && ui_manager_.HasControl({}); }
  // Gives the channel back. Raises kErrorBusy while it is still in use.
  void ReleaseCommunication();

  // Ends all that goes on and has the last changes saved. Returns false, tells the user and ends nothing, while a
  // method runs that can't be cancelled.
  bool PrepareToRelease();
  bool IsEnding() const { return is_ending_; }
  // Whether the DTM ends or lets go of the device.
  bool IsClosing() const { return is_ending_ || is_closing_; }

  // Requests are served one after another while the queue runs, and refused otherwise. The queue does not start while
  // the DTM ends or its connection is being closed.
  void StartRequests();
  CRequestQueue& GetRequests() { return requests_; }
  // How many requests may wait before those of controls are refused.
  std::uint32_t GetRequestLimit() const { return request_limit_; }
  void SetRequestLimit(std::uint32_t limit) { request_limit_ = limit; }
  // Whether the offline control has changes that wait, including what its user still types.
  bool HasOfflineChanges() const { return has_offline_changes_; }
  void SetHasOfflineChanges(bool has_changes) { has_offline_changes_ = has_changes; }
  // The frame's own question before a download. The DTM adds what the user must know about the device, and asks only
  // once. For the frame's thread.
  const std::u16string& GetDownloadQuestion() const { return download_question_; }
  void SetDownloadQuestion(std::u16string_view question) { download_question_ = question; }

 private:
  explicit CDTMCoreImpl(const std::filesystem::path& library_folder);
  ~CDTMCoreImpl() override = default;
  static void End(CDTMCoreImpl* core);
  void OnStateChanged(DtmState previous, DtmState state, std::u16string_view details) override;
  void SetDataSetState(DataSetState state) override { status_.SetDataSetState(state); }
  void SetModified() override { data_set_.SetModified(); }
  void Publish() override { QueuePublish(); }
  void TakeDeviceType(const CDeviceType& device_type);
  bool EndMethods();
  void CloseCommunication(CProgressTicker& progress);
  void TellClosed();

  // Each member uses only those before it: the worker is the first to end. Only the device model's place stands before
  // what the model uses.
  const CReadyThreads threads_;
  CDTMLanguage language_;
  const std::filesystem::path library_folder_;
  const DTMSettings settings_;
  const std::shared_ptr<CStringObject> tag_ = std::make_shared<CStringObject>();
  const std::shared_ptr<CFrame> frame_ = std::make_shared<CFrame>(tag_);
  CUIManager ui_manager_{frame_};
  const CLanguageListener language_listener_{
      [this] { ui_manager_.NotifyAllControls(NotificationCode::kDtmInfo, u"<DTMInfo languageChanged='1'/>"); }};
  CFrameEvents frame_events_{frame_};
  COnlineStateObserver online_state_{frame_, frame_events_, ui_manager_};
  CDTMStatus status_;
  CFunctionManager functions_{status_, ui_manager_, *frame_};
  CUserDialog user_dialog_{frame_};
  CUserInfo user_info_;
  CSlaveAddressInfo slave_address_;
  CDeviceModelSlot device_model_;
  CPersistenceManager data_set_;
  CTagObserver tag_observer_{status_, tag_, frame_, frame_events_, [this] { QueuePublish(); }};
  CConnectedDevice connected_device_{frame_, frame_events_, status_, ui_manager_, [this] { return !IsClosing(); }};
  const CDeviceModelEnd end_of_model_{device_model_};
  ComPtr<IFdtChannelCollection> channels_;
  std::atomic<bool> is_closing_ = false;  // the connection is being closed
  std::atomic<bool> is_ending_ = false;
  std::atomic<std::uint32_t> request_limit_ = 20;
  std::atomic<bool> has_offline_changes_ = false;
  std::u16string download_question_;
  CRequestQueue requests_;
};

}  // namespace dtm
