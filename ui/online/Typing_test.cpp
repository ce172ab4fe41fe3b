#include <QComboBox>
#include <QLineEdit>
#include <QTextDocumentFragment>
#include <QToolTip>
#include <map>

#include "foundation/NotificationCode.h"
#include "frame/DetectorTruth_test.h"
#include "gui/Colours.h"
#include "gui/Text.h"
#include "ui/OnlineControl_test.h"

// Somebody types at random into all fields of all views, over a slow link, while the detector refuses, is gone or is
// read again, and other windows call him away. Whenever all has come to rest, the detector has the last entry of each
// value, or he was told why not, and nothing that nobody typed.
//
// ENTRIES=5000 build/release/bin/ui_test --gtest_filter=Typist.* --gtest_random_seed=7

namespace dtm {

namespace {

using Bytes = std::vector<std::uint8_t>;

class Typist : public OnlineControl {
 protected:
  struct Value {
    ParameterId id;
    std::string view;
    std::string label;
  };
  // What the detector may hold.
  struct History {
    std::vector<Bytes> entries;  // the first one is what stood there before
    std::vector<std::string> texts;
    std::size_t told = 0;  // what became of so many of them, he was told
    std::string journal;
  };

  Typist() {
    Open();
    window_.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
    EXPECT_TRUE(WaitUntil([&] { return IsFree(); }));
    FindValues();
    Clock::SetSpeed(kSpeed);
    workplace_.GetDetector().SetLinkSpeed(1200);
  }
  ~Typist() override {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    while (accepted == VARIANT_FALSE) {  // it tells what was not written
      control_->PrepareToRelease(&accepted);
      Settle();
    }
    delete widget_;
  }

  static constexpr double kSpeed = 30;

  XmlDocument Describe(ParameterId id) const {
    constexpr std::int32_t kOnline = 2;
    std::int32_t type = 0;
    Bstr data;
    workplace_.GetDtm().As<IParameterAccess>()->GetParameterDescription(kOnline, id, &type, data.Out());
    return XmlDocument::FromText(data.View());
  }
  static bool IsOpen(const QWidget* field) {
    const auto* text = qobject_cast<const QLineEdit*>(field);
    return text ? !text->isReadOnly() : field->palette().color(QPalette::Base) == QColor(colours::kField);
  }
  QList<QWidget*> FindFields() const {
    QList<QWidget*> fields;
    for (auto* field : FindInView<QLineEdit>()) fields.push_back(field);
    for (auto* field : FindInView<QComboBox>()) fields.push_back(field);
    return fields;
  }
  static std::string GetLabel(const QWidget* field) {
    return field->parentWidget()->findChild<QLabel*>()->text().toStdString();
  }

  // All that can be changed, with what the detector has.
  void FindValues() {
    std::map<std::pair<std::string, bool>, ParameterId> labels;  // the clock has a date as well
    for (const auto id : held_.GetRegisteredIds()) {
      labels[{ToUtf8(Describe(id).Root().Attribute(u"label").value_or(u"")), kMoving.contains(id)}] = id;
    }
    const auto entries = GetTree()->findItems("*", Qt::MatchWildcard | Qt::MatchRecursive);
    for (const auto* entry : entries) {
      const auto view = entry->text(0).toStdString();
      ShowView(view.c_str());
      Pause(std::chrono::seconds(10));
      for (const auto* field : FindFields()) {
        const auto label = GetLabel(field);
        if (!IsOpen(field) || !field->isVisible()) continue;
        const auto id = labels.at({label, view == "Clock"});
        values_.push_back({id, view, label});
        const auto raw = held_.GetPrimitiveParameter(id).GetRawValue();
        histories_[id] = {.entries = {{raw.begin(), raw.end()}}, .texts = {"(before)"}};
      }
    }
  }

  std::uint32_t Below(std::size_t limit) { return random_.Below(static_cast<std::uint32_t>(limit)); }
  bool OneIn(std::uint32_t count) { return Below(count) == 0; }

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
      if (line.starts_with("OnErrorMessage")) told += line;
    }
    for (const auto* label : widget_->findChildren<QLabel*>()) {
      if (label->text().contains("\": ")) told += '"' + label->text().split(", \"").front().toStdString() + '"';
    }
    for (const auto* field : FindFields()) {
      const auto labels = field->parentWidget()->findChildren<QLabel*>();
      const auto tip = QTextDocumentFragment::fromHtml(labels.at(1)->toolTip()).toPlainText();  // a long one has lines
      if (tip.startsWith('"')) told += '"' + GetLabel(field) + '"';
    }
    if (told.empty()) return;
    for (const auto& value : values_) {
      auto& history = histories_[value.id];
      if (told.find('"' + value.label + '"') != told.npos) history.told = history.entries.size();
    }
  }

  void Disturb() {
    auto& detector = workplace_.GetDetector();
    switch (Below(40)) {
      case 0:
        return detector.SetGone(true);
      case 1:
        return detector.SetWriteProtected(true);
      case 2:
        return detector.SetBusy(static_cast<int>(Below(20)));
      case 3: {
        QWidget other;
        other.show();
        other.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&other, 60000));
        Pause(Clock::milliseconds(Below(5000)));
        other.close();
        window_.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
        return;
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
        detector.SetGone(false);
        detector.SetWriteProtected(false);
        return;
      default:
        return;
    }
  }

  void Press(const QString& text, int key = 0) {
    Pause(Clock::milliseconds(20 + Below(480)));
    auto* field = QApplication::focusWidget();
    if (!field) return;
    text.isEmpty() ? QTest::keyClick(field, static_cast<Qt::Key>(key)) : QTest::keyClicks(field, text);
    Listen();
  }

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

  void Enter() {
    const auto& value = values_[Below(values_.size())];
    if (GetTree()->currentItem()->text(0).toStdString() != value.view && IsFree()) ShowView(value.view.c_str());
    Pause(Clock::milliseconds(Below(4000)));
    const auto fields = FindFields();
    const auto found = std::ranges::find_if(fields, [&](const auto* field) { return GetLabel(field) == value.label; });
    if (found == fields.end() || !(*found)->isVisible()) return;
    for (auto patience = OneIn(4) ? 0 : 30; patience > 0 && !IsOpen(*found); --patience) {
      if (OneIn(5)) workplace_.GetDetector().SetGone(false);
      Pause(std::chrono::seconds(1));
    }
    has_seen_tip_ = false;
    const auto& parameter = held_.GetPrimitiveParameter(value.id);
    auto& history = histories_[value.id];
    if (auto* list = qobject_cast<QComboBox*>(*found)) {
      list->setFocus(Qt::TabFocusReason);
      for (auto steps = Below(4) + 1; steps > 0; --steps) Press("", OneIn(2) ? Qt::Key_Down : Qt::Key_Up);
      const auto caption = FromQt(list->currentText());
      const auto choice = Describe(value.id).SelectAllWith(u"//Choice", u"caption", caption);
      if (choice.empty()) return;
      const auto tag = choice.front().Attribute(u"tag").value_or(u"");
      Commit(history, parameter.ReadEntry(tag).value, ToUtf8(caption));
    } else {
      auto* text = qobject_cast<QLineEdit*>(*found);
      QTest::mouseClick(text, Qt::LeftButton);
      text->selectAll();
      const auto typed = MakeText(parameter);
      Clock::milliseconds longest_pause{0};
      for (const char letter : typed) {
        const auto before = Clock::Elapsed();
        Press(QString(letter));
        Disturb();
        longest_pause = std::max(longest_pause, Clock::Elapsed() - before);
      }
      history.journal += " | typed " + typed + " in " + text->text().toStdString();
      if (text->text() != typed.c_str()) {
        ++locked_;
        EXPECT_TRUE(has_seen_tip_ || history.told == history.entries.size())
            << typed << " became " << text->text().toStdString() << " in " << value.label;
        // After a pause, as on a busy computer, the field takes the rest. He sees that, and takes it back.
        if (longest_pause > std::chrono::seconds(2)) Press("", Qt::Key_Escape);
        return;
      }
      if (OneIn(20)) return Press("", Qt::Key_Escape);
      Commit(history, parameter.ReadEntry(FromUtf8(typed)).value, typed);
    }
  }
  void Commit(History& history, const Bytes& bytes, const std::string& text) {
    history.entries.push_back(bytes);
    history.texts.push_back(text);
    ++entered_;
    Press("", OneIn(2) ? Qt::Key_Return : Qt::Key_Tab);
  }

  // All is well again, and comes to its end.
  void Rest() {
    auto& detector = workplace_.GetDetector();
    detector.SetGone(false);
    detector.SetWriteProtected(false);
    detector.SetBusy(0);
    GetTree()->setFocus();
    const auto is_written = [&](const Value& value) {
      return Describe(value.id).Root().Attribute(u"modified") == u"0";
    };
    EXPECT_TRUE(WaitUntil([&] {
      Listen();
      return std::ranges::all_of(values_, is_written);
    }));
    Pause(std::chrono::seconds(5));
  }

  void Check() {
    workplace_.GetDetector().SetLinkSpeed(0);
    truth_.Read();
    workplace_.GetDetector().SetLinkSpeed(1200);
    for (const auto& value : values_) {
      auto& [entries, texts, told, journal] = histories_[value.id];
      const auto raw = held_.GetPrimitiveParameter(value.id).GetRawValue();
      const Bytes now(raw.begin(), raw.end());
      if (kMoving.contains(value.id)) continue;
      std::string history;
      for (const auto& text : texts) history += " " + text;
      const auto description = value.label + ":" + history + ", told of " + std::to_string(told) + journal + ", is " +
                               ToUtf8(held_.GetPrimitiveParameter(value.id).GetEngineeringValue());
      EXPECT_TRUE(std::ranges::count(entries, now) > 0) << "nobody typed that: " << description;
      if (now != entries.back()) {
        ++refused_;
        EXPECT_EQ(told, entries.size()) << "without a word: " << description;
      }
      entries = {now};
      texts = {"(before)"};
      journal += " / ";
      told = 0;
    }
  }

  Random random_{static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed))};
  Truth truth_{workplace_.GetDetector()};
  const CVirtualMemory& held_ = truth_.Read();
  std::vector<Value> values_;
  std::map<ParameterId, History> histories_;
  bool has_seen_tip_ = false;
  int entered_ = 0;
  int locked_ = 0;
  int refused_ = 0;
};

}  // namespace

TEST_F(Typist, LosesNothingWithoutAWord) {
  const auto* wanted = std::getenv("ENTRIES");
  const int entries = wanted && *wanted ? std::atoi(wanted) : 40;
  while (entered_ < entries && !HasFailure()) {
    for (int i = 0; i < 20; ++i) Enter();
    Rest();
    Check();
  }
  std::printf("%d entries, %d values not written and told, %d typed into a locked field\n", entered_, refused_,
              locked_);
}

}  // namespace dtm
