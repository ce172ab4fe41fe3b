#pragma once

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// What FDT documents need beyond the operations of a node.
namespace CXMLUtilities {

// The text of the first node that the query finds, or an empty text when there is none. The checked form then raises
// kErrorInvalidXPath.
std::u16string GetNodeValue(const XmlNode& node, std::u16string_view query);
std::u16string GetNodeValueChecked(const XmlNode& node, std::u16string_view query);

// The value of an attribute, whatever prefix it carries: "tag" also finds "fdt:tag", and the first attribute that fits
// counts. A missing attribute gives an empty text. The checked form takes the first element that the query finds. It
// raises kErrorInvalidXPath when there is no element, and kErrorMissingAttribute when the element lacks the attribute.
std::u16string GetAttributeValue(const XmlNode& element, std::u16string_view name);
std::u16string GetAttributeValueChecked(const XmlNode& node, std::u16string_view query, std::u16string_view name);

// Inserts `child` behind the leading children that have one of the names, with or without prefix, and behind the
// comments among them.
XmlNode InsertChildAfter(XmlNode parent, const XmlNode& child, std::span<const std::u16string_view> names);
inline XmlNode InsertChildAfter(XmlNode parent, const XmlNode& child,
                                std::initializer_list<std::u16string_view> names) {
  return InsertChildAfter(std::move(parent), child, std::span(names.begin(), names.size()));
}

// Whether two documents say the same in their attributes, in whatever order elements and attributes stand. Texts,
// comments, namespace declarations and elements without attributes do not count.
bool HaveSameAttributes(const XmlNode& node, const XmlNode& other);

}  // namespace CXMLUtilities

}  // namespace dtm
