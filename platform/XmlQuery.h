#pragma once

#include <span>
#include <string_view>

#include "platform/XmlDocument.h"

struct _xmlXPathCompExpr;

// The compiled form of a query as XmlNode describes it. Each query is translated once a thread and kept. Raises
// std::invalid_argument for a text that is no query.
_xmlXPathCompExpr* CompileQuery(std::u16string_view query, std::span<const XmlPrefix> prefixes);
