#include "dtm/DTMCoreImpl.h"

#include <mutex>

#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/MenuTable.h"
#include "dtm/documents/DTMInformationDocument.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/threads/InvokeAsync.h"
#include "platform/com/ClassObjects.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

std::mutex share_mutex;  // held while the last DTM drops what a new one may just be asking for
std::uint32_t dtm_count = 0;

// The class comes from a library of its own, which other DTMs may have brought along already.
ComPtr<IFdtChannelCollection> CreateChannels(const std::filesystem::path& library_folder) {
  ComPtr<IFdtChannelCollection> channels;
  const auto create = [&channels] {
    return CreateObject(IChannelDictionary::kClassId, nullptr, IFdtChannelCollection::kIid,
                        reinterpret_cast<void**>(channels.Out()));
  };
  if (Failed(create()) && Succeeded(RegisterLibrary(library_folder / "libChannelDictionary.so"))) create();
  if (!channels)
    throw CBaseException(HERE, kErrorComObjectFailed, u"CChannelDictionary " + TakeErrorInfo().description);
  return channels;
}

}  // namespace

CDTMCoreImpl::Share::Share() {
  const std::lock_guard lock(share_mutex);
  ++dtm_count;
}

CDTMCoreImpl::Share::~Share() {
  const std::lock_guard lock(share_mutex);
  if (--dtm_count > 0) return;
  GetXMLLoader().ReleaseSchemaCache();
  GetLanguageSupport().Clear();
}

std::shared_ptr<CDTMCoreImpl> CDTMCoreImpl::Create(const std::filesystem::path& library_folder) {
  return {new CDTMCoreImpl(library_folder), End};
}

CDTMCoreImpl::CDTMCoreImpl(const std::filesystem::path& library_folder)
    : library_folder_(library_folder),
      settings_(ReadSettings(library_folder / "XML/DTMSettings.xml")),
      status_(tag_, {frame_.get(), &online_state_}, ui_manager_,
              [this](const CDeviceType& device_type) { TakeDeviceType(device_type); }),
      data_set_(*frame_, status_, {tag_.get(), &slave_address_, &model_data_}) {
  ConfigureLogger(settings_);
  hart_access_.SetCommunicationProvider(&provider_);
  channels_ = CreateChannels(library_folder);
  try {
    const auto language = GetLanguageSupport().GetLanguage();
    SetLanguage(language.empty() ? u"1033" : language);
  } catch (...) {
    LogCaught(HERE);  // the DTM works, but shows the keys of its texts
  }
}

// The worker may just be calling the thread that lets go of the core. So who has to wait for it is a thread of its own.
void CDTMCoreImpl::End(CDTMCoreImpl* core) {
  const auto end = [core] { delete core; };
  if (!core->requests_.IsRunning() || !InvokeAsync(end)) end();
}

void CDTMCoreImpl::Terminate() {
  requests_.RemoveIf([](const CRequest&) { return true; });
  provider_.Release();
  ui_manager_.Shutdown();
  try {
    data_set_.Shutdown();
  } catch (...) {
    LogCaught(HERE, tag_->GetValue());  // who uses the data set waits for this very call
  }
  frame_->Disconnect();
  channels_.Reset();
}

void CDTMCoreImpl::SetLanguage(std::u16string_view language) {
  auto& texts = GetLanguageSupport();
  if (texts.GetLanguage() == language) return;
  texts.SetLanguageFromFile(library_folder_ / "NLS/Language.xml", language, false);
  ui_manager_.NotifyAllControls(NotificationCode::kDtmInfo, u"<DTMInfo languageChanged='1'/>");
  frame_->SignalFunctionChanged();
}

void CDTMCoreImpl::SignalUploadFinished(std::u16string_view invoke_id, bool succeeded) {
  if (succeeded) PublishTransfer();
  frame_->SignalUploadFinished(invoke_id, succeeded);
}

void CDTMCoreImpl::SignalDownloadFinished(std::u16string_view invoke_id, bool succeeded) {
  if (succeeded) PublishTransfer();
  frame_->SignalDownloadFinished(invoke_id, succeeded);
}

void CDTMCoreImpl::PublishTransfer() try {
  status_.SetIsModifiedInDevice(false);
  status_.SetDataSetState(DataSetState::kAllDataLoaded);
  data_set_.Publish();
} catch (...) {
  LogCaught(HERE, tag_->GetValue());  // the frame waits for the end of the transfer all the same
}

void CDTMCoreImpl::SignalPrint(std::int32_t function_id) {
  frame_->SignalPrint(functions_.GetPrintFunctionCall(function_id));
}

CBrandingManager CDTMCoreImpl::LoadBranding() const {
  CBrandingManager branding(library_folder_);
  branding.Initialize(u".\\XML\\DTMInfo.xml");
  return branding;
}

void CDTMCoreImpl::TakeDeviceType(const CDeviceType& device_type) {
  const auto branding = LoadBranding();
  const auto name = device_type.GetVersionInfo().name;
  const auto supported = CDTMInformationDocument(branding.GetDTMInformation()).GetDeviceTypes();
  if (std::ranges::none_of(supported, [&](const auto& type) { return type.GetVersionInfo().name == name; })) {
    const CBaseException error(HERE, kErrorDeviceTypeNotSupported, device_type.WriteToXML());
    frame_->SignalError(error.GetErrorText());
    throw error;
  }
  if (device_model_) return;

  const CBaseLibraryInterfaces interfaces{.notification = frame_.get(),
                                          .ui_manager = &ui_manager_,
                                          .user_dialog = &user_dialog_,
                                          .status = &status_,
                                          .hart_access = &hart_access_,
                                          .library_folder = library_folder_,
                                          .device_picture = branding.GetLargeDevicePicturePath(name),
                                          .data_set = &data_set_};
  device_model_ =
      std::make_unique<CHARTDeviceModel>(GetDetectorDescription(), interfaces, kOfflineControl, kOnlineControl);
  tag_->Update(name);
  slave_address_.SetSlaveAddress(0);
}

CHARTDeviceModel& CDTMCoreImpl::GetDeviceModel() const {
  if (!device_model_) throw CBaseException(HERE, kErrorNotInitialized);
  return *device_model_;
}

void CDTMCoreImpl::SetCommunication(IFdtCommunication* channel) try {
  if (!channel) throw CBaseException(HERE, kErrorInvalidCommunicationPointer);
  frame_->SetCommunication(channel);
  status_.SetState(DtmState::kCommunicationSet);
  GetDeviceModel().GetConsistencyService().ResetConsistent();
  provider_.Initialize(status_, *frame_);
  provider_.GetResponseBuffer().SetDispatchMessagesWhileWaiting(settings_.dispatches_messages);
  hart_access_.SetConnectParameters({tag_->GetValue(), slave_address_.GetSlaveAddress(), {}, {}});
  StartRequests();
} catch (...) {
  frame_->SetCommunication(nullptr);
  status_.SetState(DtmState::kConfigured);
  Rethrow(HERE);
}

void CDTMCoreImpl::StartRequests() {
  requests_.Start([this](CRequest& request) { request.Execute(*this); });
}

}  // namespace dtm
