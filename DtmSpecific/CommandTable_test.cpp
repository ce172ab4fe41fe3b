/*
 * Checks the detector's command table against the bytes on the link and against the tables that
 * have to agree with it. The fixture holds one image of the parameters: a request is assembled
 * from it and an answer is taken apart into it, so what one step leaves there can go into the next
 * request. The first tests compare fixed telegrams, written as hexadecimal digits, and the choice
 * of commands. Later ones walk through the whole table, with a simulated detector or beside the
 * upload list, the menus and the side effects. The last one follows the handles that the optimizer
 * gives out for a reading.
 */
#include "DtmSpecific/CommandTable.h"

#include <gtest/gtest.h>

#include "DeviceModel/communication/CommunicationOptimizer.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/MenuTable.h"
#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/ParameterTable.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/SimulatedDetector.h"

namespace dtm {

namespace {

class DetectorCommands : public testing::Test {
 protected:
  DetectorCommands() {
    // The optimizer is given parameters_ and not image_, so the image has to be entered there as
    // the online one.
    parameters_.AddVirtualMemory(image_, kOnlineImage);
    DefineStandardHartParameters(image_, &services_);
    DefineParameters(kDetectorParameters, image_, &services_);
    GetDetectorCommands().RegisterNames(services_.names);
  }

  void Set(ParameterId id, const char16_t* value) {
    std::u16string message;
    EXPECT_TRUE(image_.GetPrimitiveParameter(id).SetFromEngineeringValue(value, message)) << ToUtf8(message);
  }
  std::string Show(ParameterId id) { return ToUtf8(image_.GetPrimitiveParameter(id).GetEngineeringValue()); }
  std::string Request(const CCommandIdentifier& command) {
    return ToUtf8(CConversions::ByteArrayToString(assembler_.AssembleRequest(command, image_)));
  }
  // Blanks in `data` only help the reader.
  void Answer(const CCommandIdentifier& command, std::u16string data) {
    std::erase(data, u' ');
    // An answer is checked against the request it belongs to, so the request is assembled again
    // from the present image. A selection that stands in the image or in `command` at this moment
    // decides which answer fits.
    const auto request = assembler_.AssembleRequest(command, image_);
    assembler_.DisassembleResponse(command, image_, request, CConversions::to_byte_array(data));
  }
  void ExpectValues(const std::vector<std::pair<ParameterId, const char*>>& values) {
    for (const auto& [id, value] : values) EXPECT_EQ(Show(id), value) << id;
  }

  LogCapture log_{kLogError};
  CCommonServices services_;
  CVirtualMemory image_{services_, u"OfflineParameters", false};
  CParameters parameters_;
  const CCommandSelector& selector_ = GetDetectorCommandSelector();
  CCommandAssembler assembler_{GetDetectorCommands()};
  // Takes the selector, the assembler and the parameters in its constructor. Members are built in
  // the order of their declaration, so it has to stay behind those three.
  CCommunicationOptimizer optimizer_{selector_, assembler_, parameters_};
};

}  // namespace

TEST_F(DetectorCommands, SendTheBytesOfTheWire) {
  // The digits can be worked out by hand. 20.5 is 41A40000 as a float. Command 171 packs zone 2
  // into the upper two bits and both relays into the bits 2 and 0: 0x80 + 0x04 + 0x01 = 0x85. A
  // date is day, month and years since 1900, so 2026-12-22 becomes 16 0C 7E.
  const struct {
    CCommandIdentifier command;
    std::vector<std::pair<ParameterId, const char16_t*>> values;
    // Command 18 turns text into capitals, packs each character into six bits and fills up with
    // blanks, so a tag of eight characters takes six bytes. Command 22 keeps the case, takes one
    // byte for each character and fills up to 32 bytes with zeros. A command or transaction that
    // the table does not have, as 999 or 149 with 7, gives an empty request and no exception.
    const char* bytes;
  } cases[] = {
      {{0, 0}, {}, ""},
      {{179, 255}, {}, "FF"},
      {{136, 2}, {{52, u"20.5"}}, "010041A40000"},
      {{171, 0}, {{136, u"3"}, {135, u"2"}, {134, u"1"}, {133, u"1"}}, "0385"},
      {{149, 0}, {{99, u"2026-12-22"}, {100, u"23"}, {101, u"5"}, {102, u"59"}}, "160C7E17053B"},
      {{18, 0},
       {{2, u"gas-1"}, {526, u"HALL 3 NORTH"}, {527, u"2026-12-22"}},
       "1C14EDC60820"
       "20130C83380E3D2508820820"
       "160C7E"},
      {{22, 0}, {{515, u"Gas 1"}}, "4761732031000000000000000000000000000000000000000000000000000000"},
      {{19, 0}, {{528, u"258"}}, "000102"},
      {{189, 1}, {{96, u"4660"}}, "011234"},
      {{999, 0}, {}, ""},
      {{149, 7}, {}, ""},
  };
  for (const auto& test : cases) {
    // Values are not taken back between the cases, so a new case has to set whatever its request
    // carries and an earlier one has changed.
    for (const auto& [id, value] : test.values) Set(id, value);
    EXPECT_EQ(Request(test.command), test.bytes) << test.command.command;
  }
}

TEST_F(DetectorCommands, TakeAnswersApart) {
  // Some values share a byte: A5 in the answer to command 129 splits into its halves 10 and 5, and
  // the upper five bits of AA in the answer to command 0 are 21. Command 3 brings the current and
  // the units, but its readings 20.5 and 1.0 are passed over, so the parameters 8 and 9 stay at
  // 0.00.
  const struct {
    CCommandIdentifier command;
    const char16_t* data;
    std::vector<std::pair<ParameterId, const char*>> values;
  } cases[] = {
      {{0, 0},
       u"FEE37305070103AA0100 0102 05 02 0003 01 00E3 00E3 01",
       {{482, "58227"}, {510, "21"}, {437, "2"}, {511, "258"}}},
      {{3, 0},
       u"4140000039 41A40000 A1 3F800000",
       {{535, "12.000"}, {10, "57"}, {8, "0.00"}, {11, "161"}, {9, "0.00"}}},
      {{14, 0}, u"010203 39 42C80000 00000000 40A00000", {{44, "  66051"}, {18, "100.00"}, {22, "5.00"}}},
      {{13, 0},
       u"1C14EDC60820 000000000000000000000000 160C7E",
       {{2, "GAS-1"}, {526, "????????????????"}, {527, "2026-12-22"}}},
      {{129, 1}, u"01 0100 02 A5 07", {{13, "256"}, {35, "2"}, {39, "10"}, {40, "5"}, {41, "7"}}},
      {{146, 0}, u"03 85", {{136, "3"}, {135, "2"}, {134, "1"}, {133, "1"}}},
      {{145, 0, {{121, {1}}, {122, {2}}}},
       u"01 02 160C7E 17 05 3B 00000102 FFFFFFFF",
       {{123, "2026-12-22"}, {124, "23"}, {128, "00000102"}, {129, "4294967295"}}},
      {{155, 0}, u"00 1E 80000001 00000000", {{16, "30"}, {85, "2147483649"}}},
  };
  for (const auto& test : cases) {
    std::u16string data(test.data);
    std::erase(data, u' ');
    // The length counts bytes and the data are hexadecimal digits, hence the factor of two. The
    // blanks have to be gone by now, or they would count as digits.
    EXPECT_EQ(assembler_.GetExpectedResponseLength(test.command, image_) * 2, data.size()) << test.command.command;
    Answer(test.command, data);
    ExpectValues(test.values);
  }
}

TEST_F(DetectorCommands, ReadBothSensorsAtOnce) {
  // The selector hands out command 9 together with the sensor codes 0 and 1, which fill the first
  // two places of the request. The last two codes come from the image, where they are still zero.
  // That gives 00010000.
  const auto& command = selector_.GetCommandIdentifierForParameterRead(27);
  EXPECT_EQ(Request(command), "00010000");

  // A slot has eight bytes: the sensor code, one byte for parameter 14 or 15, the unit, four bytes
  // of value and a status. The status 9A is 10 01 1010 in bits and gives 2, 1 and 10. E5 of the
  // other sensor is 11 10 0101 and gives 3, 2 and 5.
  const std::u16string sensor_1 = u"00 41 39 3F800000 9A ";
  Answer(command, u"00" + sensor_1 + u"01 40 A1 41A40000 E5" + sensor_1 + sensor_1 + u"00000102");
  ExpectValues({{15, "64"}, {11, "161"}, {9, "20.50"}, {27, "3"}, {29, "2"}, {43, "5"}});
  ExpectValues({{14, "65"}, {10, "57"}, {8, "1.00"}, {26, "2"}, {28, "1"}, {42, "10"}, {524, "258"}});

  // This answer has the full 37 bytes, but its first slot names sensor 1 where 0 was asked for,
  // and its second names FA. It is refused as a whole, so these codes do not get into the image
  // and from there into the next request.
  EXPECT_ANY_THROW(Answer(command, u"00 01 40 A1 41A40000 E5 FA" + std::u16string(54, u'0')));
  EXPECT_EQ(Request(command), "00010000") << "a sensor that does not exist is never asked for";
  EXPECT_TRUE(optimizer_.NeedsRead(27)) << "and does not end the reading of the others";
}

TEST_F(DetectorCommands, TakeNothingOfAnAnswerToAnotherRequest) {
  const std::u16string slots[] = {u"00 40 A1 41A40000 E5 ", u"01 40 A1 41A40000 E5 "};
  // Builds an answer to command 9 from four slots. The codes in the image are all zero, so (0, 0,
  // 0, 0) would fit. The cases put sensor 1 into a different slot each time.
  const auto selected = [&](int slot_1, int slot_2, int slot_3, int slot_4) {
    return u"00 " + slots[slot_1] + slots[slot_2] + slots[slot_3] + slots[slot_4] + u"00000102";
  };
  const std::pair<CCommandIdentifier, std::u16string> cases[] = {
      {{131, 2}, u"00 00 41A40000"},
      {{131, 2}, u"01 01 41A40000"},
      {{136, 0}, u"01 00 41A40000"},
      {{179, 255}, u"00"},
      {{145, 0}, u"01 00 160C7E 17 05 3B 00000102 FFFFFFFF"},
      {{145, 0}, u"00 01 160C7E 17 05 3B 00000102 FFFFFFFF"},
      {{9, 0}, selected(1, 0, 0, 0)},
      {{9, 0}, selected(0, 1, 0, 0)},
      {{9, 0}, selected(0, 0, 1, 0)},
      {{9, 0}, selected(0, 0, 0, 1)},
  };
  // The whole buffer is compared, not single values. A wrong code in the fourth slot has to be
  // found before the first three slots are stored, or the image would keep half an answer.
  const auto before = image_.GetBuffer(false);
  for (const auto& [command, data] : cases) {
    try {
      Answer(command, data);
      ADD_FAILURE() << command.command << " takes " << ToUtf8(data);
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), 555);
    }
    EXPECT_EQ(image_.GetBuffer(false), before);
  }
}

TEST_F(DetectorCommands, TakeALongerAnswerAsFarAsItIsKnown) {
  // The fields before the surplus 99 keep their places: 0100 is 256 and 03 is 3.
  Answer({129, 0}, u"00 0100 05 12 03 99");
  ExpectValues({{12, "256"}, {38, "3"}});
}

TEST_F(DetectorCommands, AreChosenByTheirOrder) {
  const CCommandIdentifier both_sensors{9, 0, {{516, {0}}, {517, {1}}}};
  // Parameter 535 comes with command 3, too, and yet command 2 is chosen for it. Moving a row of
  // the command table can therefore change which requests go over the link.
  const std::tuple<ParameterId, bool, CCommandIdentifier> cases[] = {
      {10, false, {1, 0}},       {11, false, {3, 0}},   {9, false, both_sensors}, {535, false, {2, 0}},
      {441, false, {0, 0}},      {49, false, {129, 0}}, {50, false, {131, 0}},    {4, false, {146, 0}},
      {14, false, both_sensors}, {52, true, {136, 2}},  {4, true, {171, 0}},      {2, true, {18, 0}},
  };
  for (const auto& [id, write, expected] : cases) {
    EXPECT_EQ(write ? selector_.GetCommandIdentifierForParameterWrite(id)
                    : selector_.GetCommandIdentifierForParameterRead(id),
              expected)
        << id;
  }
  EXPECT_FALSE(selector_.HasReadCommand(106));
  EXPECT_THROW(selector_.GetCommandIdentifierForParameterRead(106), CBaseException);
  EXPECT_THROW(selector_.GetCommandIdentifierForParameterWrite(kNoParameter), CBaseException);
  // Both failures are logged as well as thrown, while asking HasReadCommand about 106 leaves no
  // entry.
  EXPECT_EQ(log_.Take(), (std::vector<std::string>{"1 No command to read parameter with ID 106",
                                                   "1 No command to write parameter with ID -1"}));
  EXPECT_EQ(services_.names.GetNameForID(30129), u"129");
}

TEST_F(DetectorCommands, HaveTheAnswersOfTheDetector) {
  constexpr std::uint8_t kNotImplemented = 64;
  SimulatedDetector detector;
  for (const auto& [command, number, use, request, response] : GetDetectorCommands().GetTable().transactions) {
    EXPECT_NE(GetDetectorCommands().FindResponseCode(command, 0), nullptr) << command;
    const auto sent = assembler_.AssembleRequest({command, number}, image_);
    const auto answer = detector.Exchange(command, sent);
    if (!answer) continue;  // the request asked for another tag
    EXPECT_NE(answer->response_code, kNotImplemented) << command << " has no row in frame/DetectorCommands.h";
    if (answer->response_code != 0) continue;  // there is no log, and no calibration goes on
    EXPECT_EQ(answer->data.size(), assembler_.GetExpectedResponseLength({command, number}, image_)) << command;
    // The answers go into the same image, so requests further down the table are built from what
    // the earlier answers brought.
    assembler_.DisassembleResponse({command, number}, image_, sent, answer->data);
    const auto brought = assembler_.GetResponseParameters({command, number}, image_);
    // A reading that names a quality parameter has to get it in the same answer. Otherwise a new
    // reading could stand beside a quality from another moment.
    for (const auto id : brought) {
      const auto quality = image_.GetPrimitiveParameter(id).Attributes().quality_parameter;
      EXPECT_TRUE(quality == kNoParameter || std::ranges::find(brought, quality) != brought.end())
          << command << " brings a reading, but not whether its sensor is blind to gas";
    }
  }
}

TEST_F(DetectorCommands, HaveTheirRowsInOtherTables) {
  const auto& device = GetDetectorDescription();
  const auto get_name = [&](ParameterId id) { return ToUtf8(image_.FindParameter(id)->GetName()); };
  for (const auto id : image_.GetRegisteredIds()) {
    if (!selector_.HasReadCommand(id) || id == ids::time_stamp) continue;  // a time stamp belongs to its moment
    EXPECT_NE(std::ranges::find(device.upload, id), device.upload.end())
        << get_name(id) << " has no row in kUpload: no transfer reads it";
  }
  // The opposite direction of the loop above: what is listed for the upload has to be readable.
  // The device status and the response code are excepted because they stand beside the data of an
  // answer and need no command of their own.
  for (const auto id : device.upload) {
    const bool comes_always = id == ids::device_status || id == ids::response_code;
    EXPECT_TRUE(comes_always || selector_.HasReadCommand(id)) << "no command reads " << get_name(id);
  }
  for (const auto& menu : kDetectorMenus.front().menus) {
    for (const auto& entry : menu.entries) {
      if (entry.kind != MenuEntryKind::kParameter || entry.is_read_only) continue;
      const bool is_told = image_.GetPrimitiveParameter(entry.id).Attributes().handling == Handling::kRead;
      EXPECT_TRUE(is_told || selector_.HasWriteCommand(entry.id)) << "no command writes " << get_name(entry.id);
    }
  }
  const auto& table = GetDetectorCommands().GetTable();
  for (const auto& transaction : table.transactions) {
    using enum TransactionDefinition::Use;
    // The test asks for the row alone and not for what it lists, so the effects of a new command
    // still have to be thought through by hand.
    if (transaction.use != kWrites && transaction.use != kOther) continue;
    EXPECT_NE(std::ranges::find(table.side_effects, transaction.command, &SideEffect::command),
              table.side_effects.end())
        << "command " << transaction.command << " has no row in kSideEffects: what else does it change?";
  }
}

// An old value of these shows until the next one. That of a reading would hide what happens now.
TEST_F(DetectorCommands, OfACalibrationAloneChangeWhatTheTableSays) {
  constexpr std::uint16_t kCalibrates[] = {192, 193, 194};
  const auto& table = GetDetectorCommands().GetTable();
  for (const auto& [id, name, type, extent, attributes, is_visible] : kDetectorParameters.parameters) {
    // Counts the side effects that name the parameter, separately for the three calibration
    // commands and for the rest. The attribute has to be set exactly when the counts are 3 and 0,
    // the parameter is read-only and no switch belongs to it. With 2 and 0 it must not be set.
    int calibrations = 0, others = 0;
    for (const auto& [command, parameters] : table.side_effects) {
      if (std::ranges::find(parameters, id) == parameters.end()) continue;
      ++(std::ranges::find(kCalibrates, command) != std::end(kCalibrates) ? calibrations : others);
    }
    const bool goes_on_alone = attributes.switch_parameter != kNoParameter;  // as with the operating mode
    const bool is_read_only = attributes.handling == Handling::kRead;
    EXPECT_EQ(attributes.is_from_calibration, is_read_only && calibrations == 3 && others == 0 && !goes_on_alone)
        << ToUtf8(name);
  }
}

TEST_F(DetectorCommands, AskForEachParameterOnce) {
  // The returned handle stands for a reading under way. While somebody holds it, the other
  // parameters of that command need no reading. Letting go of it ends this.
  auto reading = optimizer_.NeedsRead(8);
  EXPECT_TRUE(reading);
  EXPECT_FALSE(optimizer_.NeedsRead(9)) << "comes with the same command";
  EXPECT_FALSE(optimizer_.NeedsRead(106)) << "no command reads it";
  // This needs a step of its own. In a direct assignment, NeedsRead would run while the old handle
  // still lives, and would return nothing.
  reading = nullptr;
  reading = optimizer_.NeedsRead(9);
  EXPECT_TRUE(reading);

  // The first reading still runs, but what it brings may be older than the write. So a second
  // handle is given out beside it, and the release of the first must leave the second in force.
  optimizer_.InvalidateCommandParameters(8);
  const auto after_a_write = optimizer_.NeedsRead(9);
  EXPECT_TRUE(after_a_write);
  reading = nullptr;
  EXPECT_FALSE(optimizer_.NeedsRead(8)) << "the end of the earlier one is not that of the later";
}

}  // namespace dtm
