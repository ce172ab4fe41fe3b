/*
 * Builds a page as one XML document with three parts: the layout of the controls, the data they
 * show, and a prepared response. The response already holds the default button and, for a choice
 * or an entry, the start value. The page comes back from the control as text, from which the page
 * number, the button and the value are read.
 */
#include "DeviceModel/methods/MethodPage.h"

#include <algorithm>

#include "DeviceModel/views/ParameterDescriptionBuilder.h"
#include "DeviceModel/views/SharedUITags.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// The least height of a text field. Seven lines of 16 get 112, but five would need 80 and get 100,
// as does any text with a line height of 0.
constexpr std::int32_t kSmallestHeight = 100;

std::int32_t CountLines(std::u16string_view text) {
  return static_cast<std::int32_t>(std::ranges::count(text, u'\n')) + 1;
}

// A text that begins with a line break shows without it.
std::u16string_view SkipLineBreak(std::u16string_view text) {
  if (text.starts_with(u'\n')) text.remove_prefix(1);
  return text;
}

}  // namespace

// The parts are views into the given text, which has to outlive them. Empty options are left out:
// "a;;b;" gives "a" and "b".
std::vector<std::u16string_view> SplitOptions(std::u16string_view options) {
  std::vector<std::u16string_view> split;
  while (!options.empty()) {
    const auto option = options.substr(0, options.find(u';'));
    // The last option may have no semicolon behind it. Without the limit, one character more than
    // is left would be removed.
    options.remove_prefix(std::min(options.size(), option.size() + 1));
    if (!option.empty()) split.push_back(option);
  }
  return split;
}

// The members are set up in the order of their declaration: page_ needs document_, and the other
// parts need page_.
CMethodPage::CMethodPage(std::u16string_view title, std::uint32_t number)
    : number_(number),
      page_(document_.AddElement(u"MethodPage")),
      layout_(page_),
      data_(page_.AddElement(u"ControlData")),
      response_(page_.AddElement(u"Response")) {
  page_.SetAttribute(u"page", CConversions::ToString(number));
  layout_.AddGenericView(1);
  layout_.AddCaptionControl(1, title);
}

void CMethodPage::AddText(std::u16string_view text, std::int32_t width, std::int32_t line_height) {
  text = SkipLineBreak(text);
  auto control = layout_.AddStaticTextControl(2, u"static_control", {});
  CUILayoutDescription::SetOverwriteSize(control, width, std::max(kSmallestHeight, line_height * CountLines(text)));
  data_.SetAttribute(u"tag", u"static_control");
  data_.SetAttribute(u"label", text);
}

void CMethodPage::AddChoice(std::u16string_view text, std::u16string_view options) {
  text = SkipLineBreak(text);
  auto control = layout_.AddComboBoxControl(2, u"user_selection", text);
  CUILayoutDescription::SetOverwriteLabelLines(control, 2 * CountLines(text));
  // The tag counts the options that are kept, from 0, and comes back as the value of the answer.
  std::uint32_t position = 0;
  for (const auto option : SplitOptions(options)) {
    CSharedUITags::AddChoice(control, option, CConversions::ToString(position++));
  }
  data_.SetAttribute(u"tag", u"user_selection");
  data_.SetAttribute(u"value", u"0");
  PrepareValue(u"user_selection", u"0");
}

void CMethodPage::AddEntry(std::u16string_view text, const CVirtualMemory& image,
                           const CPrimitiveParameter& parameter) {
  text = SkipLineBreak(text);
  auto control = layout_.AddParameterControl(3, parameter, text);
  CUILayoutDescription::SetOverwriteLabelLines(control, 2 * CountLines(text));
  CParameterDescriptionBuilder(image, {}).FillControlData(data_, parameter);
  data_.SetAttribute(u"label", text);
  data_.SetAttribute(u"modified", u"0");
  PrepareValue(CConversions::ToString(parameter.GetId()), parameter.GetEngineeringValue());
}

void CMethodPage::AddButton(std::uint32_t id, std::u16string_view tag, std::u16string_view label) {
  CUILayoutDescription::SetGroupType(layout_.AddButtonControl(id, tag, Translate(label), 0), 1);
  // Later buttons leave the default alone, so the order of the calls decides it.
  if (!response_.Attribute(u"clicked")) response_.SetAttribute(u"clicked", tag);
}

void CMethodPage::PrepareValue(std::u16string_view tag, std::u16string_view value) {
  auto element = response_.AddElement(u"Value");
  element.SetAttribute(u"tag", tag);
  element.SetAttribute(u"value", value);
}

MethodAnswer::MethodAnswer(std::u16string_view text) {
  const auto document = GetXMLLoader().LoadFromString(text);
  // Without the attribute the number stays 0, which CMethodRun::SetResponse takes as an answer to
  // the latest page.
  if (const auto number = document.Root().Attribute(u"page")) page = CConversions::ToULong(*number, 10);
  clicked = document.Select(u"//@clicked").Text();
  value = document.Select(u"//Response/Value/@value").Text();
}

}  // namespace dtm
