/*
 * Looks up texts by key, with a fallback for each way of asking. GetTextByKey marks a failed
 * lookup with "##" before the key. GetText and Translate recognise that mark and give the English
 * text or the text they were asked for.
 */
#include "ui/base/TextProvider.h"

#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr std::u16string_view kMissing = u"##";

std::u16string_view GetDefault(UIText text) {
  switch (text) {
#define TEXT(name, number, english) \
  case UIText::name:                \
    return u"" english;
    UI_TEXTS(TEXT)
#undef TEXT
  }
  return {};
}

}  // namespace

std::u16string CTextProvider::GetText(UIText text) const {
  const auto key = u"UI_TEXT_" + CConversions::ToString(static_cast<std::int32_t>(text));
  auto found = GetTextByKey(key);
  // Comparing the whole string lets a found text that merely begins with "##" through.
  return found == std::u16string(kMissing) + key ? std::u16string(GetDefault(text)) : found;
}

std::u16string CTextProvider::GetTextByKey(std::u16string_view key) const {
  Bstr text;
  const bool is_known = texts_ && Succeeded(texts_->GetText(Bstr(key).Get(), text.Out()));
  return is_known ? std::u16string(text.View()) : std::u16string(kMissing).append(key);
}

std::u16string CTextProvider::Translate(std::u16string_view text) const {
  auto found = GetTextByKey(text);
  return found.starts_with(kMissing) ? std::u16string(text) : found;
}

}  // namespace dtm
