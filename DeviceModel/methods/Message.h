#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace dtm {

// Values for the places of a message, by their names.
struct MessageValue {
  std::u16string_view name;
  std::u16string text;
};

// Fills the places of a message: "%{name}", also "%[5.2f]{name}" with anything before the brace. Where the rest of the
// text has no such place, it stays as it stands. Raises error 512 for a name without a value.
std::u16string ExpandMessage(std::u16string_view message, std::initializer_list<MessageValue> values);

}  // namespace dtm
