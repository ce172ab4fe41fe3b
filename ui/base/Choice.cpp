#include "ui/base/Choice.h"

#include <algorithm>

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

}  // namespace dtm
