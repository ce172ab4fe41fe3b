/*
 * Fields in which the user tries out values before one is sent: a drop-down list and a date with a
 * calendar. Incoming data enters through ShowValue, is kept in latest_ and reaches the widget
 * through Show once the user is not busy with it. User input runs the other way: the widgets call
 * OnLooking, OnChanged and OnPicked, which read the field through GetPicked and hand a settled
 * value to SetValue. An entry counts as unsent while GetPicked differs from sent_.
 */
#include "ui/controls/PickerControls.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCalendarWidget>
#include <QComboBox>
#include <QDateEdit>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMouseEvent>
#include <QRegularExpression>
#include <QSignalBlocker>
#include <QStylePainter>
#include <algorithm>

#include "gui/Look.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kMargin = 2;
constexpr int kArrow = 30;  // and the frame of a list

}  // namespace

void CPickerControl::ShowValue(const XmlNode& data) {
  latest_ = data;
  // An open popup or an unsent entry holds new data back in latest_. Once OnPicked has put the
  // entry into sent_, the next data shows again.
  const bool is_looking = IsOpen() || GetPicked() != sent_;
  if (!is_looking) ShowLatest();
}

void CPickerControl::ShowLatest() {
  if (latest_) Show(latest_);
  // Read back from the field, not from the data: a date that comes as 2024-2-5 reads back as
  // 2024-02-05, and would look edited beside the raw text.
  shown_ = sent_ = GetPicked();
  has_begun_ = false;
}

void CPickerControl::OnLooking() {
  if (!std::exchange(has_begun_, true)) BeginEntry();
}

void CPickerControl::OnChanged() {
  OnLooking();
  if (!IsEditable()) ShowLatest();
  RefreshState();
}

void CPickerControl::OnPicked() {
  if (IsOpen()) return;
  const auto picked = GetPicked();
  // A pick equal to shown_ must still go out if something else was sent since: with 1 shown and 2
  // sent, the way back to 1 differs from sent_. An empty pick is not sent.
  if (picked.empty() || (picked == shown_ && picked == sent_)) {
    ShowLatest();
    RefreshEditState();
    return RefreshState();
  }
  // Set before the call, so that data arriving during SetValue finds no unsent entry and can be
  // shown.
  sent_ = picked;
  has_begun_ = false;
  SetValue(picked);
}

// The popup of a list or calendar has its field as parent, and the field sits in GetWidget(). A
// popup of another control fails this comparison.
bool CPickerControl::IsOpen() const {
  const auto* popup = QApplication::activePopupWidget();
  const auto* field = popup ? popup->parentWidget() : nullptr;
  return field && field->parentWidget() == GetWidget();
}

// Looks like the other fields.
class CChoiceControl::List : public QComboBox {
 public:
  List(QWidget* parent, CChoiceControl& control) : QComboBox(parent), control_(control) {
    setMaxVisibleItems(7);
    setStyleSheet("combobox-popup: 0");  // a list that scrolls, in place of a menu
    SetLook(view());
    // QComboBox emits this for the user's choices and not for setCurrentIndex, so Fill and Show do
    // not lead here. A click settles at once, while a step with the keys waits for Return or the
    // loss of focus.
    connect(this, &QComboBox::activated, [this] {
      control_.OnChanged();
      if (!is_key_down_) control_.OnPicked();
    });
  }

 private:
  void showPopup() override {
    control_.OnLooking();
    QComboBox::showPopup();
  }
  // With the keys, the user goes through the choices one by one.
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return control_.OnPicked();
    is_key_down_ = true;
    QComboBox::keyPressEvent(event);
    is_key_down_ = false;
  }
  // Opening the list takes the focus away too, but OnPicked returns early while IsOpen() is true.
  void focusOutEvent(QFocusEvent* event) override {
    QComboBox::focusOutEvent(event);
    control_.OnPicked();
  }
  // The style now draws an editable field. It leaves the text of such a field to a line edit,
  // which this list lacks, so paintEvent draws the text.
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
    const auto text = fontMetrics().elidedText(has_choice ? currentText() : placeholderText(), Qt::ElideRight,
                                               room.width() - 2 * kMargin);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(room.adjusted(kMargin, 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, text);
  }

  CChoiceControl& control_;
  bool is_key_down_ = false;
};

CChoiceControl::CChoiceControl(IControlView& view, ControlSettings settings)
    : CPickerControl(view, std::move(settings)), list_(new List(GetWidget(), *this)) {
  constexpr int kUnitWidth = 70;
  Fill(ReadChoices(settings_.element));
  SetField(list_, 150, 24, kUnitWidth);
}

void CChoiceControl::Fill(std::vector<Choice> choices) {
  if (choices == choices_) return;
  // Rows and choices_ must keep the same order and length, since GetPicked uses the current row as
  // an index into choices_.
  choices_ = std::move(choices);
  list_->clear();
  int width = 0;
  for (const auto& choice : choices_) {
    list_->addItem(ToQt(choice.caption));
    width = std::max(width, GetTextWidth(choice.caption, list_->font()));
  }
  list_->view()->setMinimumWidth(width + kArrow);
  // An empty QComboBox can select its first row when it is filled, which would look like a value
  // that nobody set.
  list_->setCurrentIndex(-1);
}

void CChoiceControl::Show(const XmlNode& data) {
  // Data without a collection keeps the earlier choices, such as those of the layout.
  if (data.Select(u".//ChoiceCollection")) Fill(ReadChoices(data));
  const auto value = data.Attribute(u"value").value_or(u"");
  // A tag that is not in the list, such as 9 among 1 to 3, gives row -1. The placeholder then
  // shows the tag, and GetPicked returns nothing to send.
  list_->setCurrentIndex(IsKnown() ? FindChoice(choices_, value) : -1);
  list_->setPlaceholderText(ToQt(IsKnown() ? value : kNoValue));
  ShowIfCut(list_, list_->currentText(), list_->width() - kArrow);
}

std::u16string CChoiceControl::GetPicked() const {
  const int index = list_->currentIndex();
  return index < 0 ? std::u16string() : choices_[static_cast<std::size_t>(index)].tag;
}

// A locked list still opens, so its choices can be read; OnChanged puts the value back.
void CChoiceControl::SetEditable(bool) { SetFieldLook(list_); }

class CDateControl::Field : public QDateEdit {
 public:
  Field(QWidget* parent, CDateControl& control) : QDateEdit(parent), control_(control) {
    auto format = locale().dateFormat(QLocale::ShortFormat);
    // Turns dd/MM/yy into dd/MM/yyyy. Read looks for the part yyyy by name.
    if (!format.contains("yyyy")) format.replace("yy", "yyyy");
    setDisplayFormat(format);
    // The device's days begin in 1900. The one before stands for none.
    setMinimumDate(QDate(1899, 12, 31));
    setSpecialValueText(ToQt(kNoValue));
    // Comes before the signals are connected, because date_ of the control is not assigned until
    // this constructor has returned.
    setDate(minimumDate());
    // Must precede calendarWidget() below, which returns null without a calendar popup.
    setCalendarPopup(true);
    // Date signals now wait until typing ends, so textEdited has to report the single keys.
    setKeyboardTracking(false);
    setCorrectionMode(CorrectToNearestValue);
    connect(this, &QDateEdit::userDateChanged, [this] { control_.OnChanged(); });
    connect(this, &QDateEdit::editingFinished, [this] { control_.OnPicked(); });
    connect(lineEdit(), &QLineEdit::textEdited, [this] { control_.OnChanged(); });
    for (const auto picked : {&QCalendarWidget::clicked, &QCalendarWidget::activated}) {
      connect(calendarWidget(), picked, [this] { control_.OnPicked(); });
    }
  }

  bool IsEmpty() const { return text() == specialValueText(); }
  // The date that the text tells, if it does.
  QDate Read() const { return Read(text()); }

 private:
  QDate Read(const QString& text) const {
    if (const auto date = locale().toDate(text, displayFormat()); date.isValid()) {
      // The minimum date and earlier ones count as unreadable, so a typed 1850 becomes an error.
      return date > minimumDate() ? date : QDate();
    }
    // For a year of two digits. With dd.MM.yyyy, 12.01.25 splits into 12, 01 and 25; the year
    // becomes 2025, and both text and format are joined with spaces and read again.
    static const QRegularExpression kSeparator("\\W+");
    const auto names = displayFormat().split(kSeparator);
    auto parts = text.split(kSeparator);
    const auto year = names.indexOf("yyyy");
    if (year < 0 || parts.size() != names.size() || parts[year].size() != 2) return {};
    parts[year].prepend("20");
    return locale().toDate(parts.join(' '), names.join(' '));
  }

  // Qt asks for this before it takes a text that is no whole date.
  void fixup(QString& text) const override {
    const auto date = Read(text);
    text = textFromDateTime(date.isValid() ? date.startOfDay() : dateTime());
  }

  // Leaving the field would bring the earlier date back.
  bool KeepsText() const { return !IsEmpty() && !Read().isValid(); }
  void focusOutEvent(QFocusEvent* event) override {
    // QDateEdit would correct the text and emit editingFinished. Without it the unreadable text
    // stays, and OnPicked is not called.
    KeepsText() ? QWidget::focusOutEvent(event) : QDateEdit::focusOutEvent(event);
  }
  void keyPressEvent(QKeyEvent* event) override {
    const bool opens_calendar =
        event->key() == Qt::Key_F4 || (event->key() == Qt::Key_Down && event->modifiers() & Qt::AltModifier);
    if (opens_calendar) return OpenCalendar();
    const bool is_return = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!is_return || !KeepsText()) QDateEdit::keyPressEvent(event);
  }
  // Qt knows only the mouse.
  void OpenCalendar() {
    // A point on the arrow near the right edge: in a field 150 wide, x is 143, since 30 / 4 is 7
    // in whole numbers.
    const QPointF arrow(width() - kArrow / 4, height() / 2);
    QMouseEvent press(QEvent::MouseButtonPress, arrow, mapToGlobal(arrow), Qt::LeftButton, Qt::LeftButton, {});
    mousePressEvent(&press);
  }

  CDateControl& control_;
};

CDateControl::CDateControl(IControlView& view, ControlSettings settings)
    : CPickerControl(view, std::move(settings)), date_(new Field(GetWidget(), *this)) {
  SetField(date_);
}

void CDateControl::Show(const XmlNode& data) {
  const auto date = QDate::fromString(ToQt(data.Attribute(u"value").value_or(u"")), "yyyy-M-d");
  // setDate emits userDateChanged for calls from code too, and OnChanged would take that for an
  // entry.
  const QSignalBlocker is_no_choice(date_);
  date_->setDate(IsKnown() && date.isValid() ? date : date_->minimumDate());
}

std::u16string CDateControl::GetPicked() const {
  if (date_->IsEmpty()) return {};
  const auto date = date_->Read();
  // Unreadable text is returned as it stands. It thus differs from sent_, and new data does not
  // overwrite it.
  return FromQt(date.isValid() ? date.toString("yyyy-MM-dd") : date_->text());
}

std::u16string CDateControl::FindError() const {
  if (date_->IsEmpty() || date_->Read().isValid()) return {};
  return GetController().GetTexts().GetTextByKey(u"DATEPARAMETER_INVALID_DATE_FORMAT");
}

void CDateControl::SetEditable(bool is_editable) {
  date_->setCalendarPopup(is_editable);
  date_->setButtonSymbols(is_editable ? QDateEdit::UpDownArrows : QDateEdit::NoButtons);
  date_->setReadOnly(!is_editable);
  SetFieldLook(date_);
}

}  // namespace dtm
