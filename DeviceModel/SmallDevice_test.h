/*
 * Simulates a small HART device and puts a complete device model on top of it, so that tests can
 * watch the communication without hardware. A request of the model reaches DataExchange, which
 * notes it, lets the test interfere and otherwise answers from the device's few bytes. The model's
 * messages come back through the private interfaces of SmallDeviceModel and are collected as
 * words. Tests read both records with the Take methods, which also empty them, so each check sees
 * only what happened since the last one.
 */
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "DeviceModel/HARTDeviceModel.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

// A device of a few bytes for the tests of the communication: a reading with its unit, two levels that one command
// writes, and a setpoint for each of two sensors.
class SmallDevice : public IHartAccess {
 public:
  enum : ParameterId { kUnit = 10, kReading, kLevelA, kLevelB, kSensor, kSetpoint1, kSetpoint2, kMoreStatus, kSecret };

  static const DeviceDescription& Description();

  // Waits without a limit, whatever time the caller passes, and therefore never reports a failure.
  bool ObtainOwnership(std::uint32_t) override {
    ownership_.lock();
    return true;
  }
  void ReleaseOwnership() override {
    if (on_release) on_release();
    ownership_.unlock();
  }
  bool IsConnected() override { return is_connected; }
  std::uint32_t GetConnectionNumber() override { return connections; }
  // Each connect gives a new number, while Close keeps the old one. A caller can so tell a new
  // connection from the one it knew.
  void ConnectWithStoredParameters() override {
    is_connected = true;
    ++connections;
  }
  void Close() override { is_connected = false; }
  void ConfirmDevice() override {}
  std::vector<std::uint8_t> DataExchange(std::uint8_t command, CDataExchangeStatus& status,
                                         std::span<const std::uint8_t> data) override {
    // The request is noted before anything can fail, so tests also see the attempts that got no
    // answer.
    requests += std::to_string(command) + ":" + ToUtf8(CConversions::ByteArrayToString(data)) + " ";
    if (is_gone) throw CBaseException(HERE, kErrorNoResponse);
    // The status is set before change runs, so that a test can overwrite it.
    status = {device_status, true, 0};
    std::vector<std::uint8_t> answer;
    if (change) change(command, status, answer);
    // Answer is skipped when the test has supplied bytes or a status code. A refused write
    // therefore leaves levels and setpoints as they were.
    if (status.code == 0 && answer.empty()) answer = Answer(command, data);
    // The smaller of the two sizes is taken, so a cut of 3 on an answer of 2 bytes leaves an empty
    // answer instead of wrapping below zero.
    if (cut > 0) answer.resize(answer.size() - std::min(answer.size(), cut));
    return answer;
  }
  std::string TakeRequests() { return std::exchange(requests, {}); }

  // Runs before each answer. Bytes that it puts into `answer` replace the device's answer. A status code other than 0
  // refuses the command before it does anything.
  std::function<void(std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>& answer)> change;
  std::function<void()> on_release;  // called while the device is still owned
  std::size_t cut = 0;               // bytes that are missing at the end of each answer
  bool is_connected = true;
  std::uint32_t connections = 1;
  bool is_gone = false;
  std::uint8_t device_status = 0;
  std::uint8_t type = 2;
  std::uint8_t unit = 139;
  std::uint8_t reading = 10;
  std::uint8_t levels[2] = {3, 2};
  std::uint8_t setpoints[2] = {20, 40};
  std::string requests;  // "command:data ", one after another

 private:
  std::vector<std::uint8_t> Answer(std::uint8_t command, std::span<const std::uint8_t> data) {
    switch (command) {
      case 0:
        // The second, third and sixth byte are 1, type and 3. With the initial type 2 they agree
        // with the entry in kIdentities; a test that changes type simulates another device.
        return {254, 1, type, 5, 5, 3, 0, 0, 0, 0, 0, 1};
      case 1:
        return {unit, reading};
      case 3:
        // A write stores its bytes and falls through to the read, so the answer shows what the
        // device now holds.
        levels[0] = data[0];
        levels[1] = data[1];
        [[fallthrough]];
      case 2:
        return {levels[0], levels[1]};
      case 5:
        // The first byte selects the sensor. The data 1, 50 sets the second setpoint to 50 and is
        // answered with 1, 50.
        setpoints[data[0]] = data[1];
        [[fallthrough]];
      case 4:
        return {data[0], setpoints[data[0]]};
      case 31:
        // Command 300 does not fit into the one byte of a command number. HART sends such a number
        // as two bytes in the data of command 31, here 1 and 44, as 1 * 256 + 44 is 300. The
        // answer repeats them before its value.
        return {data[0], data[1], 7};
      case 48:
        return {1};
      default:
        return {};
    }
  }

  // Recursive, so that a thread that owns the device can obtain it again. Each call of
  // ObtainOwnership needs its own ReleaseOwnership.
  std::recursive_mutex ownership_;
};

// The description refers to the tables, the store and the selector. They are all static, so they
// outlive the call, and every model in a test program shares them.
inline const DeviceDescription& SmallDevice::Description() {
  using enum TransactionDefinition::Use;
  constexpr auto constant = CommandItem::Constant;
  static constexpr CPossibleEnumValue kUnits[] = {{57, u"Percent"}, {139, u"ppm"}};
  static constexpr ParameterDefinition kParameters[] = {
      {kUnit, u"unit", DataType::kEnum8, 0, {.label = u"unit", .possible_values = kUnits}},
      {kReading, u"reading", DataType::kUInt8, 0, {.handling = Handling::kRead, .unit_parameter = kUnit}},
      {kLevelA, u"level_a", DataType::kUInt8},
      {kLevelB, u"level_b", DataType::kUInt8},
      {kSensor, u"sensor", DataType::kUInt8},
      {kSetpoint1, u"setpoint_1", DataType::kUInt8, 0, {.unit_parameter = kUnit}},
      {kSetpoint2, u"setpoint_2", DataType::kUInt8, 0, {.unit_parameter = kUnit}},
      {kMoreStatus, u"more_status", DataType::kUInt8},
      {kSecret, u"secret", DataType::kUInt8, 0, {.handling = Handling::kNone}},
  };
  // The codes other than 0 are there for tests that refuse a command through change.
  static constexpr CHARTResponseCode kCodes[] = {{0, ResponseCodeType::kSuccess, u"success"},
                                                 {7, ResponseCodeType::kModeError, u"protected"},
                                                 {32, ResponseCodeType::kModeError, u"busy"}};
  static constexpr CommandDefinition kCommands[] = {{1, kCodes}, {2, kCodes},  {3, kCodes},  {4, kCodes},
                                                    {5, kCodes}, {48, kCodes}, {300, kCodes}};
  // The transactions below pick these lists by index, so a new list belongs at the end. An
  // initializer list only refers to its elements, which is why the lists are static too.
  static constexpr std::initializer_list<CommandItem> kItems[] = {
      {},
      {kUnit, kReading},
      {kLevelA, kLevelB},
      {constant(0)},
      {constant(1)},
      {constant(0), kSetpoint1},
      {constant(1), kSetpoint2},
      {kSensor, kSetpoint1},
      {kSensor, kSetpoint2},
      {kMoreStatus},
  };
  // Commands 4 and 5 have one transaction per sensor, told apart by the constant in the request.
  // Transaction 1 of command 5 sends 1 and kSetpoint2 and expects kSensor and kSetpoint2 back.
  static constexpr TransactionDefinition kTransactions[] = {
      {1, 0, kReads, kItems[0], kItems[1]},  {2, 0, kReads, kItems[0], kItems[2]},
      {3, 0, kWrites, kItems[2], kItems[2]}, {4, 0, kReads, kItems[3], kItems[7]},
      {4, 1, kReads, kItems[4], kItems[8]},  {5, 0, kWrites, kItems[5], kItems[7]},
      {5, 1, kWrites, kItems[6], kItems[8]}, {48, 0, kReads, kItems[0], kItems[9]},
      {300, 0, kOther, kItems[0], kItems[9]}};
  // The sensor in an answer has to equal byte 0 of the request. An answer for sensor 0 to a
  // request for sensor 1 is thus rejected.
  static constexpr RepeatedByte kRepeatedBytes[] = {{kSensor, 0}};
  static constexpr ParameterTable kParameterTable = {kParameters, {}, {}};
  static constexpr CommandTable kCommandTable = {kCommands, kTransactions, {}, kRepeatedBytes};
  static constexpr DeviceIdentity kIdentities[] = {{1, 2, 3}};
  static const CCommandStore commands(kCommandTable);
  static const CCommandSelector selector(commands, {});
  static const DeviceDescription description{kParameterTable, commands, selector, kIdentities, {}, {}};
  return description;
}

// The model of a device that was identified. Notes the messages to frame, controls and user in one line.
class SmallDeviceModel : private IDTMNotification, private IUIManager, private IUserDialog {
 public:
  SmallDeviceModel() {
    // The service exists because the model is given the device as its HART access. The requests
    // that identification sends are then dropped, so a test starts with an empty record.
    model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
    device.TakeRequests();
  }

  // Declared before model_, which holds a pointer to it, so it is created earlier and destroyed
  // later.
  SmallDevice device;

  CHARTCommunicationService& Commands() { return model_.GetCommandService(); }
  CCommunicationService& Service() { return model_.GetCommunicationService(); }
  CHARTDeviceModel& Model() { return model_; }
  CPrimitiveParameter& Online(ParameterId id) {
    return model_.GetParameters().GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(id);
  }
  CPrimitiveParameter& Offline(ParameterId id) {
    return model_.GetParameters().GetVirtualMemory(kOfflineImage)->GetPrimitiveParameter(id);
  }
  // The value with its unit, or "?" when it does not count as current.
  std::string Show(ParameterId id) {
    const auto& parameter = Online(id);
    if (!parameter.IsUpToDate()) return "?";
    return ToUtf8(parameter.GetEngineeringValue() + parameter.GetUnitText());
  }
  std::string TakeMessages() { return std::exchange(messages_, {}); }

 private:
  void SignalError(std::u16string_view) override { messages_ += "error "; }
  void SignalProgress(std::u16string_view, std::uint16_t, bool) override {}
  void NotifyControl(std::u16string_view, NotificationCode, std::u16string_view) override {}
  bool HasControl(std::u16string_view) const override { return true; }
  void NotifyAllControls(NotificationCode code, std::u16string_view) override {
    // Other notifications leave no trace, so the expected texts of tests stay short.
    if (code == NotificationCode::kResponseCode) messages_ += "code ";
    if (code == NotificationCode::kCommunicationStatus) messages_ += "damaged ";
  }
  MessageAnswer ShowDialog(MessageType, std::u16string_view, std::u16string_view, MessageButtons,
                           MessageButton) override {
    return {};
  }
  void ShowMessage(MessageType, std::u16string_view, std::u16string_view) override { messages_ += "dialog "; }
  bool IsThere() const override { return true; }

  // Stands before model_, since the model may already report messages while it is being created.
  std::string messages_;
  CHARTDeviceModel model_{SmallDevice::Description(), {this, this, this, nullptr, &device, {}}, u"", u""};
};

}  // namespace dtm
