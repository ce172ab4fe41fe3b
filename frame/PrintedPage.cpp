/*
 * Turns the DTM's documentation XML into an HTML page. PrintPage fetches and parses the document,
 * has GetOrigin decide from the same values how to title the page, and then lets AddContent walk
 * the nested lists, with a table for a list's own variables and a heading for each inner list.
 * Text enters the page through AddText, and the helpers keep no state between calls.
 */
#include "frame/PrintedPage.h"

#include <algorithm>

#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "frame/DtmInstance.h"
#include "platform/Clock.h"
#include "platform/Format.h"
#include "platform/com/ComError.h"

namespace dtm {

namespace {

// All widths are in pixels: in print, Qt would take `em` from the desktop's font.
constexpr std::u16string_view kStyle =
    u"body { font-family: sans-serif; margin: 24px; } table { border-collapse: collapse; margin-left: 12px; } "
    u"td { padding: 2px 18px 2px 0; border-bottom: 1px solid #ddd; } "
    u"h1, td { white-space: pre-wrap; } h1, h2, h3, h4, h5, h6 { break-after: avoid; } tr { break-inside: avoid; }";

XmlNode AddText(XmlNode parent, std::u16string_view element, std::u16string_view text) {
  auto added = parent.AddElement(element);
  added.SetText(text.empty() ? u"\u00A0" : text);  // an element without content would not end in HTML
  return added;
}

// Only the status "invalid" hides a value; with any other status the value is printed as it is.
bool IsKnown(const XmlNode& variable) {
  return CXMLUtilities::GetAttributeValue(variable, u"statusFlag") != u"invalid";
}

// The value with its unit. A text in brackets tells that there is no value.
std::u16string GetValue(const XmlNode& variable) {
  if (!IsKnown(variable)) return u"(not known)";
  const auto value = CXMLUtilities::GetAttributeValue(variable, u"display");
  if (value.empty()) return u"(none)";  // an empty text, or no flag set
  const auto unit = CXMLUtilities::GetNodeValue(variable, u"./fdt:Unit//@name");
  return unit.empty() ? value : value + u" " + unit;
}

// Two ranges come out as "0 to 10, 20 to 30". Without ranges the text is empty, and AddText fills
// the cell with a no-break space.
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

// A tag of blanks alone counts as no tag and gives kSystemTag.
std::u16string GetName(std::u16string_view tag) {
  const auto name = CStringUtilities::Trim(tag);
  return std::u16string(name.empty() ? kSystemTag : name);
}

// Tells whose values these are, and since when. The data set names a detector that has not told its tag.
std::pair<std::u16string, std::u16string> GetOrigin(const ComPtr<IDtm>& dtm, bool is_of_detector,
                                                    const XmlNode& printed) {
  const auto data_set = GetName(GetDataSetTag(dtm));
  if (!is_of_detector) return {u"Data set " + data_set, u"printed " + GetTime()};
  // One known value at any depth is enough to count as an answer; a document without variables
  // counts as none.
  if (std::ranges::none_of(printed.SelectAll(u".//DocumentVariable"), IsKnown)) {
    return {u"No answer from the detector of data set " + data_set, u"printed " + GetTime()};
  }
  const auto tag = GetDetectorTag(dtm);
  // For the data set A1, a missing tag gives "Detector of data set A1", while a blank tag goes
  // through GetName and gives kSystemTag.
  return {u"Detector " + (tag ? GetName(*tag) : u"of data set " + data_set), u"read " + GetTime()};
}

// Adds the content of a list. The lists inside it get headings of this level.
void AddContent(XmlNode body, const XmlNode& list, std::uint32_t level) {
  const auto variables = list.SelectAll(u"./DocumentVariable");
  // Without variables the node stays empty and is not touched, because the loop below has nothing
  // to do.
  auto table = variables.empty() ? XmlNode() : body.AddElement(u"table");
  for (const auto& variable : variables) {
    auto row = table.AddElement(u"tr");
    AddText(row, u"td", CXMLUtilities::GetAttributeValue(variable, u"name"));
    AddText(row, u"td", GetValue(variable));
    AddText(row, u"td", GetRanges(variable));
  }
  for (const auto& inner : list.SelectAll(u"./DocumentVariables")) {
    // HTML has no heading below h6, so a list at level 8 also gets h6, while the level itself goes
    // on counting.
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
  // The caller has to store the returned UTF-16 text as UTF-8 to match this, as WritePage does.
  head.AddElement(u"meta").SetAttribute(u"charset", u"utf-8");
  const auto values = printed.Select(u"/FDT/DocumentVariables");
  const auto [owner, time] = GetOrigin(dtm, GetFunctionId(function_call) == kOnlineFunction, values);
  AddText(head, u"title", owner + u", " + time);
  AddText(head, u"style", kStyle);
  auto body = html.AddElement(u"body");
  AddText(body, u"h1", owner);
  AddText(body, u"p", time);
  AddContent(body, values, 2);
  return u"<!DOCTYPE html>\n" + page.Root().Xml();
}

}  // namespace dtm
