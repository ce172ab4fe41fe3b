/*
 * Reads, queries, edits and writes libxml2 documents through node handles that share one Tree per
 * document. Parse builds the tree, drops blank texts and has it validated if schemas are given.
 * Nodes that lose their place are not freed but kept in the Tree until the document ends, since
 * handles may still point to them. An insertion goes through Take, which checks and detaches the
 * child, then Link, which places it, then SettleNamespaces. SelectAll evaluates XPath with the
 * prefixes stored in the Tree, so they count for every handle of the document.
 */
#include "platform/XmlDocument.h"

#include <algorithm>
#include <fstream>
#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/parserInternals.h>
#include <libxml/tree.h>
#include <libxml/xmlsave.h>
#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>
#include <mutex>
#include <sstream>
#include <unordered_map>

#include "platform/Text.h"
#include "platform/XmlQuery.h"
#include "platform/XmlSchemas.h"

namespace {

// The freeing function is a template argument, so the deleter carries no state.
template <typename Object, auto kFree>
struct Free {
  void operator()(Object* object) const { kFree(object); }
};
using ParserPtr = std::unique_ptr<xmlParserCtxt, Free<xmlParserCtxt, xmlFreeParserCtxt>>;
using ContextPtr = std::unique_ptr<xmlXPathContext, Free<xmlXPathContext, xmlXPathFreeContext>>;
using ResultPtr = std::unique_ptr<xmlXPathObject, Free<xmlXPathObject, xmlXPathFreeObject>>;
using BufferPtr = std::unique_ptr<xmlBuffer, Free<xmlBuffer, xmlBufferFree>>;

// The result points into the string. A temporary argument lasts until the end of the full
// expression, so the pointer must not be stored.
const xmlChar* Chars(const std::string& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }

// libxml2 uses null for what is absent, such as the prefix of a default namespace; here that
// becomes an empty text.
std::u16string FromChars(const xmlChar* text) {
  return text ? FromUtf8(reinterpret_cast<const char*>(text)) : std::u16string();
}

// A document can't hold every character: what XML forbids shows as U+FFFD.
std::string ToXmlText(std::u16string_view text) {
  // Surrogates pass this test, because ToUtf8 joins the pairs and replaces lone halves itself.
  const auto is_forbidden = [](char16_t c) {
    return (c < 0x20 && c != u'\t' && c != u'\n' && c != u'\r') || c >= 0xFFFE;
  };
  if (std::none_of(text.begin(), text.end(), is_forbidden)) return ToUtf8(text);
  std::u16string clean(text);
  std::replace_if(clean.begin(), clean.end(), is_forbidden, u'\xFFFD');
  return ToUtf8(clean);
}

bool IsAttribute(const xmlNode* node) { return node->type == XML_ATTRIBUTE_NODE; }
bool IsDocument(const xmlNode* node) { return node->type == XML_DOCUMENT_NODE; }
// A libxml2 document begins with the same fields as a node, which makes the casts between them
// possible.
xmlDoc* DocumentOf(xmlNode* node) { return IsDocument(node) ? reinterpret_cast<xmlDoc*>(node) : node->doc; }

// Splits at the first colon: "a:b" gives "a" and "b", while "a:b:c" leaves "b:c", which
// CreateElement refuses as a name.
std::pair<std::string, std::string> SplitName(std::u16string_view name) {
  const auto colon = name.find(u':');
  if (colon == name.npos) return {{}, ToUtf8(name)};
  return {ToUtf8(name.substr(0, colon)), ToUtf8(name.substr(colon + 1))};
}

const xmlChar* PrefixOrNull(const std::string& prefix) { return prefix.empty() ? nullptr : Chars(prefix); }

// Goes through all depths, so an element that holds just a space becomes empty. The nodes are
// freed at once and not kept, so this must run before there are handles to them.
void DropBlankTexts(xmlNode* parent) {
  for (xmlNode* child = parent->children; child;) {
    // Read now, since the child may be freed below.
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

XmlParseError::Place PlaceOf(const xmlError* error, const std::string& text, const std::u16string& url) {
  XmlParseError::Place place;
  place.url = url;
  if (!error) return place;
  place.code = error->code;
  place.line = error->line;
  place.column = error->int2;
  place.reason = FromUtf8(error->message ? error->message : "");

  std::size_t start = 0;
  for (int line = 1; line < error->line && start != std::string::npos; ++line) {
    start = text.find('\n', start);
    if (start != std::string::npos) ++start;
  }
  // The text has fewer lines than the error names, so there is no source line to show.
  if (start == std::string::npos) return place;
  place.source_text =
      FromUtf8(std::string_view(text).substr(start, std::min(text.find('\n', start), text.size()) - start));
  place.position = static_cast<std::int32_t>(FromUtf8(std::string_view(text).substr(0, start)).size()) +
                   std::max(0, place.column - 1);
  return place;
}

// Puts a node that has no parent before `next`, or at the end. The library's own operation would melt neighbouring
// texts together and leave handles to them behind.
void Link(xmlNode* parent, xmlNode* node, xmlNode* next) {
  // The node must already belong to the parent's document, since its doc field is not changed
  // here.
  node->parent = parent;
  node->next = next;
  // Has to come before the statements below, which overwrite next->prev or parent->last.
  node->prev = next ? next->prev : parent->last;
  (node->prev ? node->prev->next : parent->children) = node;
  (next ? next->prev : parent->last) = node;
}

// A node that came into a tree has the declarations that it needs, and none that stands above it already.
void SettleNamespaces(xmlNode* node) {
  if (node->type != XML_ELEMENT_NODE) return;
  // Needs the parent, so Link comes first. An element without a namespace would, once written and
  // read again, fall into the default namespace around it; an empty declaration on the element
  // prevents that. If the outer default is itself empty, nothing is needed.
  if (!node->ns && node->parent->type == XML_ELEMENT_NODE) {
    const xmlNs* outer = xmlSearchNs(node->doc, node->parent, nullptr);
    if (outer && outer->href && *outer->href) xmlNewNs(node, reinterpret_cast<const xmlChar*>(""), nullptr);
  }
  constexpr int kRemoveRedundant = 1;
  xmlDOMWrapReconcileNamespaces(nullptr, node, kRemoveRedundant);
}

// Collects the namespaces in document order, each once. The loop covers the siblings and the
// recursion their children.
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
  // Closing writes out what the context still holds, so the buffer is complete only after this.
  xmlSaveClose(context);
  return reinterpret_cast<const char*>(xmlBufferContent(buffer.get()));
}

}  // namespace

// Owns the document and all nodes that were ever detached or created for it. The handles share it,
// so the nodes last as long as any handle does.
struct XmlNode::Tree {
  explicit Tree(xmlDoc* owned) : document(owned) {
    if (!document) throw std::bad_alloc();
  }
  Tree(const Tree&) = delete;
  Tree& operator=(const Tree&) = delete;
  ~Tree() {
    // A node that has been inserted again is freed with its parent. All such entries go before the
    // first node is freed, because the test reads nodes that freeing a subtree could already have
    // destroyed.
    std::erase_if(loose, [](const xmlNode* node) { return node->parent != nullptr; });
    // Comes before xmlFreeDoc, since loose nodes may use names from the document's dictionary.
    for (xmlNode* node : loose) xmlFreeNode(node);
    xmlFreeDoc(document);
  }

  // Keeps a node without a parent alive as long as the document: there may be handles to it.
  xmlNode* Keep(xmlNode* node) {
    // Null comes from a libxml2 call that failed to create a node, so callers can pass such
    // results straight in.
    if (!node) throw std::bad_alloc();
    // An entry stays when its node is inserted, so a node that is removed a second time is already
    // listed. Two entries would free it twice.
    if (std::find(loose.begin(), loose.end(), node) == loose.end()) loose.push_back(node);
    return node;
  }

  xmlDoc* document;
  std::vector<xmlNode*> loose;
  std::vector<XmlPrefix> prefixes;
};

// The base class is set up first, so it reads the reason before the place is moved.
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
    // Elements and attributes get their qualified name, such as "a:b"; other kinds end up with an
    // empty text.
    default:
      const auto prefix = Prefix();
      return prefix.empty() ? LocalName() : prefix + u":" + LocalName();
  }
}

std::u16string XmlNode::LocalName() const {
  return IsElement() || GetType() == Type::kAttribute ? FromChars(node_->name) : std::u16string();
}

std::u16string XmlNode::Prefix() const {
  // The kind is tested first because a libxml2 document has no ns field.
  const bool has_namespace = (IsElement() || GetType() == Type::kAttribute) && node_->ns;
  return has_namespace ? FromChars(node_->ns->prefix) : std::u16string();
}

std::u16string XmlNode::NamespaceUri() const {
  const bool has_namespace = (IsElement() || GetType() == Type::kAttribute) && node_->ns;
  return has_namespace ? FromChars(node_->ns->href) : std::u16string();
}

std::u16string XmlNode::Text() const {
  if (!node_) return {};
  // For an element this joins the texts of all its descendants. libxml2 allocates the result,
  // which is freed below once it is copied.
  xmlChar* content = xmlNodeGetContent(node_);
  auto text = FromChars(content);
  xmlFree(content);
  return text;
}

void XmlNode::SetText(std::u16string_view text) {
  const auto content = ToXmlText(text);
  switch (GetType()) {
    case Type::kAttribute:
      // An attribute that exists keeps its node and only gets a new value, so handles to it stay
      // usable.
      xmlSetNsProp(node_->parent, node_->ns, node_->name, Chars(content));
      break;
    case Type::kElement:
      // The old children move to the loose list instead of being freed. Taking the first one each
      // time ends when none is left.
      while (node_->children) {
        xmlNode* child = tree_->Keep(node_->children);
        xmlUnlinkNode(child);
      }
      // An empty text leaves the element without any child.
      if (!content.empty()) Link(node_, tree_->Keep(xmlNewDocText(node_->doc, Chars(content))), nullptr);
      break;
    case Type::kText:
    case Type::kComment:
      // xmlNodeAddContent appends, so the old content has to go first.
      xmlNodeSetContent(node_, nullptr);
      xmlNodeAddContent(node_, Chars(content));
      break;
    default:
      break;
  }
}

std::vector<XmlNode> XmlNode::Attributes() const {
  std::vector<XmlNode> result;
  if (!IsElement()) return result;
  // Namespace declarations are not among these: libxml2 keeps them in a list of their own, nsDef.
  for (xmlAttr* a = node_->properties; a; a = a->next) result.push_back(Wrap(reinterpret_cast<xmlNode*>(a)));
  return result;
}

std::optional<std::u16string> XmlNode::Attribute(std::u16string_view name) const {
  for (const auto& attribute : Attributes()) {
    // Compares the name as written, with its prefix. An attribute with an empty value gives an
    // empty text, a missing one gives nullopt.
    if (attribute.Name() == name) return attribute.Text();
  }
  return std::nullopt;
}

void XmlNode::SetAttribute(std::u16string_view name, std::u16string_view value) {
  if (!IsElement()) throw std::invalid_argument("Only an element has attributes");
  const auto [prefix, local] = SplitName(name);
  const auto content = ToXmlText(value);
  // Declarations go to the element's own list and don't change the namespace that the element
  // itself is in.
  if (prefix.empty() && local == "xmlns") {
    xmlNewNs(node_, Chars(content), nullptr);
  } else if (prefix == "xmlns") {
    xmlNewNs(node_, Chars(content), Chars(local));
  } else {
    // An attribute without a prefix has no namespace, even where a default namespace is declared.
    // For a prefix, the search starts at this element and goes upwards.
    xmlNs* space = prefix.empty() ? nullptr : xmlSearchNs(node_->doc, node_, Chars(prefix));
    if (!prefix.empty() && !space) throw std::invalid_argument("The prefix " + prefix + " is not declared");
    xmlSetNsProp(node_, space, Chars(local), Chars(content));
  }
}

bool XmlNode::RemoveAttribute(std::u16string_view name) {
  for (auto& attribute : Attributes()) {
    if (attribute.Name() != name) continue;
    attribute.Remove();
    return true;
  }
  return false;
}

XmlNode XmlNode::Parent() const { return node_ ? Wrap(node_->parent) : XmlNode(); }
// In libxml2 the value of an attribute is a child text too; it is not shown as a child here.
XmlNode XmlNode::FirstChild() const {
  return IsElement() || GetType() == Type::kDocument ? Wrap(node_->children) : XmlNode();
}
// The next field of an attribute leads to another attribute, which is no sibling in the sense of
// the tree.
XmlNode XmlNode::NextSibling() const { return node_ && !IsAttribute(node_) ? Wrap(node_->next) : XmlNode(); }

std::vector<XmlNode> XmlNode::Children() const {
  std::vector<XmlNode> result;
  for (auto child = FirstChild(); child; child = child.NextSibling()) result.push_back(child);
  return result;
}

XmlNode XmlNode::Document() const { return node_ ? Wrap(reinterpret_cast<xmlNode*>(DocumentOf(node_))) : XmlNode(); }

XmlNode XmlNode::Select(std::u16string_view query) const {
  const auto nodes = SelectAll(query);
  return nodes.empty() ? XmlNode() : nodes.front();
}

std::vector<XmlNode> XmlNode::SelectAll(std::u16string_view query) const {
  std::vector<XmlNode> result;
  if (!node_) return result;

  const ContextPtr context(xmlXPathNewContext(DocumentOf(node_)));
  if (!context) throw std::bad_alloc();
  // Relative queries start at this node, absolute ones at the document.
  context->node = node_;
  for (const auto& [prefix, uri] : tree_->prefixes) {
    // The temporary texts suffice, since libxml2 copies both prefix and uri.
    xmlXPathRegisterNs(context.get(), Chars(ToUtf8(prefix)), Chars(ToUtf8(uri)));
  }
  const ResultPtr found(xmlXPathCompiledEval(CompileQuery(query, tree_->prefixes), context.get()));
  if (!found) throw std::invalid_argument("The query can't be evaluated: " + ToUtf8(query));
  // A query may also yield a number, a text or a truth value, such as count(*); that gives an
  // empty list.
  if (found->type != XPATH_NODESET || !found->nodesetval) return result;

  // The parts of a union need not come in document order, so they are sorted. The bar is looked
  // for in the query's text, so one inside quotes leads to sorting too.
  if (query.find(u'|') != query.npos) xmlXPathNodeSetSort(found->nodesetval);
  for (int i = 0; i < found->nodesetval->nodeNr; ++i) result.push_back(Wrap(found->nodesetval->nodeTab[i]));
  return result;
}

std::vector<XmlNode> XmlNode::SelectAllWith(std::u16string_view query, std::u16string_view attribute,
                                            std::u16string_view value) const {
  auto nodes = SelectAll(query);
  // A node without the attribute is dropped even if the value is empty, since nullopt equals no
  // text. Comparing here also spares the value from being quoted within a query.
  std::erase_if(nodes, [&](const XmlNode& node) { return node.Attribute(attribute) != value; });
  return nodes;
}

XmlNode XmlNode::CreateElement(std::u16string_view name, std::u16string_view namespace_uri) const {
  const auto [prefix, local] = SplitName(name);
  // xmlValidateNCName returns 0 for a valid name. An empty local part, as in "a:", is refused.
  if (xmlValidateNCName(Chars(local), 0) != 0 || (!prefix.empty() && xmlValidateNCName(Chars(prefix), 0) != 0)) {
    throw std::invalid_argument("Not a name: " + ToUtf8(name));
  }
  xmlNode* node = tree_->Keep(xmlNewDocNode(DocumentOf(node_), nullptr, Chars(local), nullptr));
  // The element declares its namespace itself, as it has no parent yet; SettleNamespaces drops the
  // declaration later if an outer one serves. Without a uri the prefix is lost: "a:b" becomes "b".
  if (!namespace_uri.empty()) node->ns = xmlNewNs(node, Chars(ToXmlText(namespace_uri)), PrefixOrNull(prefix));
  return Wrap(node);
}

XmlNode XmlNode::CreateText(std::u16string_view text) const {
  return Wrap(tree_->Keep(xmlNewDocText(DocumentOf(node_), Chars(ToXmlText(text)))));
}

XmlNode XmlNode::CreateComment(std::u16string_view text) const {
  return Wrap(tree_->Keep(xmlNewDocComment(DocumentOf(node_), Chars(ToXmlText(text)))));
}

// Copies the node with everything below it. The copy has no parent until it is inserted.
XmlNode XmlNode::Clone() const { return Wrap(tree_->Keep(xmlDocCopyNode(node_, DocumentOf(node_), 1))); }

// The child as a node of this document that has no parent.
_xmlNode* XmlNode::Take(const XmlNode& child, const XmlNode& parent) const {
  // All checks come before the first change, so a refused child stays where it was.
  const auto type = child.GetType();
  const bool is_content = type == Type::kElement || type == Type::kText || type == Type::kComment;
  const bool has_place = parent.IsElement() || (parent.GetType() == Type::kDocument && type != Type::kText);
  if (!is_content || !has_place) throw std::invalid_argument("The node can't stand there");
  // Starts at the parent itself, so a node can't become its own child either.
  for (const xmlNode* node = parent.node_; node; node = node->parent) {
    if (node == child.node_) throw std::invalid_argument("A node can't stand inside itself");
  }
  if (parent.GetType() == Type::kDocument && type == Type::kElement) {
    const xmlNode* root = xmlDocGetRootElement(DocumentOf(parent.node_));
    // The root itself may be moved within its document.
    if (root && root != child.node_) throw std::invalid_argument("A document has one root element");
  }
  // A node can't change its document, so a copy comes in. The original leaves its place, and older
  // handles go on pointing to it, not to the copy.
  if (child.tree_ != tree_) {
    xmlNode* copy = xmlDocCopyNode(child.node_, DocumentOf(node_), 1);
    if (child.node_->parent) XmlNode(child).Remove();
    return tree_->Keep(copy);
  }
  // Listed before it is detached, so it has an owner at every moment.
  xmlUnlinkNode(tree_->Keep(child.node_));
  return child.node_;
}

// Callers should go on with the returned handle: it is the child itself, or its copy if the child
// came from another document.
XmlNode XmlNode::Append(const XmlNode& child) {
  xmlNode* node = Take(child, *this);
  Link(node_, node, nullptr);
  SettleNamespaces(node);
  return Wrap(node);
}

XmlNode XmlNode::InsertBefore(const XmlNode& child, const XmlNode& next) {
  if (!next) return Append(child);
  // Checked before Take, which would detach the child and, if both are the same node, take away
  // the place to insert at.
  if (next.node_->parent != node_ || next == child) throw std::invalid_argument("The node stands elsewhere");
  xmlNode* node = Take(child, *this);
  Link(node_, node, next.node_);
  SettleNamespaces(node);
  return Wrap(node);
}

XmlNode XmlNode::ReplaceWith(const XmlNode& other) {
  if (*this == other) return *this;
  auto parent = Parent();
  const auto next = NextSibling();
  // InsertBefore would refuse the next sibling as well, but only after this node had been removed.
  if (!parent || next == other) throw std::invalid_argument("The node has no place of its own");
  // Goes first so that the root of a document can be replaced, since Take admits only one root
  // element.
  Remove();
  return parent.InsertBefore(other, next);
}

void XmlNode::Remove() {
  if (!node_ || !node_->parent) throw std::invalid_argument("The node has no parent");
  xmlUnlinkNode(tree_->Keep(node_));
}

std::u16string XmlNode::Xml() const {
  if (!node_) return {};
  if (!IsDocument(node_)) return FromUtf8(Serialize(node_));
  std::string text;
  // Writing the children one by one joins them with nothing in between.
  for (xmlNode* child = node_->children; child; child = child->next) text += Serialize(child);
  return FromUtf8(text);
}

XmlDocument::XmlDocument() : XmlDocument(std::make_shared<Tree>(xmlNewDoc(nullptr))) {}

// The tree is copied and not moved, because the second argument reads it and the order of
// evaluation is not fixed.
XmlDocument::XmlDocument(std::shared_ptr<Tree> tree) : XmlNode(tree, reinterpret_cast<xmlNode*>(tree->document)) {}

XmlDocument XmlDocument::FromText(std::u16string_view text, const XmlSchemas* schemas) {
  // The empty url tells Parse that this is UTF-8, whatever encoding the text declares.
  return Parse(ToUtf8(text), {}, schemas);
}

XmlDocument XmlDocument::FromFile(const std::filesystem::path& path, const XmlSchemas* schemas) {
  std::ifstream file(path, std::ios::binary);
  std::ostringstream content;
  content << file.rdbuf();
  const auto url = path.u16string();
  // Tells a file that can't be opened. An empty one passes and fails in Parse, as it has no root
  // element.
  if (!file) throw XmlParseError({.reason = u"The file can't be read", .url = url});
  return Parse(content.str(), url, schemas);
}

XmlDocument XmlDocument::Parse(const std::string& utf8, const std::u16string& url, const XmlSchemas* schemas) {
  const ParserPtr parser(xmlNewParserCtxt());
  if (!parser) throw std::bad_alloc();
  // Has to be set before reading starts, because declarations are handled during parsing.
  parser->sax->entityDecl = DeclareInnerEntity;
  // Entities are replaced by their text, CDATA sections become plain text, and nothing is loaded
  // from the network. Messages are not printed; the last error is taken from the parser instead.
  constexpr int kOptions =
      XML_PARSE_NOENT | XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NOCDATA;
  xmlDoc* parsed = xmlCtxtReadMemory(parser.get(), utf8.data(), static_cast<int>(utf8.size()), nullptr,
                                     url.empty() ? "UTF-8" : nullptr, kOptions);
  // The tree owns the document from here on, so the exceptions below free it.
  const std::shared_ptr<Tree> tree = parsed ? std::make_shared<Tree>(parsed) : nullptr;
  // libxml2 can return a document whose prefixes are not declared, so namespaces are tested
  // separately.
  if (!tree || !parser->wellFormed || !parser->nsWellFormed) {
    throw XmlParseError(PlaceOf(xmlCtxtGetLastError(parser.get()), utf8, url));
  }
  DropBlankTexts(reinterpret_cast<xmlNode*>(parsed));
  XmlDocument document(tree);
  // The schemas see the tree without its blank texts.
  if (schemas) schemas->Validate(document);
  return document;
}

XmlNode XmlDocument::Root() const {
  // Comments may stand before the root element, so the first child is not enough.
  for (auto child = FirstChild(); child; child = child.NextSibling()) {
    if (child.IsElement()) return child;
  }
  return {};
}

void XmlDocument::SetSelectionNamespaces(std::span<const XmlPrefix> prefixes) {
  // Replaces the earlier prefixes, also for the handles that already exist.
  tree_->prefixes.assign(prefixes.begin(), prefixes.end());
}

std::vector<std::u16string> XmlDocument::Namespaces() const {
  std::vector<std::u16string> uris;
  AddNamespaces(node_->children, uris);
  return uris;
}
