#include "foundation/documents/FdtEnumerations.h"

#include <gtest/gtest.h>

#include "platform/Text.h"

namespace dtm {

TEST(FdtEnumerations, GiveTheTextOfANumber) {
  const struct {
    std::u16string_view (*to_text)(std::int32_t);
    std::int32_t value;
    std::u16string_view text;
  } kCases[] = {
      {CommunicationErrorToString, 0, u""},
      {CommunicationErrorToString, 7, u"timeout"},
      {CommunicationErrorToString, 11, u"sequenceTimeExpired"},
      {CommunicationErrorToString, 12, u""},
      {MessageTypeToString, 7, u"messageInformation"},
      {MessageButtonsToString, -1, u"buttonsOk"},
      {MessageButtonToString, 6, u"buttonNo"},
      {OperationPhaseToString, 4, u"service"},
      {UserLevelToString, 2, u"maintenance"},
      {DataSetStateToString, 4, u"default"},
      {FdtVersionToString, 1, u"Fdt 1.2.1"},
      {DeviceGraphicStateToString, 2, u"oem"},
      {DocumentClassificationToString, 3, u"miscellaneous"},
      {RequiredSupportedToString, 1, u"required"},
      {FullPartialToString, 0, u"full"},
      {ApplicationIdToString, 16, u"fdtNetworkManagement"},
      {DataTypeToString, 10, u"packedAscii"},
      {DataTypeToString, 20, u"dtmSpecific"},
      {ErrorLevelToString, 4, u"invalid"},
      {LogKindToString, 2, u"Communication"},
  };
  for (const auto& row : kCases) EXPECT_EQ(row.to_text(row.value), row.text) << ToUtf8(row.text) << row.value;
}

TEST(FdtEnumerations, GiveTheNumberOfAText) {
  const struct {
    std::int32_t (*to_number)(std::u16string_view);
    std::u16string_view text;
    std::int32_t value;
  } kCases[] = {
      {StringToMessageButton, u"buttonNo", 7},
      {StringToMessageButton, u"", 0},
      {StringToOperationPhase, u"service", 4},
      {StringToOperationPhase, u"Service", 0},
      {StringToDataSetState, u"allDataLoaded", 3},
      {StringToUserLevel, u"planningEngineer", 3},
      {LogLevelFromString, u"LOG_LEVEL_LIBRARY_TRACE", 5},
      {LogLevelFromString, u"log_level_trace", 1},
      {LogFormatFromString, u"LOG_FORMAT_XML", 2},
      {LogFormatFromString, u"", 1},
      {LogFormatDetailsFromString, u"LOG4NET", 1},
  };
  for (const auto& row : kCases) EXPECT_EQ(row.to_number(row.text), row.value) << ToUtf8(row.text);
}

}  // namespace dtm
