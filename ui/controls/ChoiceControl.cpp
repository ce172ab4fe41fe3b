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
#include "platform/Clock.h"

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

// The name of a choice, which the user types letter by letter. A letter that he presses again and again goes through
// the names that begin with it.
class TypedName {
 public:
  explicit TypedName(const QComboBox& list) : list_(list) {}

  // Takes a key that is pressed at this choice. Returns false when the key belongs to no name: a blank opens the list,
  // and others end the name.
  bool Take(const QKeyEvent& event, int present) {
    constexpr Clock::milliseconds kPause = std::chrono::seconds(3);  // for a user who looks for each key
    const bool is_late =
        !event.text().isEmpty() && Clock::Elapsed() - std::exchange(last_key_, Clock::Elapsed()) > kPause;
    if (event.key() == Qt::Key_Backspace && !text_.isEmpty()) return text_.chop(1), true;
    const auto letter = event.text();
    if (letter.isEmpty() || !letter.front().isPrint()) {
      const bool is_step = event.key() >= Qt::Key_Home && event.key() <= Qt::Key_PageDown;
      const bool is_refused = letter == "\r" && Find() < 0;  // the user may correct the name
      if (is_step || (!letter.isEmpty() && !is_refused)) text_.clear();
      return false;
    }
    const bool goes_on = Find(text_ + letter) >= 0;
    if (letter == " " && !goes_on) return false;
    if (text_.isEmpty() || (!goes_on && BeginsAnother(event, is_late))) {
      text_.clear();
      began_at_ = present;
    }
    text_ += letter;
    return true;
  }
  void Forget() { text_.clear(); }

  const QString& GetText() const { return text_; }
  // Returns the position of the choice with this name, else of the next one whose name begins like this; -1 when there
  // is none. A whole name may be the beginning of another.
  int Find() const { return text_.isEmpty() ? began_at_ : Find(text_); }

 private:
  // Whether a key that does not go on with the name begins another one.
  bool BeginsAnother(const QKeyEvent& event, bool is_late) const {
    const auto letter = event.text();
    const bool is_letter = letter.front().isLetter();  // 22 is not 2
    if (is_letter && text_.compare(letter, Qt::CaseInsensitive) == 0) return true;
    // Who has typed a whole name may go on with another one at once. But a key may be held too long.
    const bool was_whole = is_letter && !event.isAutoRepeat() && list_.findText(text_, Qt::MatchFixedString) >= 0;
    return (is_late || was_whole) && Find(letter) >= 0;
  }
  int Find(const QString& name) const {
    const int exact = list_.findText(name, Qt::MatchFixedString);
    if (exact >= 0) return exact;
    const int first = name.size() == 1 ? began_at_ + 1 : std::max(began_at_, 0);
    for (int i = 0; i < list_.count(); ++i) {
      const int position = (first + i) % list_.count();
      if (list_.itemText(position).startsWith(name, Qt::CaseInsensitive)) return position;
    }
    return -1;
  }

  const QComboBox& list_;
  QString text_;
  int began_at_ = -1;
  Clock::milliseconds last_key_{0};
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
    connect(this, &QComboBox::activated,
            [this] { left_ ? control_.OnStepped(*left_) : control_.OnPicked(is_return_); });
  }

  // What the field shows.
  QString GetText() const { return currentIndex() >= 0 ? currentText() : placeholderText(); }

 private:
  void showPopup() override {
    if (!isVisible()) return;  // a screen reader reaches it behind a page
    control_.OnListOpened();
    is_return_ = false;
    view()->setAccessibleName(accessibleName());
    QComboBox::showPopup();
    if (currentIndex() < 0) view()->setCurrentIndex({});  // Qt takes the first choice, which nobody has chosen
  }
  // Of the closed and of the open list.
  bool eventFilter(QObject* watched, QEvent* event) override {
    // The choice that was picked in the list is told only after the list is hidden.
    const auto go_on = [this] { control_.OnListClosed(); };
    if (event->type() == QEvent::Hide && watched == view()) {
      QMetaObject::invokeMethod(this, go_on, Qt::QueuedConnection);
    }
    // The open list closes with this question already, and a shortcut of the frame would run as well.
    if (event->type() == QEvent::ShortcutOverride && watched == view() && view()->isVisible()) {
      const int key = static_cast<QKeyEvent*>(event)->key();
      is_return_ = key == Qt::Key_Return || key == Qt::Key_Enter;
      event->accept();
    }
    const auto* focus = dynamic_cast<QFocusEvent*>(event);
    if (focus && focus->gotFocus() && focus->reason() != Qt::ActiveWindowFocusReason && watched == this) name_.Forget();
    return event->type() == QEvent::KeyPress && Type(static_cast<QKeyEvent&>(*event));
  }
  // Goes to the choice whose name the user types. Returns false for a key that belongs to no name.
  bool Type(const QKeyEvent& event) {
    const bool is_open = view()->isVisible();
    if (!IsForList(event)) return false;
    if (!name_.Take(event, is_open ? view()->currentIndex().row() : currentIndex())) return false;
    const int found = name_.Find();
    if (found < 0 && name_.GetText().size() == 1) return true;  // a single key may be a slip
    if (is_open) return view()->setCurrentIndex(model()->index(found, modelColumn())), true;
    const auto left = control_.GetContent();
    if (found < 0) setPlaceholderText(name_.GetText());
    setCurrentIndex(found);
    control_.OnStepped(left);
    if (!control_.IsEditable()) name_.Forget();
    return true;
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
    const auto room = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    const auto text = fontMetrics().elidedText(GetText(), Qt::ElideMiddle, room.width() - 2 * kMargin);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(room.adjusted(kMargin, 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, text);
  }

  CChoiceControl& control_;
  TypedName name_{*this};
  std::optional<std::u16string> left_;  // while a key leads on from this choice
  bool is_return_ = false;              // whether Return closes the list, and no click
};

CChoiceControl::CChoiceControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)),
      list_(new List(GetWidget(), *this)),
      told_choices_(ReadChoices(settings_.element)) {
  constexpr int kUnitWidth = 70;
  ShowTold();
  SetField(list_, 150, 24, kUnitWidth);
  list_->installEventFilter(list_);  // before the keys that end an entry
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

void CChoiceControl::OnPicked(bool is_return) {
  const bool is_news = GetContent() != told_ || !is_confirmed_ || !IsPresent();
  if (!could_choose_ && !IsEditable()) return is_news ? OnPickedInVain() : PutBack();
  // Who presses Return at the very value that he saw has chosen nothing, also when the device has another one by now.
  const bool has_chosen = IsChanged() || !is_return || !is_confirmed_;
  if (!is_news || !has_chosen) return Confirm();
  Send();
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

std::u16string CChoiceControl::GetTyped() const { return FromQt(list_->GetText()); }

std::u16string CChoiceControl::FindError() const {
  const bool is_choice = !IsEdited() || list_->currentIndex() >= 0;
  return is_choice ? std::u16string() : GetController().GetTexts().GetTextByKey(u"ENUMPARAMETER_INVALID_VALUE");
}

void CChoiceControl::SetEditable(bool) { SetFieldLook(list_); }

}  // namespace dtm
