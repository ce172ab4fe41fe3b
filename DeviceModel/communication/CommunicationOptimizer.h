#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/Parameters.h"

namespace dtm {

// Keeps the device from being asked twice for values of the online image: one answer often brings many parameters. Safe
// to use from any thread.
class CCommunicationOptimizer {
 public:
  // The parameters that a reading brings, while it waits or goes on.
  using Reading = std::vector<ParameterId>;

  CCommunicationOptimizer(const CCommandSelector& selector, const CCommandAssembler& assembler,
                          const CParameters& parameters)
      : selector_(selector), assembler_(assembler), parameters_(parameters) {}

  // To be called before asking for `parameter`: registers the reading, which counts as long as the result lives. The
  // caller keeps the result until the reading has ended, whatever its end is. Returns null while another reading brings
  // the parameter, and for a parameter that no command reads.
  std::shared_ptr<const Reading> NeedsRead(ParameterId parameter);
  // The device is about to get another value: a reading that was asked for before does not bring that value.
  void InvalidateCommandParameters(ParameterId parameter);

 private:
  std::vector<ParameterId> GetDeliveredWith(ParameterId parameter) const;

  const CCommandSelector& selector_;
  const CCommandAssembler& assembler_;
  const CParameters& parameters_;
  std::mutex mutex_;  // guards `readings_`, and is never held while the images are asked
  std::vector<std::weak_ptr<const Reading>> readings_;
};

}  // namespace dtm
