#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Text.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// What a document says, for tests: a line for each element, with the namespaces in place of the prefixes. Two documents
// with the same outline mean the same to a reader.
inline std::string Outline(const XmlNode& node, const std::string& indent = {}) {
  const auto name = [](const XmlNode& named) {
    auto uri = ToUtf8(named.NamespaceUri());
    if (uri.starts_with("x-schema:")) uri.erase(0, 9);
    return (uri.empty() ? "" : "{" + uri + "}") + ToUtf8(named.LocalName());
  };
  std::string text;
  if (node.IsElement()) {
    std::vector<std::string> attributes;
    for (const auto& attribute : node.Attributes()) {
      attributes.push_back(" " + name(attribute) + "='" + ToUtf8(attribute.Text()) + "'");
    }
    std::sort(attributes.begin(), attributes.end());
    text = indent + name(node);
    for (const auto& attribute : attributes) text += attribute;
    text += "\n";
  } else if (node.GetType() == XmlNode::Type::kText) {
    text = indent + ToUtf8(node.Text()) + "\n";
  }
  for (const auto& child : node.Children()) text += Outline(child, indent + "  ");
  return text;
}

inline std::string Outline(std::u16string_view xml) { return Outline(XmlDocument::FromText(xml)); }

}  // namespace dtm
