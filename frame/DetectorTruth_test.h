#pragma once

#include <atomic>
#include <functional>
#include <gtest/gtest.h>
#include <mutex>
#include <random>
#include <set>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"
#include "platform/Format.h"

namespace dtm {

// For tests that compare the model with the detector itself.

class Random {
 public:
  explicit Random(std::uint32_t seed) : engine_(seed) {}
  std::uint32_t Below(std::uint32_t limit) {
    return std::uniform_int_distribution<std::uint32_t>(0, limit - 1)(engine_);
  }

 private:
  std::mt19937 engine_;
};

// A link to a detector, on which everything goes wrong now and then.
class BadLink : public IHartDevice {
 public:
  BadLink() { detector.SetDeviceId(device_id_); }

  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    const std::lock_guard lock(mutex_);
    if (is_other) return AnswerOfAnother(command, data);
    if (command == 0) address_ = device_id_;
    if (address_ != device_id_) return std::nullopt;
    std::vector<std::uint8_t> request(data.begin(), data.end());
    switch (random_.Below(rarity)) {
      case 0:
        return std::nullopt;
      case 1:
        return HartAnswer{0x88, 0, {}};  // the request arrived damaged
      case 2:
        return HartAnswer{7, 0, {}};
      case 3:
        return HartAnswer{32, 0, {}};
      case 4: {
        auto answer = detector.Exchange(command, data);
        if (answer) answer->data.resize(random_.Below(static_cast<std::uint32_t>(answer->data.size()) + 1));
        return answer;
      }
      case 5:
        // The answer to somebody else's question, about the other sensor.
        if (!request.empty() &&
            GetDetectorCommands().FindTransaction(command, 0)->use != TransactionDefinition::Use::kWrites) {
          request[0] ^= 1;
        }
        break;
      default:
        break;
    }
    return detector.Exchange(command, request);
  }

  // Runs `change` between two telegrams.
  void Change(const std::function<void()>& change) {
    const std::lock_guard lock(mutex_);
    change();
  }
  // Replaces the detector with another detector of its type that has the same settings. The new detector answers only
  // after it was asked for its address (command 0). To be called within Change.
  void ExchangeDetector() { detector.SetDeviceId(++device_id_); }
  std::uint32_t GetDeviceId() const { return device_id_; }

  SimulatedDetector detector;
  std::atomic<std::uint32_t> rarity = 16;  // one request in so many meets each of the faults
  std::atomic<bool> is_other = false;      // another type of detector answers, with other values

 private:
  std::optional<HartAnswer> AnswerOfAnother(std::uint16_t command, std::span<const std::uint8_t> data) {
    if (command == 0) return HartAnswer{0, 0, {254, 38, 46, 5, 7, 3}};
    if (GetDetectorCommands().FindTransaction(command, 0)->use == TransactionDefinition::Use::kWrites) {
      ADD_FAILURE() << "another detector is written to";
    }
    auto answer = detector.Exchange(command, data);
    for (auto& byte : answer->data) byte ^= 0x55;
    return answer;
  }

  std::mutex mutex_;
  Random random_{1};
  std::atomic<std::uint32_t> device_id_ = 1000;
  std::uint32_t address_ = 1000;
};

// All commands that read from a detector.
inline std::vector<CCommandIdentifier> GetReadCommands() {
  using enum TransactionDefinition::Use;
  std::vector<CCommandIdentifier> commands;
  for (const auto& transaction : GetDetectorCommands().GetTable().transactions) {
    if (transaction.use == kReads) commands.push_back({transaction.command, transaction.number});
    if (transaction.use == kReadsSelected) {
      commands.push_back({transaction.command,
                          transaction.number,
                          {{ids::device_variable_code_1, {0}}, {ids::device_variable_code_2, {1}}}});
    }
  }
  return commands;
}

// Reads what the detector holds, without the model and without its link.
class Truth {
 public:
  explicit Truth(IHartDevice& detector) : detector_(detector) {
    DefineStandardHartParameters(image_, nullptr);
    DefineParameters(GetDetectorDescription().parameters, image_, nullptr);
  }

  const CVirtualMemory& Read() {
    for (const auto& command : GetReadCommands()) {
      const auto request = assembler_.AssembleRequest(command, image_);
      const auto answer = detector_.Exchange(static_cast<std::uint16_t>(command.command), request);
      // The detector refuses to tell the records of an empty log.
      if (!answer->data.empty()) assembler_.DisassembleResponse(command, image_, request, answer->data);
    }
    return image_;
  }
  // The values of the last Read.
  const CVirtualMemory& GetImage() const { return image_; }
  // Sets a value as somebody can do at the detector's panel, or with another tool.
  void Set(ParameterId id, std::u16string_view text) {
    Read();
    auto command = GetDetectorDescription().selector.GetCommandIdentifierForParameterWrite(id);
    command.values = {{id, image_.GetPrimitiveParameter(id).ReadEntry(text).value}};
    for (const auto other : assembler_.GetRequestParameters(command, image_)) {
      if (other != id) command.values.push_back(GetRequestValue(image_.GetPrimitiveParameter(other)));
    }
    detector_.Exchange(static_cast<std::uint16_t>(command.command), assembler_.AssembleRequest(command, image_));
  }

 private:
  IHartDevice& detector_;
  CCommonServices services_;
  CVirtualMemory image_{services_, u"OnlineParameters", true};
  CCommandAssembler assembler_{GetDetectorCommands()};
};

// Runs `on_notification` whenever the controls are told something.
class BusyStandIn : public DtmStandIn {
 public:
  using DtmStandIn::DtmStandIn;
  void NotifyControl(std::u16string_view control, NotificationCode code, std::u16string_view text) override {
    DtmStandIn::NotifyControl(control, code, text);
    if (on_notification) on_notification(code);
  }
  std::function<void(NotificationCode)> on_notification;
};

// Values that change without being written: with the time, with the gas, or with a setting.
inline const std::set<ParameterId> kMoving = {ids::VAR_sensorValue_1,
                                              ids::VAR_sensorValue_2,
                                              ids::VAR_sensorPDQ_1,
                                              ids::VAR_sensorPDQ_2,
                                              ids::VAR_rtcDate,
                                              ids::VAR_rtcHours,
                                              ids::VAR_rtcMinutes,
                                              ids::VAR_rtcSeconds,
                                              ids::VAR_minValue_1,
                                              ids::VAR_maxValue_1,
                                              ids::VAR_avgValue_1,
                                              ids::VAR_minValue_2,
                                              ids::VAR_maxValue_2,
                                              ids::VAR_avgValue_2,
                                              ids::VAR_logCounts_alarm,
                                              ids::VAR_logCounts_warning,
                                              ids::VAR_logIndex,
                                              ids::VAR_logType,
                                              ids::VAR_logDate,
                                              ids::VAR_logHour,
                                              ids::VAR_logMinute,
                                              ids::VAR_logSecond,
                                              ids::VAR_logCause,
                                              ids::VAR_logTimeStamp,
                                              ids::VAR_relayStatus,
                                              ids::VAR_analogOut_1,
                                              ids::VAR_analogOut_2,
                                              ids::loopCurrent,
                                              ids::percentRange,
                                              ids::upperRange_value,
                                              ids::config_change_counter,
                                              ids::device_specific_status_0,
                                              ids::extended_fld_device_status,
                                              ids::device_status,
                                              ids::VAR_sensorNumber,
                                              ids::VAR_setpointType};

// A text that a user may type for the parameter.
inline std::u16string TypeValue(const CPrimitiveParameter& parameter, Random& random) {
  if (const auto* choice = dynamic_cast<const CEnumParameter*>(&parameter)) {
    const auto choices = choice->GetPossibleValues();
    return FormatText(u"%d", choices[random.Below(static_cast<std::uint32_t>(choices.size()))].value);
  }
  if (parameter.GetDataType() == DataType::kDate) return FormatText(u"2026-12-%02d", random.Below(31) + 1);
  return FormatText(u"%d", random.Below(25));
}

}  // namespace dtm
