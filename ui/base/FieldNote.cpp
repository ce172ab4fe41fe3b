/*
 * Shows a note on one line below a field and keeps it there. The label watches the field, the
 * widgets around it and the window they are seen through. A new text, or a move, resize, show or
 * hide of one of these, leads to Place, which cuts, sizes and moves the note afresh.
 */
#include "ui/base/FieldNote.h"

#include <QEvent>
#include <QLabel>
#include <algorithm>

#include "gui/Look.h"
#include "gui/Text.h"

namespace dtm {

// Stands in the window through which the view is seen, since the note may be longer than the view is wide.
class CFieldNote::Label : public QLabel {
 public:
  Label(QWidget* field, QWidget* view) : QLabel(view->parentWidget()), field_(field), view_(view) {
    setTextFormat(Qt::PlainText);
    SetWarningLook(this);
    // The walk ends only at the label's parent, so the field must stand somewhere inside it.
    for (auto* moved = field; moved != parentWidget(); moved = moved->parentWidget()) moved->installEventFilter(this);
    parentWidget()->installEventFilter(this);
    hide();
  }

  void Show(const QString& text) {
    if (text == whole_text_) return;
    whole_text_ = text;
    Place();
  }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    constexpr QEvent::Type kChanges[] = {QEvent::Move, QEvent::Resize, QEvent::ShowToParent, QEvent::HideToParent};
    if (!whole_text_.isEmpty() && std::ranges::count(kChanges, event->type()) > 0) Place();
    return false;
  }

  void Place() {
    constexpr int kMargin = 4;
    const auto* window = parentWidget();
    const auto place = field_->mapTo(window, QPoint(0, field_->height()));
    const int room = std::max(0, window->width() - place.x() - kMargin);
    setText(fontMetrics().elidedText(whole_text_, Qt::ElideRight, room));
    ShowIfCut(this, whole_text_, room);
    // The size comes before the move, which needs the new height.
    resize(sizeHint());
    // The lower of the two ends counts. If it is 600, a note 20 high that would begin at 590 moves
    // up to 580.
    const int end = std::max(view_->geometry().bottom() + 1, window->height());
    move(place.x(), std::min(place.y(), end - height()));
    setVisible(!whole_text_.isEmpty() && field_->isVisibleTo(window));
  }

  QWidget* const field_;
  QWidget* const view_;
  QString whole_text_;
};

CFieldNote::CFieldNote(QWidget* field, QWidget* view) : label_(std::make_unique<Label>(field, view)) {}

CFieldNote::~CFieldNote() = default;

void CFieldNote::Show(std::u16string_view text) { label_->Show(ToQt(text).simplified()); }

}  // namespace dtm
