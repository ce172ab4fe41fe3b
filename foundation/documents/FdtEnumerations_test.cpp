/*
 * Checks the conversions between FDT enumeration values and their texts in both directions. One
 * test walks a table of values with the texts expected for them, the other turns texts back into
 * values. Many cases give the plain number instead of an enumerator, so renumbering an enumeration
 * shows up here as well as a changed text.
 */
#include "foundation/documents/FdtEnumerations.h"

#include <gtest/gtest.h>

#include "platform/Text.h"

namespace dtm {

TEST(FdtEnumerations, GiveTheTextOfANumber) {
  // Numbers without a name belong to the contract: 0 and 12 give an empty text for a
  // CommunicationError, while -1 still gives buttonsOk for MessageButtons.
  const std::pair<std::u16string_view, std::u16string_view> kCases[] = {
      {CommunicationErrorToString(CommunicationError{0}), u""},
      {CommunicationErrorToString(CommunicationError::kTimeOut), u"timeout"},
      {CommunicationErrorToString(CommunicationError{11}), u"sequenceTimeExpired"},
      {CommunicationErrorToString(CommunicationError{12}), u""},
      {MessageTypeToString(MessageType{7}), u"messageInformation"},
      {MessageButtonsToString(MessageButtons{-1}), u"buttonsOk"},
      {MessageButtonToString(MessageButton{6}), u"buttonNo"},
      {OperationPhaseToString(OperationPhase{4}), u"service"},
      {UserLevelToString(UserLevel{2}), u"maintenance"},
      {DataSetStateToString(DataSetState{4}), u"default"},
      {FdtVersionToString(FdtVersion{1}), u"Fdt 1.2.1"},
      {DeviceGraphicStateToString(DeviceGraphicState{2}), u"oem"},
      {DocumentClassificationToString(DocumentClassification{3}), u"miscellaneous"},
      {RequiredSupportedToString(RequiredSupported{1}), u"required"},
      {FullPartialToString(FullPartial{0}), u"full"},
      {ApplicationIdToString(ApplicationId{16}), u"fdtNetworkManagement"},
      {DataTypeToString(FdtDataType::kPackedAscii), u"packedAscii"},
      {DataTypeToString(FdtDataType{20}), u"dtmSpecific"},
      {ErrorLevelToString(ErrorLevel{4}), u"invalid"},
  };
  for (const auto& [given, expected] : kCases) EXPECT_EQ(ToUtf8(given), ToUtf8(expected));
}

TEST(FdtEnumerations, GiveTheNumberOfAText) {
  // The text that MessageButtonToString gives for 6 is read back as answer 7, so these two
  // functions are not inverses of each other.
  EXPECT_EQ(StringToMessageButton(u"buttonNo"), MessageAnswer{7});
  EXPECT_EQ(StringToMessageButton(u""), MessageAnswer::kNone);
  EXPECT_EQ(StringToOperationPhase(u"service"), OperationPhase{4});
  // Case counts: with a capital S the text no longer matches, and the result is kNotSupported
  // instead of 4.
  EXPECT_EQ(StringToOperationPhase(u"Service"), OperationPhase::kNotSupported);
  EXPECT_EQ(StringToDataSetState(u"allDataLoaded"), DataSetState{3});
  EXPECT_EQ(StringToUserLevel(u"planningEngineer"), UserLevel{3});
}

}  // namespace dtm
