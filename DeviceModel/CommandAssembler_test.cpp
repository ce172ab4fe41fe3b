/*
 * Checks how requests are laid out and answers taken apart, using a small command table and one
 * image of four values. The fixture wires the store, the assembler and the optimizer together, and
 * hands each value that arrives to the optimizer as no longer pending. Requests and answers have
 * the same layout, so most tests compare or feed in plain hex texts and then look at the image.
 */
#include "DeviceModel/CommandAssembler.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "DeviceModel/CommunicationOptimizer.h"
#include "DeviceModel/ParameterFactory.h"
#include "foundation/LogCapture.h"
#include "platform/Text.h"

namespace {

using enum TransactionDefinition::Use;
constexpr auto Constant = CommandItem::Constant;
constexpr auto Parameter = CommandItem::Parameter;

// kMissing has an id but no entry in kValues, so the image never gets such a parameter. Command 6
// uses it to bring about an error.
enum : ParameterId { kHigh = 1, kLow, kWord, kText, kMissing };

constexpr ParameterDefinition kValues[] = {
    {kHigh, u"high", DataType::kUInt8, 0, {.default_value = 3}},
    {kLow, u"low", DataType::kUInt8, 0, {.default_value = 10}},
    {kWord, u"word", DataType::kUInt16, 0, {.default_value = 0x1234}},
    {kText, u"text", DataType::kAscii, 2},
};

// Each command sends and expects the same items.
// clang-format off
constexpr ItemDefinition kItems[] = {
    {1, 0, Constant(0x80)}, {1, 0, Parameter(kWord, 0)}, {1, 0, Parameter(kText, 0)},
    {2, 0, Parameter(kHigh, 0xF0)}, {2, 0, Parameter(kLow, 0x0F)},
    {3, 0, Parameter(kHigh, 0xF0)}, {3, 0, Parameter(kLow, 0xF0)},
    {4, 0, Parameter(kHigh, 0xFF00)}, {4, 0, Parameter(kLow, 0x00FF)},
    {5, 0, Parameter(kLow, 0x0F)}, {5, 0, Parameter(kHigh, 0x0FF0)}, {5, 0, Parameter(kWord, 0)},
    {6, 0, Parameter(kLow, 0)}, {6, 0, Parameter(kMissing, 0)},
    {7, 0, Parameter(kHigh, 0xF0)}, {7, 0, Constant(0x81)},
};
// clang-format on
constexpr TransactionDefinition kTransactions[] = {{1, 0, kReads}, {2, 0, kReads}, {3, 0, kOther}, {4, 0, kOther},
                                                   {5, 0, kOther}, {6, 0, kReads}, {7, 0, kOther}};
// The same items serve as requests and as responses, which lets a test feed a request back in as
// the answer.
constexpr CommandTable kTable = {{}, kTransactions, kItems, kItems, {}};

class Commands : public testing::Test {
 protected:
  Commands() {
    parameters_.AddVirtualMemory(image_, kOnlineImage);
    for (const auto& value : kValues) CParameterFactory(image_, nullptr).Create(value);
    // The only value without a default in the table. Its two bytes appear as 4142 in the texts
    // below.
    image_.WriteRaw(kText, std::vector<std::uint8_t>{'A', 'B'});
  }

  void Clear(ParameterId id) {
    image_.WriteRaw(id, std::vector<std::uint8_t>(image_.GetPrimitiveParameter(id).GetValueSize()));
  }
  std::uint32_t Get(ParameterId id) { return image_.GetPrimitiveParameter(id).GetValueWrapper().GetUInt32(); }
  void Answer(std::int32_t command, std::u16string_view data) {
    assembler_.DisassembleResponse({command, 0}, data, [this](ParameterId id) { optimizer_.RemoveParameter(id); });
  }

  // The order of these members matters: each is built from those above it, and they are destroyed
  // in reverse.
  LogCapture log_{kLogError};
  CCommonServices services_;
  CVirtualMemory image_{services_, u"OnlineParameters", true};
  CParameters parameters_;
  CCommandStore store_{kTable};
  CCommandSelector selector_{store_, {}};
  CCommandAssembler assembler_{store_, parameters_};
  CCommunicationOptimizer optimizer_{selector_, assembler_, parameters_};
};

}  // namespace

TEST_F(Commands, LayOutValuesAndTakeThemBack) {
  // The defaults are high 3, low 10 and word 0x1234. In command 3 both masks are 0xF0, so each
  // value gets its own byte: 30 A0. In command 5 low takes one byte, 0A, and high takes a new
  // group of two, 00 30, before the word. Command 8 is not in the table and gives an empty text.
  const struct {
    std::int32_t command;
    const char16_t* data;
  } cases[] = {{1, u"8012344142"}, {2, u"3A"}, {3, u"30A0"}, {4, u"030A"}, {5, u"0A00301234"}, {8, u""}};
  for (const auto& [command, data] : cases) {
    EXPECT_EQ(assembler_.AssembleRequest({command, 0}), data) << command;
    // The length counts bytes, and each byte is two hex digits.
    EXPECT_EQ(assembler_.GetExpectedResponseLength({command, 0}) * 2, std::u16string_view(data).size()) << command;

    const auto before = image_.GetBuffer(false);
    // Without clearing the values first, an answer that wrote nothing would pass as well.
    for (const auto id : assembler_.GetResponseParameters({command, 0})) Clear(id);
    Answer(command, data);
    EXPECT_EQ(image_.GetBuffer(false), before) << command;
  }
  EXPECT_EQ(assembler_.AssembleRequest({7, 0}), u"8130") << "a constant stands before the bits around it";
  EXPECT_EQ(assembler_.AssembleRequest({}), u"");
}

TEST_F(Commands, SendNothingWhenAParameterIsMissing) {
  // The item before the missing one can be resolved, but the error leaves no partial request
  // behind.
  EXPECT_THROW(assembler_.AssembleRequest({6, 0}), std::runtime_error);
}

TEST_F(Commands, TakeOnlyWhatAShortAnswerHolds) {
  // Each answer ends too early, at a different point: before the first item, after a constant,
  // within a group of two bytes, or within the text. Only the last one reaches the word, so 0x5678
  // must come from there.
  const struct {
    std::int32_t command;
    const char16_t* data;
  } cases[] = {{1, u""}, {1, u"80"}, {2, u""}, {4, u"FF"}, {5, u"FFFF"}, {1, u"8056784A"}};
  for (const auto& [command, data] : cases) {
    try {
      Answer(command, data);
      // Reached only if the short answer raised no error.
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
  assembler_.AssembleRequest({1, 0});
  // The trace shows engineering values, so the word 0x1234 appears as 4660.
  EXPECT_EQ(trace.Take(), (std::vector<std::string>{"4 A constant is added|128", "4 Parameter nameword|4660",
                                                    "4 Parameter nametext|AB"}));
  Answer(1, u"0700014344");
  EXPECT_EQ(trace.Take(), (std::vector<std::string>{"4 A constant was in the response|7", "4 Parameter nameword|1",
                                                    "4 Parameter nametext|CD"}));
}

TEST_F(Commands, CountTheirAnswerAsNotReadUntilTheNextOne) {
  assembler_.InvalidateResponseParameters({1, 0});
  EXPECT_FALSE(image_.GetPrimitiveParameter(kWord).IsUpToDate());
  // Command 1 does not deliver this value, so it must keep its flag.
  EXPECT_TRUE(image_.GetPrimitiveParameter(kHigh).IsUpToDate());
  Answer(1, u"8012344142");
  EXPECT_TRUE(image_.GetPrimitiveParameter(kWord).IsUpToDate());
}

TEST_F(Commands, MarkNothingWhenTheirAnswerCannotBeTaken) {
  // In command 6 the error comes after kLow has been collected. If that partial list were marked
  // as pending, the next line would get false for kLow.
  EXPECT_FALSE(optimizer_.NeedsRead(kMissing));
  EXPECT_TRUE(optimizer_.NeedsRead(kLow)) << "it stands before the missing one in the same answer";
}

TEST_F(Commands, ServeSeveralThreads) {
  // The answers differ in both the word and the text, so a mixture such as 80FFFF4142 matches
  // neither. The first equals the values the fixture sets, so a request made before any answer
  // passes too.
  const std::u16string answers[] = {u"8012344142", u"80FFFF4344"};
  std::atomic<bool> is_done = false;
  std::thread asking([&] {
    for (int i = 0; i < 200; ++i) {
      optimizer_.NeedsRead(kWord);
      const auto request = assembler_.AssembleRequest({1, 0});
      EXPECT_TRUE(request == answers[0] || request == answers[1]) << "half of two answers: " << ToUtf8(request);
    }
    is_done = true;
  });
  // Keeps answering until the other thread has made all its requests, so that the two overlap
  // throughout. Both also use the optimizer's set of pending parameters.
  for (int i = 0; !is_done; ++i) Answer(1, answers[i % 2]);
  asking.join();
}
