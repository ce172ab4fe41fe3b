#include "gui/Look.h"

#include <QWidget>

#include "gui/Colours.h"

namespace dtm {

void SetLook(QWidget* widget) {
  auto font = widget->font();
  font.setPixelSize(12);
  widget->setFont(font);

  auto palette = widget->palette();
  const std::pair<QPalette::ColorRole, Colour> kColours[] = {
      {QPalette::Window, colours::kWindow},    {QPalette::WindowText, colours::kText},
      {QPalette::Base, colours::kField},       {QPalette::Text, colours::kText},
      {QPalette::Button, colours::kWindow},    {QPalette::ButtonText, colours::kText},
      {QPalette::Highlight, colours::kAccent}, {QPalette::HighlightedText, colours::kField},
  };
  for (const auto& [role, colour] : kColours) palette.setColor(role, QColor(colour));
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
    palette.setColor(QPalette::Disabled, role, QColor(colours::kQuietText));
  }
  widget->setPalette(palette);
}

void SetReadOnlyLook(QWidget* field, bool is_read_only) {
  auto palette = field->palette();
  const QColor ground(is_read_only ? colours::kReadOnlyField : colours::kField);
  palette.setColor(QPalette::Base, ground);
  palette.setColor(QPalette::Button, ground);
  field->setPalette(palette);
}

}  // namespace dtm
