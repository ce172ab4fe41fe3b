/*
 * Checks how parameter values become request bytes and answer bytes become values again, over a
 * small table of commands. Each command has the same items in both directions, so the bytes of a
 * request also serve as its answer. The fixture fills one image and registers it as the online
 * image; Request and Answer reach it through CParameters, while some tests hand it to the
 * assembler directly.
 */
#include "DeviceModel/commands/CommandAssembler.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "DeviceModel/communication/CommunicationOptimizer.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "platform/Text.h"

namespace dtm {

namespace {

using enum TransactionDefinition::Use;
constexpr auto Constant = CommandItem::Constant;

enum : ParameterId { kHigh = 1, kLow, kWord, kText, kMissing };

constexpr ParameterDefinition kValues[] = {
    {kHigh, u"high", DataType::kUInt8, 0, {.default_value = 3}},
    {kLow, u"low", DataType::kUInt8, 0, {.default_value = 10}},
    {kWord, u"word", DataType::kUInt16, 0, {.default_value = 0x1234}},
    {kText, u"text", DataType::kAscii, 2},
};

// Each command sends and expects the same items.
constexpr TransactionDefinition Transaction(std::uint16_t command, TransactionDefinition::Use use,
                                            std::initializer_list<CommandItem> items) {
  // A std::initializer_list does not own its elements. The lists come from kItems, which has
  // static storage, so they stay valid in the table.
  return {command, 0, use, items, items};
}
// A mask gives the place of a value's bits: 0xF0 puts 3 into a byte as 0x30, and 0x0F puts 10
// beside it as 0x0A, together 0x3A. Two masks of 0xF0 cannot share a byte and give two.
constexpr std::initializer_list<CommandItem> kItems[] = {
    {Constant(0x80), kWord, kText},    {{kHigh, 0xF0}, {kLow, 0x0F}},          {{kHigh, 0xF0}, {kLow, 0xF0}},
    {{kHigh, 0xFF00}, {kLow, 0x00FF}}, {{kLow, 0x0F}, {kHigh, 0x0FF0}, kWord}, {kLow, kMissing},
    {{kHigh, 0xF0}, Constant(0x81)},
};
// The selector enters kReads but not kOther, so it knows commands 1, 2 and 6 here.
constexpr TransactionDefinition kTransactions[] = {
    Transaction(1, kReads, kItems[0]), Transaction(2, kReads, kItems[1]), Transaction(3, kOther, kItems[2]),
    Transaction(4, kOther, kItems[3]), Transaction(5, kOther, kItems[4]), Transaction(6, kReads, kItems[5]),
    Transaction(7, kOther, kItems[6]),
};
constexpr CommandTable kTable = {{}, kTransactions, {}};

class Commands : public testing::Test {
 protected:
  Commands() {
    parameters_.AddVirtualMemory(image_, kOnlineImage);
    for (const auto& value : kValues) CParameterFactory(image_, nullptr).Create(value);
    image_.WriteRaw(kText, std::vector<std::uint8_t>{'A', 'B'});
  }

  void Clear(ParameterId id) {
    image_.WriteRaw(id, std::vector<std::uint8_t>(image_.GetPrimitiveParameter(id).GetValueSize()));
  }
  std::uint32_t Get(ParameterId id) { return image_.GetPrimitiveParameter(id).GetValueWrapper().GetUInt32(); }
  // Bytes are written as hexadecimal digits.
  std::u16string Request(const CCommandIdentifier& command) {
    return CConversions::ByteArrayToString(
        assembler_.AssembleRequest(command, *parameters_.GetVirtualMemory(kOnlineImage)));
  }
  void Answer(std::int32_t command, std::u16string_view data) {
    // Held from the request to the end of the answer, because the assembler demands an image that
    // its caller has locked.
    const auto image = parameters_.GetVirtualMemory(kOnlineImage);
    const auto request = assembler_.AssembleRequest({command, 0}, *image);
    assembler_.DisassembleResponse({command, 0}, *image, request, CConversions::to_byte_array(data));
  }

  LogCapture log_{kLogError};
  CCommonServices services_;
  CVirtualMemory image_{services_, u"OnlineParameters", true};
  CParameters parameters_;
  CCommandStore store_{kTable};
  CCommandSelector selector_{store_, {}};
  CCommandAssembler assembler_{store_};
  CCommunicationOptimizer optimizer_{selector_, assembler_, parameters_};
};

}  // namespace

TEST_F(Commands, LayOutValuesAndTakeThemBack) {
  // In command 5, the mask 0x0F makes a group of one byte, 0A, and 0x0FF0 one of two bytes, where
  // 3 becomes 00 30. Command 8 is not in the table, so it has no data.
  const struct {
    std::int32_t command;
    const char16_t* data;
  } cases[] = {{1, u"8012344142"}, {2, u"3A"}, {3, u"30A0"}, {4, u"030A"}, {5, u"0A00301234"}, {8, u""}};
  for (const auto& [command, data] : cases) {
    EXPECT_EQ(Request({command, 0}), data) << command;
    EXPECT_EQ(assembler_.GetExpectedResponseLength({command, 0}, image_) * 2, std::u16string_view(data).size())
        << command;

    const auto before = image_.GetBuffer(false);
    // Zeroes what the answer will bring, so that the comparison fails unless the answer restores
    // it.
    for (const auto id : assembler_.GetResponseParameters({command, 0}, image_)) Clear(id);
    Answer(command, data);
    EXPECT_EQ(image_.GetBuffer(false), before) << command;
  }
  EXPECT_EQ(Request({7, 0}), u"8130") << "a constant stands before the bits around it";
  EXPECT_EQ(Request({}), u"");
}

TEST_F(Commands, CarryGivenValuesWithoutTakingThemIntoTheImage) {
  // Given values are in the byte order of the image, low byte first: 78 56 is 0x5678 and goes out
  // as 56 78.
  EXPECT_EQ(Request({1, 0, {{kWord, {0x78, 0x56}}}}), u"8056784142");
  EXPECT_EQ(Request({2, 0, {{kLow, {1}}, {kHigh, {2}}}}), u"21");
  EXPECT_EQ(Request({1, 0}), u"8012344142");
  EXPECT_THROW(Request({1, 0, {{kWord, {1}}}}), std::invalid_argument);
}

TEST_F(Commands, SendNothingWhenAParameterIsMissing) {
  EXPECT_THROW(assembler_.AssembleRequest({6, 0}, image_), std::runtime_error);
}

TEST_F(Commands, TakeOnlyWhatAShortAnswerHolds) {
  // The cases share one image, and a value taken in one stays for the next. Command 4 needs two
  // bytes for its group and gets one, so kHigh remains 3. The last case holds all of kWord but
  // half of the text.
  const struct {
    std::int32_t command;
    const char16_t* data;
  } cases[] = {{1, u""}, {1, u"80"}, {2, u""}, {4, u"FF"}, {5, u"FFFF"}, {1, u"8056784A"}};
  for (const auto& [command, data] : cases) {
    try {
      Answer(command, data);
      ADD_FAILURE() << command << " takes " << ToUtf8(data);
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), 555);
      EXPECT_EQ(error.GetDetails(), u"Not enough bytes received from device!");
    }
  }
  EXPECT_EQ(Get(kHigh), 3u) << "half a group of bits is none";
  EXPECT_EQ(Get(kWord), 0x5678u) << "what came before the end is taken";
  EXPECT_EQ(image_.GetPrimitiveParameter(kText).GetEngineeringValue(), u"AB");
}

TEST_F(Commands, WriteTheirValuesIntoTheTrace) {
  LogCapture trace(kLogTrace);
  const auto request = assembler_.AssembleRequest({1, 0}, image_);
  EXPECT_EQ(trace.Take(), (std::vector<std::string>{"4 A constant is added|128", "4 Parameter nameword|4660",
                                                    "4 Parameter nametext|AB"}));
  // The constant comes back as 7 instead of 128 and is only logged; the values after it are taken
  // all the same.
  assembler_.DisassembleResponse({1, 0}, image_, request, std::vector<std::uint8_t>{7, 0, 1, 'C', 'D'});
  EXPECT_EQ(trace.Take(), (std::vector<std::string>{"4 A constant was in the response|7", "4 Parameter nameword|1",
                                                    "4 Parameter nametext|CD"}));
}

TEST_F(Commands, MarkNothingWhenTheirAnswerCannotBeTaken) {
  // The image lacks kMissing, so the parameters of command 6 cannot be listed, and the optimizer
  // turns that error into null.
  EXPECT_FALSE(optimizer_.NeedsRead(kMissing));
  // The selector reads kLow with command 2, whose parameters the image has.
  EXPECT_TRUE(optimizer_.NeedsRead(kLow)) << "it stands before the missing one in the same answer";
}

TEST_F(Commands, ServeSeveralThreads) {
  // Word and text both differ between the answers, so a request with half of each would match
  // neither.
  const std::u16string answers[] = {u"8012344142", u"80FFFF4344"};
  std::atomic<bool> is_done = false;
  std::thread asking([&] {
    for (int i = 0; i < 200; ++i) {
      optimizer_.NeedsRead(kWord);
      const auto request = Request({1, 0});
      EXPECT_TRUE(request == answers[0] || request == answers[1]) << "half of two answers: " << ToUtf8(request);
    }
    is_done = true;
  });
  for (int i = 0; !is_done; ++i) Answer(1, answers[i % 2]);
  asking.join();
}

}  // namespace dtm
