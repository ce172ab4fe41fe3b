/*
 * Builds two maps in the constructor, from a parameter to the command that reads or writes it, and
 * later only looks them up. The transactions are gone through in the order of the table, and
 * try_emplace keeps an entry that is there, so the first transaction wins. Reading transactions
 * are entered by their answers, writing ones by their requests, and selected reads together with
 * the request bytes that they need.
 */
#include "DeviceModel/commands/CommandSelector.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"
#include "foundation/errors/BaseException.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// The parameter that an item stands for. The paths of items by which a command is chosen have fixed steps.
ParameterId Reach(const CommandItem& item, std::span<const GroupDefinition> groups) {
  ParameterId id = item.value;
  if (item.kind == CommandItem::Kind::kParameter) return id;
  // Each step goes from the group `id` to the member whose key it names. The walk ends at an id
  // that is no group, so the unused steps of a shorter path then have no effect.
  for (const auto& step : item.path) {
    const auto group = std::find_if(groups.begin(), groups.end(), [id](const auto& g) { return g.id == id; });
    if (group == groups.end()) break;
    const auto member = std::find_if(group->members.begin(), group->members.end(),
                                     [&step](const auto& m) { return m.key == step.value; });
    if (member != group->members.end()) id = member->id;
  }
  return id;
}

const CCommandIdentifier& Find(const std::unordered_map<ParameterId, CCommandIdentifier>& commands,
                               ParameterId parameter, const Place& place, std::u16string_view log_text,
                               std::u16string_view key) {
  const auto found = commands.find(parameter);
  // The reference stays valid as long as the selector, since the maps do not change after the
  // constructor.
  if (found != commands.end()) return found->second;
  GetLogger().Log(kLogError, u">>DeviceModel<<", place, FormatText(log_text, parameter));
  throw CBaseException(place, Translate(key));
}

}  // namespace

CCommandSelector::CCommandSelector(const CCommandStore& store, std::span<const GroupDefinition> groups) {
  using Use = TransactionDefinition::Use;
  for (const auto& [command, number, use, request, response] : store.GetTable().transactions) {
    if (use == Use::kReadsSelected) {
      for (const auto& read : store.GetTable().selected_reads) {
        if (read.command != command || read.transaction != number) continue;
        CCommandIdentifier identifier{command, number};
        // Makes the byte a value of the identifier, so that it replaces what the image holds for
        // this parameter.
        for (const auto& [parameter, value] : read.request) identifier.values.push_back({parameter, {value}});
        for (const auto id : read.parameters) reads_.try_emplace(id, identifier);
      }
    } else if (use == Use::kReads || use == Use::kWrites) {
      for (const auto& item : use == Use::kReads ? response : request) {
        // In Reach, a constant byte would pass for the id of a group.
        if (item.kind == CommandItem::Kind::kConstant) continue;
        (use == Use::kReads ? reads_ : writes_).try_emplace(Reach(item, groups), CCommandIdentifier{command, number});
      }
    }
  }
}

const CCommandIdentifier& CCommandSelector::GetCommandIdentifierForParameterRead(ParameterId parameter) const {
  return Find(reads_, parameter, HERE, u"No command to read parameter with ID %d", u"COMMAND_SELECTOR_NO_COMMAND_READ");
}

const CCommandIdentifier& CCommandSelector::GetCommandIdentifierForParameterWrite(ParameterId parameter) const {
  return Find(writes_, parameter, HERE, u"No command to write parameter with ID %d",
              u"COMMAND_SELECTOR_NO_COMMAND_WRITE");
}

}  // namespace dtm
