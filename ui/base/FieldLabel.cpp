/*
 * Makes the label in front of a field and gives the field its name for a screen reader.
 * SetLabelText puts soft hyphens into words too wide for the label, measured at its present width
 * and font. GetLabelText takes them out again, and NameField reads the label through it, so the
 * spoken name has none.
 */
#include "ui/base/FieldLabel.h"

#include <QComboBox>
#include <QLabel>
#include <QTextBoundaryFinder>

#include "gui/Text.h"
#include "ui/base/ControlSettings.h"

namespace dtm {

namespace {

constexpr int kMargin = 4;  // above, which is level with the text in a field, and on the right
constexpr QChar kBreak = QChar::SoftHyphen;

QString MakeBreakable(const QString& word) {
  QString result;
  QTextBoundaryFinder letters(QTextBoundaryFinder::Grapheme, word);
  // Going by graphemes keeps a letter together with its combining marks. At the end the finder
  // returns -1, which also stops the loop for an empty word.
  for (qsizetype begin = 0, end = letters.toNextBoundary(); end > begin; begin = end, end = letters.toNextBoundary()) {
    if (begin > 0) result += kBreak;
    result += word.mid(begin, end - begin);
  }
  return result;
}

}  // namespace

QLabel* MakeFieldLabel(const ControlSettings& settings, QWidget* parent) {
  constexpr int kHeight = 32;
  auto* label = MakeLabel({}, parent);
  const int lines = settings.label_lines;
  // With a line spacing of 16, three lines need at least 4 + 3 * 16 = 52 pixels.
  label->setMinimumHeight(lines == 1 ? kHeight : kMargin + lines * label->fontMetrics().lineSpacing());
  // The height of 0 is raised to the minimum set above. The width must stand before SetLabelText
  // measures against it.
  label->setGeometry(0, settings.top, settings.label_width, 0);
  label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
  label->setContentsMargins(0, kMargin, kMargin, 0);
  label->setWordWrap(true);
  SetLabelText(label, settings.label);
  return label;
}

void SetLabelText(QLabel* label, std::u16string_view text) {
  auto words = ToQt(text).split(' ');
  for (auto& word : words) {
    // The right margin is not open to text: in a label 100 wide, a word may take 96.
    const bool is_too_wide = GetTextWidth(FromQt(word), label->font()) > label->width() - kMargin;
    if (label->width() > 0 && is_too_wide) word = MakeBreakable(word);
  }
  label->setText(words.join(' '));
}

std::u16string GetLabelText(const QLabel* label) { return FromQt(label->text().remove(kBreak)); }

void FitLabel(QLabel* label) {
  if (label->width() > 0) label->resize(label->width(), label->heightForWidth(label->width()));
}

void NameField(QWidget* field, const QLabel* label, const QLabel* unit) {
  auto name = ToQt(GetLabelText(label));
  // A reading has its value in the name: "Flow", "12" and "l/h" give "Flow: 12 l/h". For other
  // fields the unit goes into the description.
  if (const auto* reading = qobject_cast<const QLabel*>(field)) {
    if (!name.isEmpty()) name += ": ";
    name += (reading->text() + " " + unit->text()).trimmed();
  } else {
    auto description = unit->text();
    // Qt names a list after its choice.
    if (qobject_cast<const QComboBox*>(field)) description = (name + " " + description).trimmed();
    if (field->accessibleDescription() != description) field->setAccessibleDescription(description);
  }
  if (field->accessibleName() != name) field->setAccessibleName(name);  // a screen reader may speak each change
}

int GetLabelWidth(std::u16string_view text, const QFont& font) {
  constexpr int kRounding = 1;  // a text may be a part of a pixel wider than it is told
  return text.empty() ? 0 : GetTextWidth(text, font) + kRounding + kMargin;
}

}  // namespace dtm
