/*
 * Declares the enumerations used in FDT documents and the functions that turn them into document
 * texts. Four of them can also be read back from a text. The numbers are positions in text lists
 * kept with the functions, so a new, moved or removed enumerator needs the same change in its
 * list. The functions return views of constant texts, which callers may keep without copying.
 */
#pragma once

#include <cstdint>
#include <string_view>

namespace dtm {

// The numbers for texts in FDT documents. A number without a text gives the enumeration's default text, or an empty
// text when there is none. An unknown text gives the enumeration's first number.

enum class ApplicationId : std::int32_t {
  // Starts at 1, so a value set to zero is none of these and has no text.
  kAdjustSetValue = 1,
  kAssetManagement,
  kAuditTrail,
  kConfiguration,
  kDiagnosis,
  kForce,
  kManagement,
  kObserve,
  kOfflineCompare,
  kOfflineParameterize,
  kOnlineCompare,
  kOnlineParameterize,
  kIdentify,
  kCalibration,
  kMainOperation,
  kNetworkManagement
};
// Also counted from 1. The number picks the communicationError attribute when an error document is
// made.
enum class CommunicationError : std::int32_t {
  kAbort = 1,
  kNoConnection,
  kInvalidCommunicationReference,
  kNotSupportedFeature,
  kBusy,
  kNoParallelServices,
  kTimeOut,
  kNoPendingRequest,
  kDtmSpecific,
  kUnknown,
  kSequenceTimeExpired
};
// kDefault must stay first, because a state text that is not known is read as the number 0.
enum class DataSetState : std::int32_t { kDefault, kValidModified, kInvalidModified, kAllDataLoaded };
// The explicit 1 must agree with the start number in DataTypeToString; otherwise each type would
// get its neighbour's text.
enum class FdtDataType : std::int32_t {
  kByte = 1,
  kFloat,
  kDouble,
  kInt,
  kUnsigned,
  kEnumerator,
  kBitEnumerator,
  kIndex,
  kAscii,
  kPackedAscii,
  kPassword,
  kBitString,
  kHexString,
  kDate,
  kTime,
  kDateAndTime,
  kDuration,
  kBinary,
  kStructured,
  kDtmSpecific
};
enum class DeviceGraphicState : std::int32_t { kDevice, kDiagnosis, kOem };
enum class DocumentClassification : std::int32_t {
  kHelp,
  kTechnicalDocumentation,
  kOrderingInformation,
  kMiscellaneous
};
// Starts at 1, unlike most enumerations here, so 0 does not mean kOk.
enum class ErrorLevel : std::int32_t { kOk = 1, kWarning, kError, kInvalid };
enum class FdtVersion : std::int32_t { k1_2, k1_2_1 };
enum class FullPartial : std::int32_t { kFull, kPartial };
enum class MessageType : std::int32_t { kExclamation, kInformation, kQuestion, kStop };
// Sets of buttons that a message can show; a single button is a MessageButton.
enum class MessageButtons : std::int32_t { kAbortRetryIgnore, kOk, kOkCancel, kRetryCancel, kYesNo, kYesNoCancel };
// The button that a question offers first.
enum class MessageButton : std::int32_t { kAbort, kRetry, kIgnore, kOk, kCancel, kYes, kNo };
// The button that the user pressed.
enum class MessageAnswer : std::int32_t { kNone, kAbort, kRetry, kIgnore, kOk, kCancel, kYes, kNo };
// kNotSupported is 0 and doubles as the result for a phase text that is not known.
enum class OperationPhase : std::int32_t { kNotSupported, kEngineering, kCommissioning, kRuntime, kService };
enum class RequiredSupported : std::int32_t { kSupported, kRequired };
// The first level is also the fallback, so placing another level before kObserver would change
// what an unknown text gives.
enum class UserLevel : std::int32_t { kObserver, kOperator, kMaintenance, kPlanningEngineer };

std::u16string_view ApplicationIdToString(ApplicationId value);
std::u16string_view CommunicationErrorToString(CommunicationError value);
std::u16string_view DataSetStateToString(DataSetState value);
std::u16string_view DataTypeToString(FdtDataType value);
std::u16string_view DeviceGraphicStateToString(DeviceGraphicState value);
std::u16string_view DocumentClassificationToString(DocumentClassification value);
std::u16string_view ErrorLevelToString(ErrorLevel value);
std::u16string_view FdtVersionToString(FdtVersion value);
std::u16string_view FullPartialToString(FullPartial value);
std::u16string_view MessageTypeToString(MessageType value);
std::u16string_view MessageButtonsToString(MessageButtons value);
// Takes the button offered first. The user's answer has its own enumeration, with numbers one
// higher.
std::u16string_view MessageButtonToString(MessageButton value);
std::u16string_view OperationPhaseToString(OperationPhase value);
std::u16string_view RequiredSupportedToString(RequiredSupported value);
std::u16string_view UserLevelToString(UserLevel value);

DataSetState StringToDataSetState(std::u16string_view text);
// Reads the same button texts that MessageButtonToString writes, but into MessageAnswer:
// "buttonYes" comes from MessageButton 5 and is read as 6. A cast between the two types would
// therefore name the wrong button.
MessageAnswer StringToMessageButton(std::u16string_view text);
OperationPhase StringToOperationPhase(std::u16string_view text);
UserLevel StringToUserLevel(std::u16string_view text);

}  // namespace dtm
