#include <cstdlib>
#include <cstring>
#include <libxml/parser.h>

namespace dtm {

namespace {

// The XML library sets itself up at its first use, which is not safe when two threads use it first at the same time. At
// the end of the process, the library would free what threads may still use. It does not do that when its free function
// is another one than `free` itself.
const struct XmlStart {
  XmlStart() {
    xmlMemSetup([](void* memory) { std::free(memory); }, std::malloc, std::realloc, strdup);
    xmlInitParser();
  }
} start;

}  // namespace

}  // namespace dtm
