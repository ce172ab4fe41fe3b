#pragma once

#include <cstdint>
#include <string_view>

// The English text of an error code, for codes that the current language has no text for; "_not_found_" for a code that
// this library does not know.
std::u16string_view GetDefaultErrorText(std::uint16_t code);
