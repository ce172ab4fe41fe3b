#include "platform/xml/XmlDocument.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/xml/XmlParser.h"
#include "platform/xml/XmlPointers.h"
#include "platform/xml/XmlQuery.h"
#include "platform/xml/XmlSchemas.h"
#include "platform/xml/XmlTree.h"
#include "platform/xml/XmlWriter.h"

namespace dtm {

namespace {

std::u16string FromChars(const xmlChar* text) {
  return text ? FromUtf8(reinterpret_cast<const char*>(text)) : std::u16string();
}

// A document can't hold every character: what XML forbids shows as U+FFFD.
std::string ToXmlText(std::u16string_view text) {
  const auto is_forbidden = [](char16_t c) {
    return (c < 0x20 && c != u'\t' && c != u'\n' && c != u'\r') || c >= 0xFFFE;
  };
  if (std::none_of(text.begin(), text.end(), is_forbidden)) return ToUtf8(text);
  std::u16string clean(text);
  std::replace_if(clean.begin(), clean.end(), is_forbidden, u'\xFFFD');
  return ToUtf8(clean);
}

[[noreturn]] void Refuse(std::u16string reason) { throw ComError(E_INVALIDARG, {.description = std::move(reason)}); }

bool IsAttribute(const xmlNode* node) { return node->type == XML_ATTRIBUTE_NODE; }
bool IsDocument(const xmlNode* node) { return node->type == XML_DOCUMENT_NODE; }
// What a document can be built from.
bool IsContent(const xmlNode* node) {
  return node->type == XML_ELEMENT_NODE || node->type == XML_TEXT_NODE || node->type == XML_COMMENT_NODE;
}

struct SplitName {
  explicit SplitName(std::u16string_view name) : local(ToUtf8(name)) {
    const auto colon = local.find(':');
    if (colon == local.npos) return;
    prefix = local.substr(0, colon);
    local.erase(0, colon + 1);
  }

  void Check() const {
    const bool is_name = xmlValidateNCName(Chars(local), 0) == 0 && (!Prefix() || xmlValidateNCName(Prefix(), 0) == 0);
    if (!is_name) Refuse(u"Not a name: " + FromUtf8(prefix.empty() ? local : prefix + ":" + local));
  }
  const xmlChar* Prefix() const { return prefix.empty() ? nullptr : Chars(prefix); }

  std::string prefix;
  std::string local;
};

// The namespace of a name that shall stand at this place: the one given, else what the prefix stands for there.
xmlNs* NamespaceFor(XmlTree& tree, const SplitName& name, std::u16string_view uri, const xmlNode* place) {
  const auto* xml_uri = reinterpret_cast<const char*>(XML_XML_NAMESPACE);
  const auto given = name.prefix == "xml" && uri.empty() ? xml_uri : ToXmlText(uri);
  const bool is_reserved = name.prefix == "xmlns" || given == "http://www.w3.org/2000/xmlns/";
  if (is_reserved || (name.prefix == "xml") != (given == xml_uri)) Refuse(u"The namespace has a meaning of its own");
  xmlNs* space = given.empty() ? FindNamespace(place, name.Prefix()) : tree.Namespace(name.Prefix(), Chars(given));
  if (name.Prefix() && !space) Refuse(u"The prefix is not declared: " + FromUtf8(name.prefix));
  return space;
}

xmlAttr* FindAttribute(const xmlNode* element, const SplitName& name) {
  for (xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
    const xmlChar* prefix = attribute->ns ? attribute->ns->prefix : nullptr;
    if (xmlStrEqual(attribute->name, Chars(name.local)) && xmlStrEqual(prefix, name.Prefix())) return attribute;
  }
  return nullptr;
}

// Refuses what would let the element say two things about one prefix.
void CheckMeaning(const xmlNode* element, const xmlNs* space) {
  const auto known = FindDeclaration(element, space->prefix);
  if (known && !(*known && xmlStrEqual((*known)->href, space->href))) {
    Refuse(u"The prefix stands for another namespace: " + FromChars(space->prefix));
  }
}

xmlNode* NewElement(XmlTree& tree, std::u16string_view name, std::u16string_view namespace_uri, const xmlNode* place) {
  const SplitName split(name);
  split.Check();
  xmlNs* space = NamespaceFor(tree, split, namespace_uri, place);
  xmlNode* element = xmlNewDocNode(tree.Document(), space, Chars(split.local), nullptr);
  if (!element) throw std::bad_alloc();
  return element;
}

// Writes a declaration at an element. One that is in no namespace joins a default namespace that it declares.
void Declare(XmlTree& tree, xmlNode* element, const std::string& prefix, std::u16string_view uri) {
  const auto text = ToXmlText(uri);
  if (!prefix.empty()) NamespaceFor(tree, SplitName(FromUtf8(prefix + ":x")), uri, nullptr);
  const xmlChar* name = prefix.empty() ? nullptr : Chars(prefix);
  const auto known = FindDeclaration(element, name);
  if (known && xmlStrEqual(*known ? (*known)->href : Chars(""), Chars(text))) return;
  const bool joins = !name && !element->ns;
  if (known && !joins) Refuse(u"The prefix is declared already: " + FromUtf8(prefix));
  if (joins) {
    element->ns = tree.Namespace(nullptr, Chars(text));
  } else {
    xmlNewNs(element, Chars(text), name);
  }
}

std::string CommentText(std::u16string_view text) {
  if (text.find(u"--") != text.npos || text.ends_with(u'-')) Refuse(u"A comment can't hold \"--\"");
  return ToXmlText(text);
}

}  // namespace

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
      const auto prefix = Prefix();
      return prefix.empty() ? LocalName() : prefix + u":" + LocalName();
  }
}

std::u16string XmlNode::LocalName() const {
  return IsElement() || GetType() == Type::kAttribute ? FromChars(node_->name) : std::u16string();
}

std::u16string XmlNode::Prefix() const {
  const bool has_namespace = (IsElement() || GetType() == Type::kAttribute) && node_->ns;
  return has_namespace ? FromChars(node_->ns->prefix) : std::u16string();
}

std::u16string XmlNode::NamespaceUri() const {
  const bool has_namespace = (IsElement() || GetType() == Type::kAttribute) && node_->ns;
  return has_namespace ? FromChars(node_->ns->href) : std::u16string();
}

std::u16string XmlNode::Text() const {
  if (!node_) return {};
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
      if (!node_->parent) Refuse(u"The attribute was removed");
      xmlSetNsProp(node_->parent, node_->ns, node_->name, Chars(content));
      break;
    case Type::kElement:
      while (node_->children) tree_->Unlink(node_->children);
      if (!content.empty()) Link(node_, tree_->Keep(xmlNewDocText(node_->doc, Chars(content))), nullptr);
      break;
    case Type::kComment:
      CommentText(text);
      [[fallthrough]];
    case Type::kText:
      xmlNodeSetContent(node_, Chars(content));
      break;
    default:
      Refuse(u"The node holds no text");
  }
}

std::vector<XmlNode> XmlNode::Attributes() const {
  std::vector<XmlNode> result;
  if (!IsElement()) return result;
  for (xmlAttr* a = node_->properties; a; a = a->next) result.push_back(Wrap(reinterpret_cast<xmlNode*>(a)));
  return result;
}

std::optional<std::u16string> XmlNode::Attribute(std::u16string_view name) const {
  xmlAttr* attribute = IsElement() ? FindAttribute(node_, SplitName(name)) : nullptr;
  if (!attribute) return std::nullopt;
  return Wrap(reinterpret_cast<xmlNode*>(attribute)).Text();
}

void XmlNode::SetAttribute(std::u16string_view name, std::u16string_view value, std::u16string_view namespace_uri) {
  Required();
  if (!IsElement()) Refuse(u"Only an element has attributes");
  const SplitName split(name);
  split.Check();
  if (name == u"xmlns") return Declare(*tree_, node_, {}, value);
  if (split.prefix == "xmlns") return Declare(*tree_, node_, split.local, value);

  xmlNs* space = nullptr;
  if (split.Prefix()) space = NamespaceFor(*tree_, split, namespace_uri, node_);
  if (!split.Prefix() && !namespace_uri.empty()) Refuse(u"An attribute has its namespace by a prefix");
  if (space) CheckMeaning(node_, space);
  xmlSetNsProp(node_, space, Chars(split.local), Chars(ToXmlText(value)));
}

bool XmlNode::RemoveAttribute(std::u16string_view name) {
  xmlAttr* attribute = IsElement() ? FindAttribute(node_, SplitName(name)) : nullptr;
  if (attribute) tree_->Unlink(reinterpret_cast<xmlNode*>(attribute));
  return attribute != nullptr;
}

XmlNode XmlNode::Parent() const { return node_ ? Wrap(node_->parent) : XmlNode(); }
XmlNode XmlNode::FirstChild() const {
  return IsElement() || GetType() == Type::kDocument ? Wrap(node_->children) : XmlNode();
}
XmlNode XmlNode::NextSibling() const { return node_ && !IsAttribute(node_) ? Wrap(node_->next) : XmlNode(); }

std::vector<XmlNode> XmlNode::Children() const {
  std::vector<XmlNode> result;
  for (auto child = FirstChild(); child; child = child.NextSibling()) result.push_back(child);
  return result;
}

XmlNode XmlNode::Document() const { return node_ ? Wrap(reinterpret_cast<xmlNode*>(tree_->Document())) : XmlNode(); }

XmlNode XmlNode::Select(std::u16string_view query) const {
  if (!node_) return {};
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

XmlNode XmlNode::CreateText(std::u16string_view text) const {
  Required();
  return Wrap(tree_->Keep(xmlNewDocText(tree_->Document(), Chars(ToXmlText(text)))));
}

XmlNode XmlNode::CreateComment(std::u16string_view text) const {
  Required();
  return Wrap(tree_->Keep(xmlNewDocComment(tree_->Document(), Chars(CommentText(text)))));
}

XmlNode XmlNode::Clone(std::u16string_view local_name) const {
  if (!IsContent(Required())) Refuse(u"The node can't be cloned");
  const SplitName name(local_name);
  if (!local_name.empty()) name.Check();
  if (!local_name.empty() && (name.Prefix() || !IsElement())) Refuse(u"The copy can't have the name");
  xmlNode* copy = tree_->Copy(node_);
  if (!local_name.empty()) xmlNodeSetName(copy, Chars(name.local));
  return Wrap(copy);
}

// Refuses a child that can't stand below this node, be it in the place of `replaced`.
void XmlNode::CheckChild(const XmlNode& child, const XmlNode& replaced) const {
  Required();
  const bool is_document = GetType() == Type::kDocument;
  const bool can_stand = IsContent(child.Required()) && (is_document ? child.GetType() != Type::kText : IsElement());
  if (!can_stand) Refuse(u"The node can't stand there");
  for (const xmlNode* node = child.node_->children ? node_ : nullptr; node; node = node->parent) {
    if (node == child.node_) Refuse(u"A node can't stand inside itself");
  }
  if (is_document && child.IsElement()) {
    const xmlNode* root = xmlDocGetRootElement(tree_->Document());
    if (root && root != child.node_ && root != replaced.node_) Refuse(u"A document has one root element");
  }
}

XmlNode XmlNode::Append(const XmlNode& child) { return InsertBefore(child, {}); }

XmlNode XmlNode::InsertBefore(const XmlNode& child, const XmlNode& next) {
  CheckChild(child, {});
  if (next && next.node_->parent != node_) Refuse(u"The next node stands elsewhere");
  if (child == next) return child;

  xmlNode* node = child.tree_ == tree_ ? child.node_ : tree_->Copy(child.node_);
  if (child.node_->parent) child.tree_->Unlink(child.node_);
  Link(node_, node, next.node_);
  return Wrap(node);
}

XmlNode XmlNode::AddElement(std::u16string_view name, std::u16string_view namespace_uri) {
  const bool is_full = IsDocument(Required()) && xmlDocGetRootElement(tree_->Document());
  if (is_full || (!IsElement() && !IsDocument(node_))) Refuse(u"The element can't stand there");
  xmlNode* added = NewElement(*tree_, name, namespace_uri, node_);
  Link(node_, added, nullptr);
  return Wrap(added);
}

XmlNode XmlNode::ReplaceWith(const XmlNode& other) {
  auto parent = Parent();
  parent.CheckChild(other, *this);
  if (*this == other) return other;
  auto next = NextSibling();
  if (next == other) next = next.NextSibling();
  Remove();
  return parent.InsertBefore(other, next);
}

void XmlNode::Remove() {
  if (!Required()->parent) Refuse(u"The node has no parent");
  tree_->Unlink(node_);
}

std::u16string XmlNode::Xml() const { return node_ ? WriteXml(node_) : std::u16string(); }

XmlDocument::XmlDocument() : XmlDocument(std::make_shared<XmlTree>(xmlNewDoc(nullptr))) {}

XmlDocument::XmlDocument(std::shared_ptr<XmlTree> tree) : XmlNode(tree, reinterpret_cast<xmlNode*>(tree->Document())) {}

XmlDocument XmlDocument::FromText(std::u16string_view text, const XmlSchemas* schemas) {
  return Read({.bytes = ToUtf8(text), .is_utf8 = true}, schemas);
}

XmlDocument XmlDocument::FromFile(const std::filesystem::path& path, const XmlSchemas* schemas) {
  std::ifstream file(path, std::ios::binary);
  std::ostringstream content;
  content << file.rdbuf();
  const auto url = path.u16string();
  if (!file) throw XmlParseError({.reason = u"The file can't be read", .url = url});
  return Read({.bytes = content.str(), .url = url}, schemas);
}

XmlDocument XmlDocument::Read(const XmlSource& source, const XmlSchemas* schemas) {
  XmlDocument document(std::make_shared<XmlTree>(source.Parse().release()));
  if (schemas) {
    try {
      schemas->Complete(document);
    } catch (const XmlParseError& error) {
      const auto& place = error.Where();
      throw XmlParseError(source.PlaceAt(place.code, place.line, place.column, place.reason));
    }
  }
  return document;
}

std::u16string XmlDocument::XmlWithDeclaration() const { return u"<?xml version=\"1.0\"?>" + Xml(); }

XmlNode XmlDocument::Root() const {
  for (auto child = FirstChild(); child; child = child.NextSibling()) {
    if (child.IsElement()) return child;
  }
  return {};
}

void XmlDocument::SetSelectionNamespaces(std::span<const XmlPrefix> prefixes) {
  tree_->prefixes.assign(prefixes.begin(), prefixes.end());
}

std::vector<std::u16string> XmlDocument::Namespaces() const {
  std::vector<std::u16string> uris;
  const auto add = [&uris](const xmlNs* space) {
    if (!space || !*space->href) return;
    auto uri = FromChars(space->href);
    if (std::find(uris.begin(), uris.end(), uri) == uris.end()) uris.push_back(std::move(uri));
  };
  const xmlNode* const root = xmlDocGetRootElement(tree_->Document());
  for (const xmlNode* node = root; node; node = NextBelow(node, root)) {
    if (node->type != XML_ELEMENT_NODE) continue;
    add(node->ns);
    for (const xmlNs* declared = node->nsDef; declared; declared = declared->next) add(declared);
    for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) add(attribute->ns);
  }
  return uris;
}

}  // namespace dtm
