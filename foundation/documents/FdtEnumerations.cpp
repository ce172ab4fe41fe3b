/*
 * Translates between enumeration numbers and the words used in FDT documents. Each translation is
 * a position in a list of texts: one helper turns a number into an index, the other searches a
 * text and turns its index into a number. The order of a list must therefore match its enumeration
 * exactly, and an entry put in the middle shifts the meaning of those behind it. Lists needed in
 * both directions are shared, so the two directions agree.
 */
#include "foundation/documents/FdtEnumerations.h"

#include <algorithm>
#include <initializer_list>

namespace dtm {

namespace {

using Texts = std::initializer_list<std::u16string_view>;

// The texts stand in the order of their numbers, from `first`.
template <typename Number>
std::u16string_view TextOf(Number value, std::int32_t first, Texts texts, std::u16string_view otherwise = {}) {
  // With `first` 1, kTimeOut is 7 and gives index 6, "timeout". The 64-bit type keeps the
  // subtraction from overflowing for the smallest 32-bit number.
  const auto index = static_cast<std::int64_t>(value) - first;
  // The result points to a string literal, so it stays valid after the list itself is gone.
  return index >= 0 && index < static_cast<std::int64_t>(texts.size()) ? texts.begin()[index] : otherwise;
}

// An unknown text gives the number of the first text.
template <typename Number>
Number NumberOf(std::u16string_view text, Texts texts) {
  // The comparison is exact, including case: "runtime" is found at index 3 and gives kRuntime, but
  // "Runtime" is unknown.
  const auto* known = std::find(texts.begin(), texts.end(), text);
  // The index becomes the number without an offset, so this fits only enumerations that start at
  // 0.
  return known == texts.end() ? Number() : static_cast<Number>(known - texts.begin());
}

// Used for writing and reading operation phases, so a change here affects both.
constexpr Texts kOperationPhases = {u"notSupported", u"engineering", u"commissioning", u"runtime", u"service"};
constexpr Texts kUserLevels = {u"observer", u"operator", u"maintenance", u"planningEngineer"};
constexpr Texts kDataSetStates = {u"default", u"validModified", u"invalidModified", u"allDataLoaded"};

}  // namespace

// Counting starts at 1: 0 and 17 lie outside the 16 texts and give an empty text.
std::u16string_view ApplicationIdToString(ApplicationId value) {
  return TextOf(
      value, 1,
      {u"fdtAdjustSetValue", u"fdtAssetManagement", u"fdtAuditTrail", u"fdtConfiguration", u"fdtDiagnosis", u"fdtForce",
       u"fdtManagement", u"fdtObserve", u"fdtOfflineCompare", u"fdtOfflineParameterize", u"fdtOnlineCompare",
       u"fdtOnlineParameterize", u"fdtIdentify", u"fdtCalibration", u"fdtMainOperation", u"fdtNetworkManagement"});
}

// The texts need not equal the names in the code: kUnknown is written as "unknownError".
std::u16string_view CommunicationErrorToString(CommunicationError value) {
  return TextOf(value, 1,
                {u"abort", u"noConnection", u"invalidCommunicationReference", u"notSupportedFeature", u"busy",
                 u"noParallelServices", u"timeout", u"noPendingRequest", u"dtmSpecific", u"unknownError",
                 u"sequenceTimeExpired"});
}

std::u16string_view DataSetStateToString(DataSetState value) { return TextOf(value, 0, kDataSetStates, u"default"); }

std::u16string_view DataTypeToString(FdtDataType value) {
  return TextOf(value, 1,
                {u"byte",  u"float",       u"double",      u"int",      u"unsigned",   u"enumerator", u"bitEnumerator",
                 u"index", u"ascii",       u"packedAscii", u"password", u"bitString",  u"hexString",  u"date",
                 u"time",  u"dateAndTime", u"duration",    u"binary",   u"structured", u"dtmSpecific"});
}

std::u16string_view DeviceGraphicStateToString(DeviceGraphicState value) {
  return TextOf(value, 0, {u"device", u"diagnosis", u"oem"});
}

std::u16string_view DocumentClassificationToString(DocumentClassification value) {
  return TextOf(value, 0, {u"help", u"technicalDocumentation", u"orderingInformation", u"miscellaneous"});
}

// 0 is not a level and gives an empty text, not "ok".
std::u16string_view ErrorLevelToString(ErrorLevel value) {
  return TextOf(value, 1, {u"ok", u"warning", u"error", u"invalid"});
}

// A number outside the list is written as the first version, "Fdt 1.2".
std::u16string_view FdtVersionToString(FdtVersion value) {
  return TextOf(value, 0, {u"Fdt 1.2", u"Fdt 1.2.1"}, u"Fdt 1.2");
}

std::u16string_view FullPartialToString(FullPartial value) { return TextOf(value, 0, {u"full", u"partial"}); }

std::u16string_view MessageButtonToString(MessageButton value) {
  return TextOf(
      value, 0,
      {u"buttonAbort", u"buttonRetry", u"buttonIgnore", u"buttonOk", u"buttonCancel", u"buttonYes", u"buttonNo"});
}

// Names a whole set of buttons, not one button. A number outside the list gives the set with just
// OK, which is the second entry and not the first.
std::u16string_view MessageButtonsToString(MessageButtons value) {
  return TextOf(value, 0,
                {u"buttonsAbortRetryIgnore", u"buttonsOk", u"buttonsOkCancel", u"buttonsRetryCancel", u"buttonsYesNo",
                 u"buttonsYesNoCancel"},
                u"buttonsOk");
}

// The fallback is the second entry here too, so an unknown number shows as information and not as
// an exclamation.
std::u16string_view MessageTypeToString(MessageType value) {
  return TextOf(value, 0, {u"messageExclamation", u"messageInformation", u"messageQuestion", u"messageStop"},
                u"messageInformation");
}

std::u16string_view OperationPhaseToString(OperationPhase value) {
  return TextOf(value, 0, kOperationPhases, u"notSupported");
}

std::u16string_view RequiredSupportedToString(RequiredSupported value) {
  return TextOf(value, 0, {u"supported", u"required"});
}

std::u16string_view UserLevelToString(UserLevel value) { return TextOf(value, 0, kUserLevels, u"observer"); }

DataSetState StringToDataSetState(std::u16string_view text) { return NumberOf<DataSetState>(text, kDataSetStates); }

// "nobutton" stands first and moves the others up by one: "buttonOk" gives 4 here, while
// MessageButton::kOk is 3. An unknown text counts as no button.
MessageAnswer StringToMessageButton(std::u16string_view text) {
  return NumberOf<MessageAnswer>(text, {u"nobutton", u"buttonAbort", u"buttonRetry", u"buttonIgnore", u"buttonOk",
                                        u"buttonCancel", u"buttonYes", u"buttonNo"});
}

OperationPhase StringToOperationPhase(std::u16string_view text) {
  return NumberOf<OperationPhase>(text, kOperationPhases);
}
// An unknown text gives kObserver, the same level whose text UserLevelToString uses for an unknown
// number.
UserLevel StringToUserLevel(std::u16string_view text) { return NumberOf<UserLevel>(text, kUserLevels); }

}  // namespace dtm
