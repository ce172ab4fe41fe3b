/*
 * Looks up nodes and attributes for callers that may or may not accept a missing one, and inserts
 * and compares elements. The plain getters rely on an empty node having an empty text; the checked
 * ones test the node first and raise an error that carries the query or the name. Comparison
 * flattens each tree into sorted entries, so it needs no matching of nodes.
 */
#include "foundation/documents/XMLUtilities.h"

#include <algorithm>

#include "foundation/errors/BaseException.h"

namespace dtm {

namespace {

XmlNode FindAttribute(const XmlNode& element, std::u16string_view name) {
  for (const auto& attribute : element.Attributes()) {
    if (attribute.LocalName() == name || attribute.Name() == name) return attribute;
  }
  return {};
}

// Takes the path by value, so siblings extend their own copies. For <a><b z='3'/></a> the entry is
// "/a/b/z:3" when starting from a. The start node is part of the path, so compare a document with
// a document and an element with an element.
void CollectAttributes(const XmlNode& node, std::u16string path, std::vector<std::u16string>& entries) {
  path += u"/" + node.Name();
  for (const auto& attribute : node.Attributes()) {
    entries.push_back(path + u"/" + attribute.Name() + u":" + attribute.Text());
  }
  for (const auto& child : node.Children()) {
    if (child.IsElement()) CollectAttributes(child, path, entries);
  }
}

std::vector<std::u16string> SortedAttributes(const XmlNode& node) {
  std::vector<std::u16string> entries;
  CollectAttributes(node, {}, entries);
  // Sorting removes the order but keeps duplicates: two equal elements give two equal entries, and
  // a tree with one of them differs.
  std::sort(entries.begin(), entries.end());
  return entries;
}

}  // namespace

namespace CXMLUtilities {

std::u16string GetNodeValue(const XmlNode& node, std::u16string_view query) { return node.Select(query).Text(); }

std::u16string GetNodeValueChecked(const XmlNode& node, std::u16string_view query) {
  const auto found = node.Select(query);
  if (!found) throw CBaseException(HERE, kErrorInvalidXPath, std::u16string(query));
  return found.Text();
}

std::u16string GetAttributeValue(const XmlNode& element, std::u16string_view name) {
  return FindAttribute(element, name).Text();
}

std::u16string GetAttributeValueChecked(const XmlNode& node, std::u16string_view query, std::u16string_view name) {
  const auto element = node.Select(query);
  // Covers an empty result as well as a found node of another kind, such as the document itself
  // for the query ".".
  if (!element.IsElement()) throw CBaseException(HERE, kErrorInvalidXPath, std::u16string(query));
  const auto attribute = FindAttribute(element, name);
  if (!attribute) throw CBaseException(HERE, kErrorMissingAttribute, std::u16string(name));
  return attribute.Text();
}

XmlNode InsertChildAfter(XmlNode parent, const XmlNode& child, std::span<const std::u16string_view> names) {
  const auto is_named = [names](const XmlNode& node) {
    return std::find(names.begin(), names.end(), node.Name()) != names.end() ||
           std::find(names.begin(), names.end(), node.LocalName()) != names.end();
  };
  // Stops at the first child that is neither a comment nor named, which includes text between
  // elements. Named children further back do not count.
  auto next = parent.FirstChild();
  while (next && (next.GetType() == XmlNode::Type::kComment || is_named(next))) next = next.NextSibling();
  return parent.InsertBefore(child, next);
}

bool HaveSameAttributes(const XmlNode& node, const XmlNode& other) {
  return SortedAttributes(node) == SortedAttributes(other);
}

}  // namespace CXMLUtilities

}  // namespace dtm
