/*
 * Turns the bytes of an XML text into a document tree without a document type and without blank
 * texts. Parse puts its own handlers into the parser before it reads; they reach the source and
 * the first failure through the parser's private pointer. No exception crosses the library's C
 * code on purpose: a handler notes the failure, and Parse raises it after the library has
 * returned. Entities are replaced during the reading, and the tree is cleaned up afterwards.
 */
#include "platform/xml/XmlParser.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <iterator>
#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <limits>
#include <optional>

#include "platform/System.h"
#include "platform/Text.h"
#include "platform/xml/XmlTree.h"

namespace dtm {

namespace {

using ParserPtr = XmlPointer<xmlParserCtxt, xmlFreeParserCtxt>;

// Lives on the stack of Parse for as long as the parser runs.
struct Reading {
  const XmlSource& source;
  std::optional<XmlParseError::Place> failure;  // the first error; later ones mostly follow from it
};

Reading& ReadingOf(void* parser) { return *static_cast<Reading*>(static_cast<xmlParserCtxt*>(parser)->_private); }

void KeepFirstError(void* parser, xmlError* error) {
  auto& reading = ReadingOf(parser);
  // A prefix without a declaration is no fatal error to the library, which still builds a
  // document, so these errors are picked out by their code.
  const bool is_unbound_name = error->domain == XML_FROM_NAMESPACE && error->code >= XML_NS_ERR_XML_NAMESPACE;
  if (reading.failure || (error->level != XML_ERR_FATAL && !is_unbound_name)) return;
  reading.failure = reading.source.PlaceAt(error->code, error->line, error->int2, FromUtf8(error->message));
}

void Refuse(void* parser, std::u16string reason) {
  auto& reading = ReadingOf(parser);
  if (!reading.failure) {
    reading.failure = reading.source.PlaceAt(XML_ERR_DOCTYPE_NOT_FINISHED, xmlSAX2GetLineNumber(parser),
                                             xmlSAX2GetColumnNumber(parser), std::move(reason));
  }
  // Stopping may report further errors. They change nothing, because the failure is set by now.
  xmlStopParser(static_cast<xmlParserCtxt*>(parser));
}

void TakeDocumentType(void* parser, const xmlChar* name, const xmlChar* public_id, const xmlChar* system_id) {
  if (public_id || system_id) return Refuse(parser, u"A document type can't stand elsewhere");
  xmlSAX2InternalSubset(parser, name, nullptr, nullptr);
}

// Default attributes would let a short text grow without limit.
void RefuseAttributeType(void* parser, const xmlChar*, const xmlChar*, int, int, const xmlChar*,
                         xmlEnumeration* values) {
  // The handler owns the list of values, so it must free it even though it refuses the
  // declaration.
  xmlFreeEnumeration(values);
  Refuse(parser, u"Attributes can't be declared");
}

// Makes the content of another file an entity of this text, so the XML library never opens a file itself.
void TakeEntity(void* parser, const xmlChar* name, int type, const xmlChar*, const xmlChar* system_id,
                xmlChar* content) {
  const bool is_own = type == XML_INTERNAL_GENERAL_ENTITY || type == XML_INTERNAL_PARAMETER_ENTITY;
  if (is_own) return xmlSAX2EntityDecl(parser, name, type, nullptr, nullptr, content);
  const auto file = FromChars(system_id);
  // Parameter entities and unparsed entities from outside get no text here and are refused below.
  auto text = type == XML_EXTERNAL_GENERAL_PARSED_ENTITY ? ReadingOf(parser).source.ReadPart(file) : std::nullopt;
  if (!text) return Refuse(parser, u"The document can't include " + file);
  xmlSAX2EntityDecl(parser, name, XML_INTERNAL_GENERAL_ENTITY, nullptr, nullptr,
                    reinterpret_cast<xmlChar*>(text->data()));
}

// The document type is not needed any more: its entities have been replaced in the text.
void DropDocumentType(xmlDoc* document) {
  xmlDtd* const type = xmlGetIntSubset(document);
  if (!type) return;
  // The document would free the type a second time if it were still linked.
  xmlUnlinkNode(reinterpret_cast<xmlNode*>(type));
  xmlFreeDtd(type);
}

void DropBlankTexts(xmlDoc* document) {
  xmlNode* const root = xmlDocGetRootElement(document);
  for (xmlNode* node = root; node;) {
    // The next node is found first, because this one may be freed below.
    xmlNode* next = NextBelow(node, root);
    if (node->type == XML_TEXT_NODE && xmlIsBlankNode(node)) {
      xmlUnlinkNode(node);
      xmlFreeNode(node);
    }
    node = next;
  }
}

}  // namespace

XmlDocPtr XmlSource::Parse() const {
  const ParserPtr parser(xmlNewParserCtxt());
  if (!parser) throw std::bad_alloc();
  Reading reading{*this, {}};
  parser->_private = &reading;
  parser->sax->serror = KeepFirstError;
  parser->sax->internalSubset = TakeDocumentType;
  parser->sax->attributeDecl = RefuseAttributeType;
  parser->sax->entityDecl = TakeEntity;
  // Replaced entities are what lets the document type go later. Without XML_PARSE_IGNORE_ENC, an
  // encoding declared in the text could override the UTF-8 that the caller vouches for.
  const int options = XML_PARSE_NOENT | XML_PARSE_NONET | XML_PARSE_NOCDATA | (is_utf8 ? XML_PARSE_IGNORE_ENC : 0);
  XmlDocPtr document;
  // The library takes the size as an int. A longer text leaves the document empty and ends in the
  // general error below.
  if (bytes.size() <= std::numeric_limits<int>::max()) {
    document.reset(xmlCtxtReadMemory(parser.get(), bytes.data(), static_cast<int>(bytes.size()), nullptr,
                                     is_utf8 ? "UTF-8" : nullptr, options));
  }
  // The failure is looked at before the document, since an unbound prefix leaves both.
  if (reading.failure) throw XmlParseError(std::move(*reading.failure));
  if (!document) throw XmlParseError({.reason = u"The document can't be read", .url = url});
  DropDocumentType(document.get());
  DropBlankTexts(document.get());
  return document;
}

std::optional<std::string> XmlSource::ReadPart(std::u16string_view name) const {
  const auto file = ToPath(name);
  // The name must be a bare file name: "part.xml" passes, "sub/part.xml" does not.
  if (folder.empty() || file.empty() || file != file.filename()) return std::nullopt;
  std::ifstream stream(folder / file, std::ios::binary);
  std::string text{std::istreambuf_iterator<char>(stream), {}};
  if (!stream || !xmlCheckUTF8(Chars(text))) return std::nullopt;
  // The byte order mark goes first, because the XML declaration can only be recognized at the very
  // beginning.
  for (const auto& [begin, end] : {std::pair("\xEF\xBB\xBF", ""), std::pair("<?xml", "?>")}) {  // belong to no text
    if (text.starts_with(begin)) text.erase(0, text.find(end, std::strlen(begin)) + std::strlen(end));
  }
  return text;
}

XmlParseError::Place XmlSource::PlaceAt(std::int32_t code, std::int32_t line, std::int32_t column,
                                        std::u16string reason) const {
  const std::string_view text = bytes;
  std::size_t start = 0;
  for (std::int32_t i = 1; i < line && start < text.size(); ++i) {
    start = std::min(text.find('\n', start), text.size() - 1) + 1;
  }
  const auto before = static_cast<std::int32_t>(FromUtf8(text.substr(0, start)).size());
  const auto source_text = text.substr(start, text.find_first_of("\r\n", start) - start);
  return {code, line, column, before + std::max(0, column - 1), std::move(reason), FromUtf8(source_text), url};
}

}  // namespace dtm
