/*
 * Builds the XML of a printout piece by piece. The constructor lays out the root, the version and
 * the outermost list. From then on a single cursor, list_, tells where lists and variables go, and
 * pushing or popping a list moves it, so the order of the calls shapes the nesting.
 */
#include "DeviceModel/printing/Documentation.h"

#include "foundation/documents/XMLUtilities.h"

namespace dtm {

namespace {

constexpr std::u16string_view kList = u"DocumentVariables";

// The unit is written as an enumerator with a single entry, so the index is fixed.
void AddUnit(XmlNode variable, std::u16string_view unit) {
  auto entry = variable.AddElement(u"fdt:Unit")
                   .AddElement(u"fdt:EnumeratorVariable")
                   .AddElement(u"fdt:Variable")
                   .AddElement(u"fdt:EnumeratorEntry");
  entry.SetAttribute(u"index", u"1");
  entry.SetAttribute(u"name", unit);
}

void AddRanges(XmlNode variable, const std::vector<RangeText>& ranges) {
  auto parent = variable.AddElement(u"fdt:Ranges");
  for (const auto& [minimum, maximum] : ranges) {
    auto range = parent.AddElement(u"fdt:Range");
    range.AddElement(u"fdt:LowerRange").AddElement(u"fdt:NumberData").SetAttribute(u"number", minimum);
    range.AddElement(u"fdt:UpperRange").AddElement(u"fdt:NumberData").SetAttribute(u"number", maximum);
  }
}

}  // namespace

CDocumentation::CDocumentation(std::u16string_view title, const VersionInformation& version,
                               std::u16string_view list_name) {
  auto root = document_.AddElement(u"FDT", u"x-schema:DTMDocumentationSchema.xml");
  root.SetAttribute(u"xmlns:fdt", u"x-schema:FDTDataTypesSchema.xml");
  root.SetAttribute(u"title", title);
  version.WriteTo(root.AddElement(u"fdt:VersionInformation"));
  list_ = root.AddElement(kList);
  list_.SetAttribute(u"fdt:name", list_name);
}

void CDocumentation::PushVariableList(std::u16string_view name) {
  // Variables may already stand in the present list. The new list goes behind its sibling lists
  // but before those variables, where plain appending would put it last.
  list_ = CXMLUtilities::InsertChildAfter(list_, list_.CreateElement(kList, list_.NamespaceUri()), {kList});
  list_.SetAttribute(u"fdt:name", name);
}

void CDocumentation::PopVariableList() {
  // The parent of the outermost list is the FDT root, whose name differs, so a surplus call leaves
  // the cursor where it is.
  if (list_.Parent().Name() == kList) list_ = list_.Parent();
}

void CDocumentation::AddDocumentVariable(const DocumentVariable& variable) {
  auto element = list_.AddElement(u"DocumentVariable");
  element.SetAttribute(u"fdt:name", variable.label);
  element.SetAttribute(u"fdt:display", variable.display);
  if (variable.status) element.SetAttribute(u"fdt:statusFlag", ErrorLevelToString(*variable.status));
  if (!variable.unit.empty()) AddUnit(element, variable.unit);
  if (!variable.ranges.empty()) AddRanges(element, variable.ranges);
}

}  // namespace dtm
