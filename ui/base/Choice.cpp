#include "ui/base/Choice.h"

#include <algorithm>

#include "foundation/text/Conversions.h"

namespace dtm {

std::vector<Choice> ReadChoices(const XmlNode& element) {
  std::vector<Choice> choices;
  for (const auto& choice : element.SelectAll(u".//Choice")) {
    choices.push_back({choice.Attribute(u"caption").value_or(u""), choice.Attribute(u"tag").value_or(u"")});
  }
  return choices;
}

int FindChoice(const std::vector<Choice>& choices, std::u16string_view tag) {
  const auto found = std::ranges::find(choices, tag, &Choice::tag);
  return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}

std::vector<Flag> ReadFlags(const XmlNode& element) {
  std::vector<Flag> flags;
  for (const auto& flag : element.SelectAll(u".//BitEnumerator")) {
    const auto read = [&flag](std::u16string_view name) { return flag.Attribute(name).value_or(u""); };
    const auto mask = flag.Attribute(u"value").value_or(u"0");
    flags.push_back({CConversions::ToULong(mask, 10), read(u"label"), read(u"tooltip"), read(u"status")});
  }
  return flags;
}

}  // namespace dtm
