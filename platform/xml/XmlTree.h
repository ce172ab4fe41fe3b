#pragma once

#include <libxml/tree.h>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/xml/XmlDocument.h"

namespace dtm {

[[noreturn]] void RefuseChange(std::u16string reason);

// A text as a document can hold it: what XML forbids shows as U+FFFD.
std::string ToXmlText(std::u16string_view text);
std::u16string FromChars(const xmlChar* text);

// The nodes of one document as the XML library holds them. All of them live as long as the tree, so that no handle ever
// dangles.
class XmlTree {
 public:
  explicit XmlTree(xmlDoc* owned);
  XmlTree(const XmlTree&) = delete;
  XmlTree& operator=(const XmlTree&) = delete;
  ~XmlTree();

  xmlDoc* Document() const { return document_; }

  // Owns the node from now on, until the tree ends.
  xmlNode* Keep(xmlNode* node);
  // Copies a node of any document with all below it.
  xmlNode* Copy(const xmlNode* source);
  void Unlink(xmlNode* node);

  // Returns the same object each time for a prefix with a namespace, and null for an empty uri. Raises ComError for a
  // prefix or namespace whose meaning XML has fixed.
  xmlNs* Namespace(const xmlChar* prefix, const xmlChar* uri);

  std::vector<XmlPrefix> prefixes;  // for queries

 private:
  xmlNode* CopyAlone(const xmlNode* source);

  xmlDoc* document_;
  std::vector<xmlNode*> kept_;  // nodes that have a parent by now are freed with the parent
  xmlNs* namespaces_ = nullptr;
};

// Puts a node that has no parent before `next`, or at the end.
void Link(xmlNode* parent, xmlNode* node, xmlNode* next);

// The node that follows in the order of the text, within `top` and all below it; null at the end.
template <typename Node>
Node* NextBelow(Node* node, const xmlNode* top) {
  if (node->type == XML_ELEMENT_NODE && node->children) return node->children;
  while (node != top && !node->next) node = node->parent;
  return node == top ? nullptr : node->next;
}

}  // namespace dtm
