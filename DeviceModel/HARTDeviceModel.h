#pragma once

#include <optional>
#include <string_view>

#include "DeviceModel/communication/CommunicationService.h"
#include "DeviceModel/communication/HARTIdentificationService.h"
#include "DeviceModel/methods/Operations.h"
#include "DeviceModel/printing/DocumentationService.h"
#include "DeviceModel/storage/HARTExportService.h"
#include "DeviceModel/storage/PersistenceService.h"
#include "DeviceModel/transfer/DownloadService.h"
#include "DeviceModel/transfer/OnlineConsistencyService.h"
#include "DeviceModel/transfer/UploadService.h"
#include "DeviceModel/views/ObserveService.h"
#include "DeviceModel/views/UIServiceBase.h"

namespace dtm {

// Everything that the DTM knows of one device: its parameters as the device has them (online) and as the user prepares
// them (offline), and the services that work on them.
class CHARTDeviceModel {
 public:
  // Starts the model. An error is logged, told to the frame and raised. `offline_control` and `online_control` are the
  // names under which the controls for the two images register; they hear the events of their image.
  CHARTDeviceModel(const DeviceDescription& device, const CBaseLibraryInterfaces& interfaces,
                   std::u16string_view offline_control, std::u16string_view online_control);
  CHARTDeviceModel(const CHARTDeviceModel&) = delete;
  CHARTDeviceModel& operator=(const CHARTDeviceModel&) = delete;
  ~CHARTDeviceModel();

  const DeviceDescription& GetDevice() const { return device_; }
  CParameters& GetParameters() { return parameters_; }
  CCommunicationService& GetCommunicationService() { return communication_; }
  CHARTCommunicationService& GetCommandService() { return commands_; }
  // Runs the device's methods for the controls.
  COperations& GetMethods() { return methods_; }
  // The model's part of the stored data set.
  CPersistenceService& GetPersistence() { return persistence_; }
  CHARTExportService& GetExportService() { return export_; }
  CUploadService& GetUploadService() { return upload_; }
  CDownloadService& GetDownloadService() { return download_; }
  COnlineConsistencyService& GetConsistencyService() { return consistency_; }
  // Null when the model has no way to the device.
  CHARTIdentificationService* GetIdentificationService() { return identification_ ? &*identification_ : nullptr; }
  CUIServiceBase& GetUIService() { return *user_interface_; }
  CDocumentationService& GetDocumentationService() { return *documentation_; }
  CObserveService& GetObserveService() { return observation_; }

 private:
  CUpDownLoadEnvironment GetTransferEnvironment();
  void Define(CVirtualMemory& image, std::u16string_view control, CCommonServices* names);

  // Each member uses only members that stand before it.
  const DeviceDescription& device_;
  const CBaseLibraryInterfaces interfaces_;
  CCommonServices services_;
  CVirtualMemory online_;
  CVirtualMemory offline_;
  CParameters parameters_;
  std::optional<CHARTIdentificationService> identification_;
  CHARTCommunicationService commands_;
  COperations methods_;
  CCommunicationService communication_;
  std::unique_ptr<CUIServiceBase> user_interface_;
  std::optional<CDocumentationService> documentation_;
  CObserveService observation_;
  CPersistenceService persistence_;
  CStringObject met_device_;
  CHARTExportService export_;
  CUploadService upload_;
  CDownloadService download_;
  COnlineConsistencyService consistency_;
};

}  // namespace dtm
