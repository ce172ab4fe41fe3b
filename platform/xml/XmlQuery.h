#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// The nodes that a query selects from `node`, in document order; XmlNode describes the queries. Each thread translates
// a query once and keeps the translation, so queries must be fixed texts. Raises ComError for a text that is no query.
std::vector<_xmlNode*> RunQuery(std::u16string_view query, _xmlNode* node, std::span<const XmlPrefix> prefixes);

}  // namespace dtm
