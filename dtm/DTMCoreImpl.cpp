#include "dtm/DTMCoreImpl.h"

#include <mutex>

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

// Stands for the start of the device model, which is not built yet.
void TakeDeviceType(std::u16string_view) { throw CBaseException(HERE, kErrorNotSupported); }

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
      status_(tag_, {frame_.get(), &online_state_}, ui_manager_, TakeDeviceType),
      data_set_(*frame_, status_, {tag_.get(), &slave_address_}) {
  ConfigureLogger(settings_);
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

CBaseLibraryInterfaces CDTMCoreImpl::GetInterfaces() {
  return {.notification = frame_.get(),
          .ui_manager = &ui_manager_,
          .user_dialog = &user_dialog_,
          .status = &status_,
          .hart_access = &hart_access_,
          .library_folder = library_folder_,
          .device_picture = LoadBranding().GetLargeDevicePicturePath({})};
}

void CDTMCoreImpl::StartRequests() {
  requests_.Start([this](CRequest& request) { request.Execute(*this); });
}

}  // namespace dtm
