#pragma once

#include <cstdint>
#include <string>

namespace dtm {

namespace CIdGenerator {

// The next number of one counter for the whole library: 2 at first, never 0.
std::uint32_t GetId();
// A new, unique id as text: "036D1498-387B-11D4-86E1-00E0987270B9".
std::u16string GetGuid();

}  // namespace CIdGenerator

}  // namespace dtm
