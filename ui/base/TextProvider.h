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

// Gives the texts of the user interface in the DTM's language.
class CTextProvider {
 public:
  // Without a DTM that answers, the texts are English.
  void SetServices(ComPtr<IDTMBaseServices> services) { services_ = std::move(services); }

  std::u16string GetText(UIText text) const;
  // A missing text shows as "##" and its key.
  std::u16string GetTextByKey(std::u16string_view key) const;
  // Translates a text of the DTM that may be a key; any other text stays as it is.
  std::u16string Translate(std::u16string_view text) const;

 private:
  ComPtr<IDTMBaseServices> services_;
};

}  // namespace dtm
