#pragma once

class QWidget;

namespace dtm {

// Gives a widget and all that it will hold the fonts and colours of the user interface.
void SetLook(QWidget* widget);
// A field that can't be changed looks so, and one whose value is not the present one.
void SetFieldLook(QWidget* field, bool is_editable, bool is_present);
// Small and red, for a text that warns.
void SetWarningLook(QWidget* text);

}  // namespace dtm
