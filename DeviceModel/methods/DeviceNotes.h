#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "platform/Clock.h"

namespace dtm {

// What the methods remember between their runs: which sensors do not watch for gas, and what their users know of that.
// Only the thread that runs the methods uses these notes, and after its end the one that closes the connection.

// A text that shows below all views, in the language of the moment. Empty when there is nothing to say. Safe to use
// from any thread.
using Warning = std::function<std::u16string()>;

// The calibration of a sensor. All notes are empty while the sensor measures.
struct CalibrationNotes {
  bool is_begun = false;       // by a method, and the sensor has not told since that it measures
  bool is_followed = false;    // by the running method that has begun it, which tells its user of the sensor itself
  bool is_end_unseen = false;  // no page has shown how the latest step ended: it may have adjusted the sensor
  bool is_told = false;        // the user was told of it by a message, and waits for one that tells its end
  bool is_left_told = false;   // the user knows that another device answers now
  std::optional<std::uint32_t> told_mode;  // the sensor's operating mode, as the user knows it
  Warning warning;
  // For a moment after a command, the device may still tell one of these operating modes. Empty without a command.
  std::set<std::uint32_t> old_modes;
  Clock::milliseconds old_modes_until = {};
};

// The operating mode of a sensor, beside the mode itself, which stands in the online image.
struct ModeNotes {
  // Whether the device has no such sensor. A single refusal may be a mistake.
  bool IsMissing() const { return refusals >= 3; }

  bool has_measured = false;       // since this device is known
  int refusals = 0;                // in a row: the device does not tell the mode
  std::uint32_t changes = 0;       // how often the sensor began to measure, or to wait for a step
  Clock::milliseconds delay = {};  // how long the latest question took
  Clock::milliseconds next_question = {};
};

// The switch that turns a sensor on and off.
struct SwitchNotes {
  bool was_on = false;  // so somebody relies on the sensor
  Warning warning;      // while the sensor is off
  Clock::milliseconds next_question = {};
};

struct SensorNotes {
  CalibrationNotes calibration;
  ModeNotes mode;
  SwitchNotes power;
};

using DeviceNotes = std::map<std::uint32_t, SensorNotes>;  // by the number of the sensor, from 0
using NotesByDevice = std::map<DeviceId, DeviceNotes>;

}  // namespace dtm
