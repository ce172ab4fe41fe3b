/*
 * Carries text between the program's UTF-16 strings and Qt, and measures it to decide what a
 * tooltip shows. SetTip and ShowIfCut both rely on GetTextWidth, so the width that FixTextWidths
 * sets for the whole process also decides which tips appear.
 */
#include "gui/Text.h"

#include <QFontMetrics>
#include <QLabel>
#include <QString>
#include <QTextDocument>
#include <QWidget>

namespace dtm {

namespace {

int fixed_width = 0;

}  // namespace

QString ToQt(std::u16string_view text) { return QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size())); }

QString ToButtonText(std::u16string_view text) { return ToQt(text).replace('&', "&&"); }

std::u16string FromQt(const QString& text) { return text.toStdU16String(); }

int GetTextWidth(std::u16string_view text, const QFont& font) {
  // Counts UTF-16 units: at 7 pixels each, "abcd" is 28 wide in every font.
  if (fixed_width > 0) return fixed_width * static_cast<int>(text.size());
  return QFontMetrics(font).horizontalAdvance(ToQt(text));
}

QLabel* MakeLabel(std::u16string_view text, QWidget* parent) {
  auto* label = new QLabel(parent);
  label->setTextFormat(Qt::PlainText);
  label->setText(ToQt(text));
  return label;
}

void SetTip(QWidget* widget, const QString& text) {
  constexpr int kWidest = 300;
  const bool needs_lines = GetTextWidth(FromQt(text), widget->font()) > kWidest;  // which only rich text has
  // A short text with tags is converted too, which escapes them; otherwise Qt would render them.
  const bool is_rich = needs_lines || Qt::mightBeRichText(text);
  widget->setToolTip(is_rich ? Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal) : text);
}

void ShowIfCut(QWidget* widget, const QString& text, int room) {
  // The empty string also removes an earlier tip.
  SetTip(widget, GetTextWidth(FromQt(text), widget->font()) > room ? text : QString());
}

void FixTextWidths(int pixels_each) { fixed_width = pixels_each; }

}  // namespace dtm
