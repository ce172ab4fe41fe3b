/*
 * Carries one DTM from its first device type to its end. TakeDeviceType builds the device model
 * and wires it to the data set, the user interface and the printing; SetCommunication then opens
 * the connection and starts the worker of `requests_`, which is given WatchDevice as well. A close
 * runs from PrepareToReleaseCommunication through CloseCommunication to TellClosed, and
 * `is_closing_` bars ReleaseCommunication until it is over. `is_ending_`, set by Terminate and
 * PrepareToRelease, makes TakeDeviceType and SetCommunication throw. Work queued for later holds
 * the core by a shared or weak pointer, as it may run when others have let go of it.
 */
#include "dtm/DTMCoreImpl.h"

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/MenuTable.h"
#include "dtm/documents/DTMInformationDocument.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/com/ClassObjects.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kWatchInterval = std::chrono::seconds(3);  // an alarm shows within 5 s

// The class is in a library of its own, which other DTMs may have registered already.
ComPtr<IFdtChannelCollection> CreateChannels(const std::filesystem::path& library_folder) {
  ComPtr<IFdtChannelCollection> channels;
  const auto create = [&channels] { return CreateObject(IChannelDictionary::kClassId, channels); };
  // Registration is tried only after a first failure, and then creation is tried once more. The
  // second result needs no look, because `channels` is still null if it failed too.
  if (Failed(create()) && Succeeded(RegisterLibrary(library_folder / "libChannelDictionary.so"))) create();
  if (!channels)
    throw CBaseException(HERE, kErrorComObjectFailed, u"CChannelDictionary " + TakeErrorInfo().description);
  return channels;
}

// Without any of these, the DTM would take its own data sets for those of another one.
void CheckBranding(const std::filesystem::path& file) {
  const auto document = GetXMLLoader().LoadFromFile(file, Validation::kNone, kFdtPrefixes);
  for (const auto* needed : {u"/DTMBrandingData/DTMInformationXML/dtmInfo:FDT/dtmInfo:DtmInfo",
                             u"//DeviceType/DeviceTypeInfoXML/fdt:DtmDeviceType/fdt:VersionInformation/@name"}) {
    // The first missing node ends the check, and the error text joins the file and the query, so
    // it shows which of the two was not found.
    if (!document.Select(needed)) {
      throw CBaseException(HERE, kErrorUnexpectedFileContent, file.u16string() + u": " + needed);
    }
  }
}

}  // namespace

std::shared_ptr<CDTMCoreImpl> CDTMCoreImpl::Create(const std::filesystem::path& library_folder) {
  // The custom deleter rules out make_shared: the last reference must go through End and not
  // through a plain delete. If the constructor throws, no pointer exists yet and End does not run.
  return {new CDTMCoreImpl(library_folder), End};
}

// Members are built in the order of their declaration, not of this list. `status_` and `data_set_`
// take pointers out of `frame_` and `tag_`, so those two must be declared ahead of them.
CDTMCoreImpl::CDTMCoreImpl(const std::filesystem::path& library_folder)
    : language_(library_folder),
      library_folder_(library_folder),
      settings_(ReadSettings(library_folder / "XML/DTMSettings.xml")),
      status_(tag_, {frame_.get(), &online_state_, this}, ui_manager_,
              [this](const CDeviceType& device_type) { TakeDeviceType(device_type); }),
      data_set_(*frame_, status_, {tag_.get(), &slave_address_, &device_model_}) {
  ConfigureLogger(settings_);
  channels_ = CreateChannels(library_folder);
  CheckBranding(library_folder / "XML/DTMInfo.xml");
  language_.SetUp();
}

// The worker may just be calling the thread that lets go of the core. So the core ends on a thread of its own, which
// waits for the worker.
void CDTMCoreImpl::End(CDTMCoreImpl* core) {
  const auto end = [core] { delete core; };
  core->requests_.IsRunning() ? InvokeAsync(end) : end();
}

void CDTMCoreImpl::Terminate() {
  // Set before anything is shut down, so that no new device type or channel is taken while the
  // parts below go away.
  is_ending_ = true;
  requests_.Clear();
  connected_device_.Release();
  ui_manager_.Shutdown();
  data_set_.Shutdown();
  if (status_.GetState() != DtmState::kZombie) frame_->Disconnect();  // else it still hears what is queued
  channels_.Reset();
}

void CDTMCoreImpl::SetLanguage(std::u16string_view language) {
  if (language_.Change(language)) frame_->SignalFunctionChanged();
}

void CDTMCoreImpl::SignalPrint(std::int32_t function_id) {
  frame_->SignalPrint(functions_.GetPrintFunctionCall(function_id));
}

void CDTMCoreImpl::SignalExplorerView(ExplorerView view, std::u16string_view first, std::u16string_view second) {
  // The control is told only if the frame took the signal, and it gets `second` alone.
  if (!frame_->SignalExplorerView(view, first, second)) return;
  ui_manager_.NotifyControl(u"DTMExplorerUI.ExplorerView", NotificationCode::kExplorerEvent, second);
}

CBrandingManager CDTMCoreImpl::LoadBranding() const {
  CBrandingManager branding(library_folder_);
  branding.Initialize(u".\\XML\\DTMInfo.xml");
  return branding;
}

// The caller may hold the lock of the connection, and Forget waits for nobody.
void CDTMCoreImpl::OnStateChanged(DtmState, DtmState state, std::u16string_view) {
  if (state == DtmState::kCommunicationSet) connected_device_.Forget();
}

void CDTMCoreImpl::TakeDeviceType(const CDeviceType& device_type) {
  if (is_ending_) throw CBaseException(HERE, kErrorNotInitialized);
  const auto branding = LoadBranding();
  const auto name = device_type.GetVersionInfo().name;
  if (!CDTMInformationDocument(branding.GetDTMInformation()).HasDeviceType(name)) {
    const CBaseException error(HERE, kErrorDeviceTypeNotSupported, device_type.WriteToXML());
    frame_->SignalError(error.GetErrorText());
    throw error;
  }
  // The check against the branding runs for each device type, but the model is built once. A later
  // supported type ends here and changes neither the tag nor the address.
  if (device_model_.HasStarted()) return;

  // Holds plain pointers to members of this core and a lambda with `this`, so the model may use
  // them only while the core lives.
  const CBaseLibraryInterfaces interfaces{.notification = &frame_events_,
                                          .ui_manager = &ui_manager_,
                                          .user_dialog = &user_dialog_,
                                          .status = &status_,
                                          .hart_access = &GetHartAccess(),
                                          .library_folder = library_folder_,
                                          .device_picture = branding.GetLargeDevicePicturePath(name),
                                          .data_set = this,
                                          .watch_device = [this] { return WatchDevice(); }};
  device_model_.Start(
      std::make_unique<CHARTDeviceModel>(GetDetectorDescription(), interfaces, kOfflineControl, kOnlineControl));
  auto& model = GetDeviceModel();
  model.GetPersistence().AddAdditionalData(data_set_.GetTextSum(), u"TextChecksum");
  connected_device_.SetIdentification(*model.GetIdentificationService());
  auto& printing = model.GetDocumentationService();
  printing.AddUIDocumentation(kOfflineFunction, u"Offline UI", kOfflineControl, kOfflineImage);
  printing.AddUIDocumentation(kOnlineFunction, u"Online UI", kOnlineControl, kOnlineImage);
  // The model starts with the name of the device type as its tag and with address 0.
  // SetCommunication passes both on when it opens the connection.
  tag_->Update(name);
  slave_address_.SetSlaveAddress(0);
  const auto& parameters = model.GetParameters();
  tag_observer_.Observe(parameters);
  const auto online = parameters.GetVirtualMemory(kOnlineImage);
  online->AddListener(u"DTMObserveUI11.UICtrl");
  online->GetPrimitiveParameter(kPollingAddress).SetFixed();  // the address is changed in the data set alone
}

// The address stands among the settings of the device as well, and a download may not change it.
void CDTMCoreImpl::UseSlaveAddress() try {
  // An array because WriteRaw takes raw bytes: for address 5, both images get the single byte 5,
  // and the connect parameters get the same 5 through `*address`.
  const std::uint8_t address[] = {slave_address_.GetSlaveAddress()};
  GetHartAccess().SetConnectParameters({tag_->GetValue(), *address, {}, {}});
  const auto& parameters = GetDeviceModel().GetParameters();
  parameters.GetVirtualMemory(kOfflineImage)->WriteRaw(kPollingAddress, address);
  const auto online = parameters.GetVirtualMemory(kOnlineImage);
  online->WriteRaw(kPollingAddress, address);
  online->Invalidate(kPollingAddress);  // the device did not tell this address
} catch (...) {
  LogCaught(HERE, tag_->GetValue());
}

void CDTMCoreImpl::PublishChanges() try {
  // If the lock is not to be had, nothing is published and no error is raised.
  if (const CDataSetLock lock(data_set_); lock) data_set_.Publish();
} catch (...) {
  LogCaught(HERE, tag_->GetValue());
}

void CDTMCoreImpl::QueuePublish() {
  if (!requests_.IsRunning()) return;
  // The weak pointer keeps queued work from prolonging the life of the core; if the core has gone
  // by then, the work does nothing.
  frame_events_.PushForDataSet([weak_core = weak_from_this()] {
    const auto core = weak_core.lock();
    if (core && core->data_set_.IsModified()) core->PublishChanges();  // unless the frame has saved meanwhile
  });
}

// The result is a handle: the lock goes back when its last copy is dropped, and null means that
// the lock was not gained. It points to the core merely to be non-null and does not keep it alive.
std::shared_ptr<void> CDTMCoreImpl::LockDataSet() {
  if (!data_set_.TryLockDataSet()) return nullptr;
  const auto unlock = [weak_core = weak_from_this()](void*) {
    const auto core = weak_core.lock();
    if (!core) return;  // the end of the DTM has given the lock back
    // The last copy of the handle may be dropped on any thread, so the unlocking is queued. The
    // core may end before its turn comes, hence the second look at the weak pointer.
    core->frame_events_.PushForDataSet([weak_core] {
      if (const auto locked = weak_core.lock()) locked->data_set_.UnlockDataSet();
    });
  };
  return {this, unlock};
}

void CDTMCoreImpl::SetCommunication(IFdtCommunication* channel) try {
  if (is_ending_) throw CBaseException(HERE, kErrorNotInitialized);
  if (!channel) throw CBaseException(HERE, kErrorInvalidCommunicationPointer);
  frame_->SetCommunication(channel);
  // Must come before Open: OnStateChanged forgets the connected device on this state, and later it
  // would forget the one just opened.
  status_.SetState(DtmState::kCommunicationSet);
  GetDeviceModel().GetConsistencyService().ResetConsistent();
  connected_device_.Open({tag_->GetValue(), slave_address_.GetSlaveAddress(), {}, {}}, settings_.dispatches_messages);
  StartRequests();
} catch (...) {
  // Throws kErrorBusy itself while a close is running. Otherwise it takes the channel from the
  // frame and sets the state back to kConfigured before the first error goes on to the caller.
  ReleaseCommunication();
  Rethrow(HERE);
}

// The result is the time to wait until the next call. After a silence of 1 s, it is 3 s - 1 s = 2
// s and the device is left alone; from 3 s on, the device is watched and the full interval
// returned.
Clock::milliseconds CDTMCoreImpl::WatchDevice() try {
  const bool is_met = GetHartAccess().IsConnected() || IsDeviceLost();
  if (!is_met || !IsWatched()) return kWatchInterval;
  auto& model = GetDeviceModel();
  const auto silence = model.GetIdentificationService()->GetSilence();
  if (silence < kWatchInterval) return kWatchInterval - silence;
  // Lives to the end of the function, so the calls below can be given up as soon as nobody watches
  // any more.
  const CCancellableWork work([this] { return !IsWatched(); });
  connected_device_.Watch();
  auto& methods = model.GetMethods();
  if (connected_device_.IsExpected()) methods.FollowSensors();
  methods.UpdateWarnings();
  return kWatchInterval;
} catch (...) {
  // An error costs one round only: it is logged, and the next try follows after the full interval.
  LogCaught(HERE, tag_->GetValue());
  return kWatchInterval;
}

void CDTMCoreImpl::ReleaseCommunication() {
  if (is_closing_) throw CBaseException(HERE, kErrorBusy);
  connected_device_.Release();
  if (device_model_.HasStarted()) GetDeviceModel().GetIdentificationService()->ForgetAlarm();
  status_.SetState(DtmState::kConfigured);
  // The channel goes last, so that the frame still has it while the connected device is released.
  frame_->SetCommunication(nullptr);
}

// After this has returned true, no method starts any more.
bool CDTMCoreImpl::EndMethods() {
  // Before a device type is taken there is no model and so no method to end, which counts as
  // success. TellClosed lifts the bar on new methods again through AllowMethods.
  if (!device_model_.HasStarted() || GetDeviceModel().GetMethods().EndMethods()) return true;
  frame_->SignalError(Translate(u"METHOD_CANNOT_CANCEL"));
  return false;
}

bool CDTMCoreImpl::PrepareToReleaseCommunication() {
  // A second call during a close answers true without starting another, so the frame gets one
  // signal for both.
  if (is_closing_) return true;
  if (!EndMethods()) return false;
  is_closing_ = true;
  // A shared pointer runs its deleter even when it holds null. Copies are in this function and in
  // `close`, so TellClosed runs once both are gone, or when an error leaves this function early.
  // Without it `is_closing_` would stay true and ReleaseCommunication would go on refusing.
  const std::shared_ptr<void> end(nullptr,
                                  [core = shared_from_this()](void*) { core->TellClosed(); });  // also on errors
  const auto progress =
      std::make_shared<CProgressTicker>([core = shared_from_this()](auto text, auto percent, bool show) {
        core->frame_events_.SignalProgress(text, percent, show);
      });
  progress->RunSteps(Clock::milliseconds(500), 10, Translate(u"DTMCOREIMPL_SHUTDOWN_THREAD"));
  connected_device_.EndWaits();
  // Promised requests stay in the queue; the others are dropped so that the close need not wait
  // for them.
  requests_.RemoveIf([](const CRequest& request) { return !request.IsPromised(); });
  const auto close = [core = shared_from_this(), progress, end] { core->CloseCommunication(*progress); };
  // If StopWith does not take the work, it runs asynchronously instead. Either way the method
  // returns without waiting for the close.
  if (!requests_.StopWith(close)) InvokeAsync(close);
  return true;
}

// Runs on the worker's thread as its last work: many DTMs may close at once, and each thread counts.
void CDTMCoreImpl::CloseCommunication(CProgressTicker& progress) {
  connected_device_.Close([this] {
    requests_.Stop(Pump::kCalls);
    GetDeviceModel().GetMethods().TellUnfinishedWork();
  });
  // Comes after Close has returned, so the progress lasts as long as the closing does.
  progress.Stop(Pump::kCalls);
}

void CDTMCoreImpl::TellClosed() {
  if (device_model_.HasStarted()) GetDeviceModel().GetMethods().AllowMethods();
  frame_events_.Push([core = shared_from_this()] {
    core->requests_.Stop(Pump::kCalls);  // the next connection needs a new worker
    // Cleared after the old worker has stopped but before the frame is told, so the frame can call
    // ReleaseCommunication from within the signal without getting kErrorBusy.
    core->is_closing_ = false;
    core->frame_->SignalPreparedToReleaseCommunication();
  });
}

bool CDTMCoreImpl::PrepareToRelease() {
  // A refusal must come first, while nothing has been given up yet and the DTM can go on working.
  if (!EndMethods()) return false;
  is_ending_ = true;
  requests_.Clear();
  requests_.Stop(Pump::kMessages);
  ui_manager_.Shutdown();
  // Must stand before Shutdown and before the state changes to kZombie, because saving depends on
  // both the data set and the state kConfigured.
  if (status_.GetState() == DtmState::kConfigured) data_set_.SaveLastChanges();
  data_set_.Shutdown();  // a frame of FDT 1.2.1 takes no lock back later
  // Terminate looks for this state and then leaves the frame connected.
  status_.SetState(DtmState::kZombie);
  return true;
}

void CDTMCoreImpl::StartRequests() {
  if (IsClosing()) return;
  // The callback may hold a plain `this`, because the core's end waits for the worker.
  requests_.Start(*this, [this] { return WatchDevice(); });
}

}  // namespace dtm
