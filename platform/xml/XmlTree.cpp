/*
 * Owns the nodes of one document on top of libxml2, so that handles stay valid while nodes are
 * moved, removed or copied. A node that leaves its parent is recorded first, and the destructor
 * frees what is then still without a parent. Namespaces sit in one list per tree, which nodes
 * share by pointer, so a copy from another tree has to look up its own. Texts pass through
 * ToXmlText and FromChars on their way between UTF-16 and the library's UTF-8.
 */
#include "platform/xml/XmlTree.h"

#include <algorithm>
#include <new>

#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/xml/XmlPointers.h"

namespace dtm {

void RefuseChange(std::u16string reason) { throw ComError(E_INVALIDARG, {.description = std::move(reason)}); }

std::string ToXmlText(std::u16string_view text) {
  // Plain ASCII is copied without a conversion. Tabs and line breaks take the longer way below,
  // but come through unchanged.
  bool is_plain = true;
  for (const char16_t c : text) is_plain &= c >= 0x20 && c < 0x80;
  if (is_plain) return {text.begin(), text.end()};

  std::u16string clean(text);
  const auto is_forbidden = [](char16_t c) {
    return (c < 0x20 && c != u'\t' && c != u'\n' && c != u'\r') || c >= 0xFFFE;
  };
  std::replace_if(clean.begin(), clean.end(), is_forbidden, u'\xFFFD');
  return ToUtf8(clean);
}

std::u16string FromChars(const xmlChar* text) {
  return text ? FromUtf8(reinterpret_cast<const char*>(text)) : std::u16string();
}

XmlTree::XmlTree(xmlDoc* owned) : document_(owned) {
  if (!document_) throw std::bad_alloc();
}

XmlTree::~XmlTree() {
  // Must come before anything is freed: nodes with a parent go with it, and reading their parent
  // pointer later would touch freed memory.
  std::erase_if(kept_, [](const xmlNode* node) { return node->parent != nullptr; });
  for (xmlNode* node : kept_) xmlFreeNode(node);
  xmlFreeDoc(document_);
  // Comes last, because nodes point to these namespaces without owning them.
  xmlFreeNsList(namespaces_);
}

xmlNode* XmlTree::Keep(xmlNode* node) {
  if (!node) throw std::bad_alloc();
  // A set _private marks a node as recorded. A second entry would free it twice.
  if (!node->_private) kept_.push_back(node);
  node->_private = this;
  return node;
}

// Records the node before it loses its parent, which until then would have freed it.
void XmlTree::Unlink(xmlNode* node) { xmlUnlinkNode(Keep(node)); }

xmlNs* XmlTree::Namespace(const xmlChar* prefix, const xmlChar* uri) {
  if (!uri || !*uri) return nullptr;
  for (xmlNs* known = namespaces_; known; known = known->next) {
    if (xmlStrEqual(known->prefix, prefix) && xmlStrEqual(known->href, uri)) return known;
  }

  const bool is_xml = xmlStrEqual(uri, XML_XML_NAMESPACE);
  const bool is_reserved =
      xmlStrEqual(prefix, Chars("xmlns")) || xmlStrEqual(uri, Chars("http://www.w3.org/2000/xmlns/"));
  // The prefix "xml" and its namespace are accepted only together: "xml" with "u" is refused, and
  // so is "p" with the XML namespace.
  if (is_reserved || is_xml != static_cast<bool>(xmlStrEqual(prefix, Chars("xml")))) {
    RefuseChange(u"The prefix or namespace has a meaning of its own");
  }
  // The library keeps this namespace with the document, so it doesn't enter the list.
  if (is_xml) return xmlSearchNs(document_, reinterpret_cast<xmlNode*>(document_), prefix);
  xmlNs* added = xmlNewNs(nullptr, uri, prefix);
  if (!added) throw std::bad_alloc();
  added->next = namespaces_;
  return namespaces_ = added;
}

// Walks without recursion, so that depth can't exhaust the stack. `copy` follows `node`: in
// <a><b/><c/></a>, it steps back from the copy of b to that of a before c is linked. Only the top
// is recorded, as the rest is freed with it.
xmlNode* XmlTree::Copy(const xmlNode* source) {
  xmlNode* const result = Keep(CopyAlone(source));
  xmlNode* copy = result;
  for (const xmlNode* node = source;;) {
    if (node->type == XML_ELEMENT_NODE && node->children) {
      node = node->children;
    } else {
      for (; node != source && !node->next; node = node->parent) copy = copy->parent;
      if (node == source) return result;
      node = node->next;
      copy = copy->parent;
    }
    xmlNode* child = CopyAlone(node);
    Link(copy, child, nullptr);
    copy = child;
  }
}

xmlNode* XmlTree::CopyAlone(const xmlNode* source) {
  // The source may belong to another tree, whose namespaces may end before this one.
  const auto space = [this](const xmlNs* ns) { return ns ? Namespace(ns->prefix, ns->href) : nullptr; };
  xmlNode* copy = nullptr;
  switch (source->type) {
    case XML_ELEMENT_NODE:
      copy = xmlNewDocNode(document_, space(source->ns), source->name, nullptr);
      break;
    case XML_COMMENT_NODE:
      copy = xmlNewDocComment(document_, source->content);
      break;
    case XML_PI_NODE:
      copy = xmlNewDocPI(document_, source->name, source->content);
      break;
    default:
      copy = xmlNewDocText(document_, source->content);
  }
  if (!copy) throw std::bad_alloc();
  if (source->type != XML_ELEMENT_NODE) return copy;

  for (const xmlNs* declared = source->nsDef; declared; declared = declared->next) {
    xmlNewNs(copy, declared->href, declared->prefix);
  }
  for (const xmlAttr* attribute = source->properties; attribute; attribute = attribute->next) {
    const xmlChar* value = attribute->children ? attribute->children->content : nullptr;
    xmlNewNsProp(copy, space(attribute->ns), attribute->name, value);
  }
  return copy;
}

// The XML library's own function would merge neighbouring texts, and handles to them would dangle.
void Link(xmlNode* parent, xmlNode* node, xmlNode* next) {
  node->parent = parent;
  node->next = next;
  // Reads the old neighbour before the two lines below overwrite the pointers that lead to it.
  node->prev = next ? next->prev : parent->last;
  (node->prev ? node->prev->next : parent->children) = node;
  (next ? next->prev : parent->last) = node;
}

}  // namespace dtm
