#pragma once

#include <functional>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/communication/CommunicationService.h"

namespace dtm {

// How a transfer between the device and the offline image ended.
struct CTransferResult {
  enum class End : std::uint8_t { kSuccess, kFailed, kCanceled };

  End end = End::kFailed;
  // What the device sent or accepted. Only these values of the offline image are the device's own.
  std::vector<ParameterId> confirmed = {};
};

// What transfers work with. All of it outlives them.
struct CUpDownLoadEnvironment {
  const CBaseLibraryInterfaces& interfaces;
  const CCommonServices& services;
  const CParameters& parameters;
  const DeviceDescription& device;
  CCommunicationService& communication;
  const CCommandAssembler& assembler;
  CHARTIdentificationService* identification;  // none without a way to the device
};

// A transfer's own image, at first with the values of a new device model.
class CTransferImage : public CVirtualMemory {
 public:
  explicit CTransferImage(const CUpDownLoadEnvironment& environment);
};

// What uploads and downloads have in common. The frame asks for a transfer on its own thread; the transfer runs on the
// DTM's worker thread, and reports its progress there. A value that the device refuses stops nothing; the user learns
// of all such values at the end, in one message. What keeps the device from going on ends the transfer at once.
class CTransferService {
 public:
  CTransferService(const CTransferService&) = delete;
  CTransferService& operator=(const CTransferService&) = delete;

  // Ends the request before its next exchange with the device, or before it begins. Without effect on any other.
  void Cancel(std::u16string_view invoke_id);

 protected:
  struct Kind {
    std::u16string_view progress_text;  // language keys
    std::u16string_view refused_text;   // names the values
    std::u16string_view failed_text;    // gives the reason
    std::u16string_view log_title;
    bool fills_data_set;
  };

  CTransferService(const CUpDownLoadEnvironment& environment, const Kind& kind)
      : environment_(environment), kind_(kind) {}
  ~CTransferService() = default;

  // From now on the request can be cancelled, until it has run.
  void Accept(std::u16string_view invoke_id);
  // Never raises.
  CTransferResult Run(std::u16string_view invoke_id);

  // Raises what keeps the device from going on.
  virtual CTransferResult Transfer(std::u16string_view invoke_id) = 0;
  // Takes the steps one after another, over one connection; false when the request was cancelled.
  bool TakeSteps(std::u16string_view invoke_id, std::size_t count, const std::function<void(std::size_t)>& step);
  // The transfer has done its work but for these values.
  void Complete(const CVirtualMemory& image, const std::vector<ParameterId>& refused);
  void ReportProgress(std::uint16_t percent) const;

  const CUpDownLoadEnvironment environment_;

 private:
  bool IsWanted(std::u16string_view invoke_id);
  void Forget(std::u16string_view invoke_id);
  void Publish(CTransferResult::End end) const;
  void SignalError(std::u16string_view text) const;

  const Kind kind_;
  std::mutex mutex_;
  std::multiset<std::u16string, std::less<>> requests_;  // accepted and neither ended nor cancelled
};

// Raises when the answer is this response code. The text is a language key.
void EndOn(const CParameterResult& result, std::uint8_t response_code, std::u16string_view text);
constexpr std::uint8_t kWriteProtected = 7;
constexpr std::uint8_t kDeviceBusy = 32;

}  // namespace dtm
