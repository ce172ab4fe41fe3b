#pragma once

#include <string>
#include <string_view>

#include "platform/fdt/SatelliteInterfaces.h"
#include "ui/base/UITexts.h"

namespace dtm {

enum class UIText {
#define TEXT(name, number, text) name = number,
  UI_TEXTS(TEXT)
#undef TEXT
};

// Gives the texts of the user interface in the DTM's language, without waiting for the DTM.
class CTextProvider {
 public:
  // Without a DTM, the texts are English.
  void SetTexts(ComPtr<ILanguageTexts> texts) { texts_ = std::move(texts); }

  std::u16string GetText(UIText text) const;
  // A missing text shows as "##" and its key.
  std::u16string GetTextByKey(std::u16string_view key) const;
  // Translates a text of the DTM that may be a key; any other text stays as it is.
  std::u16string Translate(std::u16string_view text) const;

 private:
  ComPtr<ILanguageTexts> texts_;
};

}  // namespace dtm
