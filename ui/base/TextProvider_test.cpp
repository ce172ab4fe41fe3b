#include "ui/base/TextProvider.h"

#include <gtest/gtest.h>

#include "foundation/LanguageSupport.h"
#include "platform/System.h"
#include "platform/Text.h"
#include "platform/com/Unknown.h"

namespace dtm {

// Whoever changes a text in one place forgets the other.
TEST(TextProvider, HasTheSameEnglishTextsAsTheLanguageFile) {
  CLanguageSupport language;
  language.SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
  const CTextProvider texts;
#define TEXT(name, number, text) \
  EXPECT_EQ(ToUtf8(texts.GetText(UIText::name)), ToUtf8(language.GetText(u"UI_TEXT_" #number)));
  UI_TEXTS(TEXT)
#undef TEXT
}

}  // namespace dtm
