#include "platform/com/Bstr.h"

#include <cstdlib>
#include <cstring>
#include <new>

namespace dtm {

BSTR AllocateText(std::u16string_view text) {
  const auto size = static_cast<std::uint32_t>(text.size() * sizeof(char16_t));
  auto* block = static_cast<std::uint8_t*>(std::malloc(sizeof(size) + size + sizeof(char16_t)));
  if (!block) throw std::bad_alloc();
  std::memcpy(block, &size, sizeof(size));
  auto* units = reinterpret_cast<char16_t*>(block + sizeof(size));
  if (size > 0) std::memcpy(units, text.data(), size);
  units[text.size()] = u'\0';
  return units;
}

void FreeText(BSTR text) {
  if (text) std::free(reinterpret_cast<std::uint8_t*>(text) - sizeof(std::uint32_t));
}

std::u16string_view ViewText(const char16_t* text) {
  if (!text) return {};
  std::uint32_t size = 0;
  std::memcpy(&size, reinterpret_cast<const std::uint8_t*>(text) - sizeof(size), sizeof(size));
  return {text, size / sizeof(char16_t)};
}

}  // namespace dtm
