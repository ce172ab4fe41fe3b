#pragma once

#include <chrono>
#include <cstdint>

namespace dtm {

// The numbers that the DTM, its controls and frames exchange. Their versions may differ, so the numbers never change.

// The functions that a frame opens and prints.
enum FunctionId : std::int32_t { kOfflineFunction = 2, kOnlineFunction = 3, kAboutFunction = 10 };

// Whose values a control shows.
enum class UIKind : std::int32_t { kOffline = 1, kOnline = 2 };

// What a control does with the DTM's edit data. Most actions take a text, which the comments name.
enum class EditAction : std::int32_t {
  kCheckDevice = 0,
  kEnd = 1,
  kApply = 2,    // all edits of the stored data set
  kDiscard = 3,  // the same edits, or the online control's entries
  kRead = 4,     // a parameter's id
  kWrite = 5,    // a parameter's id
  kDropReads = 6,
  kDropWrites = 7,
  kPrint = 8,             // a function's id
  kRegisterPrintout = 9,  // a UserDocumentation document
  kNothing = 11,
  kBeforeEdits = 12,  // a view's ListOfControls document
  kAfterEdit = 13,    // a parameter's id
  kAskWhatToKeep = 14,
  kApplyToDataSet = 15,  // an ApplyData document
  kRefreshMenu = 16,
  kExecuteCommand = 17,  // a CommandIdentifier document
};

// A reading of the device that is older may not look like the present one.
constexpr std::chrono::seconds kOldestReading(10);

// What the user should know of a value, or of the values in a view. Of several states, the one with the highest number
// counts.
enum class DisplayState : std::uint8_t {
  kNormal = 0,
  kRefreshing = 1,
  kDataSetValue = 2,
  kModified = 3,
  kInvalid = 4,
  kNotAvailable = 5,
  kInvalidAndModified = 7,  // of a view
};

// What the device says of its own health.
enum class Diagnosis : std::uint8_t {
  kDeactivated = 0,
  kFailure = 1,
  kFunctionalCheck = 2,
  kOffSpecification = 3,
  kMaintenanceRequired = 4,
  kOk = 5,
  kNone = 6,  // the device says nothing
};

}  // namespace dtm
