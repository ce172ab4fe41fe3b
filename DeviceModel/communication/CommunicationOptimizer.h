#pragma once

#include <mutex>
#include <set>
#include <utility>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"

namespace dtm {

// Keeps a transfer from asking twice: one answer often brings many parameters. It speaks of the selected image, which
// gets the answers. Safe to use from any thread.
class CCommunicationOptimizer {
 public:
  CCommunicationOptimizer(const CCommandSelector& selector, const CCommandAssembler& assembler,
                          const CParameters& parameters)
      : selector_(selector), assembler_(assembler), parameters_(parameters) {}

  // Whether `parameter` must still be asked for. Asking marks everything that the same command delivers. False also for
  // a parameter that no command reads.
  bool NeedsRead(ParameterId parameter);
  // The parameter will come without being asked for.
  void AddParameter(ParameterId parameter);
  // An answer brought the parameters, so the next NeedsRead asks for them again.
  void RemoveParameters(std::span<const ParameterId> parameters);
  void RemoveParameter(ParameterId parameter) { RemoveParameters({&parameter, 1}); }
  // The same for all that the parameter's command delivers.
  void InvalidateCommandParameters(ParameterId parameter);
  void Clear();

 private:
  std::vector<ParameterId> GetDeliveredWith(ParameterId parameter) const;
  const CVirtualMemory* GetImage() const { return &*parameters_.GetSelectedVirtualMemory(); }

  const CCommandSelector& selector_;
  const CCommandAssembler& assembler_;
  const CParameters& parameters_;
  std::mutex mutex_;  // guards the next one, and is never held while the images are asked
  // Asked for by a command that has not been answered yet, for an image.
  std::set<std::pair<const CVirtualMemory*, ParameterId>> pending_;
};

}  // namespace dtm
