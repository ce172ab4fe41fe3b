#pragma once

#include <span>
#include <vector>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"

namespace dtm {

// A command that a transfer reads with.
struct ListedRead {
  CCommandIdentifier command;
  std::vector<ParameterId> listed;     // what the transfer wants and this command is there to read
  std::vector<ParameterId> delivered;  // everything in its answer
};

// The commands that bring the parameters into the image, in the order of the list. One that an earlier command brings
// already is not asked for again; one that no command reads is left out.
std::vector<ListedRead> ListReads(const CCommandSelector& selector, const CCommandAssembler& assembler,
                                  const CVirtualMemory& image, std::span<const ParameterId> parameters);

// The first listed parameter that shows at this moment: what came so far can decide it. None when all are hidden.
std::optional<ParameterId> FindShown(const ListedRead& read, const CVirtualMemory& image);

}  // namespace dtm
