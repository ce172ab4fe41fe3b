#pragma once

#include <libxml/tree.h>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// The nodes of one document as the XML library holds them. All of them live as long as the tree, so that no handle ever
// dangles.
//
// A name refers to its namespace wherever its element stands, and the writer adds the declarations that are missing: a
// node can be moved without a look at what is declared around it. An element never says two things about one prefix.
class XmlTree {
 public:
  explicit XmlTree(xmlDoc* owned);
  XmlTree(const XmlTree&) = delete;
  XmlTree& operator=(const XmlTree&) = delete;
  ~XmlTree();

  xmlDoc* Document() const { return document_; }

  // Takes a new node, which has no parent yet.
  xmlNode* Keep(xmlNode* node);
  // Copies a node of any document with all below it.
  xmlNode* Copy(const xmlNode* source);
  void Unlink(xmlNode* node);

  // The namespace of a name; an empty uri stands for none.
  xmlNs* Namespace(const xmlChar* prefix, const xmlChar* uri);

  std::vector<XmlPrefix> prefixes;  // for queries

 private:
  xmlNode* CopyAlone(const xmlNode* source);

  xmlDoc* document_;
  std::vector<xmlNode*> kept_;  // those that have a parent by now are freed with it
  xmlNs* namespaces_ = nullptr;
};

// Puts a node that has no parent before `next`, or at the end.
void Link(xmlNode* parent, xmlNode* node, xmlNode* next);

// What the element itself says about a prefix, if anything: the namespace, or null for none. A null prefix asks for the
// default namespace.
std::optional<xmlNs*> FindDeclaration(const xmlNode* element, const xmlChar* prefix);
// The namespace that a prefix stands for at this place; null for none.
xmlNs* FindNamespace(const xmlNode* place, const xmlChar* prefix);

// The node that follows in the order of the text, within `top` and all below it; null at the end.
template <typename Node>
Node* NextBelow(Node* node, const xmlNode* top) {
  if (node->type == XML_ELEMENT_NODE && node->children) return node->children;
  while (node != top && !node->next) node = node->parent;
  return node == top ? nullptr : node->next;
}

}  // namespace dtm
