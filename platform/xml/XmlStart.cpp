#include <cstdlib>
#include <cstring>
#include <libxml/parser.h>

namespace dtm {

namespace {

// The XML library sets itself up at its first use, which is not safe when two threads come first. When the process
// ends, it takes down what threads may still use, but only if it frees its memory with `free` itself.
const struct XmlStart {
  XmlStart() {
    xmlMemSetup([](void* memory) { std::free(memory); }, std::malloc, std::realloc, strdup);
    xmlInitParser();
  }
} start;

}  // namespace

}  // namespace dtm
