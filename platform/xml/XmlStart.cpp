#include <libxml/parser.h>

namespace dtm {

namespace {

// The XML library sets itself up at its first use, which is not safe when two threads come first.
const struct XmlStart {
  XmlStart() { xmlInitParser(); }
} start;

}  // namespace

}  // namespace dtm
