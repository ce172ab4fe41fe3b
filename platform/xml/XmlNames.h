#pragma once

#include <libxml/tree.h>
#include <optional>
#include <string>
#include <string_view>

#include "platform/xml/XmlPointers.h"
#include "platform/xml/XmlTree.h"

namespace dtm {

// A name as it is written, "fdt:tag", in its two parts.
class XmlName {
 public:
  explicit XmlName(std::u16string_view written);

  // Raises ComError for a text that can't be a name.
  void Check() const;
  const xmlChar* Prefix() const { return local_ == 0 ? nullptr : Chars(text_); }
  const xmlChar* Local() const { return Chars(text_) + local_; }

 private:
  std::string text_;
  std::size_t local_ = 0;  // where the local part begins
};

// Names refer to their namespaces wherever their elements stand, and the writer adds the declarations that are missing.
// So a node moves without a look at what is declared around it. It takes one rule: an element never says two things
// about one prefix, be it by its own name, its attributes or its declarations.

// The namespace that the element itself gives a prefix, or null when it gives the prefix no namespace. Returns nullopt
// when the element says nothing about the prefix. A null prefix asks for the default namespace.
std::optional<xmlNs*> FindDeclaration(const xmlNode* element, const xmlChar* prefix);
// The namespace that a prefix stands for at this place, or null.
xmlNs* FindNamespace(const xmlNode* place, const xmlChar* prefix);

// The namespace of a name at this place: `uri` if given, else the namespace that the name's prefix stands for. Raises
// ComError for a prefix that stands for nothing.
xmlNs* NamespaceFor(XmlTree& tree, const XmlName& name, std::u16string_view uri, const xmlNode* place);

// Raises ComError when the prefix stands for another namespace at the element.
void CheckMeaning(const xmlNode* element, const xmlChar* prefix, const xmlChar* uri);

// Declares a namespace at an element. An element without a namespace joins a default namespace that is declared at it.
void DeclareNamespace(XmlTree& tree, xmlNode* element, const xmlChar* prefix, std::u16string_view uri);

}  // namespace dtm
