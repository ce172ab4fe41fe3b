#pragma once

#include <cstdint>
#include <span>

#include "DeviceModel/MethodDefinition.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/ParameterTable.h"
#include "DeviceModel/views/MenuDefinition.h"

namespace dtm {

// The kind of a device, as the answer to command 0 tells it.
struct DeviceIdentity {
  std::uint8_t manufacturer;
  std::uint8_t device_type;
  std::uint8_t device_revision;

  bool operator==(const DeviceIdentity&) const = default;
};

// A sensor of the device, and the settings that fit only the type of this sensor.
struct SensorSettings {
  ParameterId sensor_type;
  ParameterId power;  // 0 switches the sensor off
  std::span<const ParameterId> settings;
};

// Describes one kind of device: with this description, a HART device model becomes the model of that device. All data
// is constant, and shared by all models.
struct DeviceDescription {
  const ParameterTable& parameters;
  const CCommandStore& commands;
  const CCommandSelector& selector;
  std::span<const DeviceIdentity> identities;  // the accepted devices; messages name the first
  std::span<const ParameterId> upload;         // parameters that an upload reads, in this order
  std::span<const ParameterId> download;       // parameters that a download writes, in this order
  std::span<const SensorSettings> sensors = {};
  std::span<const MethodDefinition> methods = {};
  std::span<const MethodValue> method_values = {};
  // Runs before each reading, and while a page of a method waits. Asks the device now and then whether its sensors
  // measure. Holds up no reading: it asks little, and leaves a busy device alone.
  void (*follow)(CMethodRun&) = nullptr;
  // Runs whenever the device was talked to. What the device has told may end a warning, or begin one.
  void (*notice)(CMethodRun&) = nullptr;
  // Runs when a user leaves the device while methods may have left unfinished work there. Shows no page.
  void (*leave)(CMethodRun&) = nullptr;
  // A language key. The text tells of unfinished work at an earlier device when another device answers. It has places
  // for the number of the part that the work is about, such as a sensor, and for the earlier device's id.
  std::u16string_view left_work = {};
  std::span<const MenuTree> menus = {};
  std::u16string_view layout_file = {};  // describes the user interface, and replaces `menus`
  // device_type and device_id together tell devices apart. In a data set that no upload has filled, the device id is 0.
  // Transfers need both parameters.
  ParameterId device_type = kNoParameter;
  ParameterId device_id = kNoParameter;
  ParameterId long_tag = kNoParameter;         // a name by which many systems find the device, beside the tag
  ParameterId change_counter = kNoParameter;   // counts each change of the device's settings; uploads need it
  ParameterId extended_status = kNoParameter;  // tells of alarms
};

}  // namespace dtm
