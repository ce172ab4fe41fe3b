#pragma once

#include <span>
#include <vector>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"

namespace dtm {

// A command that a transfer reads with.
struct ListedRead {
  CCommandIdentifier command;
  std::vector<ParameterId> listed;     // parameters of the transfer for which this command is sent
  std::vector<ParameterId> delivered;  // all parameters in the command's answer
};

// Returns the commands that read the parameters into the image, in the order of the list. A parameter that an earlier
// command brings already is not asked for again; a parameter that no command reads is left out.
std::vector<ListedRead> ListReads(const CCommandSelector& selector, const CCommandAssembler& assembler,
                                  const CVirtualMemory& image, std::span<const ParameterId> parameters);

// Returns the first listed parameter that is visible at this moment, or nothing when all are hidden. The values that
// were read so far can decide it.
std::optional<ParameterId> FindShown(const ListedRead& read, const CVirtualMemory& image);

}  // namespace dtm
