/*
 * Keeps the number, name and English text of each error in one macro list and expands that list
 * twice: into the enumerators of ErrorCode and into the cases of GetDefaultErrorText. A number and
 * its text therefore can't drift apart, and a new error needs just one new line in the list. Each
 * expansion defines CODE for its own purpose and removes it afterwards, while ERROR_CODES stays
 * defined for whoever includes the header. All of this is settled at compile time, so there is no
 * table to set up before the first lookup.
 */
#pragma once

#include <cstdint>
#include <string_view>

namespace dtm {

// All error codes with their English texts, which are used when the current language has no text. Frames and stored
// logs know the numbers, so they never change.
// clang-format off
#define ERROR_CODES(CODE) \
  CODE(kErrorWithText,                      512, u"Not specified") \
  CODE(kErrorInvalidIndex,                  513, u"Invalid index") \
  CODE(kErrorInvalidConversion,             514, u"Invalid conversion") \
  CODE(kErrorOutOfMemory,                   515, u"Out of memory") \
  CODE(kErrorUnknown,                       516, u"Unknown error") \
  CODE(kErrorInternal,                      517, u"Internal implementation error") \
  CODE(kErrorInvalidStateTransition,        518, u"Invalid state transition") \
  CODE(kErrorMissingResource,               519, u"Missing Resource") \
  CODE(kErrorLanguageNotSupported,          520, u"Language is not supported") \
  CODE(kErrorMissingRegistryEntry,          521, u"Missing Registry Entry") \
  CODE(kErrorStream,                        522, u"Stream error") \
  CODE(kErrorInvalidKey,                    523, u"Invalid Key") \
  CODE(kErrorItemNotFound,                  524, u"Item was not found in the collection") \
  CODE(kErrorStateRejected,                 525, u"Operation rejected by the state machine") \
  CODE(kErrorInvalidXml,                    526, u"Invalid XML format") \
  CODE(kErrorNoSchemaPath,                  527, u"FDT schema path is not available") \
  CODE(kErrorNotInitialized,                528, u"Class is not initialized") \
  CODE(kErrorDataSetLocked,                 529, u"DataSet is locked") \
  CODE(kErrorFunctionNotFound,              530, u"Function not found") \
  CODE(kErrorNotSupported,                  531, u"Not supported") \
  CODE(kErrorFunctionWithoutControl,        532, u"Function does not support an ActiveX control") \
  CODE(kErrorFunctionWithoutDocumentation,  533, u"Function does not support documentation") \
  CODE(kErrorComObjectFailed,               534, u"Failed to create a COM object") \
  CODE(kErrorInvalidProgId,                 535, u"The ActiveX ProgId is not valid") \
  CODE(kErrorNoProtocols,                   536, u"No protocols available") \
  CODE(kErrorViewsOpen,                     537, u"DTM has open view(s)") \
  CODE(kErrorBusy,                          538, u"DTM is busy") \
  CODE(kErrorDtmNotFound,                   539, u"DTM is not found in the topology") \
  CODE(kErrorInterfaceNotSupported,         540, u"Requested interface is not supported") \
  CODE(kErrorParameterDocumentRefused,      541, u"The parameter document was not accepted") \
  CODE(kErrorInvalidCommunicationPointer,   542, u"Invalid Communication Pointer") \
  CODE(kErrorCannotCreateObject,            543, u"Cannot create object") \
  CODE(kErrorThreadFailed,                  544, u"Failed to create thread") \
  CODE(kErrorMissingAttribute,              545, u"Missing attribute in XML") \
  CODE(kErrorInvalidCommunicationReference, 546, u"Invalid communication reference") \
  CODE(kErrorInvokeIdModified,              547, u"InvokeId was modified") \
  CODE(kErrorInterfaceNotRegistered,        548, u"Interface cannot be registered to the global interface table") \
  CODE(kErrorComCaught,                     549, u"Caught COM wrapper exception") \
  CODE(kErrorStandardCaught,                550, u"Caught standard C++ exception") \
  CODE(kErrorInvalidArgument,               551, u"Invalid function argument") \
  CODE(kErrorElementNotFound,               552, u"Expected XML element not found") \
  CODE(kErrorTypeMismatch,                  553, u"Type mismatch") \
  CODE(kErrorUnknownType,                   554, u"Unknown type") \
  CODE(kErrorInvalidData,                   555, u"Invalid communication data") \
  CODE(kErrorNotAvailable,                  556, u"Requested information is not available") \
  CODE(kErrorProtocolNotSupported,          557, u"Protocol is not supported") \
  CODE(kErrorInvalidXPath,                  558, u"Invalid XPath") \
  CODE(kErrorInvalidTag,                    559, u"Tag contains an invalid character") \
  CODE(kErrorUnknownParameter,              560, u"Unknown Parameter") \
  CODE(kErrorCannotLockDataSet,             561, u"DataSet cannot be locked") \
  CODE(kErrorCannotUnlockDataSet,           562, u"DataSet cannot be unlocked. Please ask the administrator to clean up the database.") \
  CODE(kErrorCommunication,                 563, u"FDT communication error") \
  CODE(kErrorDpv1,                          564, u"DPV1 error code") \
  CODE(kErrorTimeOut,                       565, u"Timeout") \
  CODE(kErrorConnectionAborted,             566, u"Connection aborted") \
  CODE(kErrorRequestDenied,                 567, u"Request denied") \
  CODE(kErrorNoResponse,                    568, u"No response available") \
  CODE(kErrorChannelParametersRefused,      569, u"Channel parameters not accepted") \
  CODE(kErrorNoJob,                         570, u"No job found for request") \
  CODE(kErrorUnsupportedFdtVersion,         571, u"Unsupported FDT version") \
  CODE(kErrorMissingFile,                   572, u"Missing File") \
  CODE(kErrorSchemaVersion,                 573, u"Schema version error") \
  CODE(kErrorNoProtocolSchema,              574, u"Protocol specific schema not found") \
  CODE(kErrorDeviceTypeNotSupported,        575, u"Device type not supported") \
  CODE(kErrorScanFailed,                    576, u"Channel scan operation failed") \
  CODE(kErrorChannelProtected,              577, u"Channel is protected and cannot be modified") \
  CODE(kErrorNotConnected,                  578, u"No connection is established") \
  CODE(kErrorUnexpectedResponse,            579, u"Unexpected response received") \
  CODE(kErrorInsufficientMarshaling,        580, u"Insufficient COM marshaling") \
  CODE(kErrorUnexpectedFileContent,         581, u"The file content is unexpected") \
  CODE(kErrorChannelNotFound,               582, u"The requested channel object was not found") \
  CODE(kErrorFrameRefused,                  583, u"Call to Frame Application returned an error or was not accepted") \
  CODE(kErrorUnknownExportedVariable,       584, u"Unknown exported variable detected in parameters document") \
  CODE(kErrorNoPermission,                  585, u"Permission not granted due to user level") \
  CODE(kErrorAlreadyConnected,              2402, u"A connection is established already")
// clang-format on

enum ErrorCode : std::uint16_t {
// Uses the name and number and drops the text, so the entry for kErrorBusy becomes "kErrorBusy =
// 538,". The comma after the last enumerator is allowed. The underlying type is std::uint16_t, so
// a number above 65535 doesn't compile.
#define CODE(name, number, text) name = number,
  // The list receives CODE as an argument and the preprocessor expands each entry with the
  // definition in force here, so this line has to stand between the #define and the #undef.
  // Without the #undef, the different definition of CODE further down would be an error. A name
  // that is used twice in the list is rejected here.
  ERROR_CODES(CODE)
#undef CODE
};

// "_not_found_" for a code that this library does not know.
constexpr std::u16string_view GetDefaultErrorText(std::uint16_t code) {
  // Takes a plain number instead of an ErrorCode, so that a code from elsewhere can be looked up
  // too; the unscoped enumerators convert to it by themselves. The returned view points to a
  // string literal, so it stays valid for the whole run and nobody has to free it.
  switch (code) {
// This time the name is dropped and the number selects the text: 575 returns "Device type not
// supported".
#define CODE(name, number, text) \
  case number:                   \
    return text;
    // Two entries with the same number would give two equal case labels, which doesn't compile.
    // The enum alone would accept them, so this expansion is what keeps the numbers unique.
    ERROR_CODES(CODE)
#undef CODE
    default:
      // The numbers run without a gap from 512 to 585 and then jump to 2402, so 0, 600 and 2401
      // all end here. The result is a visible marker and not an empty text.
      return u"_not_found_";
  }
}

}  // namespace dtm
