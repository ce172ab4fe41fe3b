#include "DeviceModel/HARTDeviceModel.h"

namespace dtm {

// A library that contains the device model, as a frame application loads it.

namespace {

constexpr ParameterId kLevel = 10;
constexpr ParameterDefinition kParameters[] = {{kLevel, u"level", DataType::kFloat, 0, {.label = u"level"}}};
constexpr ParameterTable kParameterTable = {kParameters, {}, {}};
constexpr CommandTable kCommands = {};

}  // namespace

// Types a level into the offline image of a new model. Returns whether the image has taken it.
extern "C" __attribute__((visibility("default"))) bool UseDeviceModel() {
  static const CCommandStore commands(kCommands);
  static const CCommandSelector selector(commands, {});
  const DeviceDescription device{kParameterTable, commands, selector, {}, {}, {}};
  CHARTDeviceModel model(device, {}, u"Offline", u"Online");
  const auto image = model.GetParameters().GetVirtualMemory(kOfflineImage);
  auto& level = image->GetPrimitiveParameter(kLevel);
  level.SetLabel(u"a label that the model keeps");
  std::u16string message;
  return level.SetFromEngineeringValue(u"12.5", message) && !image->IsOnline() && image->HasEditChanges();
}

}  // namespace dtm
