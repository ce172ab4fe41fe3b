#include "frame/PrintedPage.h"

#include <algorithm>

#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "frame/DtmInstance.h"
#include "platform/Clock.h"
#include "platform/Format.h"
#include "platform/com/ComError.h"

namespace dtm {

namespace {

constexpr std::u16string_view kStyle =
    u"body { font-family: sans-serif; margin: 2em; } table { border-collapse: collapse; margin-left: 1em; } "
    u"td { padding: 2px 1.5em 2px 0; border-bottom: 1px solid #ddd; } "
    u"h1, h2, h3, h4, h5, h6 { break-after: avoid; } tr { break-inside: avoid; }";

XmlNode AddText(XmlNode parent, std::u16string_view element, std::u16string_view text) {
  auto added = parent.AddElement(element);
  added.SetText(text.empty() ? u"\u00A0" : text);  // an element without content would not end in HTML
  return added;
}

// The value with its unit. A text in brackets tells that there is no value.
std::u16string GetValue(const XmlNode& variable) {
  if (CXMLUtilities::GetAttributeValue(variable, u"statusFlag") == u"invalid") return u"(not known)";
  const auto value = CXMLUtilities::GetAttributeValue(variable, u"display");
  if (value.empty()) return u"(none)";  // an empty text, or no flag set
  const auto unit = CXMLUtilities::GetNodeValue(variable, u"./fdt:Unit//@name");
  return unit.empty() ? value : value + u" " + unit;
}

std::u16string GetRanges(const XmlNode& variable) {
  std::u16string text;
  for (const auto& range : variable.SelectAll(u"./fdt:Ranges/fdt:Range")) {
    text += (text.empty() ? u"" : u", ") + CXMLUtilities::GetNodeValue(range, u"./fdt:LowerRange//@number") + u" to " +
            CXMLUtilities::GetNodeValue(range, u"./fdt:UpperRange//@number");
  }
  return text;
}

std::u16string GetTime() {
  const auto now = ToLocalTime(Clock::Now());
  return FormatText(u"%04d-%02d-%02d %02d:%02d", now.year, now.month, now.day, now.hour, now.minute);
}

// The tag for the title of the page. The list has the tag of the data set, but the detector may have another tag.
std::u16string GetTag(const ComPtr<IDtm>& dtm, std::u16string_view function_call, const XmlNode& list) {
  const bool is_of_detector = GetFunctionId(function_call) == kOnlineFunction;
  const auto tag = is_of_detector ? GetDetectorTag(dtm) : std::nullopt;
  return tag ? *tag : CXMLUtilities::GetAttributeValue(list, u"name");
}

// Adds the content of a list. The lists inside it get headings of this level.
void AddContent(XmlNode body, const XmlNode& list, std::uint32_t level) {
  const auto variables = list.SelectAll(u"./DocumentVariable");
  auto table = variables.empty() ? XmlNode() : body.AddElement(u"table");
  for (const auto& variable : variables) {
    auto row = table.AddElement(u"tr");
    AddText(row, u"td", CXMLUtilities::GetAttributeValue(variable, u"name"));
    AddText(row, u"td", GetValue(variable));
    AddText(row, u"td", GetRanges(variable));
  }
  for (const auto& inner : list.SelectAll(u"./DocumentVariables")) {
    AddText(body, u"h" + CConversions::ToString(std::min(level, 6u)), CXMLUtilities::GetAttributeValue(inner, u"name"));
    AddContent(body, inner, level + 1);
  }
}

}  // namespace

std::u16string PrintPage(const ComPtr<IDtm>& dtm, std::u16string_view function_call) {
  Bstr documentation;
  Check(dtm.As<IDtmDocumentation>()->GetDocumentation(Bstr(function_call).Get(), documentation.Out()));
  if (documentation.View().empty()) return {};
  const auto printed = Parse(documentation.View());
  XmlDocument page;
  auto html = page.AddElement(u"html");
  auto head = html.AddElement(u"head");
  head.AddElement(u"meta").SetAttribute(u"charset", u"utf-8");
  AddText(head, u"title", CXMLUtilities::GetAttributeValue(printed.Root(), u"title"));
  AddText(head, u"style", kStyle);
  auto body = html.AddElement(u"body");
  const auto list = printed.Select(u"/FDT/DocumentVariables");
  AddText(body, u"h1", GetTag(dtm, function_call, list));
  AddText(body, u"p", GetTime());
  AddContent(body, list, 2);
  return u"<!DOCTYPE html>\n" + page.Root().Xml();
}

}  // namespace dtm
