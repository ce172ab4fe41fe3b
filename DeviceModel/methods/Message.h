#pragma once

#include <map>
#include <string>
#include <string_view>

namespace dtm {

// Values for the places of a message, by their names.
using MessageValues = std::map<std::u16string_view, std::u16string>;

// Fills the places of a message: "%{name}", also "%[5.2f]{name}" with anything before the brace. Where the rest of the
// text has no such place, it stays as it stands. Raises kErrorWithText for a name without a value.
std::u16string ExpandMessage(std::u16string_view message, const MessageValues& values);

}  // namespace dtm
