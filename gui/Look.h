#pragma once

class QWidget;

namespace dtm {

// Gives a widget and all that it will hold the fonts and colours of the user interface.
void SetLook(QWidget* widget);
// A field that can't be changed looks so.
void SetReadOnlyLook(QWidget* field, bool is_read_only);

}  // namespace dtm
