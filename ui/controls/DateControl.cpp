#include "ui/controls/DateControl.h"

#include <QAbstractItemView>
#include <QAction>
#include <QApplication>
#include <QCalendar>
#include <QCalendarWidget>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <QScreen>
#include <QStyle>
#include <algorithm>

#include "gui/Look.h"
#include "gui/Text.h"
#include "platform/Format.h"

namespace dtm {

namespace {

constexpr char kDeviceFormat[] = "yyyy-MM-dd";
const QDate kFirstDay(1900, 1, 1);  // of the device
const QDate kLastDay(2155, 12, 31);
constexpr int kFirstOfTwoDigits = 1969;  // 69 is 1969 and 68 is 2068, as in most systems

// Opens the calendar with F4, or with Alt and the arrow down, also where the frame has a shortcut on that key.
class OpeningKeys : public QObject {
 public:
  OpeningKeys(QObject* field, QAction& arrow) : QObject(field), arrow_(arrow) { field->installEventFilter(this); }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    const bool is_press = event->type() == QEvent::KeyPress;
    if (!arrow_.isVisible() || (!is_press && event->type() != QEvent::ShortcutOverride)) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const bool opens = key.key() == Qt::Key_F4 || (key.key() == Qt::Key_Down && key.modifiers() & Qt::AltModifier);
    if (opens) event->accept();
    if (opens && is_press) arrow_.trigger();
    return opens;
  }

  QAction& arrow_;
};

// Leaves out the marks for the direction of a text, which no keyboard has.
QString RemoveMarks(QString text) {
  text.removeIf([](QChar letter) { return letter.category() == QChar::Other_Format; });
  return text;
}

// Who types while the calendar is open types a date into the field. The calendar itself would take the 5 for a day of
// the present month.
class CalendarKeys : public QObject {
 public:
  CalendarKeys(QCalendarWidget* calendar, QLineEdit* field) : QObject(calendar), calendar_(*calendar), field_(*field) {
    calendar->setDateEditEnabled(false);
    calendar->findChild<QAbstractItemView*>()->installEventFilter(this);
  }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    const auto text = static_cast<QKeyEvent*>(event)->text();
    if (text.isEmpty() || !text.front().isPrint() || text == " ") return false;
    calendar_.close();
    field_.selectAll();
    QApplication::sendEvent(&field_, event);
    return true;
  }

  QCalendarWidget& calendar_;
  QLineEdit& field_;
};

}  // namespace

CDateControl::CDateControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, std::move(settings)),
      format_(RemoveMarks(QLocale().dateFormat(QLocale::ShortFormat))),
      arrow_(GetField()->addAction(GetField()->style()->standardIcon(QStyle::SP_TitleBarUnshadeButton),
                                   QLineEdit::TrailingPosition)) {
  if (!format_.contains("yyyy")) format_.replace("yy", "yyyy");
  arrow_->setText(ToQt(GetController().GetTexts().GetText(UIText::kCalendar)));
  new OpeningKeys(GetField(), *arrow_);
  QObject::connect(arrow_, &QAction::triggered, [this] { OpenCalendar(); });
  RefreshEditState();
}

void CDateControl::ShowValue(const XmlNode& data) {
  CTextControl::ShowValue(data);
  GetField()->setPlaceholderText(ToQt(kNoValue));
}

std::optional<std::u16string> CDateControl::ReadText(const XmlNode& data) const {
  return FromQt(QDate::fromString(ToQt(data.Attribute(u"value").value_or(u"")), "yyyy-M-d").toString(format_));
}

void CDateControl::SetEditable(bool is_editable) {
  CTextControl::SetEditable(is_editable);
  arrow_->setVisible(is_editable);
}

QDate CDateControl::Read() const {
  const auto text = RemoveMarks(GetField()->text()).trimmed();  // another program may write them
  auto format = format_;
  format.replace(QRegularExpression("\\bdd\\b"), "d").replace(QRegularExpression("\\bMM\\b"), "M");
  auto date = QDate::fromString(text, format);
  if (!date.isValid()) date = QDate::fromString(text, kDeviceFormat);
  if (!date.isValid()) {
    // Qt takes two digits for a year from 1900 to 1999. 1900 was a leap year only in the Julian calendar; 2000 was one.
    const QCalendar julian(QCalendar::System::Julian);
    const auto day = julian.partsFromDate(QDate::fromString(text, format.replace("yyyy", "yy"), julian));
    date = QDate(day.year < kFirstOfTwoDigits ? day.year + 100 : day.year, day.month, day.day);
  }
  return date >= kFirstDay && date <= kLastDay ? date : QDate();
}

std::u16string CDateControl::FindEntryError() const {
  if (Read().isValid()) return {};
  return FormatText(GetController().GetTexts().GetTextByKey(u"DATEPARAMETER_INVALID_DATE_FORMAT"),
                    FromQt(kFirstDay.toString(format_)), FromQt(kLastDay.toString(format_)));
}

std::u16string CDateControl::GetEntry() const {
  const auto date = Read();
  return date.isValid() ? FromQt(date.toString(kDeviceFormat)) : CTextControl::GetEntry();
}

void CDateControl::OpenCalendar() {
  if (!GetField()->isVisible()) return;  // a screen reader reaches it behind a page
  if (!IsEdited()) BeginEntry(GetContent());
  auto* calendar = new QCalendarWidget;
  SetLook(calendar);  // and not that of the field
  calendar->setParent(GetField(), Qt::Popup);
  calendar->setAttribute(Qt::WA_DeleteOnClose);
  calendar->setAccessibleName(arrow_->text());
  new CalendarKeys(calendar, GetField());
  constexpr std::pair<const char*, UIText> kNames[] = {{"qt_calendar_calendarview", UIText::kCalendar},
                                                       {"qt_calendar_prevmonth", UIText::kPreviousMonth},
                                                       {"qt_calendar_nextmonth", UIText::kNextMonth},
                                                       {"qt_calendar_yearedit", UIText::kYear}};
  for (const auto& [id, name] : kNames) {
    const auto text = ToQt(GetController().GetTexts().GetText(name));
    for (auto* part : calendar->findChildren<QWidget*>(id)) part->setAccessibleName(text);
  }
  if (const auto date = Read(); date.isValid()) calendar->setSelectedDate(date);
  for (const auto picked : {&QCalendarWidget::clicked, &QCalendarWidget::activated}) {
    QObject::connect(calendar, picked, [this, calendar](QDate date) {
      if (!calendar->isVisible()) return;
      calendar->hide();
      Enter(date.toString(format_));
      calendar->close();  // ends the calendar, whose own code goes on after an entry that may wait
    });
  }
  // Below the field, or above it where the screen ends; never over its edge.
  const auto screen = GetField()->screen()->availableGeometry();
  const QRect field(GetField()->mapToGlobal(QPoint()), GetField()->size());
  QRect place({field.left(), field.bottom()}, calendar->sizeHint());
  if (place.bottom() > screen.bottom()) place.moveBottom(field.top());
  place.moveLeft(std::max(screen.left(), std::min(place.left(), screen.right() - place.width())));
  place.moveTop(std::max(screen.top(), place.top()));
  calendar->setGeometry(place);
  calendar->setFocus();
  calendar->show();
}

}  // namespace dtm
