#include <algorithm>
#include <cstdio>
#include <optional>
#include <unistd.h>

#include "DeviceModel/HARTDeviceModel.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"
#include "platform/System.h"

// Starts the device model with a simulated detector and shows what it measures. The frame application takes the place
// of this program when it exists.

using namespace dtm;

namespace {

struct Row {
  const char* title;
  std::vector<ParameterId> parameters;
};

const Row kDevice[] = {{"Tag", {ids::tag}},
                       {"Manufacturer", {ids::manufacturer_id}},
                       {"Device type", {ids::device_type}},
                       {"Serial number", {ids::device_id}},
                       {"Relays", {ids::VAR_relayStatus}}};
// Print takes the first two parameters of each row here, and the first one of each row of kDevice,
// so a row must not have fewer.
const Row kSensors[] = {{"Reading", {ids::VAR_sensorValue_1, ids::VAR_sensorValue_2}},
                        {"Status", {ids::VAR_sensorStatus_1, ids::VAR_sensorStatus_2}},
                        {"Gas", {ids::VAR_sensorType_1, ids::VAR_sensorType_2}},
                        {"Upper limit", {ids::VAR_sensorUSL_1, ids::VAR_sensorUSL_2}},
                        {"Lower limit", {ids::VAR_sensorLSL_1, ids::VAR_sensorLSL_2}},
                        {"Warning at", {ids::VAR_warnSetpoint_1, ids::VAR_warnSetpoint_2}},
                        {"Alarm at", {ids::VAR_alarmSetpoint_1, ids::VAR_alarmSetpoint_2}}};

// A choice and the flags that are set show their texts.
std::u16string GetText(const CPrimitiveParameter& parameter) {
  // A value that is not among the choices has no description to show, so it skips this branch and
  // goes on to the cases below.
  if (const auto* choice = dynamic_cast<const CEnumParameter*>(&parameter);
      choice && choice->IsPossibleValue(choice->GetValueWrapper().GetUInt32())) {
    return Translate(choice->GetCurrentDescription());
  }
  if (const auto* flags = dynamic_cast<const CBitEnumParameter*>(&parameter)) {
    std::u16string text;
    // With the value 6, the flags 2 and 4 are listed and the flag 1 is left out.
    for (const auto& flag : flags->GetPossibleValues()) {
      if ((flags->GetValueWrapper().GetUInt32() & flag.value) == 0) continue;
      text += (text.empty() ? u"" : u", ") + Translate(flag.description);
    }
    return text.empty() ? u"none" : text;
  }
  const auto unit = parameter.GetUnitText();
  return parameter.GetEngineeringValue() + (unit.empty() ? u"" : u" " + unit);
}

std::string Show(CHARTDeviceModel& model, ParameterId id) {
  const auto image = model.GetParameters().GetSelectedVirtualMemory();
  const auto& parameter = image->GetPrimitiveParameter(id);
  // What the device does not tell, or no longer tells, is not known.
  return parameter.IsUpToDate() ? ToUtf8(GetText(parameter)) : "?";
}

// Asks only for what no other answer brings.
void Refresh(CHARTDeviceModel& model) {
  // The list is complete before the first read, so the answers do not change what this round asks
  // for.
  std::vector<ParameterId> needed;
  auto& optimizer = model.GetCommandService().GetOptimizer();
  for (const auto rows : {std::span<const Row>(kDevice), std::span<const Row>(kSensors)}) {
    for (const auto& row : rows) {
      std::ranges::copy_if(row.parameters, std::back_inserter(needed),
                           [&](auto id) { return optimizer.NeedsRead(id); });
    }
  }
  for (const auto id : needed) {
    // Each read has its own try, so one that fails does not keep the rest from being read. Other
    // exception types reach main and end the program.
    try {
      model.GetCommunicationService().ReadParameter(id);
    } catch (const CBaseException&) {
      // The frame was told, and the values count as unknown.
    }
  }
}

void Print(CHARTDeviceModel& model, const std::vector<std::string>& events) {
  if (isatty(STDOUT_FILENO)) std::printf("\033[H\033[J");
  for (const auto& [title, parameters] : kDevice) {
    std::printf("%-14s %s\n", title, Show(model, parameters.front()).c_str());
  }
  std::printf("\n%-14s %-26s %s\n", "", "Sensor 1", "Sensor 2");
  for (const auto& [title, parameters] : kSensors) {
    std::printf("%-14s %-26s %s\n", title, Show(model, parameters[0]).c_str(), Show(model, parameters[1]).c_str());
  }
  for (const auto& event : events) {
    if (event.starts_with("error") || event.starts_with("dialog")) std::printf("%s\n", event.c_str());
  }
  std::printf("\n");
  // Output to a pipe is normally buffered in blocks, so without this a reader would see the tables
  // late.
  std::fflush(stdout);
}

}  // namespace

int main(int count, char** arguments) try {
  std::optional<Clock::milliseconds> duration;
  if (count > 1) duration = std::chrono::seconds(CConversions::ToULong(FromUtf8(arguments[1]), 10));

  GetLanguageSupport().SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
  // The order matters: dtm is built on the detector and the model on dtm's interfaces, and they
  // are destroyed the other way round.
  SimulatedDetector detector;
  DtmStandIn dtm(detector);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  auto& identification = *model.GetIdentificationService();
  if (!identification.IsExpectedDeviceTypeConnected()) {
    std::fprintf(stderr, "%s\n", ToUtf8(identification.GetErrorText()).c_str());
    return 1;
  }
  const auto begin = Clock::Elapsed();
  for (;;) {
    Refresh(model);
    Print(model, dtm.TakeEvents());
    // Checked after printing, so even a duration of 0 shows one table. With 3 seconds, tables come
    // after about 0, 1, 2 and 3 seconds, or fewer when reading takes long.
    if (duration && Clock::Elapsed() - begin >= *duration) return 0;
    Clock::Sleep(std::chrono::seconds(1));
  }
} catch (...) {
  // The local objects of main are already destroyed here. A failure in the set-up and one in a
  // round both end with exit code 1.
  const auto error = Caught(HERE);
  std::fprintf(stderr, "%s %s\nusage: ./run [seconds]\n", ToUtf8(error.GetErrorText()).c_str(),
               ToUtf8(error.GetDetails()).c_str());
  return 1;
}
