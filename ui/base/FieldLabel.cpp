#include "ui/base/FieldLabel.h"

#include <QLabel>
#include <algorithm>

#include "gui/Text.h"
#include "ui/base/ControlSettings.h"

namespace dtm {

QLabel* MakeFieldLabel(const ControlSettings& settings, QWidget* parent) {
  constexpr int kTop = 4;  // level with the text in a field
  constexpr int kHeight = 32;
  auto* label = new QLabel(ToQt(settings.label), parent);
  const int lines = settings.label_lines;
  const int height = lines > 1 ? kTop + lines * label->fontMetrics().lineSpacing() : kHeight;
  label->setGeometry(0, settings.top, settings.label_width, height);
  label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
  label->setContentsMargins(0, kTop, kTop, 0);
  label->setWordWrap(true);
  return label;
}

int FitLabel(QLabel* label) {
  if (label->width() == 0) return 0;
  const int needed = label->heightForWidth(label->width());
  label->resize(label->width(), std::max(label->height(), needed));
  return needed;
}

}  // namespace dtm
