#include "DeviceModel/communication/HARTIdentificationService.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

CHARTIdentificationService::CHARTIdentificationService(IHartAccess& access, std::span<const DeviceIdentity> identities)
    : access_(access), identities_(identities), error_text_(Translate(u"ERROR_IDENTIFICATION")) {}

bool CHARTIdentificationService::IsExpectedDeviceTypeConnected() try {
  error_text_ = Translate(u"ERROR_IDENTIFICATION");
  const CAutoHARTAccessRelease owned(access_, 10000);
  if (!access_.IsConnected()) access_.ConnectWithStoredParameters();
  CDataExchangeStatus status;
  return CheckCommand0Response(access_.DataExchange(0, status, {}));
} catch (...) {
  error_text_ = Translate(u"CANNOT_CONNECT_TO_DEVICE");
  LogCaught(HERE);
  return false;
}

bool CHARTIdentificationService::CheckCommand0Response(std::span<const std::uint8_t> data) {
  if (data.empty()) return false;
  if (data.size() < 6) throw std::invalid_argument("The answer to command 0 is too short");
  const DeviceIdentity found{data[1], data[2], data[5]};
  if (std::ranges::find(identities_, found) != identities_.end()) return true;

  const auto& expected = identities_.front();
  error_text_ = FormatText(Translate(u"ERROR_MISMATCH_COMMAND_0"), expected.manufacturer, expected.device_type,
                           expected.device_revision, found.manufacturer, found.device_type, found.device_revision);
  return false;
}

}  // namespace dtm
