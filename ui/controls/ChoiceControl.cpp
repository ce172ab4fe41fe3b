#include "ui/controls/ChoiceControl.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QProxyStyle>
#include <QScrollBar>
#include <QStandardItemModel>
#include <QStylePainter>
#include <algorithm>
#include <optional>

#include "gui/Look.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kMargin = 2;
constexpr int kArrow = 30;  // and the frame of a list

// A list that scrolls, in place of a menu. A style sheet would do it too, and bring the colours of the desktop.
class ScrollingList : public QProxyStyle {
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* data) const override {
    return hint == SH_ComboBox_Popup ? 0 : QProxyStyle::styleHint(hint, option, widget, data);
  }
};

// A base class of the list, so that the style ends after the list: a frame's style sheet uses the style until then.
struct ListStyle {
  ScrollingList scrolling_list;
};

// In an open list, only a click on an entry chooses it. The release of the press that has opened the list does not, nor
// the second click there, and a pointer or finger that is drawn over the list scrolls it.
class Clicks : public QObject {
 public:
  explicit Clicks(QAbstractItemView* list) : QObject(list), list_(*list) {
    list->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    list->viewport()->installEventFilter(this);
  }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Hide) press_.reset();
    auto* mouse = dynamic_cast<QMouseEvent*>(event);
    if (!mouse) return false;
    const auto place = mouse->position().toPoint();
    if (event->type() == QEvent::MouseButtonPress) {
      press_ = {place, list_.indexAt(place), list_.verticalScrollBar()->value()};
    } else if (event->type() == QEvent::MouseMove && press_) {
      press_->is_click &= (place - press_->place).manhattanLength() < QApplication::startDragDistance();
      if (!press_->is_click) list_.verticalScrollBar()->setValue(press_->scrolled + press_->place.y() - place.y());
      return true;
    } else if (event->type() == QEvent::MouseButtonRelease) {
      const auto press = std::exchange(press_, std::nullopt);
      return !press || !press->is_click || press->entry != list_.indexAt(place);
    }
    return false;
  }

  struct Press {
    QPoint place;
    QModelIndex entry;
    int scrolled;
    bool is_click = true;
  };

  QAbstractItemView& list_;
  std::optional<Press> press_;  // that goes on
};

// Whether the key goes through the choices or opens the list. The other keys scroll the view or open a menu.
bool IsForList(const QKeyEvent& event) {
  const auto with = event.modifiers() & (Qt::AltModifier | Qt::ControlModifier | Qt::MetaModifier);
  if (with) return with == Qt::AltModifier && event.key() == Qt::Key_Down;
  return event.key() != Qt::Key_PageUp && event.key() != Qt::Key_PageDown;
}

}  // namespace

// Looks like the other fields.
class CChoiceControl::List : private ListStyle, public QComboBox {
 public:
  List(QWidget* parent, CChoiceControl& control) : QComboBox(parent), control_(control) {
    setMaxVisibleItems(7);
    setFocusPolicy(Qt::StrongFocus);
    setStyle(&scrolling_list);
    SetLook(view());
    view()->installEventFilter(this);
    new Clicks(view());
    connect(this, &QComboBox::activated, [this] { left_ ? control_.OnStepped(*left_) : control_.OnPicked(); });
  }

 private:
  void showPopup() override {
    if (!isVisible()) return;  // a screen reader reaches it behind a page
    control_.OnListOpened();
    view()->setAccessibleName(accessibleName());
    QComboBox::showPopup();
  }
  // The choice that was picked in the list is told only after the list is hidden.
  bool eventFilter(QObject*, QEvent* event) override {
    const auto go_on = [this] { control_.OnListClosed(); };
    if (event->type() == QEvent::Hide) QMetaObject::invokeMethod(this, go_on, Qt::QueuedConnection);
    return false;
  }
  bool event(QEvent* event) override {
    const bool is_question = event->type() == QEvent::ShortcutOverride;  // of a frame that has a shortcut on this key
    if (is_question && static_cast<QKeyEvent*>(event)->key() == Qt::Key_F4) event->accept();
    return is_question || QComboBox::event(event);
  }
  // With the keys, the user goes through the choices one by one.
  void keyPressEvent(QKeyEvent* event) override {
    if (!IsForList(*event)) return event->ignore();
    left_ = control_.GetContent();
    QComboBox::keyPressEvent(event);
    left_.reset();
  }
  void initStyleOption(QStyleOptionComboBox* option) const override {
    QComboBox::initStyleOption(option);
    option->editable = true;
  }
  void paintEvent(QPaintEvent*) override {
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const bool has_choice = currentIndex() >= 0;
    const auto room = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    const auto text = fontMetrics().elidedText(has_choice ? currentText() : placeholderText(), Qt::ElideMiddle,
                                               room.width() - 2 * kMargin);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(room.adjusted(kMargin, 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, text);
  }

  CChoiceControl& control_;
  std::optional<std::u16string> left_;  // while a key leads on from this choice
};

CChoiceControl::CChoiceControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)),
      list_(new List(GetWidget(), *this)),
      told_choices_(ReadChoices(settings_.element)) {
  constexpr int kUnitWidth = 70;
  ShowTold();
  SetField(list_, 150, 24, kUnitWidth);
}

void CChoiceControl::Fill() {
  if (choices_ == told_choices_) return;
  choices_ = told_choices_;
  list_->clear();
  int width = 0;
  for (const auto& choice : choices_) {
    list_->addItem(ToQt(choice.caption));
    qobject_cast<QStandardItemModel*>(list_->model())->item(list_->count() - 1)->setEditable(false);
    width = std::max(width, GetTextWidth(choice.caption, list_->font()));
  }
  list_->view()->setMinimumWidth(width + kArrow);
}

void CChoiceControl::ShowValue(const XmlNode& data) {
  if (data.Select(u".//ChoiceCollection")) told_choices_ = ReadChoices(data);
  told_ = data.Attribute(u"value").value_or(u"");
  is_confirmed_ = true;
}

void CChoiceControl::ShowTold() {
  Fill();
  // The placeholder comes first: while it is empty, Qt takes the first choice in place of none.
  list_->setPlaceholderText(ToQt(IsKnown() ? told_ : kNoValue));
  list_->setCurrentIndex(IsKnown() ? FindChoice(choices_, told_) : -1);
  ShowIfCut(list_, list_->currentText(), list_->width() - kArrow);
}

void CChoiceControl::OnListOpened() {
  if (IsEdited()) return;
  BeginEntry(GetContent());
  could_choose_ = IsEditable();
}

void CChoiceControl::OnStepped(const std::u16string& left) {
  if (!IsEditable()) return OnTypedInVain();
  if (!IsEdited()) BeginEntry(left);
  // A user who is back where he began has chosen nothing, and sees what came meanwhile.
  IsChanged() ? OnTyped() : PutBack();
}

void CChoiceControl::OnPicked() {
  const bool is_news = GetContent() != told_ || !is_confirmed_ || !IsPresent();
  const bool may_choose = could_choose_ || IsEditable();
  if (!is_news) return may_choose ? Confirm() : PutBack();
  may_choose ? Send() : OnPickedInVain();
}

void CChoiceControl::OnListClosed() {
  if (!IsEdited()) EndEntry();
}

void CChoiceControl::Send() {
  const auto picked = GetContent();
  if (!SetValue(picked, GetTyped())) return;
  told_ = picked;
  is_confirmed_ = false;
  RefreshState();
}

bool CChoiceControl::HasOpenList() const { return list_->view()->isVisible(); }

std::u16string CChoiceControl::GetContent() const {
  const int index = list_->currentIndex();
  return index < 0 ? std::u16string() : choices_[static_cast<std::size_t>(index)].tag;
}

std::u16string CChoiceControl::GetTyped() const { return FromQt(list_->currentText()); }

void CChoiceControl::SetEditable(bool) { SetFieldLook(list_); }

}  // namespace dtm
