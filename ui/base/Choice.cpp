/*
 * Turns the Choice and BitEnumerator elements at any depth below a node into plain lists in the
 * order they are selected, with an empty text for each missing attribute.
 */
#include "ui/base/Choice.h"

#include <algorithm>

#include "foundation/text/Conversions.h"

namespace dtm {

std::vector<Choice> ReadChoices(const XmlNode& element) {
  std::vector<Choice> choices;
  for (const auto& choice : element.SelectAll(u".//Choice")) {
    const auto read = [&choice](std::u16string_view name) { return choice.Attribute(name).value_or(u""); };
    choices.push_back({read(u"caption"), read(u"tag"), read(u"tooltip")});
  }
  return choices;
}

int FindChoice(const std::vector<Choice>& choices, std::u16string_view tag) {
  // Of equal tags the first wins: among "a", "b", "b" the tag "b" gives 1.
  const auto found = std::ranges::find(choices, tag, &Choice::tag);
  return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}

namespace {

// A missing value counts as 0, while one that fails to convert gives an empty mask. The flag stays
// in the list either way, with its texts.
std::optional<std::uint32_t> ReadMask(const XmlNode& flag) try {
  return CConversions::ToULong(flag.Attribute(u"value").value_or(u"0"), 10);
} catch (const std::exception&) {
  return {};
}

}  // namespace

std::vector<Flag> ReadFlags(const XmlNode& element) {
  std::vector<Flag> flags;
  for (const auto& flag : element.SelectAll(u".//BitEnumerator")) {
    const auto read = [&flag](std::u16string_view name) { return flag.Attribute(name).value_or(u""); };
    flags.push_back({ReadMask(flag), read(u"label"), read(u"tooltip"), read(u"status")});
  }
  return flags;
}

}  // namespace dtm
