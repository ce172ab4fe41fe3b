#pragma once

class QLabel;
class QWidget;

namespace dtm {

struct ControlSettings;

// The text in front of a field, which wraps at the width that the layout has for it.
QLabel* MakeFieldLabel(const ControlSettings& settings, QWidget* parent);
// Makes a label higher that has no room for its whole text: half of it may be the name of another value. Gives the
// height of the text.
int FitLabel(QLabel* label);

}  // namespace dtm
