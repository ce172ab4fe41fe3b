#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct _xmlNode;

namespace dtm {

class XmlSchemas;

// A text that is no XML, or that breaks its schema.
class XmlParseError : public std::runtime_error {
 public:
  struct Place {
    std::int32_t code = 0;
    std::int32_t line = 0;
    std::int32_t column = 0;
    std::int32_t position = 0;  // characters before the place
    std::u16string reason;
    std::u16string source_text;  // the line that holds the place
    std::u16string url;
  };

  explicit XmlParseError(Place place);
  const Place& Where() const { return place_; }

 private:
  Place place_;
};

// A node of a document: the document itself, an element, an attribute, a text or a comment. Handles are cheap to copy
// and keep the document alive; an empty handle says that there is no such node, and answers every question with
// nothing. What can't be done raises ComError: E_POINTER for a change to an empty handle, E_INVALIDARG for what would
// be no XML. A document belongs to one thread at a time.
//
// Queries are paths such as `//Channel[@id='1']/fdt:Tag/@value`, relative to the node. A name without a prefix matches
// as it is written in the document, also in a default namespace; a prefix that was declared for selection matches by
// namespace, any other as written. Positions count from 0. Never build a query from a value: see SelectAllWith.
class XmlNode {
 public:
  enum class Type { kNone, kElement, kAttribute, kText, kComment, kDocument, kOther };

  XmlNode() = default;

  explicit operator bool() const { return node_ != nullptr; }
  bool operator==(const XmlNode& other) const { return node_ == other.node_; }

  Type GetType() const;
  bool IsElement() const { return GetType() == Type::kElement; }
  std::u16string Name() const;       // as written, with its prefix
  std::u16string LocalName() const;  // without it
  std::u16string Prefix() const;
  std::u16string NamespaceUri() const;
  // The text of an attribute, of a text node, or all text below an element.
  std::u16string Text() const;
  void SetText(std::u16string_view text);

  std::vector<XmlNode> Attributes() const;
  std::optional<std::u16string> Attribute(std::u16string_view name) const;
  // The name may carry a prefix that is declared here or above; `xmlns` and `xmlns:prefix` declare one.
  void SetAttribute(std::u16string_view name, std::u16string_view value);
  bool RemoveAttribute(std::u16string_view name);

  XmlNode Parent() const;
  XmlNode FirstChild() const;
  XmlNode NextSibling() const;
  std::vector<XmlNode> Children() const;
  XmlNode Document() const;

  XmlNode Select(std::u16string_view query) const;
  std::vector<XmlNode> SelectAll(std::u16string_view query) const;
  // The selected elements whose attribute has this value.
  std::vector<XmlNode> SelectAllWith(std::u16string_view query, std::u16string_view attribute,
                                     std::u16string_view value) const;

  // A new node of the same document that has no parent yet. An element's name may carry a prefix for its namespace.
  XmlNode CreateElement(std::u16string_view name, std::u16string_view namespace_uri = {}) const;
  XmlNode CreateText(std::u16string_view text) const;
  XmlNode CreateComment(std::u16string_view text) const;
  XmlNode Clone() const;

  // Each gives the inserted node. A node that has a parent leaves it; one of another document arrives as a copy. The
  // declarations of its namespaces come along where they are needed.
  XmlNode Append(const XmlNode& child);
  XmlNode AddElement(std::u16string_view name, std::u16string_view namespace_uri = {}) {
    return Append(CreateElement(name, namespace_uri));
  }
  XmlNode InsertBefore(const XmlNode& child, const XmlNode& next);
  XmlNode ReplaceWith(const XmlNode& other);
  void Remove();

  // The node as it would stand in a file, without the line that declares version and encoding.
  std::u16string Xml() const;

 protected:
  struct Tree;
  XmlNode(std::shared_ptr<Tree> tree, _xmlNode* node) : tree_(std::move(tree)), node_(node) {}

  std::shared_ptr<Tree> tree_;
  _xmlNode* node_ = nullptr;

 private:
  friend class XmlSchemas;
  XmlNode Wrap(_xmlNode* node) const { return node ? XmlNode(tree_, node) : XmlNode(); }
  _xmlNode* Required() const;
  void CheckChild(const XmlNode& child, const XmlNode& replaced) const;
};

// A prefix for queries and the namespace that it stands for.
using XmlPrefix = std::pair<std::u16string, std::u16string>;

class XmlDocument : public XmlNode {
 public:
  // An empty document.
  XmlDocument();

  // White space between elements is dropped. External entities are never resolved, and the growth of inner ones is
  // limited. With schemas, the document must keep to those of its namespaces, and default attributes are filled in.
  static XmlDocument FromText(std::u16string_view text, const XmlSchemas* schemas = nullptr);
  static XmlDocument FromFile(const std::filesystem::path& path, const XmlSchemas* schemas = nullptr);

  XmlNode Root() const;
  void SetSelectionNamespaces(std::span<const XmlPrefix> prefixes);
  // All namespaces that the document declares.
  std::vector<std::u16string> Namespaces() const;

 private:
  explicit XmlDocument(std::shared_ptr<Tree> tree);
  static XmlDocument Parse(const std::string& bytes, const char* encoding, const std::u16string& url,
                           const XmlSchemas* schemas);
};

}  // namespace dtm
