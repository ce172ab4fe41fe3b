/*
 * Splits written names into prefix and local part, and settles which namespace a prefix stands
 * for. The search goes outward from an element through its ancestors, and the nearest element that
 * says something about the prefix decides. The same look at one element alone tells whether a new
 * declaration would contradict what that element already says.
 */
#include "platform/xml/XmlNames.h"

#include <algorithm>

namespace dtm {

// The colon becomes a terminator, so one buffer holds two C strings: "fdt:tag" gives a local_ of
// 4. A second colon stays in the local part, where Check refuses it.
XmlName::XmlName(std::u16string_view written) : text_(ToXmlText(written)) {
  const auto colon = std::find(text_.begin(), text_.end(), ':');
  if (colon == text_.end()) return;
  *colon = '\0';
  local_ = static_cast<std::size_t>(colon - text_.begin()) + 1;
}

void XmlName::Check() const {
  if (xmlValidateNCName(Local(), 0) == 0 && (!Prefix() || xmlValidateNCName(Prefix(), 0) == 0)) return;
  RefuseChange(u"Not a name: " + (Prefix() ? FromChars(Prefix()) + u":" : u"") + FromChars(Local()));
}

std::optional<xmlNs*> FindDeclaration(const xmlNode* element, const xmlChar* prefix) {
  xmlNs* const own = element->ns;
  if (own ? xmlStrEqual(own->prefix, prefix) : !prefix) return own;
  for (xmlNs* declared = element->nsDef; declared; declared = declared->next) {
    // An empty address takes the default namespace away. The answer is then null, not nullopt, and
    // so ends the search in FindNamespace.
    if (xmlStrEqual(declared->prefix, prefix)) return *declared->href ? declared : nullptr;
  }
  // An attribute without a prefix is in no namespace, so attributes say nothing about the default
  // one.
  for (const xmlAttr* attribute = element->properties; prefix && attribute; attribute = attribute->next) {
    if (attribute->ns && xmlStrEqual(attribute->ns->prefix, prefix)) return attribute->ns;
  }
  return std::nullopt;
}

xmlNs* FindNamespace(const xmlNode* place, const xmlChar* prefix) {
  for (; place && place->type == XML_ELEMENT_NODE; place = place->parent) {
    if (const auto declared = FindDeclaration(place, prefix)) return *declared;
  }
  return nullptr;
}

xmlNs* NamespaceFor(XmlTree& tree, const XmlName& name, std::u16string_view uri, const xmlNode* place) {
  if (!uri.empty()) return tree.Namespace(name.Prefix(), Chars(ToXmlText(uri)));
  if (xmlStrEqual(name.Prefix(), Chars("xml"))) return tree.Namespace(name.Prefix(), XML_XML_NAMESPACE);
  xmlNs* const space = FindNamespace(place, name.Prefix());
  if (name.Prefix() && !space) RefuseChange(u"The prefix is not declared: " + FromChars(name.Prefix()));
  return space;
}

void CheckMeaning(const xmlNode* element, const xmlChar* prefix, const xmlChar* uri) {
  const auto known = FindDeclaration(element, prefix);
  if (known && !xmlStrEqual(*known ? (*known)->href : Chars(""), uri)) {
    RefuseChange(u"The prefix stands for another namespace: " + FromChars(prefix));
  }
}

void DeclareNamespace(XmlTree& tree, xmlNode* element, const xmlChar* prefix, std::u16string_view uri) {
  const auto text = ToXmlText(uri);
  if (prefix && text.empty()) RefuseChange(u"A prefix needs a namespace");
  xmlNs* const space = tree.Namespace(prefix, Chars(text));
  // This comes before CheckMeaning, which would take the missing namespace for a contradiction.
  if (!prefix && !element->ns) {
    element->ns = space;
    return;
  }
  CheckMeaning(element, prefix, Chars(text));
  xmlNewNs(element, Chars(text), prefix);  // adds no declaration twice
}

}  // namespace dtm
