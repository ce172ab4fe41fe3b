#include "DeviceModel/CommandStore.h"

#include <algorithm>

#include "foundation/BaseException.h"
#include "foundation/Conversions.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace {

std::uint64_t KeyOf(std::int32_t command, std::int32_t transaction) {
  return static_cast<std::uint64_t>(command) << 32 | static_cast<std::uint32_t>(transaction);
}

std::span<const ItemDefinition> ItemsOf(std::span<const ItemDefinition> items,
                                        const TransactionDefinition& transaction) {
  const auto belongs = [&](const ItemDefinition& item) {
    return item.command == transaction.command && item.transaction == transaction.number;
  };
  const auto first = std::find_if(items.begin(), items.end(), belongs);
  return {first, std::find_if_not(first, items.end(), belongs)};
}

// The parameter that an item stands for. Paths of registered items have fixed steps.
ParameterId Reach(const CommandItem& item, std::span<const GroupDefinition> groups) {
  ParameterId id = item.value;
  if (item.kind == CommandItem::Kind::kParameter) return id;
  for (const auto& step : item.path) {
    const auto group = std::find_if(groups.begin(), groups.end(), [id](const auto& g) { return g.id == id; });
    if (group == groups.end()) break;
    const auto member = std::find_if(group->members.begin(), group->members.end(),
                                     [&step](const auto& m) { return m.key == step.value; });
    if (member != group->members.end()) id = member->id;
  }
  return id;
}

const CCommandIdentifier& Find(const std::unordered_map<ParameterId, CCommandIdentifier>& selection,
                               ParameterId parameter, const Place& place, std::u16string_view log_text,
                               std::u16string_view key) {
  const auto found = selection.find(parameter);
  if (found != selection.end()) return found->second;
  GetLogger().Log(kLogError, u">>DeviceModel<<", place, FormatText(log_text, parameter));
  throw CBaseException(place, Translate(key));
}

}  // namespace

CCommandStore::CCommandStore(const CommandTable& table, std::span<const GroupDefinition> groups) {
  for (const auto& command : table.commands) commands_.emplace(command.number, command.response_codes);
  for (const auto& transaction : table.transactions) {
    const CommandTransaction items{ItemsOf(table.requests, transaction), ItemsOf(table.responses, transaction)};
    transactions_.emplace(KeyOf(transaction.command, transaction.number), items);

    using Use = TransactionDefinition::Use;
    if (transaction.use == Use::kReadsSelected) {
      for (const auto& read : table.selected_reads) {
        if (read.command != transaction.command || read.transaction != transaction.number) continue;
        reads_.try_emplace(read.parameter, CCommandIdentifier{read.command, read.transaction, read.request_parameter,
                                                              read.request_value});
      }
    } else if (transaction.use != Use::kOther) {
      const bool reads = transaction.use == Use::kReads;
      for (const auto& [command, number, item] : reads ? items.response : items.request) {
        if (item.kind == CommandItem::Kind::kConstant) continue;
        (reads ? reads_ : writes_).try_emplace(Reach(item, groups), CCommandIdentifier{command, number});
      }
    }
  }
}

const CommandTransaction* CCommandStore::FindTransaction(std::int32_t command, std::int32_t transaction) const {
  const auto found = transactions_.find(KeyOf(command, transaction));
  return found == transactions_.end() ? nullptr : &found->second;
}

const CHARTResponseCode* CCommandStore::FindResponseCode(std::uint16_t command, std::uint8_t code) const {
  const auto found = commands_.find(command);
  if (found == commands_.end()) return nullptr;
  const auto entry =
      std::find_if(found->second.begin(), found->second.end(), [code](const auto& c) { return c.code == code; });
  return entry == found->second.end() ? nullptr : &*entry;
}

const CCommandIdentifier& CCommandStore::GetReadCommand(ParameterId parameter) const {
  return Find(reads_, parameter, HERE, u"No command to read parameter with ID %d", u"COMMAND_SELECTOR_NO_COMMAND_READ");
}

const CCommandIdentifier& CCommandStore::GetWriteCommand(ParameterId parameter) const {
  return Find(writes_, parameter, HERE, u"No command to write parameter with ID %d",
              u"COMMAND_SELECTOR_NO_COMMAND_WRITE");
}

void CCommandStore::RegisterNames(CLookupService& names) const {
  for (const auto& [number, codes] : commands_) {
    names.AddName(GetNameId(number), CConversions::ToString(static_cast<std::uint32_t>(number)));
  }
}
