/*
 * Turns the detector's tables into rows of text and checks that whatever they say of sensor,
 * output or relay 1 they also say of number 2. Parameters, groups, visibility, menus, methods and
 * commands all add their rows to one list, in which ids are replaced by names and text keys by
 * English texts. At the end FindSingles exchanges the numbers and returns the rows that have no
 * counterpart. The fixture loads names and texts first, because the rows are built from them.
 */
#include <algorithm>
#include <gmock/gmock.h>
#include <map>
#include <regex>
#include <sstream>

#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "foundation/LanguageSupport.h"
#include "platform/System.h"
#include "platform/Text.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

// The rows of the detector's tables in words, with the names of parameters and the English texts.
class SensorPairs : public testing::Test {
 protected:
  SensorPairs() {
    language_.SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
    // Names come from parameters and from groups, for a row may refer to either.
    for (const auto& parameter : device_.parameters.parameters) names_[parameter.id] = ToUtf8(parameter.name);
    for (const auto& group : device_.parameters.groups) names_[group.id] = ToUtf8(group.name);
  }

  template <typename... Cells>
  void Add(const Cells&... cells) {
    std::ostringstream row;
    ((row << cells << ", "), ...);
    rows_.push_back(row.str());
  }
  // An id without a name gives "none" instead of an exception, so it can be compared like any
  // other cell.
  std::string Name(ParameterId id) const { return names_.contains(id) ? names_.at(id) : "none"; }
  // An unknown key gives an empty text. A label that the language file lacks for one sensor only
  // therefore shows up as a difference.
  std::string Text(std::u16string_view key) const { return ToUtf8(language_.FindText(key).value_or(u"")); }

  // The rows without a twin: they mix the two sensors, outputs or relays, or no row says the same of the other one.
  std::vector<std::string> FindSingles() const {
    // A 1 or 2 counts only after one of these words or after a letter, with or without an
    // underscore, and not before another digit. "sensor 1" and "_1" in a name match; a cell that
    // is just 1, or the number 12, does not.
    static const std::regex kNumber("([Ss]ensor |[Oo]utput |[Rr]elay |[A-Za-z]_?)[12](?![0-9])");
    std::vector<std::string> first, second, singles;
    for (const auto& row : rows_) {
      // "$01" is the first group in two digits, and the 1 after it is plain text. Written as "$11"
      // it could be read as group 11.
      const auto of_first = std::regex_replace(row, kNumber, "$011");
      const auto of_second = std::regex_replace(row, kNumber, "$012");
      // Without such a number both replacements give the same text. Such a row belongs to neither
      // side and needs no twin.
      if (of_first == of_second) continue;
      if (row == of_first) {
        // The row is kept as its twin would read, so equal entries in both lists cancel out. A row
        // that equals neither replacement names both numbers and is a single at once.
        first.push_back(of_second);
      } else {
        (row == of_second ? second : singles).push_back(row);
      }
    }
    // The difference needs sorted lists. It also respects how often a row occurs: twice for one
    // sensor and once for the other leaves one single.
    std::ranges::sort(first);
    std::ranges::sort(second);
    std::ranges::set_symmetric_difference(first, second, std::back_inserter(singles));
    return singles;
  }

  const DeviceDescription& device_ = GetDetectorDescription();

 private:
  CLanguageSupport language_;
  std::map<ParameterId, std::string> names_;
  std::vector<std::string> rows_;
};

}  // namespace

// When a user sets up one sensor and changes the other by mistake, an alarm does not sound.
TEST_F(SensorPairs, AreAlikeInEachTable) {
  std::map<ParameterId, Handling> handlings;
  for (const auto& [id, name, type, extent, attributes, is_visible] : device_.parameters.parameters) {
    // This comes before the names are filtered, because the menus below also need the handling of
    // parameters without the prefix.
    handlings[id] = attributes.handling;
    if (!name.starts_with(u"VAR_")) continue;
    Add(ToUtf8(name), int(type), extent, is_visible, Text(attributes.label), Text(attributes.help),
        int(attributes.handling), attributes.is_dynamic, attributes.is_from_calibration, int(attributes.display_style),
        Text(attributes.constant_unit), Name(attributes.unit_parameter), Name(attributes.quality_parameter),
        Name(attributes.switch_parameter), Name(attributes.alert_parameter), ToUtf8(attributes.display_format),
        attributes.scaling_factor, attributes.default_value);
    for (const auto& [value, description, help, status] : attributes.possible_values) {
      Add(ToUtf8(name), value, Text(description), Text(help), int(status));
    }
  }
  for (const auto& group : device_.parameters.groups) {
    if (!group.name.starts_with(u"gasSensor_")) continue;
    // The key is part of the row, so a member must have the same key in the groups of both
    // sensors.
    for (const auto& member : group.members) Add(ToUtf8(group.name), member.key, Name(member.id));
  }
  for (const auto& rule : device_.parameters.visibility) {
    Add(Name(rule.target), "when", Name(rule.watched), rule.visible_when);
  }
  for (const auto& sensor : device_.sensors) {
    for (const auto setting : sensor.settings) Add(Name(sensor.sensor_type), Name(setting));
  }
  for (const auto& tree : device_.menus) {
    for (const auto& menu : tree.menus) {
      const auto translate = [&](std::u16string_view text) {
        // A text in braces is a key of the language file: "{abc}" is looked up as "abc". Other
        // texts stand for themselves.
        return text.starts_with(u"{") ? Text(text.substr(1, text.size() - 2)) : ToUtf8(text);
      };
      for (const auto& entry : menu.entries) {
        // A menu entry can be edited only if neither the menu nor the handling of its parameter
        // forbids it.
        const bool is_editable = !entry.is_read_only && handlings[entry.id] != Handling::kRead;
        Add(ToUtf8(menu.label), translate(menu.label), int(entry.kind), Name(entry.id), is_editable,
            translate(entry.text));
      }
    }
  }
  for (const auto& method : device_.methods) {
    const auto name = ToUtf8(method.name);
    if (!std::isdigit(name.back())) continue;
    // The address of the function makes sure that both methods run the same code. A subject of 0
    // or 1 is the index of a sensor and becomes "sensor 1" or "sensor 2"; a larger one is the id
    // of a parameter.
    Add(name, Text(method.label), Text(method.help), reinterpret_cast<std::uintptr_t>(method.body),
        method.subject > 1 ? Name(method.subject) : "sensor " + std::to_string(method.subject + 1));
  }
  for (const auto& [command, number, use, request, response] : device_.commands.GetTable().transactions) {
    // The other transactions carry the values of both sensors.
    if (response.size() == 0 || response.begin()->value != ids::VAR_sensorNumber) continue;
    // The request begins with the index of the sensor, counted from 0, while the texts count from
    // 1.
    const auto sensor = "sensor " + std::to_string(request.begin()->value + 1);
    for (const auto& item : request) {
      if (item.kind == CommandItem::Kind::kParameter) Add("sends", command, sensor, Name(item.value), item.mask);
    }
    for (const auto& item : response) Add("receives", command, sensor, Name(item.value), item.mask);
  }
  for (const auto& read : device_.commands.GetTable().selected_reads) {
    for (const auto id : read.parameters) Add(Name(id), read.command);
  }
  for (const auto& [command, parameters] : device_.commands.GetTable().side_effects) {
    for (const auto id : parameters) Add(command, Name(id));
  }
  EXPECT_THAT(FindSingles(), testing::IsEmpty());
}

}  // namespace dtm
