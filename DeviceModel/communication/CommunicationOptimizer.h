#pragma once

#include <mutex>
#include <unordered_set>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"

namespace dtm {

// Keeps a transfer from asking twice: one answer often brings many parameters. Safe to use from any thread.
class CCommunicationOptimizer {
 public:
  CCommunicationOptimizer(const CCommandSelector& selector, const CCommandAssembler& assembler)
      : selector_(selector), assembler_(assembler) {}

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

  const CCommandSelector& selector_;
  const CCommandAssembler& assembler_;
  std::mutex mutex_;                         // guards the next one, and is never held while the images are asked
  std::unordered_set<ParameterId> pending_;  // asked for by a command that has not been answered yet
};

}  // namespace dtm
