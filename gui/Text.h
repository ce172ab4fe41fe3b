#pragma once

#include <string>
#include <string_view>

class QFont;
class QLabel;
class QString;
class QWidget;

namespace dtm {

QString ToQt(std::u16string_view text);
// For a button or box, where a single & would mark a shortcut.
QString ToButtonText(std::u16string_view text);
std::u16string FromQt(const QString& text);

// How wide a text is on one line, in pixels.
int GetTextWidth(std::u16string_view text, const QFont& font);
// The next two show a text as it stands, also a text that looks like HTML.
QLabel* MakeLabel(std::u16string_view text, QWidget* parent);
void SetTip(QWidget* widget, const QString& text);
// Gives the widget a tooltip with the text when the text is wider than `room`, in pixels, and otherwise no tooltip.
void ShowIfCut(QWidget* widget, const QString& text, int room);
// For tests: gives each character this width, whatever fonts there are; 0 measures again.
void FixTextWidths(int pixels_each);

}  // namespace dtm
