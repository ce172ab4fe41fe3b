/*
 * Indexes a device's command table by command and transaction, and judges response codes. The
 * constructor fills the maps with pointers and spans into the table, and the methods only read
 * them afterwards.
 */
#include "DeviceModel/commands/CommandStore.h"

#include <algorithm>

#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// Command 2 with transaction 3 gives 0x0000000200000003. The transaction is cut to 32 bits first,
// as the sign of a negative one would otherwise spill into the command's half.
std::uint64_t KeyOf(std::int32_t command, std::int32_t transaction) {
  return static_cast<std::uint64_t>(command) << 32 | static_cast<std::uint32_t>(transaction);
}

}  // namespace

CCommandStore::CCommandStore(const CommandTable& table) : table_(table) {
  for (const auto& command : table.commands) response_codes_.emplace(command.number, command.response_codes);
  for (const auto& transaction : table.transactions) {
    transactions_.emplace(KeyOf(transaction.command, transaction.number), &transaction);
  }
}

const TransactionDefinition* CCommandStore::FindTransaction(std::int32_t command, std::int32_t transaction) const {
  const auto found = transactions_.find(KeyOf(command, transaction));
  return found == transactions_.end() ? nullptr : found->second;
}

bool CCommandStore::OnlyReads(const CCommandIdentifier& command) const {
  using enum TransactionDefinition::Use;
  // A transaction that is not in the table counts as one that may change something.
  const auto* transaction = FindTransaction(command.command, command.transaction);
  return transaction && (transaction->use == kReads || transaction->use == kReadsSelected);
}

const CHARTResponseCode* CCommandStore::FindResponseCode(std::int32_t command, std::int32_t code) const {
  const auto found = response_codes_.find(command);
  if (found == response_codes_.end()) return nullptr;
  const auto entry =
      std::find_if(found->second.begin(), found->second.end(), [code](const auto& c) { return c.code == code; });
  return entry == found->second.end() ? nullptr : &*entry;
}

bool CCommandStore::IsRefusal(std::int32_t command, std::int32_t code) const {
  // Inclusive ranges of codes that are no refusal: 25 lies within 24 to 27 and passes, while 16
  // lies in none of them and is a refusal.
  constexpr std::pair<std::int32_t, std::int32_t> kGood[] = {{0, 0}, {8, 8}, {14, 14}, {24, 27}, {30, 31}, {96, 127}};
  if (const auto* meaning = FindResponseCode(command, code)) return IsError(meaning->type);
  return std::ranges::none_of(kGood, [code](const auto& range) { return range.first <= code && code <= range.second; });
}

bool CCommandStore::TellsOldValues(std::int32_t command, std::int32_t code) const {
  const auto* meaning = FindResponseCode(command, code);
  return meaning && meaning->tells_old_values;
}

void CCommandStore::RegisterNames(CLookupService& names) const {
  for (const auto& command : table_.commands) {
    const auto name = CConversions::ToString(static_cast<std::uint32_t>(command.number));
    // Checked first, so that a name that is already there is not entered again.
    if (!names.HasName(name)) names.AddName(GetNameId(command.number), name);
  }
}

}  // namespace dtm
