#pragma once

#include <optional>
#include <vector>

#include "DeviceModel/communication/HARTCommunicationService.h"

namespace dtm {

// How the reading or writing of a parameter ended. What keeps the device from answering is raised instead.
struct CParameterResult {
  enum class End : std::uint8_t {
    kDone,
    kNotPossible,  // the parameter is hidden, or can't be read or written; nothing was sent
    kRefused,      // by the device: `code` is its response code
    kOtherUnit,    // the device has another unit than the value; nothing was written
    kUnitChanged,  // the device took the value, and has another value or another unit by now
    kNoData,       // a damaged telegram, whose communication status is `code`, or an answer without data
  };

  End end;
  std::uint8_t code = 0;
  std::vector<RequestValue> brought = {};  // by the answer
  std::u16string_view remark = {};         // what the device says to it, as a language key

  bool IsDone() const { return end == End::kDone; }
  bool IsWritten() const { return IsDone() || end == End::kUnitChanged; }
};

// The unit in which an image shows a parameter, if it has one. With no bytes while that is not known: then it is
// another one than the device's.
std::optional<RequestValue> GetUnit(const CVirtualMemory& image, ParameterId parameter);

// Reads and writes single parameters: finds their commands, and runs their actions around them. The user learns why a
// reading fails, unless told otherwise; how a write ended is for the caller to tell. Safe to use from any thread that
// holds no image.
class CCommunicationService {
 public:
  // All arguments outlive the service.
  CCommunicationService(const CBaseLibraryInterfaces& interfaces, CCommonServices& services,
                        const CParameters& parameters, const DeviceDescription& device,
                        CHARTCommunicationService& commands)
      : interfaces_(interfaces),
        services_(services),
        parameters_(parameters),
        store_(device.commands),
        selector_(device.selector),
        commands_(commands) {}

  // Without the method layer, no action runs.
  void SetOperations(IOperations* operations) { operations_ = operations; }

  // Reads into the online image; first its context: the units that the answer does not bring, and whether it is
  // measured at all.
  CParameterResult ReadParameter(ParameterId parameter, const CommandOptions& options = {}) {
    return Read(parameter, parameters_.GetImage(kOnlineImage), true, options);
  }
  // Writes a new value, and no other: what else the command carries goes back as the device has it. A value whose unit
  // is not the one that was shown is not written, and the device is asked afterwards whether it still has that unit.
  // The online image takes the device's answers. Reads then, if told so, what the device derives from the parameter.
  CParameterResult WriteParameter(ParameterId parameter, const DeviceEntry& entry, bool read_dependents);
  // The same for a value in the unit that shows now.
  CParameterResult WriteParameter(ParameterId parameter, std::vector<std::uint8_t> value, bool read_dependents) {
    const auto unit = GetUnit(*parameters_.GetVirtualMemory(kOnlineImage), parameter);
    return Write({{parameter, std::move(value)}}, unit, read_dependents);
  }
  // For transfers, which bring the units as well, and tell the user themselves. An answer that is none to the question,
  // or too short, brings nothing.
  CParameterResult UploadParameter(ParameterId parameter, const SharedImage& image,
                                   const CommandOptions& options = {.shows_messages = false});
  // Writes values of the settings that one command carries, and that have one unit, as WriteParameter does it. The unit
  // is that of the settings. For another device than this one, it is an error.
  CParameterResult DownloadParameters(std::span<const ParameterId> parameters, const CVirtualMemory& settings,
                                      DeviceId device_id);
  // Executes the command of a document: <CommandIdentifier commandNumber="48" commandTransaction="0"/>. Any other
  // document executes nothing. One that writes is an error, which the user learns: it would need new values.
  void ExecuteCommandDocument(std::u16string_view xml);

 private:
  // What may be read and written of a parameter; one that only the commands know is always open.
  bool IsOpen(ParameterId parameter, const CVirtualMemory& image, Handling direction) const;
  CParameterResult Read(ParameterId parameter, const SharedImage& image, bool reads_context,
                        const CommandOptions& options);
  CCommandResult ExecuteReadCommand(const CCommandIdentifier& identifier, const SharedImage& image, bool reads_context,
                                    const CommandOptions& options);
  CParameterResult Write(const std::vector<RequestValue>& values, const std::optional<RequestValue>& unit,
                         bool read_dependents, const Addressee& device = {});
  void RunActions(const std::vector<ParameterId>& parameters, const SharedImage& image,
                  MethodId ParameterActions::*action) const;
  void ReadUnits(const std::vector<ParameterId>& delivered, const SharedImage& image, const CommandOptions& options);
  // Those that are not known, so that nobody takes what is not measured for a reading. One that the device does not
  // tell is seldom asked for again.
  void ReadSwitches(const std::vector<ParameterId>& delivered, const SharedImage& image);
  // Reads the value that the device has just taken, and returns kUnitChanged when it or its unit is another one by now.
  CParameterResult::End Confirm(const RequestValue& taken, const RequestValue& unit);
  void ReadDependents(ParameterId parameter);
  [[noreturn]] void Fail(const Place& place, std::u16string_view message, std::u16string_view key,
                         ParameterId parameter, bool shows_messages);

  const CBaseLibraryInterfaces& interfaces_;
  CCommonServices& services_;
  const CParameters& parameters_;
  const CCommandStore& store_;
  const CCommandSelector& selector_;
  CHARTCommunicationService& commands_;
  IOperations* operations_ = nullptr;
  std::atomic<Clock::milliseconds> ask_refused_switches_at_ = Clock::milliseconds(0);
};

}  // namespace dtm
