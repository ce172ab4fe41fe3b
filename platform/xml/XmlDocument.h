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
class XmlTree;
struct XmlSource;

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
// and keep the whole document alive, with what was removed from it. An empty handle stands for a missing node, and
// every question to it returns nothing. An operation that can't be done raises ComError: E_POINTER for a change to an
// empty handle, E_INVALIDARG when the result would be no XML. Any number of threads may read a document while none
// changes it.
//
// Queries are paths such as `//Channel[@id='1']/fdt:Tag/@value`, relative to the node. A name without a prefix matches
// as it is written in the document, also in a default namespace; a prefix that was set with SetSelectionNamespaces
// matches by namespace, any other prefix as written. Positions count from 0. Never build a query from a value: see
// SelectAllWith.
//
// Namespaces belong to names, not to places: a node that moves keeps its namespace, and the written text has
// declarations where they are needed. SetAttribute(u"xmlns:fdt", ...) at the root declares a namespace once for the
// whole document.
class XmlNode {
 public:
  enum class Type { kNone, kElement, kAttribute, kText, kComment, kDocument, kOther };

  XmlNode() = default;

  explicit operator bool() const { return node_ != nullptr; }
  bool operator==(const XmlNode& other) const { return node_ == other.node_; }

  Type GetType() const;
  bool IsElement() const { return GetType() == Type::kElement; }
  std::u16string Name() const;       // as written, with its prefix
  std::u16string LocalName() const;  // without the prefix
  std::u16string Prefix() const;
  std::u16string NamespaceUri() const;
  // The text of an attribute, of a text node, or all text below an element.
  std::u16string Text() const;
  void SetText(std::u16string_view text);

  std::vector<XmlNode> Attributes() const;
  std::optional<std::u16string> Attribute(std::u16string_view name) const;
  // A name with a prefix needs `namespace_uri`, or a declaration of the prefix at the element or above. The names
  // `xmlns` and `xmlns:prefix` declare a namespace.
  void SetAttribute(std::u16string_view name, std::u16string_view value, std::u16string_view namespace_uri = {});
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

  // Makes an element of the same document, without a parent yet. Without `namespace_uri` it is in no namespace,
  // wherever it will stand. A name with a prefix needs `namespace_uri`.
  XmlNode CreateElement(std::u16string_view name, std::u16string_view namespace_uri = {}) const;
  // Makes a copy of the node with all below it. `local_name` gives the copy of an element another name; it has no
  // prefix, and the copy stays in its namespace.
  XmlNode Clone(std::u16string_view local_name = {}) const;

  // The next three return the inserted node. A node that has a parent is removed from there. A node of another document
  // is inserted as a copy.
  XmlNode Append(const XmlNode& child);
  XmlNode InsertBefore(const XmlNode& child, const XmlNode& next);
  XmlNode ReplaceWith(const XmlNode& other);
  // Appends a new element. Without `namespace_uri`, its name means what it would mean if it were written here.
  XmlNode AddElement(std::u16string_view name, std::u16string_view namespace_uri = {});
  void Remove();

  // The node as it would stand in a file, without the line that declares the version.
  std::u16string Xml() const;

 protected:
  XmlNode(std::shared_ptr<XmlTree> tree, _xmlNode* node) : tree_(std::move(tree)), node_(node) {}

  std::shared_ptr<XmlTree> tree_;
  _xmlNode* node_ = nullptr;

 private:
  friend class XmlSchemas;
  XmlNode Wrap(_xmlNode* node) const { return node ? XmlNode(tree_, node) : XmlNode(); }
  _xmlNode* Required() const;
  void CheckChild(const XmlNode& child, const XmlNode& replaced) const;
};

// A prefix for queries and the namespace that it stands for.
using XmlPrefix = std::pair<std::u16string, std::u16string>;

// Which other files a file may include as entities.
enum class XmlParts { kNone, kOfOwnFolder };

class XmlDocument : public XmlNode {
 public:
  // An empty document.
  XmlDocument();

  // White space between elements is dropped. An encoding that the text declares is ignored: the text is UTF-16. Raises
  // XmlParseError, also for a text that names other files to read or nests deeper than 256 elements. With schemas, the
  // document must follow the schemas of its namespaces, and missing attributes that have a default are added.
  static XmlDocument FromText(std::u16string_view text, const XmlSchemas* schemas = nullptr);
  // Reads a file in the same way, in the encoding that the file declares.
  static XmlDocument FromFile(const std::filesystem::path& path, const XmlSchemas* schemas = nullptr,
                              XmlParts parts = XmlParts::kNone);

  // The document behind `<?xml version="1.0"?>`.
  std::u16string XmlWithDeclaration() const;

  XmlNode Root() const;
  void SetSelectionNamespaces(std::span<const XmlPrefix> prefixes);
  // All namespaces that the document declares or uses.
  std::vector<std::u16string> Namespaces() const;

 private:
  explicit XmlDocument(std::shared_ptr<XmlTree> tree);
  static XmlDocument Read(const XmlSource& source, const XmlSchemas* schemas);
};

}  // namespace dtm
