#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

namespace dtm {

// A text that crosses a library boundary: UTF-16 units behind a 32-bit count of their bytes, with a zero at the end. A
// null pointer is the empty text. The receiver of a result frees it.
using BSTR = char16_t*;

BSTR AllocateText(std::u16string_view text);
void FreeText(BSTR text);
std::u16string_view ViewText(const char16_t* text);

// Owns a text on its way through an interface.
class Bstr {
 public:
  Bstr() = default;
  explicit Bstr(std::u16string_view text) : text_(AllocateText(text)) {}
  Bstr(Bstr&& other) noexcept : text_(std::exchange(other.text_, nullptr)) {}
  Bstr& operator=(Bstr&& other) noexcept {
    std::swap(text_, other.text_);
    return *this;
  }
  ~Bstr() { FreeText(text_); }

  BSTR Get() const { return text_; }
  std::u16string_view View() const { return ViewText(text_); }
  // The place where a call writes a text that this object then owns. Frees the present text.
  BSTR* Out() {
    FreeText(std::exchange(text_, nullptr));
    return &text_;
  }
  BSTR Detach() { return std::exchange(text_, nullptr); }

 private:
  BSTR text_ = nullptr;
};

}  // namespace dtm
