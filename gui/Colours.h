#pragma once

#include <cstdint>

namespace dtm {

// The colours of the user interface, as 0xAARRGGBB.
using Colour = std::uint32_t;

namespace colours {

constexpr Colour kOk = 0xFF2E9E5B;
constexpr Colour kWarning = 0xFFF2B705;
constexpr Colour kError = 0xFFD13438;
constexpr Colour kMaintenance = 0xFF2B7BD4;
constexpr Colour kFunctionCheck = 0xFFF0801A;
constexpr Colour kOff = 0xFFC3C9D1;

// Readings, on their dark ground.
constexpr Colour kInstrument = 0xFF22303C;
constexpr Colour kInstrumentText = 0xFF7CF0B0;
constexpr Colour kInstrumentAlarm = 0xFFFF6B5E;
constexpr Colour kInstrumentOff = 0xFF6B7A88;

// From left to right behind the heading of a section.
constexpr Colour kSectionBegin = 0xFF209740;
constexpr Colour kSectionEnd = 0xFF8CC85A;

constexpr Colour kText = 0xFF1F2933;
constexpr Colour kQuietText = 0xFF66717F;
constexpr Colour kFaintText = 0xFF8A94A0;
constexpr Colour kFaintSelectedText = 0xFFC3C9D1;  // on the accent
constexpr Colour kAccent = 0xFF1D5F8A;
constexpr Colour kWindow = 0xFFF3F5F8;
constexpr Colour kField = 0xFFFFFFFF;
constexpr Colour kReadOnlyField = 0xFFE9EDF1;

}  // namespace colours

}  // namespace dtm
