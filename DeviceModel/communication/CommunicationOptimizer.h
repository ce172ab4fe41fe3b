#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/Parameters.h"

namespace dtm {

// Keeps the device from being asked twice: one answer often brings many parameters. It is about the online
// image. Safe to use from any thread.
class CCommunicationOptimizer {
 public:
  // What a reading brings that waits or goes on, from NeedsRead to its end, whatever that is.
  using Reading = std::vector<ParameterId>;

  CCommunicationOptimizer(const CCommandSelector& selector, const CCommandAssembler& assembler,
                          const CParameters& parameters)
      : selector_(selector), assembler_(assembler), parameters_(parameters) {}

  // For who is about to ask for `parameter`, and keeps this as long. None while another reading brings it, and for a
  // parameter that no command reads.
  std::shared_ptr<const Reading> NeedsRead(ParameterId parameter);
  // The device is about to get another value: what is asked for before that does not bring it.
  void InvalidateCommandParameters(ParameterId parameter);

 private:
  std::vector<ParameterId> GetDeliveredWith(ParameterId parameter) const;

  const CCommandSelector& selector_;
  const CCommandAssembler& assembler_;
  const CParameters& parameters_;
  std::mutex mutex_;  // guards the next one, and is never held while the images are asked
  std::vector<std::weak_ptr<const Reading>> readings_;
};

}  // namespace dtm
