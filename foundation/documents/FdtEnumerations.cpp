#include "foundation/documents/FdtEnumerations.h"

#include <initializer_list>

namespace dtm {

namespace {

using Texts = std::initializer_list<std::u16string_view>;

// The texts stand in the order of their numbers, from `first`.
std::u16string_view TextOf(std::int32_t value, std::int32_t first, Texts texts, std::u16string_view otherwise = {}) {
  const auto index = static_cast<std::int64_t>(value) - first;
  return index >= 0 && index < static_cast<std::int64_t>(texts.size()) ? texts.begin()[index] : otherwise;
}

std::int32_t NumberOf(std::u16string_view text, std::int32_t first, Texts texts, std::int32_t otherwise) {
  for (std::int32_t number = first; const auto known : texts) {
    if (known == text) return number;
    ++number;
  }
  return otherwise;
}

constexpr Texts kOperationPhases = {u"notSupported", u"engineering", u"commissioning", u"runtime", u"service"};
constexpr Texts kUserLevels = {u"observer", u"operator", u"maintenance", u"planningEngineer"};
constexpr Texts kDataSetStates = {u"default", u"validModified", u"invalidModified", u"allDataLoaded"};

}  // namespace

std::u16string_view ApplicationIdToString(std::int32_t value) {
  return TextOf(
      value, 1,
      {u"fdtAdjustSetValue", u"fdtAssetManagement", u"fdtAuditTrail", u"fdtConfiguration", u"fdtDiagnosis", u"fdtForce",
       u"fdtManagement", u"fdtObserve", u"fdtOfflineCompare", u"fdtOfflineParameterize", u"fdtOnlineCompare",
       u"fdtOnlineParameterize", u"fdtIdentify", u"fdtCalibration", u"fdtMainOperation", u"fdtNetworkManagement"});
}

std::u16string_view CommunicationErrorToString(std::int32_t value) {
  return TextOf(value, 1,
                {u"abort", u"noConnection", u"invalidCommunicationReference", u"notSupportedFeature", u"busy",
                 u"noParallelServices", u"timeout", u"noPendingRequest", u"dtmSpecific", u"unknownError",
                 u"sequenceTimeExpired"});
}

std::u16string_view DataSetStateToString(std::int32_t value) { return TextOf(value, 0, kDataSetStates, u"default"); }

std::u16string_view DataTypeToString(std::int32_t value) {
  return TextOf(value, 1,
                {u"byte",  u"float",       u"double",      u"int",      u"unsigned",   u"enumerator", u"bitEnumerator",
                 u"index", u"ascii",       u"packedAscii", u"password", u"bitString",  u"hexString",  u"date",
                 u"time",  u"dateAndTime", u"duration",    u"binary",   u"structured", u"dtmSpecific"});
}

std::u16string_view DeviceGraphicStateToString(std::int32_t value) {
  return TextOf(value, 0, {u"device", u"diagnosis", u"oem"});
}

std::u16string_view DocumentClassificationToString(std::int32_t value) {
  return TextOf(value, 0, {u"help", u"technicalDocumentation", u"orderingInformation", u"miscellaneous"});
}

std::u16string_view ErrorLevelToString(std::int32_t value) {
  return TextOf(value, 1, {u"ok", u"warning", u"error", u"invalid"});
}

std::u16string_view FdtVersionToString(std::int32_t value) {
  return TextOf(value, 0, {u"Fdt 1.2", u"Fdt 1.2.1"}, u"Fdt 1.2");
}

std::u16string_view FullPartialToString(std::int32_t value) { return TextOf(value, 0, {u"full", u"partial"}); }

std::u16string_view LogKindToString(std::int32_t value) {
  return TextOf(value, 0, {u"Default", u"Direct", u"Communication"}, u"Default");
}

std::u16string_view MessageButtonToString(std::int32_t value) {
  return TextOf(
      value, 0,
      {u"buttonAbort", u"buttonRetry", u"buttonIgnore", u"buttonOk", u"buttonCancel", u"buttonYes", u"buttonNo"});
}

std::u16string_view MessageButtonsToString(std::int32_t value) {
  return TextOf(value, 0,
                {u"buttonsAbortRetryIgnore", u"buttonsOk", u"buttonsOkCancel", u"buttonsRetryCancel", u"buttonsYesNo",
                 u"buttonsYesNoCancel"},
                u"buttonsOk");
}

std::u16string_view MessageTypeToString(std::int32_t value) {
  return TextOf(value, 0, {u"messageExclamation", u"messageInformation", u"messageQuestion", u"messageStop"},
                u"messageInformation");
}

std::u16string_view OperationPhaseToString(std::int32_t value) {
  return TextOf(value, 0, kOperationPhases, u"notSupported");
}

std::u16string_view RequiredSupportedToString(std::int32_t value) {
  return TextOf(value, 0, {u"supported", u"required"});
}

std::u16string_view UserLevelToString(std::int32_t value) { return TextOf(value, 0, kUserLevels, u"observer"); }

std::int32_t LogFormatDetailsFromString(std::u16string_view text) { return text == u"LOG4NET" ? 1 : 0; }
std::int32_t LogFormatFromString(std::u16string_view text) { return text == u"LOG_FORMAT_XML" ? 2 : 1; }

std::int32_t LogLevelFromString(std::u16string_view text) {
  return NumberOf(
      text, 1,
      {u"LOG_LEVEL_ERROR", u"LOG_LEVEL_WARNING", u"LOG_LEVEL_INFO", u"LOG_LEVEL_TRACE", u"LOG_LEVEL_LIBRARY_TRACE"}, 1);
}

std::int32_t StringToDataSetState(std::u16string_view text) { return NumberOf(text, 0, kDataSetStates, 0); }

std::int32_t StringToMessageButton(std::u16string_view text) {
  return NumberOf(text, 0,
                  {u"nobutton", u"buttonAbort", u"buttonRetry", u"buttonIgnore", u"buttonOk", u"buttonCancel",
                   u"buttonYes", u"buttonNo"},
                  0);
}

std::int32_t StringToOperationPhase(std::u16string_view text) { return NumberOf(text, 0, kOperationPhases, 0); }
std::int32_t StringToUserLevel(std::u16string_view text) { return NumberOf(text, 0, kUserLevels, 0); }

}  // namespace dtm
