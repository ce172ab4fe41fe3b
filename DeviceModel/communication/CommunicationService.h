#pragma once

#include "DeviceModel/communication/HARTCommunicationService.h"

namespace dtm {

// Reads and writes single parameters: finds their commands, and runs their actions around them. Every failure reaches
// the user and the caller. Safe to use from any thread.
class CCommunicationService {
 public:
  // All arguments outlive the service.
  CCommunicationService(const CBaseLibraryInterfaces& interfaces, CCommonServices& services,
                        const CParameters& parameters, const DeviceDescription& device,
                        CHARTCommunicationService& commands)
      : interfaces_(interfaces),
        services_(services),
        parameters_(parameters),
        selector_(device.selector),
        commands_(commands) {}

  // Without the method layer, no action runs.
  void SetOperations(IOperations* operations) { operations_ = operations; }

  // A parameter that is hidden, or that no command reads, is passed over. Units that the answer does not bring are read
  // first, unless told otherwise.
  void ReadParameter(ParameterId parameter, bool reads_units = true);
  // Afterwards reads, if told so, what the device derives from the parameter.
  void WriteParameter(ParameterId parameter, bool read_dependents);
  // Executes the command of a document: <CommandIdentifier commandNumber="48" commandTransaction="0"/>. Any other
  // document executes nothing.
  void ExecuteCommandDocument(std::u16string_view xml);

  void ExecuteReadCommand(const CCommandIdentifier& identifier, bool reads_units = true);
  // Stops after a command that the device refused.
  void ExecuteWriteCommand(const CCommandIdentifier& identifier);

 private:
  // What may be read and written of a parameter; one that only the commands know is always open.
  bool IsOpen(ParameterId parameter, Handling direction) const;
  void RunActions(const std::vector<ParameterId>& parameters, MethodId ParameterActions::*action) const;
  void ReadUnits(const std::vector<ParameterId>& delivered);
  void ReadDependents(ParameterId parameter);
  [[noreturn]] void Fail(const Place& place, std::u16string_view message, std::u16string_view key,
                         ParameterId parameter);

  const CBaseLibraryInterfaces& interfaces_;
  CCommonServices& services_;
  const CParameters& parameters_;
  const CCommandSelector& selector_;
  CHARTCommunicationService& commands_;
  IOperations* operations_ = nullptr;
};

}  // namespace dtm
