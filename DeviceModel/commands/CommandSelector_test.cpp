/*
 * Builds a selector from a small table in which several transactions offer the same parameters,
 * and checks which one it chooses for reading and writing, and that a missing one raises and is
 * logged.
 */
#include "DeviceModel/commands/CommandSelector.h"

#include <gtest/gtest.h>

#include "foundation/errors/BaseException.h"
#include "foundation/errors/LogCapture_test.h"

namespace dtm {

TEST(CommandSelector, ChoosesTheFirstCommandOfAParameter) {
  using enum TransactionDefinition::Use;
  enum : ParameterId { kUnit = 1, kValue, kLevel, kSlot, kGroup };
  static constexpr MemberDefinition kMembers[] = {{7, kValue}};
  static constexpr GroupDefinition kGroups[] = {{kGroup, u"group", GroupKind::kCollection, kMembers}};
  // The path starts at kGroup and takes the member with key 7, so this item stands for kValue.
  static constexpr std::initializer_list<CommandItem> kItems[] = {
      {}, {kUnit, CommandItem::Constant(0)}, {CommandItem::Path(kGroup, {{{7}}}), kUnit}, {kLevel}, {kSlot}};
  static constexpr TransactionDefinition kTransactions[] = {{1, 0, kReads, kItems[0], kItems[1]},
                                                            {2, 3, kReads, kItems[0], kItems[2]},
                                                            {3, 0, kWrites, kItems[3], kItems[1]},
                                                            {4, 0, kOther, kItems[3], kItems[3]},
                                                            {9, 0, kReadsSelected, kItems[4], kItems[3]}};
  static constexpr SelectedRead kSelectedReads[] = {
      {9, 0, {{kSlot, 1}}, {kLevel, kValue}}, {9, 0, {{kSlot, 2}}, {kLevel}}, {9, 0, {}, {kSlot}}};
  static constexpr CommandTable kTable = {{}, kTransactions, kSelectedReads};
  const CCommandStore store(kTable);
  const CCommandSelector selector(store, kGroups);

  // Command 1 beats 2 for kUnit, and 2 beats 9 for kValue. Command 4 has kLevel in its answer but
  // is kOther, so kLevel comes from 9, with the first of its two selections, kSlot = 1.
  const std::pair<ParameterId, CCommandIdentifier> reads[] = {
      {kUnit, {1, 0}}, {kValue, {2, 3}}, {kLevel, {9, 0, {{kSlot, {1}}}}}, {kSlot, {9, 0}}};
  for (const auto& [id, command] : reads) EXPECT_EQ(selector.GetCommandIdentifierForParameterRead(id), command) << id;
  EXPECT_EQ(selector.GetCommandIdentifierForParameterWrite(kLevel), (CCommandIdentifier{3, 0}));

  LogCapture log(kLogError);
  // kUnit stands in the answer of the writing command 3, but only a request makes a write command.
  EXPECT_FALSE(selector.HasWriteCommand(kUnit));
  EXPECT_THROW(selector.GetCommandIdentifierForParameterWrite(kUnit), CBaseException);
  EXPECT_EQ(log.Take(), std::vector<std::string>{"1 No command to write parameter with ID 1"});
}

}  // namespace dtm
