#pragma once

#include <cstdint>
#include <span>

#include "DeviceModel/MethodDefinition.h"
#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/ParameterTable.h"
#include "DeviceModel/views/MenuDefinition.h"

namespace dtm {

// What command 0 tells about a device's kind.
struct DeviceIdentity {
  std::uint8_t manufacturer;
  std::uint8_t device_type;
  std::uint8_t device_revision;

  bool operator==(const DeviceIdentity&) const = default;
};

// The settings that are made for one type of sensor.
struct SensorSettings {
  ParameterId sensor_type;
  ParameterId power;  // 0 switches the sensor off
  std::span<const ParameterId> settings;
};

// Everything that makes a HART device model the model of one device. All of it is constant, and shared by all models.
struct DeviceDescription {
  const ParameterTable& parameters;
  const CCommandStore& commands;
  const CCommandSelector& selector;
  std::span<const DeviceIdentity> identities;  // the accepted ones; messages name the first
  std::span<const ParameterId> upload;         // what a transfer reads from the device, in this order
  std::span<const ParameterId> download;       // what it writes
  std::span<const SensorSettings> sensors = {};
  std::span<const MethodDefinition> methods = {};
  std::span<const MethodValue> method_values = {};
  // Runs before each reading. What its user was warned of may be over: the device is asked for that now and then.
  void (*follow)(CMethodRun&) = nullptr;
  // Runs often, and asks the device nothing: what it has told meanwhile may have ended work of its methods.
  void (*notice)(CMethodRun&) = nullptr;
  // Runs when a user leaves the device while there may be unfinished work of its methods. Shows no page.
  void (*leave)(CMethodRun&) = nullptr;
  // Tells of such work when another device answers: a language key, with places for its number and the device's id.
  std::u16string_view left_work = {};
  std::span<const MenuTree> menus = {};
  std::u16string_view layout_file = {};  // describes the user interface in place of menus
  // Together they tell devices apart. The second one is 0 in a data set that no upload has filled. Transfers need them.
  ParameterId device_type = kNoParameter;
  ParameterId device_id = kNoParameter;
  ParameterId change_counter = kNoParameter;  // counts each change of the device's settings; uploads need it
};

}  // namespace dtm
