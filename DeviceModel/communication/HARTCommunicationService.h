#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/DeviceDescription.h"
#include "DeviceModel/communication/CommunicationOptimizer.h"

namespace dtm {

// Exclusive use of the device, as long as the object lives. Raises when the device is not free in time.
class CAutoHARTAccessRelease {
 public:
  CAutoHARTAccessRelease(IHartAccess& access, std::uint32_t timeout_ms);
  CAutoHARTAccessRelease(const CAutoHARTAccessRelease&) = delete;
  CAutoHARTAccessRelease& operator=(const CAutoHARTAccessRelease&) = delete;
  ~CAutoHARTAccessRelease() { access_.ReleaseOwnership(); }

 private:
  IHartAccess& access_;
};

// Executes HART commands: sends what the parameters of the selected image say, and puts the answer into them. The
// controls learn when the device is talked to (1), a damaged telegram (550), and each response code (551). Safe to use
// from any thread.
class CHARTCommunicationService {
 public:
  // All arguments outlive the service.
  CHARTCommunicationService(const CBaseLibraryInterfaces& interfaces, CCommonServices& services,
                            const CParameters& parameters, const DeviceDescription& device);

  // Asks a busy device again for a while. A response code other than 0 is no error here, but the user learns of it.
  CDataExchangeStatus ExecuteCommand(const CCommandIdentifier& identifier);
  // Sends a command once, and leaves its response code to the caller, who gets the answer's data.
  std::vector<std::uint8_t> SendCommand(const CCommandIdentifier& identifier, CDataExchangeStatus& status);

  // What the command should have brought counts as not read. Never raises.
  void InvalidateResponse(const CCommandIdentifier& identifier) const;

  // Device methods look at response codes themselves, and suppress what the user would see.
  void SuppressResponseCodes(bool suppress) { suppresses_response_codes_ = suppress; }
  // Whether command 48 follows when the device has more to tell.
  void SetAdditionalStatus(bool enabled) { reads_additional_status_ = enabled; }
  bool GetAdditionalStatus() const { return reads_additional_status_; }

  const CCommandAssembler& GetAssembler() const { return assembler_; }
  CCommunicationOptimizer& GetOptimizer() { return optimizer_; }

 private:
  class Communicating;

  std::vector<std::uint8_t> AssembleRequest(const CCommandIdentifier& identifier) const;
  std::vector<std::uint8_t> Exchange(const CCommandIdentifier& identifier, std::span<const std::uint8_t> request,
                                     std::uint32_t timeout_ms, CDataExchangeStatus& status);
  CDataExchangeStatus ExecuteOnce(const CCommandIdentifier& identifier);
  void TakeResponse(const CCommandIdentifier& identifier, std::span<const std::uint8_t> response);
  void AnalyseDataExchangeStatus(const CDataExchangeStatus& status, const CCommandIdentifier& identifier);
  void HandleResponseCode(std::uint8_t code, const CCommandIdentifier& identifier) const;
  void NotifyControls(NotificationCode notification, std::u16string_view text) const;
  void Trace(std::u16string_view message, std::u16string_view details) const;
  void SignalError(std::u16string_view text) const;

  const CBaseLibraryInterfaces& interfaces_;
  CCommonServices& services_;
  const CParameters& parameters_;
  const CCommandStore& commands_;
  CCommandAssembler assembler_;
  CCommunicationOptimizer optimizer_;
  std::mutex running_mutex_;  // held while the controls are told, so that they learn it in order
  int running_ = 0;           // commands that are being executed
  std::atomic<bool> suppresses_response_codes_ = false;
  std::atomic<bool> reads_additional_status_ = true;
};

}  // namespace dtm
