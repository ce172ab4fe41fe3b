/*
 * Indexes a constant command table once, in the constructor, so that transactions and response
 * codes are found by number. The index holds only spans into the table's arrays, and the pointers
 * handed out lead there or into the index, so the arrays must outlive the store and the store its
 * users.
 */
#include "DeviceModel/CommandStore.h"

#include <algorithm>

#include "foundation/Conversions.h"

namespace {

std::uint64_t KeyOf(std::int32_t command, std::int32_t transaction) {
  // The transaction is made unsigned at 32 bits first; a negative one would otherwise spread its
  // sign over the command's half. Command 1 with transaction 2 gives 0x100000002.
  return static_cast<std::uint64_t>(command) << 32 | static_cast<std::uint32_t>(transaction);
}

std::span<const ItemDefinition> ItemsOf(std::span<const ItemDefinition> items,
                                        const TransactionDefinition& transaction) {
  const auto belongs = [&](const ItemDefinition& item) {
    return item.command == transaction.command && item.transaction == transaction.number;
  };
  // Takes the first unbroken run, so the items of a transaction must stand together in the table.
  // Without items the span is empty.
  const auto first = std::find_if(items.begin(), items.end(), belongs);
  return {first, std::find_if_not(first, items.end(), belongs)};
}

}  // namespace

CCommandStore::CCommandStore(const CommandTable& table) : table_(table) {
  for (const auto& command : table.commands) response_codes_.emplace(command.number, command.response_codes);
  for (const auto& transaction : table.transactions) {
    const CommandTransaction items{ItemsOf(table.requests, transaction), ItemsOf(table.responses, transaction)};
    transactions_.emplace(KeyOf(transaction.command, transaction.number), items);
  }
}

const CommandTransaction* CCommandStore::FindTransaction(std::int32_t command, std::int32_t transaction) const {
  const auto found = transactions_.find(KeyOf(command, transaction));
  return found == transactions_.end() ? nullptr : &found->second;
}

const CHARTResponseCode* CCommandStore::FindResponseCode(std::int32_t command, std::int32_t code) const {
  const auto found = response_codes_.find(command);
  if (found == response_codes_.end()) return nullptr;
  const auto entry =
      std::find_if(found->second.begin(), found->second.end(), [code](const auto& c) { return c.code == code; });
  return entry == found->second.end() ? nullptr : &*entry;
}

void CCommandStore::RegisterNames(CLookupService& names) const {
  for (const auto& command : table_.commands) {
    const auto name = CConversions::ToString(static_cast<std::uint32_t>(command.number));
    // A name that is already known keeps its id. AddName alone would still enter the command's id,
    // which would then have a name that leads to another id.
    if (!names.HasName(name)) names.AddName(GetNameId(command.number), name);
  }
}
