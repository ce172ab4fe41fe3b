#pragma once

#include <string>
#include <string_view>

class QFont;
class QLabel;
class QWidget;

namespace dtm {

struct ControlSettings;

// Makes the text in front of a field, which wraps at the width that the layout has for it.
QLabel* MakeFieldLabel(const ControlSettings& settings, QWidget* parent);
// A word that is wider than the label goes on in the next line.
void SetLabelText(QLabel* label, std::u16string_view text);
std::u16string GetLabelText(const QLabel* label);
// Gives a label the height that its whole text needs: half of a text may be the name of another value.
void FitLabel(QLabel* label);
// Tells a screen reader what the field is for. A reading is told with its unit.
void NameField(QWidget* field, const QLabel* label, const QLabel* unit);
// Returns the width at which this text needs a single line.
int GetLabelWidth(std::u16string_view text, const QFont& font);

}  // namespace dtm
