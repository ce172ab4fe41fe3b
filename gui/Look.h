#pragma once

class QWidget;

namespace dtm {

// Gives a widget and all that it will hold the fonts and colours of the user interface.
void SetLook(QWidget* widget);
// Lets a field show whether it can be changed, and whether its value is the present one.
void SetFieldLook(QWidget* field, bool is_editable, bool is_present);
// Small and red, for a text that warns.
void SetWarningLook(QWidget* text);

}  // namespace dtm
