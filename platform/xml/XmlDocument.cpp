#include "platform/xml/XmlDocument.h"

#include <algorithm>
#include <fstream>
#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/tree.h>
#include <libxml/xmlsave.h>
#include <sstream>

#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/xml/XmlPointers.h"
#include "platform/xml/XmlQuery.h"
#include "platform/xml/XmlSchemas.h"

namespace dtm {

namespace {

using ParserPtr = XmlPointer<xmlParserCtxt, xmlFreeParserCtxt>;
using NodePtr = XmlPointer<xmlNode, xmlFreeNode>;
using BufferPtr = XmlPointer<xmlBuffer, xmlBufferFree>;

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
xmlDoc* DocumentOf(xmlNode* node) { return IsDocument(node) ? reinterpret_cast<xmlDoc*>(node) : node->doc; }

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

xmlAttr* FindAttribute(const xmlNode* element, const SplitName& name) {
  for (xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
    const xmlChar* prefix = attribute->ns ? attribute->ns->prefix : nullptr;
    if (xmlStrEqual(attribute->name, Chars(name.local)) && xmlStrEqual(prefix, name.Prefix())) return attribute;
  }
  return nullptr;
}

std::string CommentText(std::u16string_view text) {
  if (text.find(u"--") != text.npos || text.ends_with(u'-')) Refuse(u"A comment can't hold \"--\"");
  return ToXmlText(text);
}

void DropBlankTexts(xmlNode* parent) {
  for (xmlNode* child = parent->children; child;) {
    xmlNode* next = child->next;
    if (child->type == XML_ELEMENT_NODE) DropBlankTexts(child);
    if (child->type == XML_TEXT_NODE && xmlIsBlankNode(child)) {
      xmlUnlinkNode(child);
      xmlFreeNode(child);
    }
    child = next;
  }
}

// An external entity is never declared, so that nothing can refer to it.
void DeclareInnerEntity(void* context, const xmlChar* name, int type, const xmlChar* public_id,
                        const xmlChar* system_id, xmlChar* content) {
  const bool is_inner = type == XML_INTERNAL_GENERAL_ENTITY || type == XML_INTERNAL_PARAMETER_ENTITY;
  if (is_inner) xmlSAX2EntityDecl(context, name, type, public_id, system_id, content);
}

// What a parser reads, and the first error in it; the later ones mostly follow from that.
struct Reading {
  XmlParseError::Place PlaceAt(std::int32_t code, std::int32_t line, std::int32_t column, std::u16string reason) const {
    const std::string_view text = bytes;
    std::size_t start = 0;
    for (std::int32_t i = 1; i < line && start < text.size(); ++i) {
      start = std::min(text.find('\n', start), text.size() - 1) + 1;
    }
    const auto before = static_cast<std::int32_t>(FromUtf8(text.substr(0, start)).size());
    const auto source_text = text.substr(start, text.find_first_of("\r\n", start) - start);
    return {code, line, column, before + std::max(0, column - 1), std::move(reason), FromUtf8(source_text), url};
  }

  const std::string& bytes;
  const std::u16string& url;
  std::optional<XmlParseError::Place> failure;
};

void KeepFirstError(void* context, xmlError* error) {
  auto& reading = *static_cast<Reading*>(static_cast<xmlParserCtxt*>(context)->_private);
  const bool is_unbound_name = error->domain == XML_FROM_NAMESPACE && error->code >= XML_NS_ERR_XML_NAMESPACE;
  if (reading.failure || (error->level != XML_ERR_FATAL && !is_unbound_name)) return;
  reading.failure = reading.PlaceAt(error->code, error->line, error->int2, FromUtf8(error->message));
}

// Puts a node that has no parent before `next`, or at the end. The library's own operation would melt neighbouring
// texts together and leave handles to them behind.
void Link(xmlNode* parent, xmlNode* node, xmlNode* next) {
  node->parent = parent;
  node->next = next;
  node->prev = next ? next->prev : parent->last;
  (node->prev ? node->prev->next : parent->children) = node;
  (next ? next->prev : parent->last) = node;
}

void AddNamespaces(const xmlNode* node, std::vector<std::u16string>& uris) {
  for (; node; node = node->next) {
    if (node->type != XML_ELEMENT_NODE) continue;
    for (const xmlNs* declared = node->nsDef; declared; declared = declared->next) {
      auto uri = FromChars(declared->href);
      if (std::find(uris.begin(), uris.end(), uri) == uris.end()) uris.push_back(std::move(uri));
    }
    AddNamespaces(node->children, uris);
  }
}

std::string Serialize(xmlNode* node) {
  const BufferPtr buffer(xmlBufferCreate());
  xmlSaveCtxt* context = xmlSaveToBuffer(buffer.get(), "UTF-8", XML_SAVE_NO_DECL | XML_SAVE_AS_XML);
  if (!buffer || !context) throw std::bad_alloc();
  xmlSaveTree(context, node);
  xmlSaveClose(context);
  return reinterpret_cast<const char*>(xmlBufferContent(buffer.get()));
}

}  // namespace

struct XmlNode::Tree {
  explicit Tree(xmlDoc* owned) : document(owned) {
    if (!document) throw std::bad_alloc();
    // Without an encoding, the library writes every letter beyond ASCII as a number.
    if (!document->encoding) document->encoding = xmlStrdup(Chars("UTF-8"));
  }
  Tree(const Tree&) = delete;
  Tree& operator=(const Tree&) = delete;
  ~Tree() {
    std::erase_if(loose, [](const xmlNode* node) { return node->parent != nullptr; });
    for (xmlNode* node : loose) xmlFreeNode(node);
    xmlFreeNsList(unused);
    xmlFreeDoc(document);
  }

  // Keeps a node without a parent alive as long as the document: there may be handles to it.
  xmlNode* Keep(xmlNode* node) {
    if (!node) throw std::bad_alloc();
    if (!node->_private) loose.push_back(node);
    node->_private = this;
    return node;
  }

  void Unlink(xmlNode* node) {
    xmlUnlinkNode(Keep(node));
    SettleNamespaces(node);
  }

  // An element that came to a new place, and all below it, get the declarations that they need there; those that stand
  // above already are dropped.
  void SettleNamespaces(xmlNode* element) {
    if (element->type != XML_ELEMENT_NODE) return;
    for (xmlNs** link = &element->nsDef; *link;) {
      xmlNs* declared = *link;
      const xmlNs* outer = element->parent ? xmlSearchNs(document, element->parent, declared->prefix) : nullptr;
      if (outer ? xmlStrEqual(outer->href, declared->href) : !*declared->href) {
        *link = declared->next;
        declared->next = unused;
        unused = declared;
      } else {
        link = &declared->next;
      }
    }

    const xmlNs* around = element->ns ? nullptr : xmlSearchNs(document, element, nullptr);
    if (around && around->href && *around->href) xmlNewNs(element, Chars(""), nullptr);
    element->ns = Bind(element, element->ns);
    for (xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
      attribute->ns = Bind(element, attribute->ns);
    }
    for (xmlNode* child = element->children; child; child = child->next) SettleNamespaces(child);
  }

  xmlNs* Bind(xmlNode* element, xmlNs* space) {
    if (!space) return nullptr;
    xmlNs* known = xmlSearchNs(document, element, space->prefix);
    if (known && xmlStrEqual(known->href, space->href)) return known;
    xmlNs* added = xmlNewNs(element, space->href, space->prefix);
    return added ? added : known;
  }

  xmlDoc* document;
  std::vector<xmlNode*> loose;
  xmlNs* unused = nullptr;  // dropped declarations: a removed attribute may still refer to one
  std::vector<XmlPrefix> prefixes;
};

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
    case Type::kText:
      xmlNodeSetContent(node_, nullptr);
      xmlNodeAddContent(node_, Chars(content));
      break;
    case Type::kComment:
      CommentText(text);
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

void XmlNode::SetAttribute(std::u16string_view name, std::u16string_view value) {
  Required();
  if (!IsElement()) Refuse(u"Only an element has attributes");
  const SplitName split(name);
  split.Check();
  const auto content = ToXmlText(value);
  if (name == u"xmlns" || split.prefix == "xmlns") {
    xmlNs* declared = xmlNewNs(node_, Chars(content), name == u"xmlns" ? nullptr : Chars(split.local));
    if (!declared) Refuse(u"The namespace is declared already: " + std::u16string(name));
    if (!declared->prefix && !node_->ns && !content.empty()) node_->ns = declared;
    tree_->SettleNamespaces(node_);
  } else {
    xmlNs* space = split.Prefix() ? xmlSearchNs(node_->doc, node_, split.Prefix()) : nullptr;
    if (split.Prefix() && !space) Refuse(u"The prefix is not declared: " + std::u16string(name));
    xmlSetNsProp(node_, space, Chars(split.local), Chars(content));
  }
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

XmlNode XmlNode::Document() const { return node_ ? Wrap(reinterpret_cast<xmlNode*>(DocumentOf(node_))) : XmlNode(); }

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
  const SplitName split(name);
  split.Check();
  if (split.Prefix() && namespace_uri.empty()) Refuse(u"A prefix needs a namespace: " + std::u16string(name));
  xmlNode* node = xmlNewDocNode(DocumentOf(Required()), nullptr, Chars(split.local), nullptr);
  tree_->Keep(node);
  if (!namespace_uri.empty()) node->ns = xmlNewNs(node, Chars(ToXmlText(namespace_uri)), split.Prefix());
  return Wrap(node);
}

XmlNode XmlNode::CreateText(std::u16string_view text) const {
  return Wrap(tree_->Keep(xmlNewDocText(DocumentOf(Required()), Chars(ToXmlText(text)))));
}

XmlNode XmlNode::CreateComment(std::u16string_view text) const {
  return Wrap(tree_->Keep(xmlNewDocComment(DocumentOf(Required()), Chars(CommentText(text)))));
}

XmlNode XmlNode::Clone() const {
  if (!IsContent(Required())) Refuse(u"The node can't be cloned");
  return Wrap(tree_->Keep(xmlDocCopyNode(node_, node_->doc, 1)));
}

// Refuses a child that can't stand below this node, be it in the place of `replaced`.
void XmlNode::CheckChild(const XmlNode& child, const XmlNode& replaced) const {
  Required();
  const bool is_document = GetType() == Type::kDocument;
  const bool can_stand = IsContent(child.Required()) && (is_document ? child.GetType() != Type::kText : IsElement());
  if (!can_stand) Refuse(u"The node can't stand there");
  for (const xmlNode* node = node_; node; node = node->parent) {
    if (node == child.node_) Refuse(u"A node can't stand inside itself");
  }
  if (is_document && child.IsElement()) {
    const xmlNode* root = xmlDocGetRootElement(tree_->document);
    if (root && root != child.node_ && root != replaced.node_) Refuse(u"A document has one root element");
  }
}

XmlNode XmlNode::Append(const XmlNode& child) { return InsertBefore(child, {}); }

XmlNode XmlNode::InsertBefore(const XmlNode& child, const XmlNode& next) {
  CheckChild(child, {});
  if (next && next.node_->parent != node_) Refuse(u"The next node stands elsewhere");
  if (child == next) return child;

  xmlNode* node = child.node_;
  if (child.tree_ != tree_) node = tree_->Keep(xmlDocCopyNode(node, tree_->document, 1));
  if (child.node_->parent) child.tree_->Unlink(child.node_);
  Link(node_, node, next.node_);
  tree_->SettleNamespaces(node);
  return Wrap(node);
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

std::u16string XmlNode::Xml() const {
  if (!node_) return {};
  std::string text;
  if (IsDocument(node_)) {
    for (xmlNode* child = node_->children; child; child = child->next) text += Serialize(child);
  } else if (IsElement() && node_->parent) {
    const NodePtr copy(xmlDocCopyNode(node_, node_->doc, 1));  // it brings the declarations that stand above the node
    text = Serialize(copy.get());
  } else {
    text = Serialize(node_);
  }
  return FromUtf8(text);
}

XmlDocument::XmlDocument() : XmlDocument(std::make_shared<Tree>(xmlNewDoc(nullptr))) {}

XmlDocument::XmlDocument(std::shared_ptr<Tree> tree) : XmlNode(tree, reinterpret_cast<xmlNode*>(tree->document)) {}

XmlDocument XmlDocument::FromText(std::u16string_view text, const XmlSchemas* schemas) {
  return Parse(ToUtf8(text), "UTF-8", {}, schemas);
}

XmlDocument XmlDocument::FromFile(const std::filesystem::path& path, const XmlSchemas* schemas) {
  std::ifstream file(path, std::ios::binary);
  std::ostringstream content;
  content << file.rdbuf();
  const auto url = path.u16string();
  if (!file) throw XmlParseError({.reason = u"The file can't be read", .url = url});
  return Parse(content.str(), nullptr, url, schemas);
}

XmlDocument XmlDocument::Parse(const std::string& bytes, const char* encoding, const std::u16string& url,
                               const XmlSchemas* schemas) {
  const ParserPtr parser(xmlNewParserCtxt());
  if (!parser) throw std::bad_alloc();
  Reading reading{bytes, url, {}};
  parser->_private = &reading;
  parser->sax->serror = KeepFirstError;
  parser->sax->entityDecl = DeclareInnerEntity;
  constexpr int kOptions = XML_PARSE_NOENT | XML_PARSE_NONET | XML_PARSE_NOCDATA;
  xmlDoc* parsed = xmlCtxtReadMemory(parser.get(), bytes.data(), static_cast<int>(bytes.size()), ToUtf8(url).c_str(),
                                     encoding, kOptions);
  const auto tree = parsed ? std::make_shared<Tree>(parsed) : nullptr;
  if (reading.failure) throw XmlParseError(std::move(*reading.failure));
  if (!tree) throw XmlParseError({.reason = u"The document can't be read", .url = url});

  DropBlankTexts(reinterpret_cast<xmlNode*>(parsed));
  XmlDocument document(tree);
  if (!schemas) return document;
  try {
    schemas->Validate(document);
    return document;
  } catch (const XmlParseError& error) {
    const auto& place = error.Where();
    throw XmlParseError(reading.PlaceAt(place.code, place.line, place.column, place.reason));
  }
}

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
  AddNamespaces(node_->children, uris);
  return uris;
}

}  // namespace dtm
