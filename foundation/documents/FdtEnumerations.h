#pragma once

#include <cstdint>
#include <string_view>

namespace dtm {

// The texts that FDT documents and the log's settings use for numbered values. A number without a text gives the text
// of the usual case, else an empty one; an unknown text gives the number of the usual case.

std::u16string_view ApplicationIdToString(std::int32_t value);
std::u16string_view CommunicationErrorToString(std::int32_t value);
std::u16string_view DataSetStateToString(std::int32_t value);
std::u16string_view DataTypeToString(std::int32_t value);
std::u16string_view DeviceGraphicStateToString(std::int32_t value);
std::u16string_view DocumentClassificationToString(std::int32_t value);
std::u16string_view ErrorLevelToString(std::int32_t value);
std::u16string_view FdtVersionToString(std::int32_t value);
std::u16string_view FullPartialToString(std::int32_t value);
std::u16string_view LogKindToString(std::int32_t value);
std::u16string_view MessageButtonToString(std::int32_t value);
std::u16string_view MessageButtonsToString(std::int32_t value);
std::u16string_view MessageTypeToString(std::int32_t value);
std::u16string_view OperationPhaseToString(std::int32_t value);
std::u16string_view RequiredSupportedToString(std::int32_t value);
std::u16string_view UserLevelToString(std::int32_t value);

std::int32_t LogFormatDetailsFromString(std::u16string_view text);
std::int32_t LogFormatFromString(std::u16string_view text);
std::int32_t LogLevelFromString(std::u16string_view text);
std::int32_t StringToDataSetState(std::u16string_view text);
// Counts from "nobutton", so each button is one higher than in MessageButtonToString.
std::int32_t StringToMessageButton(std::u16string_view text);
std::int32_t StringToOperationPhase(std::u16string_view text);
std::int32_t StringToUserLevel(std::u16string_view text);

}  // namespace dtm
