/*
 * Reads, searches and changes XML through handles on libxml2's nodes. An XmlNode is a node pointer
 * together with the shared XmlTree that it belongs to, and an XmlDocument is the handle on the
 * document node. Text and files pass through Read, which parses them and lets the schemas complete
 * the result. Changes are checked first and then made by Unlink and Link, so a refused insertion
 * leaves the tree as it was. On an empty handle, reading gives empty results, while changes that
 * need a node raise ComError through Required.
 */
#include "platform/xml/XmlDocument.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/xml/XmlNames.h"
#include "platform/xml/XmlParser.h"
#include "platform/xml/XmlPointers.h"
#include "platform/xml/XmlQuery.h"
#include "platform/xml/XmlSchemas.h"
#include "platform/xml/XmlTree.h"
#include "platform/xml/XmlWriter.h"

namespace dtm {

namespace {

bool IsAttribute(const xmlNode* node) { return node->type == XML_ATTRIBUTE_NODE; }
bool IsDocument(const xmlNode* node) { return node->type == XML_DOCUMENT_NODE; }
// Whether the node has a type that can be inserted into a document.
bool IsContent(const xmlNode* node) {
  // A CDATA section is missing here although GetType calls it text, so it can be neither inserted
  // nor cloned.
  return node->type == XML_ELEMENT_NODE || node->type == XML_TEXT_NODE || node->type == XML_COMMENT_NODE;
}

// Compares prefixes, not namespace URIs: "a:x" does not find "b:x", even when both prefixes mean
// the same. Without a prefix, only an attribute without one matches.
xmlAttr* FindAttribute(const xmlNode* element, const XmlName& name) {
  for (xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
    const xmlChar* prefix = attribute->ns ? attribute->ns->prefix : nullptr;
    if (xmlStrEqual(attribute->name, name.Local()) && xmlStrEqual(prefix, name.Prefix())) return attribute;
  }
  return nullptr;
}

// Without `namespace_uri`, the name means what it would mean at `place`.
xmlNode* NewElement(XmlTree& tree, std::u16string_view name, std::u16string_view namespace_uri, const xmlNode* place) {
  const XmlName split(name);
  // xmlNewDocNode takes a name as it is, so the check has to come first.
  split.Check();
  xmlNode* element =
      xmlNewDocNode(tree.Document(), NamespaceFor(tree, split, namespace_uri, place), split.Local(), nullptr);
  if (!element) throw std::bad_alloc();
  return element;
}

}  // namespace

// The base class is initialized before `place_`, so the reason is read before `place` is moved.
XmlParseError::XmlParseError(Place place) : std::runtime_error(ToUtf8(place.reason)), place_(std::move(place)) {}

XmlNode::Type XmlNode::GetType() const {
  if (!node_) return Type::kNone;
  switch (node_->type) {
    case XML_ELEMENT_NODE:
      return Type::kElement;
    case XML_ATTRIBUTE_NODE:
      return Type::kAttribute;
    case XML_TEXT_NODE:
    case XML_CDATA_SECTION_NODE:
      return Type::kText;
    case XML_COMMENT_NODE:
      return Type::kComment;
    case XML_DOCUMENT_NODE:
      return Type::kDocument;
    default:
      return Type::kOther;
  }
}

std::u16string XmlNode::Name() const {
  switch (GetType()) {
    case Type::kNone:
      return {};
    case Type::kText:
      return u"#text";
    case Type::kComment:
      return u"#comment";
    case Type::kDocument:
      return u"#document";
    default:
      // For kOther, prefix and local name are both empty, and so is the result.
      const auto prefix = Prefix();
      return prefix.empty() ? LocalName() : prefix + u":" + LocalName();
  }
}

std::u16string XmlNode::LocalName() const {
  return IsElement() || GetType() == Type::kAttribute ? FromChars(node_->name) : std::u16string();
}

std::u16string XmlNode::Prefix() const {
  // An attribute has `ns` at the same place as an element, but a document has other fields there.
  // Hence the type is tested before `ns` is read.
  const bool has_namespace = (IsElement() || GetType() == Type::kAttribute) && node_->ns;
  return has_namespace ? FromChars(node_->ns->prefix) : std::u16string();
}

std::u16string XmlNode::NamespaceUri() const {
  const bool has_namespace = (IsElement() || GetType() == Type::kAttribute) && node_->ns;
  return has_namespace ? FromChars(node_->ns->href) : std::u16string();
}

std::u16string XmlNode::Text() const {
  if (!node_) return {};
  // Joins the text of all levels, so <a>x<b>y</b></a> gives "xy". The string is a new one that the
  // caller must free.
  xmlChar* content = xmlNodeGetContent(node_);
  auto text = FromChars(content);
  xmlFree(content);
  return text;
}

void XmlNode::SetText(std::u16string_view text) {
  Required();
  const auto content = ToXmlText(text);
  switch (GetType()) {
    case Type::kAttribute:
      // An attribute is written through its element, which a handle on a removed attribute no
      // longer has.
      if (!node_->parent) RefuseChange(u"The attribute was removed");
      xmlSetNsProp(node_->parent, node_->ns, node_->name, Chars(content));
      break;
    // Child elements go too, not only text. They are unlinked and not freed, because other handles
    // may still point at them.
    case Type::kElement:
      while (node_->children) tree_->Unlink(node_->children);
      // In an element, xmlNodeSetContent would take "&" for the start of an entity, while
      // xmlNewDocText takes the text literally. An empty text leaves the element without children.
      if (!content.empty()) Link(node_, tree_->Keep(xmlNewDocText(node_->doc, Chars(content))), nullptr);
      break;
    case Type::kComment:
      // XML forbids "--" inside a comment, and a final "-" would run into the closing mark as
      // "--->".
      if (text.find(u"--") != text.npos || text.ends_with(u'-')) RefuseChange(u"A comment can't hold \"--\"");
      [[fallthrough]];
    case Type::kText:
      xmlNodeSetContent(node_, Chars(content));
      break;
    default:
      RefuseChange(u"The node holds no text");
  }
}

// Namespace declarations are not among them, since libxml2 keeps those in `nsDef`.
std::vector<XmlNode> XmlNode::Attributes() const {
  std::vector<XmlNode> result;
  if (!IsElement()) return result;
  for (xmlAttr* a = node_->properties; a; a = a->next) result.push_back(Wrap(reinterpret_cast<xmlNode*>(a)));
  return result;
}

// Tells a missing attribute, which gives nullopt, from one with an empty value.
std::optional<std::u16string> XmlNode::Attribute(std::u16string_view name) const {
  xmlAttr* attribute = IsElement() ? FindAttribute(node_, XmlName(name)) : nullptr;
  if (!attribute) return std::nullopt;
  return Wrap(reinterpret_cast<xmlNode*>(attribute)).Text();
}

void XmlNode::SetAttribute(std::u16string_view name, std::u16string_view value, std::u16string_view namespace_uri) {
  Required();
  if (!IsElement()) RefuseChange(u"Only an element has attributes");
  const XmlName split(name);
  split.Check();
  // These two forms are declarations and not attributes for libxml2, so they must branch off
  // before xmlSetNsProp.
  if (name == u"xmlns") return DeclareNamespace(*tree_, node_, nullptr, value);
  if (name.starts_with(u"xmlns:")) return DeclareNamespace(*tree_, node_, split.Local(), value);
  // The default namespace does not apply to attributes, so a URI without a prefix could not be
  // expressed.
  if (!split.Prefix() && !namespace_uri.empty()) RefuseChange(u"An attribute has its namespace by a prefix");

  xmlNs* space = split.Prefix() ? NamespaceFor(*tree_, split, namespace_uri, node_) : nullptr;
  // A URI implies a prefix here, as the other case was refused above, so `space` comes from
  // NamespaceFor.
  if (!namespace_uri.empty()) CheckMeaning(node_, split.Prefix(), space->href);
  xmlSetNsProp(node_, space, split.Local(), Chars(ToXmlText(value)));
}

bool XmlNode::RemoveAttribute(std::u16string_view name) {
  xmlAttr* attribute = IsElement() ? FindAttribute(node_, XmlName(name)) : nullptr;
  if (attribute) tree_->Unlink(reinterpret_cast<xmlNode*>(attribute));
  return attribute != nullptr;
}

XmlNode XmlNode::Parent() const { return node_ ? Wrap(node_->parent) : XmlNode(); }
XmlNode XmlNode::FirstChild() const {
  // An attribute has its value as child nodes in libxml2; they are not shown to callers.
  return IsElement() || GetType() == Type::kDocument ? Wrap(node_->children) : XmlNode();
}
// The `next` of an attribute is another attribute, which is no sibling in the sense of XML.
XmlNode XmlNode::NextSibling() const { return node_ && !IsAttribute(node_) ? Wrap(node_->next) : XmlNode(); }

std::vector<XmlNode> XmlNode::Children() const {
  std::vector<XmlNode> result;
  for (auto child = FirstChild(); child; child = child.NextSibling()) result.push_back(child);
  return result;
}

XmlNode XmlNode::Document() const { return node_ ? Wrap(reinterpret_cast<xmlNode*>(tree_->Document())) : XmlNode(); }

XmlNode XmlNode::Select(std::u16string_view query) const {
  if (!node_) return {};
  // The prefixes in a query are those set by SetSelectionNamespaces, not the ones that the
  // document declares.
  const auto found = RunQuery(query, node_, tree_->prefixes);
  return found.empty() ? XmlNode() : Wrap(found.front());
}

std::vector<XmlNode> XmlNode::SelectAll(std::u16string_view query) const {
  std::vector<XmlNode> result;
  if (!node_) return result;
  for (xmlNode* found : RunQuery(query, node_, tree_->prefixes)) result.push_back(Wrap(found));
  return result;
}

std::vector<XmlNode> XmlNode::SelectAllWith(std::u16string_view query, std::u16string_view attribute,
                                            std::u16string_view value) const {
  auto nodes = SelectAll(query);
  // A node without the attribute gives nullopt, which equals no value, so it is dropped even when
  // `value` is empty.
  std::erase_if(nodes, [&](const XmlNode& node) { return node.Attribute(attribute) != value; });
  return nodes;
}

_xmlNode* XmlNode::Required() const {
  if (!node_) throw ComError(E_POINTER);
  return node_;
}

XmlNode XmlNode::CreateElement(std::u16string_view name, std::u16string_view namespace_uri) const {
  Required();
  return Wrap(tree_->Keep(NewElement(*tree_, name, namespace_uri, nullptr)));
}

XmlNode XmlNode::Clone(std::u16string_view local_name) const {
  if (!IsContent(Required())) RefuseChange(u"The node can't be cloned");
  const XmlName name(local_name);
  if (!local_name.empty()) name.Check();
  // The new name replaces only the local part, so it may bring no prefix, and only an element can
  // take it.
  if (!local_name.empty() && (name.Prefix() || !IsElement())) RefuseChange(u"The copy can't have the name");
  xmlNode* copy = tree_->Copy(node_);
  if (!local_name.empty()) xmlNodeSetName(copy, name.Local());
  return Wrap(copy);
}

// Raises ComError when `child` can't stand below this node, in place of `replaced` if that is not empty.
void XmlNode::CheckChild(const XmlNode& child, const XmlNode& replaced) const {
  Required();
  const bool is_document = GetType() == Type::kDocument;
  // Text can't stand directly below a document, but a comment can.
  const bool can_stand = IsContent(child.Required()) && (is_document ? child.GetType() != Type::kText : IsElement());
  if (!can_stand) RefuseChange(u"The node can't stand there");
  // A node without children can't be an ancestor, so the walk up to the document is spared for it.
  const bool may_hold_this = child.node_->children || child == *this;
  for (const xmlNode* node = may_hold_this ? node_ : nullptr; node; node = node->parent) {
    if (node == child.node_) RefuseChange(u"A node can't stand inside itself");
  }
  if (is_document && child.IsElement()) {
    const xmlNode* root = xmlDocGetRootElement(tree_->Document());
    // Moving the present root or replacing it leaves one root, so both are allowed.
    if (root && root != child.node_ && root != replaced.node_) RefuseChange(u"A document has one root element");
  }
}

XmlNode XmlNode::Append(const XmlNode& child) { return InsertBefore(child, {}); }

// An empty `next` puts the child at the end. Use the returned node from here on: a child of
// another tree is copied, and `child` then still means the original, which was taken out of its
// tree.
XmlNode XmlNode::InsertBefore(const XmlNode& child, const XmlNode& next) {
  CheckChild(child, {});
  if (next && next.node_->parent != node_) RefuseChange(u"The next node stands elsewhere");
  // The child already stands there. Unlinking it would take away the very node that marks the
  // place.
  if (child == next) return child;

  xmlNode* node = child.tree_ == tree_ ? child.node_ : tree_->Copy(child.node_);
  // A node leaves its old place before it is linked, also when it only moves within the same
  // parent.
  if (child.node_->parent) child.tree_->Unlink(child.node_);
  Link(node_, node, next.node_);
  return Wrap(node);
}

XmlNode XmlNode::AddElement(std::u16string_view name, std::u16string_view namespace_uri) {
  const bool is_full = IsDocument(Required()) && xmlDocGetRootElement(tree_->Document());
  if (is_full || (!IsElement() && !IsDocument(node_))) RefuseChange(u"The element can't stand there");
  // Unlike CreateElement, this knows the parent, so a name without a URI gets its meaning there.
  xmlNode* added = NewElement(*tree_, name, namespace_uri, node_);
  Link(node_, added, nullptr);
  return Wrap(added);
}

XmlNode XmlNode::ReplaceWith(const XmlNode& other) {
  auto parent = Parent();
  // Checked before Remove, so a refusal changes nothing. A node without a parent gives an empty
  // `parent`, which raises ComError here.
  parent.CheckChild(other, *this);
  if (*this == other) return other;
  auto next = NextSibling();
  // With the children a, b, c, replacing a by b takes c as the next node and leaves b, c.
  if (next == other) next = next.NextSibling();
  Remove();
  return parent.InsertBefore(other, next);
}

void XmlNode::Remove() {
  if (!Required()->parent) RefuseChange(u"The node has no parent");
  // The node itself lives on and can be inserted again through its handle.
  tree_->Unlink(node_);
}

std::u16string XmlNode::Xml() const { return node_ ? WriteXml(node_) : std::u16string(); }

XmlDocument::XmlDocument() : XmlDocument(std::make_shared<XmlTree>(xmlNewDoc(nullptr))) {}

// `tree` is copied and not moved, because the other argument reads it too and the order of
// evaluation is not fixed.
XmlDocument::XmlDocument(std::shared_ptr<XmlTree> tree) : XmlNode(tree, reinterpret_cast<xmlNode*>(tree->Document())) {}

XmlDocument XmlDocument::FromText(std::u16string_view text, const XmlSchemas* schemas) {
  // The bytes are UTF-8 now, whatever encoding the text's own declaration names.
  return Read({.bytes = ToUtf8(text), .is_utf8 = true}, schemas);
}

XmlDocument XmlDocument::FromFile(const std::filesystem::path& path, const XmlSchemas* schemas, XmlParts parts) {
  std::ifstream file(path, std::ios::binary);
  std::ostringstream content;
  content << file.rdbuf();
  const auto url = path.u16string();
  // An empty file sets only the failbit of `content`, so bad() lets it through to the parser. A
  // file that did not open is caught by `!file`.
  if (!file || content.bad()) throw XmlParseError({.reason = u"The file can't be read", .url = url});
  // The path is made absolute first, as the parent of a bare "a.xml" would be empty, just like the
  // folder for kNone.
  const auto folder =
      parts == XmlParts::kNone ? std::filesystem::path() : std::filesystem::absolute(path).parent_path();
  return Read({.bytes = content.str(), .url = url, .folder = folder}, schemas);
}

XmlDocument XmlDocument::Read(const XmlSource& source, const XmlSchemas* schemas) {
  XmlDocument document(std::make_shared<XmlTree>(source.Parse().release()));
  if (schemas) {
    try {
      // When Complete declines, the source is parsed anew without schemas, so nothing that it did
      // to the first document remains.
      if (!schemas->Complete(document)) return Read(source, nullptr);
    } catch (const XmlParseError& error) {
      const auto& place = error.Where();
      // Raised again so that the place is told in terms of the source.
      throw XmlParseError(source.PlaceAt(place.code, place.line, place.column, place.reason));
    }
  }
  return document;
}

std::u16string XmlDocument::XmlWithDeclaration() const { return u"<?xml version=\"1.0\"?>" + Xml(); }

XmlNode XmlDocument::Root() const {
  for (auto child = FirstChild(); child; child = child.NextSibling()) {
    // Comments may stand before the root element and are passed over.
    if (child.IsElement()) return child;
  }
  return {};
}

void XmlDocument::SetSelectionNamespaces(std::span<const XmlPrefix> prefixes) {
  // Replaces the earlier prefixes, for all handles that share this tree.
  tree_->prefixes.assign(prefixes.begin(), prefixes.end());
}

std::vector<std::u16string> XmlDocument::Namespaces() const {
  std::vector<std::u16string> uris;
  const auto add = [&uris](const xmlNs* space) {
    // xmlns="" has an empty URI and names no namespace.
    if (!space || !*space->href) return;
    auto uri = FromChars(space->href);
    if (std::find(uris.begin(), uris.end(), uri) == uris.end()) uris.push_back(std::move(uri));
  };
  const xmlNode* const root = xmlDocGetRootElement(tree_->Document());
  for (const xmlNode* node = root; node; node = NextBelow(node, root)) {
    if (node->type != XML_ELEMENT_NODE) continue;
    add(node->ns);
    // Declarations count even when nothing uses them. <a xmlns="urn:1" xmlns:p="urn:2"/> gives
    // "urn:1" from the element itself and then "urn:2" from here, each once.
    for (const xmlNs* declared = node->nsDef; declared; declared = declared->next) add(declared);
    for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) add(attribute->ns);
  }
  return uris;
}

}  // namespace dtm
