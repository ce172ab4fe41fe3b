/*
 * Groups parameters by the command that reads them, so that a transfer sends each command once,
 * and picks the visible parameter for which it is sent.
 */
#include "DeviceModel/transfer/ReadList.h"

#include <algorithm>
#include <set>

namespace dtm {

std::vector<ListedRead> ListReads(const CCommandSelector& selector, const CCommandAssembler& assembler,
                                  const CVirtualMemory& image, std::span<const ParameterId> parameters) {
  std::vector<ListedRead> reads;
  std::set<ParameterId> delivered;
  for (const auto id : parameters) {
    if (!selector.HasReadCommand(id)) continue;
    const auto& command = selector.GetCommandIdentifierForParameterRead(id);
    auto read = std::ranges::find(reads, command, &ListedRead::command);
    if (read == reads.end()) {
      // Checked only for a command not yet in the list: if the first command also brings B, B's
      // own command is not added.
      if (delivered.contains(id)) continue;
      // The insertion may move the elements, so the iterator is taken anew.
      read = reads.insert(read, {command, {}, assembler.GetResponseParameters(command, image)});
      delivered.insert(read->delivered.begin(), read->delivered.end());
    }
    read->listed.push_back(id);
  }
  return reads;
}

std::optional<ParameterId> FindShown(const ListedRead& read, const CVirtualMemory& image) {
  const auto shown =
      std::ranges::find_if(read.listed, [&](ParameterId id) { return image.GetPrimitiveParameter(id).IsVisible(); });
  return shown == read.listed.end() ? std::nullopt : std::optional(*shown);
}

}  // namespace dtm
