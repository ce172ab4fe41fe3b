/*
 * Lays out the factory memory of the simulated detector and the telegrams that read and write it.
 * Defining a field appends its first values to one shared buffer and keeps their offset, so the
 * order of the definitions fixes the addresses. The constants are inline because a separate set
 * for each source file would append the values again. In the command table, an item without an
 * index means the copy that a selector earlier in the same telegram names. A device copies the
 * buffer when it is constructed, so the definitions have to come first.
 */
#pragma once

#include <cstdint>

#include "frame/DetectorMemory.h"

namespace dtm {

// The values of the simulated detector, and the telegrams that carry them. Where the layout of the telegrams leaves
// open what a bit or a mode means, the meaning is this simulator's own choice.
namespace Wire {

// Identity
inline const Field kExpansion = Integers(1, {254});
// One byte of memory serves several places: command 8 sends it twice and command 48 once. Setting
// it would change all of them.
inline const Field kZero = Integers(1, {0});
inline const Field kNotUsed = Integers(1, {250});
// Two bytes, the most significant first, so the link carries E3 and then 73.
inline const Field kDeviceType = Integers(2, {0xE373});  // manufacturer and type
inline const Field kRequestPreambles = Integers(1, {5});
inline const Field kUniversalRevision = Integers(1, {7});
inline const Field kDeviceRevision = Integers(1, {1});
inline const Field kSoftwareRevision = Integers(1, {12});
inline const Field kHardwareAndSignaling = Integers(1, {3 << 3 | 0});
inline const Field kDeviceFlags = Integers(1, {1});
inline const Field kDeviceId = Integers(3, {0x0A1B2C});
// Between leaves the refusal open, so the response code follows the value: 4 is refused with
// kTooSmall, 21 with kTooLarge.
inline const Field kResponsePreambles = Integers(1, {6}, Between(5, 20));
inline const Field kLastDeviceVariable = Integers(1, {1});
inline const Field kChangeCounter = Integers(2, {17});
inline const Field kExtendedStatus = Integers(1, {0});
inline const Field kManufacturer = Integers(2, {24584});
inline const Field kDistributor = Integers(2, {24584});
inline const Field kProfile = Integers(1, {1});
// Eight characters pack into six bytes, so the size of this field is 6. The length has to be a
// multiple of four, as only full groups of four characters are written.
inline const Field kTag = PackedAscii("GD-4711", 8);
// Not packed: one byte for each character, the 29 characters of the text padded with blanks to 32.
inline const Field kLongTag = Ascii("GD-4711 COMPRESSOR HALL NORTH", 32);
inline const Field kDescriptor = PackedAscii("COMPRESSOR HALL", 16);
// The text fills all 32 characters, which makes 24 bytes. A longer text would be cut off at the
// length.
inline const Field kMessage = PackedAscii("CALL 4711 BEFORE WORK ON SENSORS", 32);
// Held as 0E 03 7D: day 14, month 3, and 125 years after 1900. A day that is not in the calendar
// is refused with kInvalidDate here, while the other dates keep the default kInvalidSelection.
inline const Field kDate = Dates({Date(2025, 3, 14)}, ResponseCode::kInvalidDate);
inline const Field kFinalAssembly = Integers(3, {204518});
// Block makes one field of four bytes out of the four copies. Without it, an item without an index
// would take them for setpoints and send a single byte.
inline const Field kFirmware = Block(Integers(1, {2, 4, 1, 9}));  // major, minor, and a build of two bytes

// Loop and range
inline const Field kPollingAddress = Integers(1, {0}, OneOf({{0, 63}}));
// Has a refusal of its own: mode 2 is answered with kInvalidMode instead of kInvalidSelection.
inline const Field kLoopCurrentMode = Integers(1, {1}, OneOf({{0, 1}}, ResponseCode::kInvalidMode));
inline const Field kLoopCurrent = Floats({4});
inline const Field kPercentRange = Floats({0});
inline const Field kAlarmSelection = Integers(1, {1});
inline const Field kTransferFunction = Integers(1, {0});
inline const Field kLowerRange = Floats({0});
inline const Field kDamping = Floats({1.5F});
inline const Field kWriteProtect = Integers(1, {0});
inline const Field kLoopFlags = Integers(1, {0});
inline const Field kAnalogOut = Floats({4, 4});
// Sixteen numbers of two bytes become one field of 32 bytes, which command 196 sends as a whole.
inline const Field kAnalogConstants = Block(Integers(2, {1012, 3, 1008, 65534, 1015, 5, 1003, 65531,    // source 1, 2
                                                         998, 7, 1021, 65528, 1006, 9, 1017, 65525}));  // sink 1, 2
inline const Field kAnalogType = Block(Integers(1, {0, 1}));  // not selectable, a source
// The choices leave a gap: 1 is refused although it lies between allowed values. Like 6, it is
// answered with kInvalidSelection.
inline const Field kCurrentRange = Integers(1, {2}, OneOf({{0, 0}, {2, 5}}));
// Both ends are allowed, so 22 passes and 22.5 is refused with kTooLarge. Command 169 brings this
// level together with the four below, and one level out of range leaves all five unchanged.
inline const Field kCalibrationLevel = Floats({3}, Between(0, 22));
inline const Field kFaultLevel = Floats({2}, Between(0, 22));
inline const Field kSetupLevel = Floats({3.25F}, Between(0, 22));
inline const Field kMaintenanceLevel = Floats({3.5F}, Between(0, 22));
inline const Field kMorsikLevel = Floats({2.5F}, Between(0, 22));
inline const Field kMorsikEnabled = Integers(1, {0}, OneOf({{0, 1}}));

// Which sensor and setpoint a telegram speaks of
inline const Field kSensor = Selectors(Field::Type::kSensor, {0});
// Together with kSensor it picks one of four copies, 2 * sensor + setpoint type. The value stays
// in memory after the request, and the answer takes it from there.
inline const Field kSetpointType = Selectors(Field::Type::kSetpointType, {0});
// Four selectors, so that command 9 can name a sensor four times. In the answer each one redirects
// the fields after it until the next one: with 0 and 1 in the first two slots, the first group
// sends copy 0 and the second group copy 1. The slots need an explicit index, because four copies
// without one are picked like setpoints.
inline const Field kSlot = Selectors(Field::Type::kSensor, {0, 0, 0, 0});
inline const Field kDatasheet = Integers(1, {0}, OneOf({{0, 1}, {255, 255}}));

// Each sensor: the first measures percent of the lower explosive limit, the second parts per million
inline const Field kValue = Floats({0, 0});
// The table uses this field in both ways: kUnits[0] is the first sensor whatever the telegram
// selects, while plain kUnits follows the selector before it.
inline const Field kUnits = Integers(1, {161, 139});
inline const Field kClassification = Integers(1, {90, 81});
constexpr std::uint32_t kGoodReading = 0xC0;  // and not limited
constexpr std::uint32_t kManualReading = 0x80;
constexpr std::uint32_t kBadReading = 0;
inline const Field kVariableStatus = Integers(1, {kGoodReading, kGoodReading});
// There is a single copy, as for the limits and the minimum span below, so an item means the same
// bytes whichever sensor is selected.
inline const Field kSerialNumber = Integers(3, {1048577});
inline const Field kUpperLimit = Floats({100});
inline const Field kLowerLimit = Floats({-5});
inline const Field kMinimumSpan = Floats({10});
inline const Field kSensorType = Integers(2, {1024, 1537});
inline const Field kSensorBus = Integers(1, {1, 2});
// The two values belong to the two sensors. Each byte holds major and minor together.
inline const Field kSensorVersion = Integers(1, {0x21, 0x34});  // major and minor
inline const Field kSensorBuild = Integers(1, {18, 7});
inline const Field kSensorStatus = Integers(1, {1, 1});
inline const Field kSensorErrors = Integers(4, {0, 0});
inline const Field kFurtherErrors = Integers(4, {0, 0});
inline const Field kSensorEnabled = Integers(1, {1, 1}, OneOf({{0, 1}}));
inline const Field kSensorLife = Integers(2, {412, 655});
// Spans and single numbers stand in one list. A new device holds 3 and 21; a write of 9 or 22 is
// refused with kInvalidSelection.
inline const Field kGasTable = Integers(1, {3, 21}, OneOf({{0, 8}, {21, 21}, {47, 50}, {250, 250}}));
// All copies of a field share one set of bounds, so 9 is refused with kTooSmall and 101 with
// kTooLarge for either sensor.
inline const Field kFullScale = Floats({100, 50}, Between(10, 100));
inline const Field kSpan = Floats({50, 25}, Between(0, 100));
inline const Field kSpanChange = Integers(1, {4, 6});
inline const Field kDriftCounter = Integers(1, {2, 5});
inline const Field kZeroDate = Dates({Date(2026, 2, 3), Date(2026, 2, 4)});
inline const Field kSpanDate = Dates({Date(2026, 2, 5), Date(2026, 2, 6)});
inline const Field kSupervision = Integers(1, {1, 0}, OneOf({{0, 1}}));
inline const Field kSupervisionAvailable = Integers(1, {1, 1});
inline const Field kMinimum = Floats({0, 0});
inline const Field kMaximum = Floats({0, 0});
inline const Field kAverage = Floats({0, 0});
inline const Field kAverageStatus = Integers(1, {1, 1});
inline const Field kOperatingMode = Integers(1, {1, 1});
inline const Field kCalibrationMode = Integers(1, {0, 0}, OneOf({{0, 4}}));

// Each setpoint: warning and alarm of the first sensor, then of the second
inline const Field kSetpoint = Floats({20, 40, 10, 15}, Between(0, 100));
// Must keep the order of kSetpoint, since both are found by the same rule: sensor 1 with setpoint
// type 0 is copy 2 * 1 + 0 = 2, which at first holds the action 2.
inline const Field kSetpointAction = Integers(1, {1, 3, 2, 6}, OneOf({{0, 7}}));

// The whole transmitter
inline const Field kStatusBytes = Integers(1, {0, 0, 0, 0, 0, 0});
inline const Field kStandardizedStatus = Integers(1, {0});
// Without Block, the two copies would count as one for each sensor, and an item without an index
// would send only one of them.
inline const Field kSystemStatus = Block(Integers(2, {0, 0}));  // critical and non-critical
// Three floats in one field of 12 bytes, so command 157 needs neither an index nor a selector.
inline const Field kTemperatures = Block(Floats({31.5F, 23.25F, 22.75F}));
inline const Field kVoltages = Block(Floats({24.1F, 23.9F, 24.5F, 12.1F, 5.02F, 3.31F, 1.25F, 3.05F}));
inline const Field kAverageInterval = Integers(1, {8});
inline const Field kAverageStart = Integers(1, {6});
inline const Field kSwapDelay = Integers(1, {0}, OneOf({{0, 1}}));
inline const Field kLanguage = Integers(1, {0}, OneOf({{0, 8}}));
inline const Field kToxicUnits = Integers(1, {0}, OneOf({{0, 2}, {255, 255}}));
inline const Field kRelayStatus = Integers(1, {0});
// 0x41 is zone 1 with the lowest bit set. The limit 0xBF is zone 2 with all lower bits set; 0xC0
// would be zone 3 and is refused.
inline const Field kRelaySettings = Integers(1, {0x41}, OneOf({{0, 0xBF}}));  // zone in the upper two bits, 0 to 2

// Clock and event logs
inline const Field kClockDate = Dates({Date(2026, 1, 1)});
inline const Field kHours = Integers(1, {0}, Between(0, 23));
inline const Field kMinutes = Integers(1, {0}, Between(0, 59));
inline const Field kSeconds = Integers(1, {0}, Between(0, 59));
// A full day is 86,400,000 ms * 32 = 2,764,800,000, which fits into four bytes only as an unsigned
// number.
inline const Field kTimeStamp = Integers(4, {0});  // in 1/32 ms since midnight
// Six copies match neither the sensors nor the setpoints, so an item without an index would mean
// copy 0. Command 143 therefore names each copy.
inline const Field kLogCounts = Integers(1, {0, 0, 0, 0, 0, 0});
inline const Field kLogIndex = Integers(1, {0});
inline const Field kLogType = Integers(1, {0}, OneOf({{0, 5}}));
// The memory has room for one record of the log. The record that command 145 asks for has to be
// put into these fields before the answer is composed.
inline const Field kLogDate = Dates({Date(2026, 1, 1)});
// One number of three bytes: 13:05:09 is 0x0D0509.
inline const Field kLogTime = Integers(3, {0});  // hour, minute, second
inline const Field kLogCause = Integers(4, {0});
inline const Field kLogTimeStamp = Integers(4, {0});

struct Command {
  // Why the device may refuse a command, and whether it changes the configuration.
  enum Trait : unsigned { kWhenBusy = 1, kWhenProtected = 2, kConfigures = 4 };

  std::uint16_t number;
  unsigned traits;
  // The items stand in the order of their bytes on the link. A selector has to come before the
  // fields it selects, since the memory walks the layout from first to last.
  Layout request;
  Layout answer = {};  // when empty, the answer repeats the request with the stored values
};
// No bit is set, so neither a busy device nor write protection is a reason to refuse.
constexpr unsigned kAlways = 0;
constexpr unsigned kRead = Command::kWhenBusy;
// 1 | 2 = 3. For commands that act on the device without counting as a change of its
// configuration, such as clearing the event logs.
constexpr unsigned kOperate = Command::kWhenBusy | Command::kWhenProtected;
// 3 | 4 = 7, so a write also carries both reasons for a refusal.
constexpr unsigned kWrite = kOperate | Command::kConfigures;

// 22 bytes in all. Commands 0, 11 and 21 answer with this layout, so a change here changes all
// three.
inline const Layout kIdentity = {
    kExpansion,      kDeviceType,        kRequestPreambles,     kUniversalRevision,
    kDeviceRevision, kSoftwareRevision,  kHardwareAndSignaling, kDeviceFlags,
    kDeviceId,       kResponsePreambles, kLastDeviceVariable,   kChangeCounter,
    kExtendedStatus, kManufacturer,      kDistributor,          kProfile,
};

// clang-format off
inline const Command kCommands[] = {
    {0,   kAlways,  {}, kIdentity},
    {1,   kAlways,  {}, {kUnits[0], kValue[0]}},
    {2,   kAlways,  {}, {kLoopCurrent, kPercentRange}},
    {3,   kAlways,  {}, {kLoopCurrent, kUnits[0], kValue[0], kUnits[1], kValue[1]}},
    {6,   kWrite,   {kPollingAddress, kLoopCurrentMode}},
    {7,   kAlways,  {}, {kPollingAddress, kLoopCurrentMode}},
    {8,   kAlways,  {}, {kClassification[0], kClassification[1], kZero, kZero}},
    {9,   kAlways,  {kSlot[0], kSlot[1], kSlot[2], kSlot[3]},
                    {kExtendedStatus,
                     kSlot[0], kClassification, kUnits, kValue, kVariableStatus,
                     kSlot[1], kClassification, kUnits, kValue, kVariableStatus,
                     kSlot[2], kClassification, kUnits, kValue, kVariableStatus,
                     kSlot[3], kClassification, kUnits, kValue, kVariableStatus,
                     kTimeStamp}},
    {11,  kAlways,  {}, kIdentity},
    {12,  kRead,    {}, {kMessage}},
    {13,  kRead,    {}, {kTag, kDescriptor, kDate}},
    {14,  kRead,    {}, {kSerialNumber, kUnits[0], kUpperLimit, kLowerLimit, kMinimumSpan}},
    {15,  kRead,    {}, {kAlarmSelection, kTransferFunction, kUnits[0], kFullScale[0], kLowerRange, kDamping,
                         kWriteProtect, kNotUsed, kLoopFlags}},
    {16,  kRead,    {}, {kFinalAssembly}},
    {17,  kWrite,   {kMessage}},
    {18,  kWrite,   {kTag, kDescriptor, kDate}},
    {19,  kWrite,   {kFinalAssembly}},
    {20,  kRead,    {}, {kLongTag}},
    {21,  kAlways,  {}, kIdentity},
    {22,  kWrite,   {kLongTag}},
    {38,  Command::kWhenProtected, {}, {kChangeCounter}},
    {42,  kRead,    {}},  // restart
    {48,  kAlways,  {}, {kStatusBytes[0], kStatusBytes[1], kStatusBytes[2], kStatusBytes[3], kStatusBytes[4],
                         kStatusBytes[5], kExtendedStatus, kZero, kStandardizedStatus}},
    {59,  kWrite,   {kResponsePreambles}},
    {129, kRead,    {kSensor}, {kSensor, kSensorType, kSensorBus, kSensorVersion, kSensorBuild}},
    {130, kRead,    {kSensor}, {kSensor, kSpanChange}},
    {131, kRead,    {kSensor, kSetpointType}, {kSensor, kSetpointType, kSetpoint}},
    {132, kRead,    {kSensor, kSetpointType}, {kSensor, kSetpointType, kSetpointAction}},
    {133, kRead,    {}, {kAverageInterval, kAverageStart}},
    {134, kRead,    {kSensor}, {kSensor, kZeroDate, kSpanDate}},
    {135, kRead,    {kSensor}, {kSensor, kGasTable}},
    {136, kWrite,   {kSensor, kSetpointType, kSetpoint}},
    {137, kRead,    {kSensor}, {kSensor, kDriftCounter}},
    {138, kRead,    {kSensor}, {kSensor, kSpan}},
    {139, kRead,    {}},  // acknowledge the alarms
    {140, kRead,    {}, {kSwapDelay}},
    {141, kWrite,   {kSensor, kSetpointType, kSetpointAction}},
    {143, kRead,    {}, {kLogCounts[0], kLogCounts[1], kLogCounts[2], kLogCounts[3], kLogCounts[4], kLogCounts[5]}},
    {144, kOperate, {}},  // clear the event logs
    {145, kRead,    {kLogIndex, kLogType},
                    {kLogIndex, kLogType, kLogDate, kLogTime, kLogCause, kLogTimeStamp}},
    {146, kRead,    {}, {kRelayStatus, kRelaySettings}},
    {147, kRead,    {kSensor}, {kSensor, kSensorLife}},
    {149, kWrite,   {kClockDate, kHours, kMinutes, kSeconds}},
    {150, kRead,    {}, {kClockDate, kHours, kMinutes, kSeconds}},
    {151, kRead,    {kSensor}, {kSensor, kMinimum, kMaximum, kAverage, kAverageStatus}},
    {152, kRead,    {}, {kCalibrationLevel, kFaultLevel, kSetupLevel, kMaintenanceLevel, kMorsikLevel}},
    {153, kRead,    {}, {kCurrentRange}},
    {154, kRead,    {}, {kFirmware}},
    {155, kRead,    {kSensor}, {kSensor, kSensorStatus, kSensorErrors, kFurtherErrors}},
    {156, kRead,    {kSensor}, {kSensor, kCalibrationMode}},
    {157, kRead,    {}, {kTemperatures}},
    {158, kRead,    {kSensor}, {kSensor, kOperatingMode}},
    {159, kRead,    {}, {kLanguage}},
    {160, kRead,    {kSensor}, {kSensor, kFullScale}},
    {161, kRead,    {kSensor}, {kSensor, kSensorEnabled}},
    {162, kRead,    {}, {kVoltages}},
    {165, kRead,    {kSensor}, {kSensor, kSupervision, kSupervisionAvailable}},
    {166, kWrite,   {kSensor, kSupervision}},
    {167, kRead,    {}, {kToxicUnits}},
    {169, kWrite,   {kCalibrationLevel, kFaultLevel, kSetupLevel, kMaintenanceLevel, kMorsikLevel}},
    {170, kWrite,   {kCurrentRange}},
    {171, kWrite,   {kRelayStatus, kRelaySettings}},
    {176, kWrite,   {kAverageInterval, kAverageStart}},
    {178, kWrite,   {kSensor, kGasTable}},
    {179, kWrite,   {kDatasheet}},
    {180, kWrite,   {kSwapDelay}},
    {181, kWrite,   {kSensor, kSensorEnabled}},
    {185, kWrite,   {kLanguage}},
    {188, kWrite,   {kToxicUnits}},
    {189, kWrite,   {kSensor, kSensorLife}},
    {190, kWrite,   {kSensor, kSpan}},
    {191, kWrite,   {kSensor, kFullScale}},
    {192, kOperate, {kSensor, kCalibrationMode}},
    {193, kOperate, {kSensor}},  // end the calibration
    {194, kOperate, {kSensor}},  // next step of the calibration
    {196, kRead,    {}, {kAnalogConstants}},
    {197, kRead,    {}, {kSystemStatus}},
    {198, kRead,    {}, {kAnalogOut[0], kAnalogOut[1]}},
    {199, kRead,    {}, {kAnalogType}},
    {200, kWrite,   {kMorsikEnabled}},
    {201, kRead,    {}, {kMorsikEnabled}},
};
// clang-format on

}  // namespace Wire

}  // namespace dtm
