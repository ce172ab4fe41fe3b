#pragma once

#include <string>
#include <string_view>

class QFont;
class QLabel;
class QString;
class QWidget;

namespace dtm {

QString ToQt(std::u16string_view text);
// For a button or box, which takes a single & for the mark of a shortcut.
QString ToButtonText(std::u16string_view text);
std::u16string FromQt(const QString& text);

// How wide a text is on one line, in pixels.
int GetTextWidth(std::u16string_view text, const QFont& font);
// Show a text as it stands, also one that looks like HTML.
QLabel* MakeLabel(std::u16string_view text, QWidget* parent);
void SetTip(QWidget* widget, const QString& text);
// Gives a widget that has no room for its whole text a tooltip with it.
void ShowIfCut(QWidget* widget, const QString& text, int room);
// Lets a test decide how wide each character is, whatever fonts there are; 0 measures again.
void FixTextWidths(int pixels_each);

}  // namespace dtm
