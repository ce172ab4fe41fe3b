/*
 * Checks parameters through the image that holds them: texts go in as a user types them, bytes as
 * a device sends them, and the tests compare the shown text, the stored bytes, the notifications
 * and the log. The fixture provides an online image whose notifications collect in a string;
 * taking that string empties it, so a check sees only what came since the last one. Tests of
 * offline images, image keys and the name lookup build their own objects. Definitions are static
 * because an image refers to them for as long as it lives.
 */
#include <functional>
#include <gtest/gtest.h>

#include "DeviceModel/parameters/DateTimeParameter.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/ParameterTable.h"
#include "DeviceModel/parameters/Parameters.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/Format.h"
#include "platform/Text.h"
#include "platform/com/Waits.h"

namespace dtm {

namespace {

// Writes down what a control would be told.
class Listener : public IUIManager {
 public:
  void NotifyControl(std::u16string_view control, NotificationCode code, std::u16string_view text) override {
    // The control's name, the code as a number and the text, with a blank after each event:
    // "ui:130:5 " is the code 130 for parameter 5, told to the control "ui".
    events += ToUtf8(FormatText(u"%s:%d:%s ", control, static_cast<std::int32_t>(code), text));
  }
  bool HasControl(std::u16string_view) const override { return true; }
  void NotifyAllControls(NotificationCode, std::u16string_view) override {}

  std::string Take() { return std::exchange(events, {}); }
  std::string events;
};

class Image : public testing::Test {
 protected:
  // Only these two messages get a text, so that a refusal can show its limits. Other keys have
  // none and come back with "##" in front, as the tests expect. The texts are global, hence the
  // Clear() in the destructor.
  Image() {
    image_.SetEventSink(&listener_);
    image_.AddListener(u"ui");
    GetLanguageSupport().SetText(u"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE_FORMATTED", u"%s to %s");
    GetLanguageSupport().SetText(u"EDMERROR_ENGINEERING_VALUE_STRING_LENGTH_EXCEEDED", u"longer than %d");
  }
  ~Image() override { GetLanguageSupport().Clear(); }

  CPrimitiveParameter& Create(const ParameterDefinition& definition) {
    // The factory may be a temporary, since the parameter belongs to the image.
    return CParameterFactory(image_, &services_).Create(definition);
  }
  std::string Bytes(const CPrimitiveParameter& parameter) {
    CBinaryBuffer buffer;
    buffer.AppendBytes(parameter.GetRawValue());
    return ToUtf8(buffer.ToHexString());
  }
  // Types a text, and returns the text that shows afterwards, with the message if there is any.
  std::string Type(CPrimitiveParameter& parameter, std::u16string_view text) {
    std::u16string message;
    const bool accepted = parameter.SetFromEngineeringValue(text, message);
    // Holds for each text typed in these tests: a refusal comes with a message, and an accepted
    // text with none.
    EXPECT_EQ(accepted, message.empty());
    return ToUtf8(parameter.GetEngineeringValue() + (accepted ? u"" : u" !" + message));
  }

  // The order matters. Members are destroyed from the last to the first, so the image goes while
  // its event sink and its services still exist.
  Listener listener_;
  CCommonServices services_;
  CVirtualMemory image_{services_, u"OnlineParameters", true};
};

constexpr CNumericRange kUpTo23[] = {{0, 23}};
constexpr CPossibleEnumValue kUnits[] = {{57, u"Percent"}, {139, u"parts_per_million"}, {161, u"percent_lel", u"help"}};

}  // namespace

// Each parameter is created once and keeps its value from case to case. A refused text must leave
// the last accepted value in place, so "300" after "255" still shows 255. Moving a case can
// therefore change what later ones expect.
TEST_F(Image, TakesWhatFitsATypeAndRefusesTheRest) {
  static constexpr ParameterDefinition kDefinitions[] = {
      {0, u"u8", DataType::kUInt8},
      {1, u"u24", DataType::kUInt24},
      {2, u"i16", DataType::kInt16, 0, {.scaling_factor = 0.1}},
      {3, u"i24", DataType::kInt24},
      {4, u"float", DataType::kFloat},
      {5, u"hours", DataType::kUInt8, 0, {.display_format = u"%02d", .ranges = kUpTo23}},
      {6, u"double", DataType::kDouble, 0, {.offset = 10, .default_value = 7}},
      {7, u"unit", DataType::kEnum8, 0, {.possible_values = kUnits}},
      {8, u"bits", DataType::kBitEnum16, 0, {.possible_values = kUnits}},
      {9, u"packed", DataType::kPackedAscii, 8},
      {10, u"ascii", DataType::kAscii, 4},
      {11, u"row", DataType::kBitString, 16},
      {12, u"octets", DataType::kOctetString, 2},
      {13, u"date", DataType::kDate},
      {14, u"moment", DataType::kTime, 0},
      {15, u"clock", DataType::kTime, 1},
      {16, u"duration", DataType::kTime, 2},
      {17, u"index", DataType::kIndex8},
      {18, u"power", DataType::kDouble, 0, {.display_format = u"%.2E"}},
  };
  for (const auto& definition : kDefinitions) Create(definition);

  // Some rules the cases fix: integers round to the nearest number, so 2.5 becomes 3 and -0.4
  // becomes 0. An enumeration takes only listed choices, while a bit enumeration also takes bits
  // without a description, such as 65535. Packed text is changed to capitals. A bit string needs
  // all its digits, so 15 of 16 are refused. A date must exist in the calendar, and its year must
  // fit one byte counted from 1900, which ends at 2155.
  const std::tuple<ParameterId, const char16_t*, const char*> cases[] = {
      {0, u"255", "255"},
      {0, u"300", "255 !0 to 255"},
      {0, u"-5", "255 !0 to 255"},
      {0, u"nan", "255 !##EDMERROR_INVALID_NUMBER_FORMAT"},
      {0, u"inf", "255 !##EDMERROR_INVALID_NUMBER_FORMAT"},
      {0, u"12 a", "255 !##EDMERROR_INVALID_NUMBER_FORMAT"},
      {0, u"", "255 !##EDMERROR_INVALID_NUMBER_FORMAT"},
      {0, u"0x10", "255 !##EDMERROR_INVALID_NUMBER_FORMAT"},
      {0, u"2.5", "3"},
      {0, u"-0.4", "0"},
      {1, u"16777215", "16777215"},
      {1, u"16777216", "16777215 !0 to 16777215"},
      {2, u"-12.34", "-12"},
      {2, u"3276.8", "-12 !-32768 to 32767"},
      {3, u"-8388608", "-8388608"},
      {3, u"8388608", "-8388608 !-8388608 to 8388607"},
      {4, u"20.5", "20.50"},
      {4, u"1e39", "20.50 !##EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE"},
      {4, u"inf", "20.50 !##EDMERROR_INVALID_NUMBER_FORMAT"},
      {4, u"-0.001", "-0.001"},
      {4, u"0.025", "0.025"},
      {4, u"0.0123456789", "0.0123457"},
      {4, u"25.3", "25.30"},
      {4, u"123456.789", "123456.79"},
      {4, u"-0", "0.00"},
      {4, u"2e9", "2E+09"},
      {5, u"7", "07"},
      {5, u"24", "07 !00 to 23"},
      {6, u"17", "17.00"},
      {7, u"139", "139"},
      {7, u"5", "139 !##ENUMPARAMETER_VALUE_NOT_DEFINED"},
      {7, u"256", "139 !##ENUMPARAMETER_INVALID_VALUE"},
      {7, u"", "139 !##ENUMPARAMETER_EMPTY_STRING"},
      {8, u"65535", "65535"},
      {8, u"-1", "65535 !##ENUMPARAMETER_INVALID_VALUE"},
      {9, u"tag1", "TAG1"},
      {9, u"123456789", "TAG1 !longer than 8"},
      {9, u"t\u0131\u017F", "TAG1 !##EDMERROR_INVALID_PACKED_ASCII_STRING"},  // no I and no S
      {9, u"ab{", "TAG1 !##EDMERROR_INVALID_PACKED_ASCII_STRING"},
      {10, u"a\u00B5", "a\u00B5"},
      {10, u"\u20AC", "a\u00B5 !##EDMERROR_INVALID_ASCII_STRING"},
      {10, u"\u00FF", "a\u00B5 !##EDMERROR_INVALID_ASCII_STRING"},       // would vanish
      {9, u"@@@@@@@@", "TAG1 !##EDMERROR_INVALID_PACKED_ASCII_STRING"},  // would become question marks
      {9, u"@@@@@@@", "@@@@@@@"},
      {9, u"tag1", "TAG1"},
      {11, u"0000000100000010", "0000000100000010"},
      {11, u"000000010000001", "0000000100000010 !longer than 16"},
      {11, u"0000000100000012", "0000000100000010 !##EDMERROR_INVALID_BIT_STRING_FORMAT"},
      {12, u"0a1b", "0A1B"},
      {12, u"0A1G", "0A1B !##FF_OCTET_PARAMETER_INVALID_FORMAT"},
      {13, u"2155-12-31", "2155-12-31"},
      {13, u"2021-02-31", "2155-12-31 !##DATEPARAMETER_INVALID_DATE_FORMAT"},
      {13, u"2156-01-01", "2155-12-31 !##DATEPARAMETER_INVALID_DATE_FORMAT"},
      {13, u"20210203", "2155-12-31 !##DATEPARAMETER_INVALID_DATE_FORMAT"},
      {14, u"2026-07-22 20:15:01.250", "2026-07-22 20:15:01.250"},
      {14, u"1983-12-31 23:59:59.000", "2026-07-22 20:15:01.250 !##TIMEPARAMETER_INVALID_TIME_FORMAT"},
      {15, u"23:59:59.999", "23:59:59.999"},
      {15, u"24:00:00.000", "23:59:59.999 !##TIMEPARAMETER_INVALID_TIME_FORMAT"},
      {16, u"65535Days-23:59:59.999", "65535Days-23:59:59.999"},
      {16, u"65536Days-00:00:00.000", "65535Days-23:59:59.999 !##TIMEPARAMETER_INVALID_TIME_FORMAT"},
      {17, u"300", "0 !0 to 255"},
      {18, u"-0.00125", "-1.25e-03"},
  };
  for (const auto& [id, text, expected] : cases) {
    EXPECT_EQ(Type(image_.GetPrimitiveParameter(id), text), expected) << id << " " << ToUtf8(text);
  }
  // Compares the bytes that the last accepted texts left behind. Numbers have their lowest byte
  // first: -12.34 with the factor 0.1 is stored as -123, or 0xFF85, and gives 85FF. Packed text
  // has six bits per character: T, A, G and 1 are 0x14, 0x01, 0x07 and 0x31, together 5011F1, and
  // four blanks give 820820. A date is day, month and year less 1900. The clock time is 86399999
  // milliseconds, or 0x05265BFF, followed by two zero bytes for the days.
  const std::pair<ParameterId, const char*> bytes[] = {{1, "FFFFFF"},       {2, "85FF"},         {3, "000080"},
                                                       {9, "5011F1820820"}, {10, "61B50000"},    {11, "0102"},
                                                       {13, "1F0CFF"},      {15, "FF5B26050000"}};
  for (const auto& [id, expected] : bytes) EXPECT_EQ(Bytes(image_.GetPrimitiveParameter(id)), expected) << id;
}

// Bytes from a device are shown even where the same value could not be typed.
TEST_F(Image, ShowsWhatADeviceMaySend) {
  static constexpr ParameterDefinition kDefinitions[] = {{0, u"float", DataType::kFloat},
                                                         {1, u"packed", DataType::kPackedAscii, 4},
                                                         {2, u"ascii", DataType::kAscii, 4},
                                                         {3, u"unit", DataType::kEnum8, 0, {.possible_values = kUnits}},
                                                         {4, u"date", DataType::kDate}};
  for (const auto& definition : kDefinitions) Create(definition);
  // The first two are a float that is not a number and negative infinity. Packed text of nothing
  // but zero codes shows as question marks, and one of blanks as empty. ASCII text ends at a zero
  // byte, loses 0xFF and blanks at its end, but keeps a blank at its start. A number that is no
  // listed choice shows as itself.
  const std::tuple<ParameterId, std::vector<std::uint8_t>, const char*> cases[] = {
      {0, {0, 0, 0xC0, 0x7F}, "-/-"},  {0, {0, 0, 0x80, 0xFF}, "<<<"},
      {1, {0, 0, 0}, "????"},          {1, {0x82, 0x08, 0x20}, ""},
      {2, {'A', 0xFF, 'B', 0}, "AB"},  {2, {'A', 0, 'B', 'C'}, "A"},
      {2, {' ', 'A', ' ', ' '}, " A"}, {3, {250}, "250"},
      {4, {0, 0, 0}, "1900-00-00"},
  };
  for (const auto& [id, value, expected] : cases) {
    image_.WriteRaw(id, value);
    EXPECT_EQ(ToUtf8(image_.GetPrimitiveParameter(id).GetEngineeringValue()), expected);
  }
  EXPECT_EQ(image_.GetPrimitiveParameter(4).GetDisplayText(), u"- - -") << "it never had a date";
  std::u16string message;
  const std::uint8_t infinite[] = {0, 0, 0x80, 0x7F};
  image_.WriteRaw(0, infinite);
  // Positive infinity can arrive from a device, but does not pass the check of a value.
  EXPECT_FALSE(dynamic_cast<CNumericParameter&>(image_.GetPrimitiveParameter(0)).CheckValue(message));
  EXPECT_EQ(dynamic_cast<CEnumParameter&>(image_.GetPrimitiveParameter(3)).GetCurrentDescription(), u"UNKNOWN_VALUE");
}

// Pins down which misfits throw and which are dropped silently. Callers of the wrapper must not
// take a missing exception for a stored value.
TEST_F(Image, ReadsAndWritesNumbersByType) {
  static constexpr ParameterDefinition kDefinitions[] = {{0, u"u8", DataType::kUInt8},
                                                         {1, u"u16", DataType::kUInt16},
                                                         {2, u"i16", DataType::kInt16},
                                                         {3, u"i24", DataType::kInt24},
                                                         {4, u"date", DataType::kDate}};
  for (const auto& definition : kDefinitions) Create(definition);
  const auto value = [this](ParameterId id) { return image_.GetPrimitiveParameter(id).GetValueWrapper(); };

  value(0).SetUInt8(200);
  EXPECT_THROW(value(0).SetUInt32(300), std::range_error);
  // A negative number for an unsigned type is ignored without an exception, so the 200 stays.
  value(0).SetInt8(-1);
  EXPECT_EQ(value(0).GetUInt8(), 200);
  // The same byte read as signed: 200 - 256 = -56.
  EXPECT_EQ(value(0).GetInt8(), -56);
  EXPECT_THROW(value(0).GetFloat(), std::exception);
  value(1).SetInt8(-1);
  EXPECT_EQ(value(1).GetUInt16(), 0);
  value(2).SetInt16(-5);
  // For a 16-bit signed number, values outside are ignored and the -5 stays; the 24-bit type below
  // throws instead.
  for (const int outside : {40000, -40000}) value(2).SetInt32(outside);
  EXPECT_EQ(value(2).GetInt32(), -5);
  EXPECT_THROW(value(3).SetInt32(8388608), std::range_error);
  EXPECT_THROW(value(3).SetInt32(-8388609), std::range_error);
  EXPECT_THROW(value(4).GetUInt32(), std::exception);
}

// Two watchers write into one log. The parameter owns the first as an updater, which adds "begin"
// and "end"; the second observes and adds "changing" and "changed" with the key of the image. The
// log thus shows the order of both: updaters run before observers.
TEST_F(Image, TellsEditsAndDeviceValuesApart) {
  struct Watcher : CUpdaterBase, IParameterObserver {
    explicit Watcher(std::string& steps) : log(steps) {}
    void OnBeginValueChange() override { log += "begin "; }
    void OnEndValueChange() override { log += "end "; }
    void OnParameterChanging(ParameterId, std::int32_t key) override { log += "changing" + std::to_string(key) + " "; }
    void OnParameterChanged(ParameterId, std::int32_t key) override { log += "changed" + std::to_string(key) + " "; }
    std::string& log;
  };
  static constexpr ParameterDefinition kValue{5, u"value", DataType::kUInt8};
  static constexpr ParameterDefinition kOther{6, u"other", DataType::kUInt8};
  auto& parameter = Create(kValue);
  auto& other = Create(kOther);
  std::string log;
  Watcher observer(log);
  // This key reappears as the 2 in "changed2" and "changing2".
  image_.SetKey(2);
  parameter.AddUpdater(std::make_unique<Watcher>(log));
  parameter.AddObserver(observer);
  parameter.AddDependent(other);

  const std::uint8_t one[] = {1};
  // A new value from the device takes the "end" and "changed" path, and the dependent parameter 6
  // is announced as well. The same bytes again reach neither updater nor observer, but the control
  // is still told with code 100.
  image_.WriteRaw(5, one);
  EXPECT_EQ(std::exchange(log, {}), "end changed2 ");
  EXPECT_EQ(listener_.Take(), "ui:130:5 ui:100:5 ui:100:6 ");
  EXPECT_TRUE(parameter.WasTold());
  image_.WriteRaw(5, one);
  EXPECT_EQ(std::exchange(log, {}), "");
  EXPECT_EQ(listener_.Take(), "ui:100:5 ");

  // An edit takes the "begin" and "changing" path instead, and the dependent parameter is no
  // longer up to date. Typing the same text once more causes no event.
  EXPECT_EQ(Type(parameter, u"2"), "2");
  EXPECT_EQ(std::exchange(log, {}), "begin changing2 ");
  EXPECT_EQ(listener_.Take(), "ui:130:5 ");
  EXPECT_FALSE(other.IsUpToDate());
  EXPECT_EQ(Type(parameter, u"2"), "2");
  EXPECT_EQ(listener_.Take(), "");

  parameter.SetVisible(false);
  // A change of visibility is reported only once the parameter is live.
  EXPECT_EQ(listener_.Take(), "") << "not live yet";
  parameter.SetLive();
  parameter.SetVisible(false);
  EXPECT_EQ(listener_.Take(), "ui:110:5 ");
}

// Attributes can change while a value is shown. Each setter on the live parameter sends one event,
// and the stored 4 stays as it is: it now shows as (4 + 2) * 0.5 = 3.0.
TEST_F(Image, ShowsANumberAsItsAttributesSayNow) {
  static constexpr ParameterDefinition kLevel{5, u"level", DataType::kFloat};
  auto& level = dynamic_cast<CNumericParameter&>(Create(kLevel));
  Type(level, u"4");
  level.SetLive();
  level.SetScalingFactor(0.5);
  level.SetOffset(2);
  level.SetDisplayFormat(u"%.1f");
  level.SetEditFormat(u"%.3f");
  level.SetRanges(kUpTo23);
  EXPECT_EQ(listener_.Take(), "ui:110:5 ui:110:5 ui:110:5 ui:110:5 ui:110:5 ");
  EXPECT_EQ(level.GetEngineeringValue(), u"3.0");
  EXPECT_EQ(level.GetMaxText(), u"11.5");
  EXPECT_EQ(Type(level, u"13"), "3.0 !0.0 to 11.5");
}

// A validator does not stop a value. The typed 57 is accepted without a message to the user, and
// both the typed value and the one from the device leave a line in the log.
TEST_F(Image, LogsAValueThatItsValidatorRefuses) {
  struct NoPercent : IParameterValidator {
    bool Validate(const CPrimitiveParameter& unit, std::u16string& message) const override {
      // Set on success, too, so the empty log after 139 proves that the message counts only when
      // false is returned.
      message = u"no percent";
      return unit.GetEngineeringValue() != u"57";
    }
  };
  static constexpr ParameterDefinition kUnit{1, u"unit", DataType::kEnum8, 0, {.possible_values = kUnits}};
  auto& unit = Create(kUnit);
  unit.SetValidator(std::make_unique<NoPercent>());
  LogCapture log;
  image_.WriteRaw(1, std::vector<std::uint8_t>{139});
  EXPECT_EQ(log.Take(), std::vector<std::string>());
  EXPECT_EQ(Type(unit, u"57"), "57");
  EXPECT_EQ(log.Take(), std::vector<std::string>{"3 no percent"}) << "typed";
  image_.WriteRaw(1, std::vector<std::uint8_t>{57});
  EXPECT_EQ(log.Take(), std::vector<std::string>{"3 no percent"}) << "told by the device";
}

// One byte for a four-byte number throws before anything is written: the default 7 is still there,
// lowest byte first.
TEST_F(Image, RefusesADeviceValueWithTooFewBytes) {
  static constexpr ParameterDefinition kNumber = {0, u"number", DataType::kUInt32, 0, {.default_value = 7}};
  auto& number = Create(kNumber);
  EXPECT_THROW(image_.WriteRaw(0, std::vector<std::uint8_t>{1}), std::invalid_argument);
  EXPECT_EQ(Bytes(number), "07000000");
}

TEST_F(Image, CommitsAndCancelsAnEditSession) {
  static constexpr ParameterDefinition kDefinitions[] = {{5, u"a", DataType::kUInt8}, {6, u"b", DataType::kUInt16}};
  for (const auto& definition : kDefinitions) Create(definition);
  auto& a = image_.GetPrimitiveParameter(5);
  // Without a session there is nothing to commit or to cancel.
  EXPECT_FALSE(image_.CommitEdit());
  EXPECT_FALSE(image_.CancelEdit());

  image_.BeginEdit();
  // A view of the committed bytes, taken before the edit. It must still read 0 after typing and 7
  // after the commit, which shows that a commit writes into the same memory and that an edit is
  // kept elsewhere until then.
  const auto committed = a.GetRawValue();
  Type(a, u"7");
  EXPECT_EQ(committed[0], 0);
  EXPECT_EQ(image_.GetEditedIds(), std::vector<ParameterId>{5});
  EXPECT_TRUE(image_.CommitEdit());
  EXPECT_EQ(committed[0], 7) << "committed in place";
  // Nothing was edited since the last commit. The session itself goes on: the 8 below is typed
  // without another BeginEdit(), and CancelEdit() still takes it back to 7.
  EXPECT_FALSE(image_.CommitEdit());
  EXPECT_TRUE(image_.IsModified());

  Type(a, u"8");
  EXPECT_TRUE(image_.CancelEdit());
  EXPECT_EQ(a.GetEngineeringValue(), u"7");
  EXPECT_FALSE(image_.HasEditChanges());

  const std::uint8_t stored[] = {1, 2, 3, 4};
  // A stored data set must have exactly the size of the image, here 1 + 2 = 3 bytes, so four are
  // refused. The first byte belongs to the parameter that was defined first.
  EXPECT_FALSE(image_.RestoreBytes(stored));
  EXPECT_TRUE(image_.RestoreBytes(std::span(stored).first(3)));
  EXPECT_EQ(a.GetEngineeringValue(), u"1");
}

// The method 4 reports a failure and 2 throws.
TEST_F(Image, RunsActionsAndLogsTheirFailures) {
  struct Methods : IOperations {
    bool StartMethod(MethodId method, std::u16string_view text) override {
      started += std::to_string(method) + ToUtf8(text) + " ";
      if (method == 2) throw std::runtime_error("broken");
      return method != 4;
    }
    std::string started;
  } methods;
  static constexpr ParameterDefinition kValue{5, u"value", DataType::kUInt8};
  auto& parameter = Create(kValue);
  // Without actions there is nothing that could fail.
  EXPECT_TRUE(parameter.ExecutePreEditAction(&methods));
  parameter.SetActions({.pre_edit = 4, .post_edit = {1, 2, 3}});
  LogCapture log;
  EXPECT_FALSE(parameter.ExecutePreEditAction(&methods));
  // The exception from 2 is caught and logged, and 3 still runs, but the result as a whole is
  // false. The 4 that returned false leaves no line in the log.
  EXPECT_FALSE(parameter.ExecutePostEditAction(&methods));
  EXPECT_EQ(methods.started, "4ui 1ui 2ui 3ui ");
  EXPECT_EQ(log.Take(), std::vector<std::string>{"1 C++ Exception|broken"});
}

// The same definitions serve an online and an offline image, which differ in what they know at the
// start.
TEST_F(Image, TakesUnitsFromAConstantOrAnotherParameter) {
  static constexpr ParameterDefinition kDefinitions[] = {
      {1, u"unit", DataType::kEnum8, 0, {.possible_values = kUnits}},
      {2, u"gas", DataType::kFloat, 0, {.unit_parameter = 1}},
      {3, u"current", DataType::kFloat, 0, {.constant_unit = u"mA", .unit_parameter = 1}}};
  CVirtualMemory offline(services_, u"OfflineParameters", false);
  for (const auto& definition : kDefinitions) {
    Create(definition);
    CParameterFactory(offline, nullptr).Create(definition);
  }
  // An offline enumeration without a default begins with its first choice, 57, so the unit is
  // known at once. The "##" marks a key without a text.
  EXPECT_EQ(offline.GetPrimitiveParameter(2).GetUnitText(), u"##Percent");

  const auto& gas = image_.GetPrimitiveParameter(2);
  EXPECT_EQ(gas.GetUnitText(), u"") << "the device has not told it yet";
  image_.WriteRaw(1, std::vector<std::uint8_t>{161});
  EXPECT_EQ(gas.GetUnitText(), u"##percent_lel");
  image_.WriteRaw(1, std::vector<std::uint8_t>{77});
  EXPECT_EQ(gas.GetUnitText(), u"##UNKNOWN_UNIT 77") << "the value itself is known";
  image_.WriteRaw(1, std::vector<std::uint8_t>{250});
  EXPECT_EQ(gas.GetUnitText(), u"") << "there is no sensor";
  image_.WriteRaw(2, std::vector<std::uint8_t>{0, 0, 0, 0});
  // The gas value has just arrived, but without a valid unit it does not count as up to date
  // either.
  image_.Invalidate(1);
  EXPECT_EQ(gas.GetUnitText(), u"");
  EXPECT_FALSE(gas.IsUpToDate()) << "40 of what?";
  // A constant unit takes precedence over the unit parameter.
  EXPECT_EQ(image_.GetPrimitiveParameter(3).GetUnitText(), u"##mA");
}

// The index parameter names the array 100 as its extent, and that array has only the elements 0
// and 1. Each way of setting the value refuses a 2 in its own manner: typing with a message, the
// wrapper and the device's bytes with different exceptions.
TEST_F(Image, RefusesAnIndexThatSelectsNothing) {
  static constexpr ParameterDefinition kValues[] = {{5, u"which", DataType::kIndex8, 100},
                                                    {10, u"gas", DataType::kFloat}};
  static constexpr MemberDefinition kElements[] = {{0, 10}, {1, 10}};
  static constexpr GroupDefinition kGroups[] = {{100, u"sensors", GroupKind::kIndexArray, kElements}};
  ASSERT_TRUE(DefineParameters({kValues, kGroups, {}}, image_, &services_));
  auto& which = image_.GetPrimitiveParameter(5);
  EXPECT_EQ(Type(which, u"1"), "1");
  EXPECT_EQ(Type(which, u"2"), "1 !##ENUMPARAMETER_VALUE_NOT_DEFINED");
  EXPECT_THROW(which.GetValueWrapper().SetUInt8(2), std::range_error);
  EXPECT_THROW(image_.WriteRaw(5, std::vector<std::uint8_t>{2}), std::invalid_argument);
  EXPECT_EQ(Bytes(which), "01");

  // Index 2, then 1.0 as a float with its lowest byte first. Restoring does not fail on the
  // unknown index: it becomes 0, and the values after it are still read.
  const std::uint8_t stored[] = {2, 0, 0, 0x80, 0x3F};
  EXPECT_TRUE(image_.RestoreBytes(stored));
  EXPECT_EQ(Bytes(which), "00");
  EXPECT_EQ(image_.GetPrimitiveParameter(10).GetEngineeringValue(), u"1.00");
}

// A refused text is remembered and keeps CheckValue() failing until another value arrives. All
// five ways must clear it, even though the value is 0 each time and so does not differ from the
// stored one.
TEST_F(Image, ForgetsARefusedEntryWithTheNextValue) {
  static constexpr ParameterDefinition kLevel = {5, u"level", DataType::kUInt8};
  auto& level = dynamic_cast<CNumericParameter&>(Create(kLevel));
  const std::uint8_t bytes[] = {0};
  // These run in order: the second opens the edit session that the third needs for its
  // CancelEdit() to return true.
  const std::function<void()> values[] = {[&] { EXPECT_FALSE(image_.CancelEdit()) << "without an edit session"; },
                                          [&] { image_.BeginEdit(), image_.WriteRaw(5, bytes); },
                                          [&] { EXPECT_TRUE(image_.CancelEdit()); },
                                          [&] { image_.RestoreBytes(bytes); }, [&] { Type(level, u"0"); }};
  for (const auto& next : values) {
    std::u16string message;
    Type(level, u"x");
    EXPECT_FALSE(level.CheckValue(message));
    EXPECT_EQ(message, u"##EDMERROR_INVALID_NUMBER_FORMAT");
    next();
    EXPECT_TRUE(level.CheckValue(message));
  }
}

// The second write brings the same 2 that is already committed. It must still replace the 90 that
// was typed in between, so an unchanged device value is no reason to skip the work.
TEST_F(Image, ShowsTheDevicesValueAfterAnEditOfIt) {
  static constexpr ParameterDefinition kLevel = {5, u"level", DataType::kUInt8};
  auto& level = Create(kLevel);
  const std::uint8_t two[] = {2};
  image_.WriteRaw(5, two);
  image_.BeginEdit();
  Type(level, u"90");
  image_.WriteRaw(5, two);
  EXPECT_TRUE(level.IsUpToDate());
  EXPECT_EQ(level.GetEngineeringValue(), u"2");
}

// Both byte sequences show as "AB". While the device's value is valid, an entry of the shown text
// gives back the device's own bytes with the 0xFF and the blank. After InvalidateAll() the entry
// is built from the text alone and filled up with zeros.
TEST_F(Image, GivesAnEntryNoBytesOfAnotherDevice) {
  static constexpr ParameterDefinition kName = {5, u"tag", DataType::kAscii, 4};
  const auto& tag = Create(kName);
  const std::uint8_t device[] = {'A', 0xFF, 'B', ' '};
  const std::vector<std::uint8_t> own(std::begin(device), std::end(device)), typed = {'A', 'B', 0, 0};
  image_.WriteRaw(5, device);
  EXPECT_EQ(tag.ReadEntry(u"AB").value, own) << "confirmed, not changed";
  image_.InvalidateAll();
  EXPECT_EQ(tag.ReadEntry(u"AB").value, typed);
}

TEST(OfflineImage, ShowsNoTextThatNobodyHasSet) {
  static constexpr ParameterDefinition kName = {1, u"tag", DataType::kPackedAscii, 8};
  const CCommonServices services;
  CVirtualMemory image(services, u"OfflineParameters", false);
  auto& tag = CParameterFactory(image, nullptr).Create(kName);
  // Compares the two ways to the shown text each time, so they cannot drift apart unnoticed.
  const auto show = [&] {
    const auto shown = tag.Format(tag.GetShownValue());
    EXPECT_EQ(tag.GetDisplayText(), shown);
    return ToUtf8(shown);
  };
  image.Invalidate(1);
  EXPECT_EQ(show(), "");
  std::u16string message;
  image.BeginEdit();
  tag.SetFromEngineeringValue(u"PUMP", message);
  EXPECT_EQ(show(), "PUMP");
  image.CommitEdit();
  EXPECT_EQ(show(), "PUMP");
}

// A refused entry remains visible in an offline edit session for correction, but never reaches the
// committed bytes through a commit.
TEST(OfflineImage, CommitsNoEntryBeyondItsLimits) {
  static constexpr ParameterDefinition kHours = {5, u"hours", DataType::kUInt8, 0, {.ranges = kUpTo23}};
  static constexpr ParameterDefinition kMinutes = {6, u"minutes", DataType::kUInt8};
  const CCommonServices services;
  CVirtualMemory image(services, u"OfflineParameters", false);
  auto& hours = CParameterFactory(image, nullptr).Create(kHours);
  auto& minutes = CParameterFactory(image, nullptr).Create(kMinutes);
  image.BeginEdit();
  std::u16string message;
  EXPECT_FALSE(hours.SetFromEngineeringValue(u"24", message));
  // The refused 24 is shown here, whereas the online image without a session goes back to its old
  // value.
  EXPECT_EQ(hours.GetEngineeringValue(), u"24");
  // The only edit was refused, so there is nothing to commit. With the accepted 30 the next commit
  // succeeds, and it leaves the hours at 0.
  EXPECT_FALSE(image.CommitEdit());
  EXPECT_TRUE(minutes.SetFromEngineeringValue(u"30", message));
  EXPECT_TRUE(image.CommitEdit());
  EXPECT_EQ(hours.GetRawValue()[0], 0);
  EXPECT_EQ(minutes.GetRawValue()[0], 30);
  EXPECT_EQ(hours.GetEngineeringValue(), u"24") << "it waits for its correction";
  EXPECT_FALSE(hours.SetFromEngineeringValue(u"abc", message));
  EXPECT_FALSE(image.CommitEdit()) << "the 24 still stands there";
  // A new session drops the refused entry.
  image.BeginEdit();
  EXPECT_FALSE(hours.GetRefusedEntry());
  EXPECT_TRUE(hours.SetFromEngineeringValue(u"22", message));
  EXPECT_TRUE(image.CommitEdit());
  EXPECT_EQ(hours.GetRawValue()[0], 22);

  // A stored data set is taken as it is, also with values beyond their limits.
  hours.SetFromEngineeringValue(u"25", message);
  const std::uint8_t stored[] = {25, 30};
  EXPECT_TRUE(image.RestoreBytes(stored));
  EXPECT_EQ(hours.GetRawValue()[0], 25);
}

// Only bytes from the device make a value current. A typed value and a restored one end that, even
// when the restored byte is the same 2 that the device sent.
TEST_F(Image, TakesOnlyTheDevicesOwnValuesForCurrent) {
  static constexpr ParameterDefinition kLevel = {5, u"level", DataType::kUInt8};
  const auto& level = Create(kLevel);
  EXPECT_FALSE(level.IsUpToDate()) << "never read";
  const std::uint8_t two[] = {2};
  const std::function<void()> others[] = {[&] { Type(image_.GetPrimitiveParameter(5), u"3"); },
                                          [&] { image_.RestoreBytes(two); }};
  for (const auto& other : others) {
    image_.WriteRaw(5, two);
    EXPECT_TRUE(level.IsUpToDate());
    other();
    EXPECT_FALSE(level.IsUpToDate());
  }
}

// Variable 2 means member 1 of group 100 and so leads to 11. Variable 3 takes the key from
// parameter 5, which is 1, and so leads from group 101 to 21.
TEST_F(Image, FollowsPathsThroughGroups) {
  static constexpr MemberDefinition kSensor1[] = {{0, 10}, {1, 11}};
  static constexpr MemberDefinition kSensor2[] = {{0, 20}, {1, 21}};
  static constexpr MemberDefinition kVariables[] = {
      {0, 100}, {1, 101}, {2, 100, u"", u"", 1}, {3, 101, u"", u"", 5, true}};
  static constexpr ParameterDefinition kValues[] = {
      {5, u"which", DataType::kUInt8},  {10, u"gas1", DataType::kFloat},
      {11, u"unit1", DataType::kUInt8}, {20, u"gas2", DataType::kFloat},
      {21, u"unit2", DataType::kUInt8}, {30, u"below", DataType::kInt8, 0, {.default_value = -1}}};
  static constexpr GroupDefinition kGroups[] = {{100, u"sensor1", GroupKind::kCollection, kSensor1},
                                                {101, u"sensor2", GroupKind::kCollection, kSensor2},
                                                {200, u"variables", GroupKind::kIndexArray, kVariables}};
  ASSERT_TRUE(DefineParameters({kValues, kGroups, {}}, image_, &services_));
  Type(image_.GetPrimitiveParameter(5), u"1");

  // An empty path gives the group itself. In the fourth case parameter 5 supplies the index 1,
  // which leads to group 101 and then with key 0 to 20. The last case shows that a step beyond a
  // plain value is ignored.
  const std::pair<std::vector<PathStep>, ParameterId> cases[] = {
      {{}, 200}, {{{0}}, 100}, {{{0}, {1}}, 11}, {{{5, true}, {0}}, 20}, {{{2}}, 11}, {{{3}}, 21}, {{{2}, {7}}, 11},
  };
  for (const auto& [path, expected] : cases) EXPECT_EQ(ResolveParameterPath(image_, 200, path)->GetId(), expected);
  // A missing index and a negative one, the -1 of parameter 30, throw. An unknown start gives null
  // instead, and a group is not accepted where a value is asked for.
  EXPECT_THROW(ResolveParameterPath(image_, 200, std::vector<PathStep>{{9}}), CBaseException);
  EXPECT_THROW(ResolveParameterPath(image_, 200, std::vector<PathStep>{{30, true}}), CBaseException);
  EXPECT_EQ(ResolveParameterPath(image_, 999, {}), nullptr);
  EXPECT_THROW(image_.GetPrimitiveParameter(100), std::runtime_error);
}

// Packed text comes in groups of four characters, so a length of 5 cannot be created. The
// parameter before it stays, the one after it is never reached, and a single log entry tells of
// the error.
TEST_F(Image, EndsItsDefinitionsAtAnErrorAndSaysSo) {
  static constexpr ParameterDefinition kBroken[] = {
      {1, u"sound", DataType::kUInt8}, {2, u"broken", DataType::kPackedAscii, 5}, {3, u"missing", DataType::kUInt8}};
  LogCapture log;
  EXPECT_FALSE(DefineParameters({kBroken, {}, {}}, image_, &services_));
  EXPECT_EQ(log.Take().size(), 1u);
  EXPECT_NE(image_.FindParameter(1), nullptr);
  EXPECT_EQ(image_.FindParameter(3), nullptr);
}

TEST(Parameters, KnowTheirImagesByKey) {
  const CCommonServices services;
  CVirtualMemory online(services, u"OnlineParameters", true);
  CVirtualMemory offline(services, u"OfflineParameters", false);
  CParameters parameters;
  EXPECT_TRUE(parameters.AddVirtualMemory(online, kOnlineImage));
  EXPECT_TRUE(parameters.AddVirtualMemory(offline, kOfflineImage));
  // A key that is taken keeps its image, and the call returns false. Asking for a key without an
  // image throws.
  EXPECT_FALSE(parameters.AddVirtualMemory(offline, kOnlineImage));
  EXPECT_THROW(parameters.GetVirtualMemory(3), std::runtime_error);
  EXPECT_EQ(&*parameters.GetVirtualMemory(kOfflineImage), &offline);
}

// Names and ids are entered independently, and in both directions the first entry wins. So "B"
// leads to 7 although 7 is called "A", and 8 is called "A" although "A" leads to 7.
TEST(LookupService, KeepsTheFirstNameAndId) {
  CLookupService names;
  names.AddName(7, u"A");
  names.AddName(7, u"B");
  names.AddName(8, u"A");
  EXPECT_EQ(names.GetNameForID(7), u"A");
  EXPECT_EQ(names.GetIDForName(u"B"), 7u);
  EXPECT_EQ(names.GetIDForName(u"A"), 7u);
  EXPECT_EQ(names.GetNameForID(8), u"A");
  // An unknown id gives a substitute text, while an unknown name throws. Case matters: "a" is not
  // "A".
  EXPECT_EQ(names.GetNameForID(12), u"No name for 12");
  EXPECT_THROW(names.GetIDForName(u"a"), CBaseException);
  // Removing the name also removes the id that it led to.
  names.RemoveName(u"A");
  EXPECT_FALSE(names.HasName(u"A") || names.HasID(7));
}

}  // namespace dtm
