/*
 * Turns a ControlData element into a ParameterDescriptor in two steps. The attributes that do not
 * depend on the type are copied first; then the type's name picks a reader from a table, and that
 * reader fills the details variant from the same element. A type without a table entry leaves the
 * details at std::monostate. GetValueText works later on the finished descriptor alone and needs
 * no XML.
 */
#include "ui/edit/ParameterDescriptor.h"

#include <QRegularExpression>
#include <algorithm>

#include "foundation/text/Conversions.h"
#include "gui/Text.h"

namespace dtm {

namespace {

using Details = ParameterDescriptor::Details;

std::u16string Read(const XmlNode& element, std::u16string_view name) { return element.Attribute(name).value_or(u""); }

Details ReadNumber(const XmlNode& data) { return ParameterDescriptor::Number{Read(data, u"min"), Read(data, u"max")}; }

Details ReadText(const XmlNode& data) {
  bool has_length = false;
  // A missing or unreadable stringLength makes toInt fail with 0. The flag tells that 0 from one
  // that was really given, so only a failure becomes -1.
  const int length = ToQt(Read(data, u"stringLength")).toInt(&has_length);
  const bool is_packed = ToQt(Read(data, u"valueType")).toLower() == "epackedascii";
  return ParameterDescriptor::Text{is_packed, has_length ? length : -1};
}

// All numbers of a value that has the form of a date, a time, both, or a count.
Details ReadMoment(const XmlNode& data) {
  static const QRegularExpression kForm(
      R"(^\s*(?:(-?\d+)|(\d+)-(\d+)|(\d{1,4})-(\d\d?)-(\d\d?)(?: (\d\d?):(\d\d?):(\d\d?)\.(\d{1,3}) (\d) (\d))?)$)");
  ParameterDescriptor::Moment numbers;
  for (const auto& number : kForm.match(ToQt(Read(data, u"value"))).capturedTexts().mid(1)) {
    // Groups of the alternatives that did not match are empty and would otherwise count as zeros.
    // "2014-3-9" fills groups 4 to 6 only and gives 2014, 3, 9. A value of no known form gives no
    // groups at all, and so no numbers.
    if (!number.isEmpty()) numbers.push_back(number.toLongLong());
  }
  return numbers;
}

Details ReadChoiceList(const XmlNode& data) { return ReadChoices(data); }

Details ReadArray(const XmlNode& data) {
  const auto array = data.Select(u".//FFValueArray");
  ParameterDescriptor::Array values{Read(array, u"elementType"), Read(array, u"valueType"), {}};
  for (const auto& element : array.SelectAll(u"./ArrayElement")) {
    values.elements.push_back({Read(element, u"index"), Read(element, u"value"), Read(element, u"description")});
  }
  return values;
}

// The first entry with which a type begins tells how the type is read. The entries are in small letters.
constexpr std::pair<const char*, Details (*)(const XmlNode& data)> kTypes[] = {
    {"euint", ReadNumber},
    {"eint", ReadNumber},
    {"efloat", ReadNumber},
    {"edouble", ReadNumber},
    {"epackedascii", ReadText},
    {"eascii", ReadText},
    {"ebitstring", ReadText},
    {"eoctetstring", ReadText},
    {"effvisible", ReadText},
    {"eenum", ReadChoiceList},
    {"eindex", ReadChoiceList},  // the number of a row in another table, with a name
    {"ebitenum", [](const XmlNode& data) -> Details { return ReadFlags(data); }},
    {"edate", ReadMoment},
    {"etime", ReadMoment},
    {"efftimevalue", ReadMoment},
    {"effdateandtime", ReadMoment},
    {"effduration", ReadMoment},
    {"effvaluearray", ReadArray},
};

}  // namespace

std::u16string ParameterDescriptor::GetValueText() const {
  const auto* choices = std::get_if<std::vector<Choice>>(&details);
  // Flags and all other details have no choice list and take the same way out as a value that is
  // not found.
  const int position = choices ? FindChoice(*choices, value) : -1;
  return position < 0 ? std::u16string() : (*choices)[static_cast<std::size_t>(position)].caption;
}

ParameterDescriptor ReadParameterDescriptor(const XmlNode& data) {
  // The members are filled by position, and the first six are all strings. A changed order here or
  // in the struct would still compile.
  ParameterDescriptor descriptor{Read(data, u"label"),
                                 Read(data, u"tooltip"),
                                 Read(data, u"value"),
                                 Read(data, u"unit"),
                                 Read(data, u"name"),
                                 Read(data, u"valueType"),
                                 {}};
  const auto type = ToQt(descriptor.type).toLower();
  // Only the beginning has to match, so "EUInt8" is found as "euint". A new entry must stand
  // before any shorter one with which it begins.
  const auto* known = std::ranges::find_if(kTypes, [&](const auto& entry) { return type.startsWith(entry.first); });
  if (known != std::end(kTypes)) descriptor.details = known->second(data);
  return descriptor;
}

}  // namespace dtm
