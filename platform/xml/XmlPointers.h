#pragma once

#include <memory>
#include <string>

namespace dtm {

// Owns an object of the XML library, which gives each kind its own function to free it.
template <typename Object, auto kFree>
struct XmlFree {
  void operator()(Object* object) const { kFree(object); }
};
template <typename Object, auto kFree>
using XmlPointer = std::unique_ptr<Object, XmlFree<Object, kFree>>;

// The library's texts are UTF-8 in unsigned characters.
inline const unsigned char* Chars(const std::string& text) {
  return reinterpret_cast<const unsigned char*>(text.c_str());
}

}  // namespace dtm
