/*
 * Turns a node and what is below it into XML text. Writer opens nodes in the order of the text and
 * closes those that end before the next begins, without recursion. A stack of namespace
 * declarations follows the open elements, so that a declaration is written only where it changes
 * what holds. Everything is collected as UTF-8 and converted once a top node is complete.
 */
#include "platform/xml/XmlWriter.h"

#include <algorithm>
#include <libxml/tree.h>
#include <string_view>
#include <vector>

#include "platform/Text.h"
#include "platform/xml/XmlTree.h"

namespace dtm {

namespace {

// Null and empty become the same, which lets Declare compare a missing namespace with an empty
// one.
std::string_view View(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }

class Writer {
 public:
  std::string Write(const xmlNode* top) {
    for (const xmlNode* node = top; node;) {
      Open(node);
      // In <a><b><c/></b><d/></a>, d follows c and its parent is a, so c and b are closed and a
      // stays open. A first child closes nothing, and the end closes all up to the top.
      const xmlNode* next = NextBelow(node, top);
      // Closes the nodes that end before the next node begins.
      for (; node && (!next || node != next->parent); node = node == top ? nullptr : node->parent) Close(node);
      node = next;
    }
    return std::move(text_);
  }

 private:
  struct Declaration {
    const xmlChar* prefix;
    const xmlChar* uri;
    const xmlNode* element;
  };

  void Open(const xmlNode* node) {
    switch (node->type) {
      case XML_ELEMENT_NODE:
        Add("<");
        AddName(node->ns, node->name);
        AddDeclarations(node);
        for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
          Add(" ");
          AddAttribute(attribute);
        }
        // Close makes the same test, so an element without children gets no end tag.
        Add(node->children ? ">" : "/>");
        break;
      case XML_ATTRIBUTE_NODE:
        AddAttribute(reinterpret_cast<const xmlAttr*>(node));
        break;
      case XML_COMMENT_NODE:
        Add("<!--").Add(View(node->content)).Add("-->");
        break;
      case XML_PI_NODE:
        Add("<?").Add(View(node->name));
        if (node->content) Add(" ").Add(View(node->content));
        Add("?>");
        break;
      default:
        // A parser would read a bare carriage return as a line feed, so it becomes a reference.
        AddEscaped(View(node->content), "<>&\r");
    }
  }

  // Also drops the declarations that the element made, as they end with it.
  void Close(const xmlNode* node) {
    if (node->type != XML_ELEMENT_NODE) return;
    if (node->children) {
      Add("</");
      AddName(node->ns, node->name);
      Add(">");
    }
    while (!declarations_.empty() && declarations_.back().element == node) declarations_.pop_back();
  }

  void AddDeclarations(const xmlNode* element) {
    const xmlNs* own = element->ns;
    const xmlNs* written = element->nsDef;
    while (written && !xmlStrEqual(written->prefix, own ? own->prefix : nullptr)) written = written->next;
    // Without a declaration for its own prefix, the element may have been created or moved here,
    // so its namespace is declared first. For an element in no namespace, this writes xmlns=""
    // when a default namespace holds around it.
    if (!written) Declare(element, own);
    for (written = element->nsDef; written; written = written->next) Declare(element, written);
    for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
      if (attribute->ns) Declare(element, attribute->ns);
    }
  }

  // Writes the declaration unless it holds here already.
  void Declare(const xmlNode* element, const xmlNs* space) {
    const xmlChar* prefix = space ? space->prefix : nullptr;
    const xmlChar* uri = space ? space->href : nullptr;
    // Searches from the innermost, which hides outer declarations of the same prefix.
    const auto known = std::find_if(declarations_.rbegin(), declarations_.rend(),
                                    [prefix](const Declaration& other) { return xmlStrEqual(other.prefix, prefix); });
    if (View(known == declarations_.rend() ? nullptr : known->uri) == View(uri)) return;
    // The prefix "xml" is bound by the standard and needs no declaration.
    if (View(uri) == View(XML_XML_NAMESPACE)) return;
    declarations_.push_back({prefix, uri, element});
    Add(prefix ? " xmlns:" : " xmlns").Add(View(prefix)).Add("=\"");
    AddEscaped(View(uri), kSpecialInValues);
    Add("\"");
  }

  void AddName(const xmlNs* space, const xmlChar* name) {
    if (space && space->prefix) Add(View(space->prefix)).Add(":");
    Add(View(name));
  }

  void AddAttribute(const xmlAttr* attribute) {
    AddName(attribute->ns, attribute->name);
    Add("=\"");
    if (attribute->children) AddEscaped(View(attribute->children->content), kSpecialInValues);
    Add("\"");
  }

  void AddEscaped(std::string_view text, std::string_view special) {
    for (;;) {
      // Without a special character, find_first_of gives the largest number, and min turns it into
      // the end. "a<b" adds "a", then "&lt;", then "b".
      const auto end = std::min(text.find_first_of(special), text.size());
      Add(text.substr(0, end));
      if (end == text.size()) return;
      AddReference(text[end]);
      text.remove_prefix(end + 1);
    }
  }

  void AddReference(char c) {
    switch (c) {
      case '<':
        Add("&lt;");
        break;
      case '>':
        Add("&gt;");
        break;
      case '&':
        Add("&amp;");
        break;
      case '"':
        Add("&quot;");
        break;
      default:
        // The character counts as a number here, so a tab becomes "&#9;".
        Add("&#").Add(std::to_string(c)).Add(";");
    }
  }

  Writer& Add(std::string_view text) {
    text_ += text;
    return *this;
  }

  // Has tabs and line breaks too, because a parser turns them into spaces in an attribute's value
  // unless they are references.
  static constexpr std::string_view kSpecialInValues = "<>&\"\t\n\r";

  std::string text_;
  std::vector<Declaration> declarations_;  // those that hold at the present place, the innermost last
};

}  // namespace

std::u16string WriteXml(const xmlNode* node) {
  // The stack starts empty, so a node from deep in a tree declares the namespaces it had from
  // above.
  if (node->type != XML_DOCUMENT_NODE) return FromUtf8(Writer().Write(node));
  std::u16string text;
  // Top nodes follow each other without a separator, and an empty document gives an empty text.
  for (const xmlNode* child = node->children; child; child = child->next) text += FromUtf8(Writer().Write(child));
  return text;
}

}  // namespace dtm
