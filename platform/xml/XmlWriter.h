#pragma once

#include <string>

struct _xmlNode;

namespace dtm {

// A node with all below it as it would stand in a file, with the namespace declarations that its names need. Changes
// nothing in the tree, so several threads may write the same node at once.
std::u16string WriteXml(const _xmlNode* node);

}  // namespace dtm
