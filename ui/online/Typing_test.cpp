#include <QAbstractItemView>
#include <QCalendarWidget>
#include <QComboBox>
#include <QDropEvent>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QTextDocumentFragment>
#include <QToolTip>
#include <QWheelEvent>
#include <map>

#include "foundation/NotificationCode.h"
#include "gui/Colours.h"
#include "gui/Text.h"
#include "ui/OnlineControl_test.h"
#include "ui/online/WatchedDetector_test.h"

// Somebody works at random with all fields of all views, over a slow link. His hand slips, he goes on to another view
// or closes the window right after an entry, while the detector refuses, is gone or is read again, other windows call
// him away, and somebody else changes values and units at the detector's panel. The detector gets only what he chose.
// Whenever all has come to rest, it has had the last choice for each value, in the unit that he saw, or he was told why
// not.
//
// ENTRIES=5000 build/release/bin/ui_test --gtest_filter=Typist.* --gtest_random_seed=7

namespace dtm {

namespace {

// The link outlives the workplace.
struct DetectorOfTypist {
  WatchedDetector detector_;
};

class Typist : protected DetectorOfTypist, public OnlineControl {
 protected:
  struct Value {
    ParameterId id;
    std::string view;
    std::string label;
  };

  Typist() : OnlineControl(&detector_) {
    Clock::SetSpeed(kSpeed / 3);  // on a busy computer, nothing would be read in time
    Open();
    ReturnToWindow();
    EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
    FindValues();
    Clock::SetSpeed(kSpeed);
  }
  ~Typist() override { CloseWindow(); }

  static constexpr double kSpeed = 30;

  // What he does

  // With one value, or around it.
  void Act() {
    const auto& value = values_[Below(values_.size())];
    auto* field = GoTo(value);
    if (!field) return;
    has_seen_tip_ = false;
    Note("\n" + value.label + (IsOpen(field) ? "" : " (locked)") + ":");
    if (OneIn(4)) return LookAround(field);
    if (auto* list = qobject_cast<QComboBox*>(field)) {
      if (OneIn(3)) return TypeName(value, list);
      return OneIn(2) ? StepThrough(value, list) : PickFromList(value, list);
    }
    auto* text = qobject_cast<QLineEdit*>(field);
    const bool has_calendar = GetParameter(value).GetDataType() == DataType::kDate && IsOpen(text);
    if (has_calendar && OneIn(2)) return PickFromCalendar(value, text);
    OneIn(5) ? Drop(value, text) : Type(value, text);
  }

  // With a new gas table, the detector may have another unit: much is read again while he goes on.
  void ChooseGasTable() {
    const auto table = std::ranges::find(values_, "Sensor 1 gas table", &Value::label);
    ASSERT_NE(table, values_.end());
    auto* list = qobject_cast<QComboBox*>(GoTo(*table));
    if (!list) return;
    Note("\n" + table->label + ":");
    OneIn(2) ? StepThrough(*table, list) : PickFromList(*table, list);
    for (const auto& value : values_) {
      auto* field = qobject_cast<QLineEdit*>(FindField(value));
      if (field && IsOpen(field)) Type(value, field);
    }
  }

  void Type(const Value& value, QLineEdit* field) {
    QTest::mouseClick(field, Qt::LeftButton);
    field->selectAll();
    const auto typed = MakeText(GetParameter(value));
    const auto unit = GetUnit(field);
    Clock::milliseconds longest_pause{0};
    for (const char letter : typed) {
      const auto before = Clock::Elapsed();
      OneIn(10) ? Compose(field, QString(letter)) : Press(QString(letter));
      Disturb();
      longest_pause = std::max(longest_pause, Clock::Elapsed() - before);
    }
    if (field->text() != typed.c_str()) {
      ++locked_;
      EXPECT_TRUE(has_seen_tip_ || detector_.IsSettled(value.id))
          << typed << " became " << field->text().toStdString() << " in " << value.label;
      // After a pause, as on a busy computer, the field takes the rest. He sees that, and takes it back. A pause
      // between two letters may be made of two that are measured here.
      if (longest_pause > std::chrono::seconds(1)) Press(Qt::Key_Escape);
      return;
    }
    if (OneIn(20)) return Press(Qt::Key_Escape);
    Choose(value, typed, typed, unit);
    GoOn(field);
  }

  void Drop(const Value& value, QLineEdit* field) {
    const auto text = MakeText(GetParameter(value));
    std::optional<QWidget> other;  // the window of another program, from which the text comes
    if (OneIn(3)) {
      other.emplace();
      other->show();
      other->activateWindow();
      EXPECT_TRUE(QTest::qWaitForWindowActive(&*other, 60000));
    }
    const auto unit = GetUnit(field);
    const bool is_open = IsOpen(field);
    Note("drops " + text + " on " + value.label + (other ? " from another program" : ""));
    QMimeData data;
    data.setText(text.c_str());
    QDragEnterEvent enter({2, 8}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(field, &enter);
    QDropEvent drop({2, 8}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(field, &drop);
    if (other) {
      other.reset();
      ReturnToWindow();
    }
    if (!is_open) return;
    EXPECT_EQ(field->text(), text.c_str()) << value.label;
    EXPECT_TRUE(field->isModified()) << value.label << " is sent before he goes on";
    Choose(value, text, text, unit);
    GoOn(field);
  }

  // With the keys, through the choices of a closed list.
  void StepThrough(const Value& value, QComboBox* list) {
    list->setFocus(Qt::TabFocusReason);
    const auto unit = GetUnit(list);
    std::optional<QString> left;  // the choice from which he steps away
    for (auto steps = Below(4) + 1; steps > 0; --steps) {
      const int step = OneIn(2) ? 1 : -1;
      Wait();
      const auto text = list->currentText();
      const int expected = list->currentIndex() + step;
      QTest::keyClick(list, step > 0 ? Qt::Key_Down : Qt::Key_Up);
      if (list->currentText() == text) continue;  // there are no more choices
      if (!left) left = text;
      // Back where he began, or with a value that comes from the detector, he has chosen nothing.
      if (list->currentText() == left || list->currentIndex() != expected) left.reset();
    }
    if (left) Choose(value, list->currentText(), unit);
    GoOn(list);
  }

  // With its letters, to a choice of a closed list. Others begin alike.
  void TypeName(const Value& value, QComboBox* list) {
    list->setFocus(Qt::TabFocusReason);
    const auto unit = GetUnit(list);
    const auto shown = list->currentText();
    QString name;
    for (int names = OneIn(3) ? 2 : 1; names > 0; --names) {  // he may think again
      name = list->itemText(static_cast<int>(Below(static_cast<std::size_t>(list->count()))));
      for (const auto letter : name) Press(QString(letter).toLower());
    }
    if (name != shown && name == list->currentText()) Choose(value, name, unit);
    GoOn(list);
  }

  void PickFromList(const Value& value, QComboBox* list) {
    const auto unit = GetUnit(list);
    list->setFocus(Qt::TabFocusReason);
    list->showPopup();
    Wait();
    const auto row = list->model()->index(static_cast<int>(Below(static_cast<std::size_t>(list->count()))), 0);
    list->view()->scrollTo(row);
    Choose(value, row.data().toString(), unit);
    Note("picks " + row.data().toString().toStdString());
    QTest::mouseClick(list->view()->viewport(), Qt::LeftButton, {}, list->view()->visualRect(row).center());
    Listen();
    GoOn(list);
  }

  void PickFromCalendar(const Value& value, QLineEdit* field) {
    auto* calendar = OpenCalendar(field);
    if (!calendar) return;
    auto* days = calendar->findChild<QAbstractItemView*>();
    for (auto steps = Below(3) + 1; steps > 0; --steps) QTest::keyClick(days, Qt::Key_Right);
    const auto day = calendar->selectedDate().toString("yyyy-MM-dd").toStdString();
    Choose(value, day, day, "");
    QTest::keyClick(days, Qt::Key_Return);
    GoOn(field);
  }
  QCalendarWidget* OpenCalendar(QLineEdit* field) {
    field->setFocus(Qt::TabFocusReason);
    QTest::keyClick(field, Qt::Key_F4);
    Wait();
    return field->findChild<QCalendarWidget*>();
  }

  // He scrolls, opens menus, lists and calendars, and chooses nothing.
  void LookAround(QWidget* field) {
    field->setFocus(Qt::TabFocusReason);
    auto* list = qobject_cast<QComboBox*>(field);
    switch (Below(6)) {
      case 0:
        for (const auto key : {Qt::Key_Shift, Qt::Key_Control, Qt::Key_Alt}) Press(key);
        break;
      case 1:
        for (const auto key : {Qt::Key_PageUp, Qt::Key_PageDown}) Press(key);
        for (const auto key : {Qt::Key_Home, Qt::Key_End}) Press(key, Qt::ControlModifier);
        for (const auto key : {Qt::Key_O, Qt::Key_S}) Press(key, Qt::AltModifier);
        break;
      case 2: {
        QWheelEvent wheel({}, field->mapToGlobal(QPointF()), {}, {0, 120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(field, &wheel);
        QTest::mouseClick(field, Qt::MiddleButton);
        break;
      }
      case 3:  // a dead key, in fields that are locked
        for (auto* other : FindInView<QLineEdit>()) {
          if (!other->isReadOnly()) continue;
          const auto text = other->text();
          Compose(other, "1");
          EXPECT_EQ(other->text(), text) << GetLabel(other);
        }
        break;
      default:
        if (list && OneIn(2)) {
          SlipOn(list);
        } else if (list) {
          list->showPopup();
          Wait();
          QTest::keyClick(list->view(), OneIn(2) ? Qt::Key_Down : Qt::Key_Up);
          Wait();
          OneIn(2) ? QTest::keyClick(list->view(), Qt::Key_Escape) : list->hidePopup();
        } else if (auto* calendar = OpenCalendar(qobject_cast<QLineEdit*>(field))) {
          QTest::keyClick(calendar->findChild<QAbstractItemView*>(), Qt::Key_Right);
          Wait();
          QTest::keyClick(calendar, Qt::Key_Escape);
        }
    }
    GoOn(field);
  }

  // His hand slips while he opens the list, or he clicks twice. Then he flicks through the list.
  void SlipOn(QComboBox* list) {
    const auto drag = [this](QPoint from, int way) {
      auto* window = window_.windowHandle();
      QTest::mousePress(window, Qt::LeftButton, {}, from);
      for (const int part : {2, 1}) QTest::mouseMove(window, from + QPoint(0, way / part));
      Wait();
      QTest::mouseRelease(window, Qt::LeftButton, {}, from + QPoint(0, way));
    };
    const auto place = list->mapTo(&window_, list->rect().center());
    if (window_.childAt(place) != list) return;
    Note("slips");
    OneIn(3) ? QTest::mouseDClick(window_.windowHandle(), Qt::LeftButton, {}, place)
             : drag(place, static_cast<int>(Below(60)));
    list->showPopup();
    const auto* entries = list->view()->viewport();
    const auto end = window_.mapFromGlobal(entries->mapToGlobal(entries->rect().center()));
    if (list->view()->isVisible()) drag(end, OneIn(2) ? 20 : -20);
    while (auto* popup = QApplication::activePopupWidget()) popup->close();
    ReturnToWindow();  // without a screen, the closed list may keep the keys
    list->setFocus();
  }

  // Ends the entry in the field, if there is one.
  void GoOn(const QWidget* field) {
    const auto is_other = [&](const Value& value) {
      auto* other = qobject_cast<QLineEdit*>(FindField(value));
      return other && other != field && IsOpen(other);
    };
    if (OneIn(10)) return OpenWindowAgain();
    if (OneIn(8) && IsFree()) {
      const auto& next = values_[Below(values_.size())].view;
      Note("opens " + next);
      return ShowView(next.c_str());
    }
    std::vector<Value> others;
    if (OneIn(3)) std::ranges::copy_if(values_, std::back_inserter(others), is_other);
    if (others.empty()) return Press(OneIn(2) ? Qt::Key_Return : Qt::Key_Tab);
    Wait();
    const auto& next = others[Below(others.size())];
    auto* other = qobject_cast<QLineEdit*>(FindField(next));
    if (OneIn(2)) return Drop(next, other);
    Note("clicks on " + next.label);
    QTest::mouseClick(other, Qt::LeftButton);
  }

  // Right after an entry, whose end he does not wait for.
  void OpenWindowAgain() {
    Note("closes the window");
    CloseWindow();
    Open();
    ReturnToWindow();
  }
  void ReturnToWindow() {
    window_.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
  }
  void CloseWindow() {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    while (accepted == VARIANT_FALSE) {  // it tells what was not written
      Listen();
      control_->PrepareToRelease(&accepted);
      Settle();
    }
    delete widget_;
  }

  // A dead key, and the letter that comes of it.
  static void Compose(QWidget* field, const QString& letter) {
    field->setFocus(Qt::TabFocusReason);
    QInputMethodEvent dead("´", {});
    QApplication::sendEvent(field, &dead);
    QInputMethodEvent complete;
    complete.setCommitString(letter);
    QApplication::sendEvent(field, &complete);
  }
  void Press(const QString& text) {
    Wait();
    Note("\"" + text.toStdString() + "\"");
    if (auto* field = QApplication::focusWidget()) QTest::keyClicks(field, text);
    Listen();
  }
  void Press(Qt::Key key, Qt::KeyboardModifiers with = {}) {
    Wait();
    Note(QKeySequence(key | with).toString().toStdString());
    if (auto* field = QApplication::focusWidget()) {
      QTest::keyPress(field, key, with);
      if (OneIn(5) && key == Qt::Key_Return) QTest::simulateEvent(field, true, key, with, {}, true);  // he is slow
      QTest::keyRelease(field, key, with);
    }
    Listen();
  }

  // For who reads of a failure.
  void Note(const std::string& step) {
    constexpr std::size_t kLength = 2000;
    steps_ += " " + step;
    if (steps_.size() > 2 * kLength) steps_.erase(0, kLength);
  }
  void Choose(const Value& value, const std::string& entry, const std::string& text, const std::string& unit) {
    detector_.Choose(value.id, {GetParameter(value).ReadEntry(FromUtf8(entry)).value, text, unit});
    ++entered_;
  }
  void Choose(const Value& value, const QString& caption, const std::string& unit) {
    const auto choice = Describe(value.id).SelectAllWith(u"//Choice", u"caption", FromQt(caption));
    ASSERT_FALSE(choice.empty()) << value.label;
    Choose(value, ToUtf8(choice.front().Attribute(u"tag").value_or(u"")), caption.toStdString(), unit);
  }

  // For as many entries as somebody wants.
  void Work() {
    const auto* wanted = std::getenv("ENTRIES");
    const int entries = wanted && *wanted ? std::atoi(wanted) : 20;
    while (entered_ < entries && !HasFailure()) {
      for (int i = 0; i < 20; ++i) {
        if (is_alone_ && OneIn(4) && MayLinkFail()) workplace_.GetChannel().LoseConnection();
        OneIn(8) ? ChooseGasTable() : Act();
        if (HasFailure()) return void(std::printf("after%s\n", steps_.c_str()));
      }
      Rest();
      Check();
    }
  }

  // What happens meanwhile

  void Disturb() {
    if (is_alone_) return;
    const auto event = Below(40);
    if (event < 10) Note("(disturbed " + std::to_string(event) + ")");
    switch (event) {
      case 0:
        detector_.is_gone = true;
        return;
      case 1:
        return detector_.SetWriteProtected(true);
      case 2:
        detector_.busy_requests = static_cast<int>(Below(20));
        return;
      case 3: {
        QWidget other;
        other.show();
        other.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&other, 60000));
        Pause(Clock::milliseconds(Below(5000)));
        other.close();
        return ReturnToWindow();
      }
      case 4:
      case 5:
        control_.As<IUpdateUI>()->UpdateUI(static_cast<std::int32_t>(NotificationCode::kValueChanged),
                                           Variant::Of(std::u16string()));
        return;
      case 6:
      case 7:
      case 8:
      case 9:
        return Mend();
      default:
        return;
    }
  }
  void Mend() {
    detector_.is_gone = false;
    detector_.busy_requests = 0;
    detector_.SetWriteProtected(false);
  }
  // Somebody else changes a value that is in the view, or any.
  void UsePanel() {
    if (OneIn(4)) return detector_.ChangeUnit();
    const auto& value = values_[Below(values_.size())];
    if (kMoving.contains(value.id) || (OneIn(2) && !FindField(value))) return;
    detector_.Set(value.id, TypeValue(GetParameter(value), random_));
  }

  // Until the next key.
  void Wait() {
    if (OneIn(20)) is_alone_ ? void(detector_.loses_data = MayLinkFail()) : UsePanel();
    Pause(Clock::milliseconds(20 + Below(480)));
  }
  // Allows one failure of the link each time that the DTM has found the detector. With another one before that, the
  // detector counts as gone, and entries are refused.
  bool MayLinkFail() { return detector_.sound_answers.exchange(0) > 1; }
  // Whatever happens, in the detector's time.
  void Pause(Clock::milliseconds duration) {
    const auto end = Clock::Elapsed() + duration;
    do {
      QApplication::processEvents();
      Listen();
      if (Clock::Elapsed() < end) WaitALittle();
    } while (Clock::Elapsed() < end);
  }

  // What he reads: at the fields, in the line below, and in the messages of the frame.
  void Listen() {
    has_seen_tip_ = has_seen_tip_ || QToolTip::isVisible();
    std::string told;
    for (const auto& line : frame_->TakeLines()) {
      if (line.starts_with("OnErrorMessage") || line.starts_with("UserDialog")) told += line;
    }
    if (is_alone_ && !NamesClock(told)) ExpectNothingOfOthers(told);
    for (const auto* label : widget_->findChildren<QLabel*>()) {
      if (label->text().contains("\": ")) told += '"' + label->text().split(", \"").front().toStdString() + '"';
      if (label->text().startsWith("These entries were not taken")) told += label->text().toStdString();
    }
    for (const auto* field : FindFields()) {
      const auto labels = field->parentWidget()->findChildren<QLabel*>();
      const auto tip = QTextDocumentFragment::fromHtml(labels.at(1)->toolTip()).toPlainText();  // a long one has lines
      if (!tip.startsWith('"') && !tip.contains(": \"")) continue;  // it names an entry, perhaps after the reason
      told += '"' + GetLabel(field) + '"';
      if (is_alone_ && GetView() != "Clock") ExpectNothingOfOthers(tip.toStdString());
    }
    if (told.empty()) return;
    for (const auto& value : values_) {
      if (told.find('"' + value.label + '"') != told.npos) detector_.Tell(value.id);
    }
  }

  // A clock goes on by itself.
  bool NamesClock(const std::string& told) const {
    return std::ranges::any_of(values_, [&](const Value& value) {
      return value.view == "Clock" && told.find('"' + value.label + '"') != told.npos;
    });
  }
  // An entry may be no value that the detector takes. All other reasons need somebody else.
  void ExpectNothingOfOthers(const std::string& told) const {
    for (const auto* reason : {"not told", "no connection to the device. Please", "another unit", "nother detector",
                               "nother value", "can not be changed", "something else now"}) {
      EXPECT_EQ(told.find(reason), told.npos) << told << "\nafter" << steps_;
    }
  }

  // All is well again, and comes to its end. The window may still have to show what was refused.
  void Rest() {
    Mend();
    GetTree()->setFocus();
    const auto is_written = [&](const Value& value) {
      return Describe(value.id).Root().Attribute(u"modified") == u"0";
    };
    EXPECT_TRUE(WaitUntil([&] {
      Listen();
      return std::ranges::all_of(values_, is_written);
    }));
    WaitUntil([&] {
      Listen();
      return std::ranges::all_of(values_, [&](const Value& value) { return IsSettled(value); });
    });
  }
  bool IsSettled(const Value& value) { return kMoving.contains(value.id) || detector_.IsSettled(value.id); }
  void Check() {
    for (const auto& value : values_) {
      EXPECT_TRUE(IsSettled(value)) << "without a word: " << value.label << detector_.GetJournal(value.id) << "\nafter"
                                    << steps_;
    }
    detector_.ForgetChoices();
  }

  // The window

  XmlDocument Describe(ParameterId id) const {
    constexpr std::int32_t kOnline = 2;
    std::int32_t type = 0;
    Bstr data;
    workplace_.GetDtm().As<IParameterAccess>()->GetParameterDescription(kOnline, id, &type, data.Out());
    return XmlDocument::FromText(data.View());
  }
  const CPrimitiveParameter& GetParameter(const Value& value) const { return kinds_.GetPrimitiveParameter(value.id); }
  static bool IsOpen(const QWidget* field) {
    const auto* text = qobject_cast<const QLineEdit*>(field);
    return text ? !text->isReadOnly() : field->palette().color(QPalette::Base) == QColor(colours::kField);
  }
  QList<QWidget*> FindFields() const {
    QList<QWidget*> fields;
    for (auto* field : FindInView<QLineEdit>()) fields.push_back(field);
    for (auto* field : FindInView<QComboBox>()) fields.push_back(field);
    fields.removeIf([this](const auto* field) { return field->window() != &window_; });  // the year in a calendar
    return fields;
  }
  static std::string GetLabel(const QWidget* field) {
    return field->parentWidget()->findChild<QLabel*>()->text().toStdString();
  }
  static std::string GetUnit(const QWidget* field) {
    return field->parentWidget()->findChildren<QLabel*>().at(2)->text().toStdString();
  }
  std::string GetView() const { return GetTree()->currentItem()->text(0).toStdString(); }
  // Null when the view does not show the value.
  QWidget* FindField(const Value& value) const {
    if (value.view != GetView()) return nullptr;
    const auto fields = FindFields();
    const auto found = std::ranges::find(fields, value.label, &GetLabel);
    return found == fields.end() || !(*found)->isVisible() ? nullptr : *found;
  }
  // Opens the view of the value. Most users wait until the field opens.
  QWidget* GoTo(const Value& value) {
    if (GetView() != value.view && IsFree()) ShowView(value.view.c_str());
    Pause(Clock::milliseconds(Below(4000)));
    auto* field = FindField(value);
    for (auto patience = OneIn(4) ? 0 : 30; field && patience > 0 && !IsOpen(field); --patience) {
      if (OneIn(5)) detector_.is_gone = false;
      Pause(std::chrono::seconds(1));
    }
    return field;
  }

  // All that can be changed.
  void FindValues() {
    std::map<std::pair<std::string, bool>, ParameterId> labels;  // the clock has a date as well
    for (const auto id : kinds_.GetRegisteredIds()) {
      labels[{ToUtf8(Describe(id).Root().Attribute(u"label").value_or(u"")), kMoving.contains(id)}] = id;
    }
    const auto entries = GetTree()->findItems("*", Qt::MatchWildcard | Qt::MatchRecursive);
    for (const auto* entry : entries) {
      const auto view = entry->text(0).toStdString();
      ShowView(view.c_str());
      const auto find = [&](const QWidget* field) { return labels.at({GetLabel(field), view == "Clock"}); };
      const auto is_open = [](const QWidget* field) { return IsOpen(field) && field->isVisible(); };
      const auto is_complete = [&](const QWidget* field) {
        const auto told = Describe(find(field));
        const auto is = [&](std::u16string_view flag) { return told.Root().Attribute(flag) != u"0"; };
        const bool only_shows = GetLabel(field).ends_with("calibration mode");
        return is(u"available") && (is_open(field) || only_shows || !is(u"enabled") || !is(u"visible"));
      };
      EXPECT_TRUE(WaitUntil([&] { return std::ranges::all_of(FindFields(), is_complete); })) << view;
      for (const auto* field : FindFields()) {
        if (is_open(field)) values_.push_back({find(field), view, GetLabel(field)});
      }
    }
  }

  std::uint32_t Below(std::size_t limit) { return random_.Below(static_cast<std::uint32_t>(limit)); }
  bool OneIn(std::uint32_t count) { return Below(count) == 0; }

  std::string MakeText(const CPrimitiveParameter& parameter) {
    switch (parameter.GetDataType()) {
      case DataType::kPackedAscii:
      case DataType::kAscii: {
        std::string text;
        for (auto count = Below(8) + 1; count > 0; --count) text += static_cast<char>('A' + Below(26));
        return text;
      }
      case DataType::kDate:
        return "2026-12-" + std::to_string(Below(18) + 10);
      case DataType::kFloat:
        return std::to_string(Below(99) + 1) + "." + std::to_string(Below(90) + 10);
      default:
        return std::to_string(Below(200));
    }
  }

  Random random_{static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed))};
  SimulatedDetector another_detector_;  // of the same kind
  Truth truth_{another_detector_};
  const CVirtualMemory& kinds_ = truth_.Read();  // tells how texts become values
  std::vector<Value> values_;
  std::string steps_;
  bool is_alone_ = false;
  bool has_seen_tip_ = false;
  int entered_ = 0;
  int locked_ = 0;
};

}  // namespace

TEST_F(Typist, LosesNothingWithoutAWord) {
  Work();
  std::printf("%d entries, %d told, %d typed into a locked field\n", entered_, detector_.CountTold(), locked_);
}

TEST_F(Typist, IsNotRefusedWhileNobodyElseIsThere) {
  is_alone_ = true;
  Work();
}

}  // namespace dtm
