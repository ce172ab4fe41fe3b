#pragma once

#include <optional>
#include <vector>

#include "DeviceModel/communication/HARTCommunicationService.h"

namespace dtm {

// How the reading or writing of a parameter ended. An error that keeps the device from answering is raised instead.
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
  std::vector<RequestValue> brought = {};  // the values in the answer
  std::u16string_view remark = {};         // what the device says about the value, as a language key

  bool IsDone() const { return end == End::kDone; }
  bool IsWritten() const { return IsDone() || end == End::kUnitChanged; }
};

// Returns the unit in which an image shows a parameter, if the parameter has one. The unit's value is empty while it is
// not known, and then differs from every unit of the device.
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

  // Sets the methods that run as actions. Without them, no action runs.
  void SetOperations(IOperations* operations) { operations_ = operations; }

  // Reads a parameter into the online image. First reads what the value depends on: the units that the answer does not
  // bring, and whether the value is measured at all.
  CParameterResult ReadParameter(ParameterId parameter, const CommandOptions& options = {}) {
    return Read(parameter, parameters_.GetImage(kOnlineImage), true, options);
  }
  // Writes a new value, and no other: everything else that the command carries goes back as the device has it. Nothing
  // is written when the device has another unit than the one that was shown, and after the write the device is asked
  // whether it still has that unit. The online image takes the device's answers. With `read_dependents`, then reads
  // what the device derives from the parameter.
  CParameterResult WriteParameter(ParameterId parameter, const DeviceEntry& entry, bool read_dependents);
  // The same for a value that no user has seen, in the unit that the online image shows now. It is not read again after
  // the write.
  CParameterResult WriteParameter(ParameterId parameter, std::vector<std::uint8_t> value, bool read_dependents) {
    const auto unit = GetUnit(*parameters_.GetVirtualMemory(kOnlineImage), parameter);
    return Write({{parameter, std::move(value)}}, unit, read_dependents);
  }
  // For transfers, which bring the units as well, and tell the user themselves. An answer that does not fit the
  // command, or is too short, brings nothing.
  CParameterResult UploadParameter(ParameterId parameter, const SharedImage& image,
                                   const CommandOptions& options = {.shows_messages = false});
  // Writes values of the settings that one command carries, and that have one unit. All else that the command carries
  // goes back as the device has it, and nothing is written when the device has another unit than the settings. Then
  // reads what the device derives from the values, but does not read the values back. Raises an error when another
  // device than this one answers.
  CParameterResult DownloadParameters(std::span<const ParameterId> parameters, const CVirtualMemory& settings,
                                      DeviceId device_id);
  // Executes the command of a document: <CommandIdentifier commandNumber="48" commandTransaction="0"/>. Any other
  // document executes nothing. For a command that writes, tells the user and raises an error: it would need new values.
  void ExecuteCommandDocument(std::u16string_view xml);

 private:
  // Whether the parameter may be read or written. A parameter that only the commands know always may.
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
  // Reads the switches that are not known, so that nobody takes what is not measured for a reading. A switch that the
  // device does not tell is seldom asked for again.
  void ReadSwitches(const std::vector<ParameterId>& delivered, const SharedImage& image, const CommandOptions& options);
  // Reads the value that the device has just taken. Returns kUnitChanged when the value or its unit has changed since,
  // and kNoData when another device answers.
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
