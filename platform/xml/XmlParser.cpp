#include "platform/xml/XmlParser.h"

#include <algorithm>
#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <limits>
#include <optional>

#include "platform/Text.h"
#include "platform/xml/XmlTree.h"

namespace dtm {

namespace {

using ParserPtr = XmlPointer<xmlParserCtxt, xmlFreeParserCtxt>;

struct Reading {
  const XmlSource& source;
  std::optional<XmlParseError::Place> failure;  // the first one; later ones mostly follow from it
};

Reading& ReadingOf(void* parser) { return *static_cast<Reading*>(static_cast<xmlParserCtxt*>(parser)->_private); }

void KeepFirstError(void* parser, xmlError* error) {
  auto& reading = ReadingOf(parser);
  const bool is_unbound_name = error->domain == XML_FROM_NAMESPACE && error->code >= XML_NS_ERR_XML_NAMESPACE;
  if (reading.failure || (error->level != XML_ERR_FATAL && !is_unbound_name)) return;
  reading.failure = reading.source.PlaceAt(error->code, error->line, error->int2, FromUtf8(error->message));
}

void RefuseDocumentType(void* parser, const xmlChar*, const xmlChar*, const xmlChar*) {
  auto& failure = ReadingOf(parser).failure;
  if (!failure) {
    failure = ReadingOf(parser).source.PlaceAt(XML_ERR_DOCTYPE_NOT_FINISHED, xmlSAX2GetLineNumber(parser),
                                               xmlSAX2GetColumnNumber(parser), u"A document type can't be declared");
  }
  xmlStopParser(static_cast<xmlParserCtxt*>(parser));
}

void DropBlankTexts(xmlDoc* document) {
  xmlNode* const root = xmlDocGetRootElement(document);
  for (xmlNode* node = root; node;) {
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
  parser->sax->internalSubset = RefuseDocumentType;
  const int options = XML_PARSE_NOENT | XML_PARSE_NONET | XML_PARSE_NOCDATA | (is_utf8 ? XML_PARSE_IGNORE_ENC : 0);
  XmlDocPtr document;
  if (bytes.size() <= std::numeric_limits<int>::max()) {
    document.reset(xmlCtxtReadMemory(parser.get(), bytes.data(), static_cast<int>(bytes.size()), nullptr,
                                     is_utf8 ? "UTF-8" : nullptr, options));
  }
  if (reading.failure) throw XmlParseError(std::move(*reading.failure));
  if (!document) throw XmlParseError({.reason = u"The document can't be read", .url = url});
  DropBlankTexts(document.get());
  return document;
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
