/*
 * Runs a DTM and its windows against an emulated detector behind a link that can be slow, busy or
 * gone, and checks that what looks current in a window is not too old. Link passes the requests on
 * or refuses them, while History looks at the detector directly and records what it had and when.
 * Window reads the values back from the widgets, and History tells how long ago the detector had
 * them. Dialogs holds up the DTM's thread, so it has to be closed before anything waits for that
 * thread, above all before the windows are released. Three further tests time a single changed
 * setting, look for gaps on a slow channel, and check how refused values are explained.
 */
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDate>
#include <QLabel>
#include <QLineEdit>
#include <QLocale>
#include <QStackedWidget>
#include <QTreeWidget>
#include <array>
#include <atomic>
#include <cstdlib>
#include <deque>
#include <map>

#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"
#include "frame/Workplace.h"
#include "gui/Text.h"
#include "gui/Window_test.h"
#include "platform/Text.h"
#include "ui/DtmThread_test.h"
#include "ui/Stalls_test.h"
#include "ui/UICtrl.h"
#include "ui/online/OnlineEditModel.h"
#include "ui/views/ApplicationView.h"

// People work at a detector's panel and with other tools, over a bad link, while windows show its values. Whatever
// looks current there is held against what the detector had in the last seconds.
//
// The DTM may live on a thread of its own, which stands still as long as a dialog of the frame is open.
//
// A seed stands for the steps: `ui_test --gtest_filter=*ShownValues.* --gtest_random_seed=7`. The variable STEPS sets
// how many there are.

namespace dtm {

namespace {

constexpr double kSpeed = 20;  // at a higher one, the news for a window would wait for this thread
// The main loop looks twice in a step, half a step apart. A pause longer than a whole step between
// two looks therefore means that the process stood still.
constexpr Clock::milliseconds kStep = std::chrono::seconds(1);
constexpr Clock::milliseconds kOldestSetting = std::chrono::seconds(12);
constexpr Clock::milliseconds kRoundOfReading = std::chrono::seconds(10);
constexpr std::int32_t kOnline = 2;

// These values go on by themselves, and skip some numbers between two looks.
const std::set<ParameterId> kClock = {ids::VAR_rtcHours, ids::VAR_rtcMinutes, ids::VAR_rtcSeconds};

// Stands between the DTM and the detector. The switches are atomic because the test changes them
// on its own thread while the DTM may be exchanging on another.
class Link : public BadLink {
 public:
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    // The time passes before anything is decided, so a refusal or a missing answer takes as long
    // as a good one.
    Clock::Sleep(Clock::milliseconds(answer_time_ms));
    if (is_gone) return std::nullopt;
    // Above command 128, the first byte is the index of the sensor, counted from 0, so 1 means the
    // second. Requests without data are not taken for one about a sensor.
    const bool is_about_second = command > 128 && !data.empty() && data[0] == 1;
    if (is_about_second && !has_second_sensor) return HartAnswer{16, 0, {}};
    // Commands 0 to 9 and 48 are answered even by a busy detector, and do not use up any of the
    // refusals.
    const bool tells_always = command < 10 || command == 48;
    // The first comparison keeps the counter from being lowered once it is 0. With a counter of 1,
    // one request is refused and the next one goes through.
    if (!tells_always && busy_requests > 0 && busy_requests-- > 0) return HartAnswer{32, 0, {}};
    auto answer = BadLink::Exchange(command, data);
    // The flag is only taken back when there is an answer to carry the news. After a lost answer
    // it stays set, and the next one tells of the restart.
    if (answer && has_restarted.exchange(false)) answer->device_status |= 0x20;
    return answer;
  }

  std::atomic<int> answer_time_ms = 100;
  std::atomic<int> busy_requests = 0;  // that are refused
  std::atomic<bool> is_gone = false;
  std::atomic<bool> has_second_sensor = true;
  std::atomic<bool> has_restarted = false;  // and told nobody yet
};

// Holds the texts as a window shows them. Two are equal only when both value and unit match to the
// letter.
struct Shown {
  std::u16string value;
  std::u16string unit;
  bool operator==(const Shown&) const = default;
};

// What the detector had lately, as a window would show it.
class History {
 public:
  // The detector is read directly, past the link, so outages and refusals leave no holes in the
  // record. The DTM is only asked for the words of choices.
  History(IHartDevice& detector, ComPtr<IParameterAccess> dtm) : truth_(detector), dtm_(std::move(dtm)) {}

  // `answering` is the time so far. It may leave out the time in which the detector did not answer.
  void Look(Clock::milliseconds answering) {
    // Both times are kept with every look, because readings are judged by the time that passed and
    // settings by the time in which the detector answered.
    now_ = {Clock::Elapsed(), answering};
    const auto& image = truth_.Read();
    for (const auto id : image.GetReadableIds()) {
      const auto& parameter = image.GetPrimitiveParameter(id);
      const auto unit = parameter.Attributes().unit_parameter;
      auto& had = had_[id];
      // An old entry goes only when the one after it is also older than three minutes of answering
      // time. At 200 s, the first is dropped if the second dates from before 20 s, so the value
      // that was valid at the limit stays known. An outage ages nothing here.
      had.push_back(
          {now_, {Describe(parameter), unit == kNoParameter ? u"" : Describe(image.GetPrimitiveParameter(unit))}});
      while (had.size() > 2 && had[1].time.answering < answering - std::chrono::minutes(3)) had.pop_front();
    }
  }
  struct Time {
    Clock::milliseconds passed;
    Clock::milliseconds answering;
  };
  // Returns how long ago the detector had this value; forever when it had not.
  Time GetAge(ParameterId id, const Shown& shown) const {
    // The parameter must have been looked at before, or at() throws; callers ask Knows first.
    const auto& had = had_.at(id);
    const bool is_number = GetParameter(id).GetDataType() == DataType::kFloat;
    // Searches from the newest look back, so a value that the detector had several times gets its
    // smallest age. A value counts as held until the look after it: with A at 10.0 s, and B at
    // 10.5 s and 11.0 s, a window that shows A at 11.0 s is 0.5 s behind.
    for (auto i = had.size(); i-- > 0;) {
      const auto& next = i + 1 < had.size() ? had[i + 1] : had[i];
      // While this process stood still, a number may have been anywhere.
      const bool is_gap = next.time.passed - had[i].time.passed > kStep;
      // The comparison is left out here, so a number that fits no later look gets the age of the
      // end of the gap.
      if (is_number && is_gap) return {now_.passed - next.time.passed, now_.answering - next.time.answering};
      const bool fits = is_number ? IsBetween(had[i].shown, next.shown, shown) : had[i].shown == shown;
      // The newest look has none after it, so its value is current and has the age zero.
      if (fits && i + 1 == had.size()) return {};
      if (fits) return {now_.passed - next.time.passed, now_.answering - next.time.answering};
    }
    // No look fits, so the age exceeds any limit and the check in the test fails.
    return {Clock::kForever, Clock::kForever};
  }
  std::u16string GetLatest(ParameterId id) const {
    const auto& shown = had_.at(id).back().shown;
    return shown.value + u" " + shown.unit;
  }
  void Set(ParameterId id, std::u16string_view text) { truth_.Set(id, text); }
  bool Knows(ParameterId id) const { return had_.contains(id); }
  const CVirtualMemory& GetImage() const { return truth_.GetImage(); }
  const CPrimitiveParameter& GetParameter(ParameterId id) const { return GetImage().GetPrimitiveParameter(id); }

 private:
  struct Moment {
    Time time;
    Shown shown;
  };

  // Whether the shown value stands between two looks: a number moves from one look to the next.
  static bool IsBetween(const Shown& first, const Shown& second, const Shown& shown) {
    // When the unit changed between the two looks, either one is right. The number may then lie
    // anywhere between the values in both units.
    if (shown.unit != first.unit && shown.unit != second.unit) return false;
    if (shown.value == first.value || shown.value == second.value) return true;
    try {
      const auto read = [](const Shown& text) { return CConversions::ToDouble(text.value); };
      const auto [least, most] = std::minmax({read(first), read(second)});
      // Allows for rounding in the shown text. Between 98 and 100 the slack is 0.01 + 0.5 = 0.51,
      // so 97.49 to 100.51 is accepted.
      const double slack = 0.01 + 0.005 * std::abs(most);
      return read(shown) >= least - slack && read(shown) <= most + slack;
    } catch (const std::exception&) {
      // What can't be read as a number does not stand between two numbers.
      return false;
    }
  }
  // The words for a choice are the DTM's.
  std::u16string Describe(const CPrimitiveParameter& parameter) {
    const auto text = ToQt(parameter.GetEngineeringValue()).trimmed();
    if (parameter.GetDataType() == DataType::kDate) {
      // Dates follow the short format of the locale, but with four digits for the year: dd.MM.yy
      // becomes dd.MM.yyyy, and 2024-3-5 reads 05.03.2024. A format that has yyyy already is left
      // alone, as the replacement would double it.
      auto format = QLocale().dateFormat(QLocale::ShortFormat);
      if (!format.contains("yyyy")) format.replace("yy", "yyyy");
      return FromQt(QDate::fromString(text, "yyyy-M-d").toString(format));
    }
    if (!dynamic_cast<const CEnumParameter*>(&parameter)) return FromQt(text);
    // The DTM is asked once for each parameter, and later looks use the stored words. The first
    // Look comes before any dialog can open, and so asks while the DTM's thread is free.
    const auto [entry, is_new] = captions_.try_emplace(parameter.GetId());
    auto& captions = entry->second;
    if (is_new) {
      std::int32_t type = 0;
      Bstr data;
      dtm_->GetParameterDescription(kOnline, parameter.GetId(), &type, data.Out());
      for (const auto& choice : XmlDocument::FromText(data.View()).SelectAll(u".//Choice")) {
        captions[choice.Attribute(u"tag").value_or(u"")] = choice.Attribute(u"caption").value_or(u"");
      }
    }
    // A tag without a caption gives an empty text.
    return captions[FromQt(text)];
  }

  Truth truth_;
  const ComPtr<IParameterAccess> dtm_;
  Time now_{};
  // For each parameter, the oldest look is at the front.
  std::map<ParameterId, std::deque<Moment>> had_;
  // The words of each choice by its tag, filled when a parameter is first described.
  std::map<ParameterId, std::map<std::u16string, std::u16string>> captions_;
};

// Dialogs of the frame, which the DTM's thread waits for. Each closes only when the thread of the windows is free.
class Dialogs {
 public:
  explicit Dialogs(std::shared_ptr<TestApartment> dtm) : dtm_(std::move(dtm)) {}

  void Open(Clock::milliseconds reading_time) {
    // Without a thread of its own for the DTM there is nothing to hold up, and the call does
    // nothing. The same goes for a second dialog while one is open.
    if (!dtm_ || IsOpen()) return;
    closes_at_ = Clock::Elapsed() + reading_time;
    // The event stays set after the previous dialog, so it has to be cleared before the next job
    // is posted; otherwise that job would end at once.
    closed_.Clear();
    (*dtm_)->Post([this] {
      Wait::For(closed_, Clock::kForever);
      has_ended_.Set();
    });
  }
  bool IsOpen() const { return closes_at_ > Clock::milliseconds(0); }
  void CloseWhenRead() {
    if (!IsOpen() || Clock::Elapsed() < closes_at_) return;
    // The order matters: the job has to report its end before the dialog counts as closed.
    // Otherwise the next Open could clear the event before the old job had seen it, and that job
    // would go on waiting.
    closed_.Set();
    Wait::For(has_ended_, Clock::kForever);
    closes_at_ = {};
  }

 private:
  const std::shared_ptr<TestApartment> dtm_;
  Clock::milliseconds closes_at_{};
  Event closed_{Event::Reset::kManual};
  Event has_ended_{Event::Reset::kAutomatic};
};

// Makes the usual model for the online window, and on the way notes the controller, through which
// a test reaches the controls of the view.
class WatchedControl : public CUICtrl {
 public:
  WatchedControl() : CUICtrl(UIKind::kOnline, u"Velmor_Zemla_DTM_OnlineUI.UICtrl", Make) {}
  // Shared by all windows, so a new Window takes its controller right after Init, before another
  // one replaces it.
  static inline CUIController* latest = nullptr;

 private:
  static std::shared_ptr<CEditModelBase> Make(CUIController& controller, const CDtmAccess& dtm, bool has_lock) {
    latest = &controller;
    return MakeEditModel<COnlineEditModel>(controller, dtm, has_lock);
  }
};

class Window {
 public:
  Window(IDtm* dtm, const char16_t* invoke_id) {
    frame_.resize(900, 700);
    void* widget = nullptr;
    Check(control_->CreateWidget(&frame_, &widget));
    static_cast<QWidget*>(widget)->setGeometry(frame_.rect());
    frame_.show();
    const Bstr function(
        u"<FDT xmlns='x-schema:DTMFunctionCallSchema.xml' xmlns:func='x-schema:DTMFunctionsSchema.xml'>"
        u"<FunctionCall func:functionId='3'/></FDT>");
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(control_->Init(Bstr(invoke_id).Get(), function.Get(), dtm, &accepted), S_OK);
    controller_ = WatchedControl::latest;
  }
  // The control may refuse to be released while it is still at work. Events are processed between
  // the tries so that it can finish; there is no limit, so nothing may hold that work up for good.
  ~Window() {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    while (accepted == VARIANT_FALSE) {
      control_->PrepareToRelease(&accepted);
      QApplication::processEvents();
    }
  }

  // Any number leads to an entry, children included, because it wraps around: with 12 entries, 999
  // selects the one at index 3.
  void GoTo(std::uint32_t entry) {
    const auto entries = frame_.findChild<QTreeWidget*>()->findItems("*", Qt::MatchWildcard | Qt::MatchRecursive);
    if (!entries.isEmpty()) entries.first()->treeWidget()->setCurrentItem(entries.at(entry % entries.size()));
  }
  // Returns the values that look current, with their parameters.
  std::vector<std::pair<ParameterId, Shown>> GetCurrentValues() const {
    constexpr int kUnit = 2;  // after the label and the icon of the state
    std::vector<std::pair<ParameterId, Shown>> values;
    const auto* view = controller_->GetCurrentView();
    if (!view) return values;
    for (const auto& control : view->GetControls()) {
      const auto id = ToParameterId(control->GetSettings().tag);
      // A value that is marked as not available claims nothing about the present, and a modified
      // one is the user's own, so neither is held against the detector.
      const bool is_current =
          control->GetState() != DisplayState::kNotAvailable && control->GetState() != DisplayState::kModified;
      const auto value = GetText(*control->GetWidget());
      for (const auto* part : control->GetWidget()->findChildren<QLabel*>()) {
        // Checked for every control of the view, also those that are left out below: what a screen
        // reader says has to contain what is on the screen.
        const auto spoken = part->accessibleName();
        EXPECT_TRUE(spoken.isEmpty() || spoken.contains(part->text())) << spoken.toStdString();
      }
      if (!id || !is_current || control->GetSettings().is_data_set_value) continue;
      // The unit is found by its place among the direct children, so the layout of a control has
      // to keep the order of label, icon and unit.
      const auto labels = control->GetWidget()->findChildren<QLabel*>(Qt::FindDirectChildrenOnly);
      if (value) values.push_back({*id, {FromQt(*value), FromQt(labels.at(kUnit)->text())}});
    }
    return values;
  }
  void GoTo(const char* entry) {
    auto* tree = frame_.findChild<QTreeWidget*>();
    tree->setCurrentItem(tree->findItems(entry, Qt::MatchExactly | Qt::MatchRecursive).at(0));
  }
  // Returns the values that do not even show as old ones.
  std::set<ParameterId> GetMissingValues() const {
    std::set<ParameterId> missing;
    const auto* view = controller_->GetCurrentView();
    if (!view) return missing;
    for (const auto& control : view->GetControls()) {
      const auto id = ToParameterId(control->GetSettings().tag);
      if (!id) continue;
      const auto* flag = std::as_const(*control->GetWidget()).findChild<QCheckBox*>();
      const auto value = GetText(*control->GetWidget()).value_or("");
      // A check box without a value is half checked. Elsewhere, an empty text or the dashes mean
      // that nothing has come yet, and a control without any text counts as missing too.
      const bool is_missing = flag ? flag->checkState() == Qt::PartiallyChecked : value.isEmpty() || value == "- - -";
      if (is_missing) missing.insert(*id);
    }
    return missing;
  }
  // Returns how many values have this text in a tooltip.
  std::ptrdiff_t CountTips(const char* text) const {
    const auto labels = frame_.findChild<QStackedWidget*>()->currentWidget()->findChildren<QLabel*>();
    return std::ranges::count_if(labels, [text](const auto* label) { return label->toolTip().contains(text); });
  }
  std::string GetName() const { return frame_.findChild<QTreeWidget*>()->currentItem()->text(0).toStdString(); }

 private:
  static std::optional<QString> GetText(const QWidget& control) {
    // The list is asked first, as an editable one contains a line edit of its own. Among the
    // labels, the one with an accessible name holds the value.
    if (const auto* list = control.findChild<QComboBox*>()) return list->currentText();
    if (const auto* field = control.findChild<QLineEdit*>()) return field->text();
    for (const auto* part : control.findChildren<QLabel*>()) {
      if (!part->accessibleName().isEmpty()) return part->text();
    }
    return std::nullopt;
  }

  // Members go in reverse order, so the control is released before the frame that its widget was
  // created in.
  QWidget frame_;
  const ComPtr<WatchedControl> control_ = MakeCom<WatchedControl>();
  CUIController* controller_ = nullptr;
};

}  // namespace

using ShownValues = WindowTest;

// With the parameter true, the DTM lives on a thread of its own, and dialogs can hold it up.
class AllShownValues : public ShownValues, public testing::WithParamInterface<bool> {};

TEST_P(AllShownValues, AreTheDetectorsOwnAndNotOld) {
  const auto seed = static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed));
  SCOPED_TRACE("--gtest_random_seed=" + std::to_string(seed));
  const auto* steps = std::getenv("STEPS");
  Random random(seed);
  const LogCapture log(0);
  Clock::SetSpeed(kSpeed);
  Link link;
  link.rarity = 200;
  const auto frame = MakeCom<FrameApplication>();
  const auto server = GetParam() ? std::make_shared<TestApartment>() : nullptr;
  Workplace workplace(frame, &link,
                      [&](auto& dtm) { return server ? CreateDtmOn(*server, dtm) : InstalledDtm::CreateDtm(dtm); });
  Dialogs dialogs(server);
  const auto dtm = workplace.GetDtm().As<IParameterAccess>();
  History history(link.detector, dtm);
  // Fills the history before the first window opens, so that the earliest value it shows has
  // something to be compared with.
  history.Look({});
  auto window = std::make_unique<Window>(workplace.GetDtm().Get(), u"1");
  std::unique_ptr<Window> second;
  const Stalls stalls(std::chrono::seconds(3));

  std::vector<ParameterId> settings;
  for (const auto id : GetDetectorDescription().upload) {
    if (GetDetectorDescription().selector.HasWriteCommand(id)) settings.push_back(id);
  }
  // Changes a setting at the panel, or with another tool, which may clear the detector's mark for the change.
  bool clears_mark = false;
  const auto change = [&] {
    std::vector<ParameterId> shown;
    for (const auto& [id, value] : window->GetCurrentValues()) {
      if (std::ranges::find(settings, id) != settings.end()) shown.push_back(id);
    }
    // Prefers a setting that the first window shows as current, since a change elsewhere may go
    // unseen. With none there, any setting will do.
    const auto& choice = shown.empty() ? settings : shown;
    const auto id = choice[random.Below(static_cast<std::uint32_t>(choice.size()))];
    history.Set(id, TypeValue(history.GetParameter(id), random));
    // Command 38 resets the mark for a changed configuration, so the DTM can't rely on finding it
    // set.
    if (clears_mark) link.detector.Exchange(38, {});
  };
  Clock::milliseconds oldest_reading{}, oldest_setting{}, answering{}, gone_until{};
  std::uint32_t rarity = 0;  // of the events
  std::string last;
  // One of these is drawn at a time, and those listed twice come twice as often. The answer time
  // becomes 50, 100, 200 or 400 ms.
  const std::pair<const char*, std::function<void()>> events[] = {
      {"another unit", [&] { link.detector.ChangeUnit(); }},
      {"gas", [&] { link.detector.SetGasPresent(random.Below(2) == 0); }},
      {"a calibration",
       [&] {
         link.detector.Exchange(192, std::array<std::uint8_t, 2>{static_cast<std::uint8_t>(random.Below(2)), 1});
       }},
      {"a restart", [&] { link.detector.Exchange(42, {}), link.has_restarted = true; }},
      {"busy", [&] { link.busy_requests = static_cast<int>(random.Below(60)); }},
      {"an outage", [&] { gone_until = Clock::Elapsed() + std::chrono::seconds(random.Below(60)); }},
      {"a lost connection", [&] { workplace.GetChannel().LoseConnection(); }},
      {"another speed", [&] { link.answer_time_ms = 50 << random.Below(4); }},
      {"another view", [&] { window->GoTo(random.Below(1000)); }},
      {"another view", [&] { window->GoTo(random.Below(1000)); }},
      {"another window",
       [&] {
         // Windows open and close on the thread that also closes the dialogs. If that waited for
         // the DTM while a dialog held it, neither could go on. Entries are left out during a
         // dialog for the same reason.
         if (!dialogs.IsOpen()) second = second ? nullptr : std::make_unique<Window>(workplace.GetDtm().Get(), u"2");
       }},
      {"a dialog", [&] { dialogs.Open(std::chrono::seconds(random.Below(2) == 0 ? 2 : random.Below(60))); }},
      {"a dialog", [&] { dialogs.Open(std::chrono::seconds(random.Below(15))); }},
      {"another view there",
       [&] {
         if (second) second->GoTo(random.Below(1000));
       }},
      {"an entry",
       [&] {
         if (dialogs.IsOpen()) return;
         const auto id = settings[random.Below(static_cast<std::uint32_t>(settings.size()))];
         VARIANT_BOOL queued = VARIANT_FALSE;
         // This change goes through the DTM instead of the panel: the value is set first, then its
         // writing is requested. The history has it only once the detector does.
         dtm->SetParameterValue(kOnline, id, Bstr(TypeValue(history.GetParameter(id), random)).Get(), Bstr().Out());
         dtm->WriteParameterToDevice(kOnline, Bstr(u"").Get(), id, VARIANT_FALSE, &queued);
       }},
  };

  int looks = 0, values = 0, skipped = 0;
  // With the usual 120, the loop goes on after step 120 until more than 120 values have been
  // compared, but ends at 1200 steps or at the first failure.
  const int count = steps ? std::atoi(steps) : 120;
  // With some seeds, it takes longer until there is enough to look at.
  for (int step = 0; (step < count || values <= count) && step < 10 * count && !HasFailure(); ++step) {
    if (step % 200 == 0) {  // each lost answer gets the detector checked: what is old may only show when none is
      // Gives 4 to 256 in powers of two, so stretches crowded with events alternate with quiet
      // ones. An event comes about once in so many steps.
      rarity = 4U << random.Below(7);
      clears_mark = random.Below(2) == 0;
      window->GoTo(std::array{"Setup of sensor 1", "Setup of sensor 2", "Transmitter setup"}[random.Below(3)]);
      const bool is_good = random.Below(2) == 0;
      link.Change([&] { link.rarity = is_good ? 1U << 30 : 200; });
    }
    const auto& [name, happen] = events[random.Below(static_cast<std::uint32_t>(std::size(events)))];
    const auto let_happen = [&](const char* what, const std::function<void()>& event) {
      // Looking right before and after the event keeps both sides of it. Without the first look, a
      // value that a window picked up shortly before the change could be missing from the history.
      history.Look(answering);
      event();
      history.Look(answering);
      last += std::string(last.empty() ? "" : ", ") + std::to_string(step) + " " + what;
      // Keeps the message short by dropping the oldest 200 characters, so the latest steps stay in
      // it.
      if (last.size() > 600) last.erase(0, 200);
    };
    if (random.Below(20) == 0) let_happen("a setting", change);
    if (random.Below(rarity) == 0) let_happen(name, happen);
    dialogs.CloseWhenRead();
    link.is_gone = Clock::Elapsed() < gone_until;
    for (int i = 0; i < 2; ++i) {
      const auto begin = Clock::Elapsed();
      while (Clock::Elapsed() - begin < kStep / 2) QApplication::processEvents(QEventLoop::AllEvents, 5);
      // Only time with a link counts here. A setting can't be read again during an outage, so that
      // time does not make it older.
      if (!link.is_gone) answering += Clock::Elapsed() - begin;
      history.Look(answering);
    }
    // After a recent standstill the ages would measure the pause of this process and not the DTM,
    // so the step is counted but not compared.
    if (stalls.WereThereSince(Clock::Elapsed() - kOldestReading)) {
      ++skipped;
      continue;
    }
    for (const auto* shown : {window.get(), second.get()}) {
      if (!shown) continue;
      ++looks;
      for (auto& [id, value] : shown->GetCurrentValues()) {
        if (!history.Knows(id) || kClock.contains(id)) continue;
        const auto& attributes = history.GetParameter(id).Attributes();
        // Describe records an empty unit for these, so whatever stands in the unit's place of the
        // window must not spoil the comparison.
        if (attributes.unit_parameter == kNoParameter) value.unit.clear();
        const bool is_reading = IsReading(attributes);
        const auto [passed, while_answering] = history.GetAge(id, value);
        // A reading has to stop looking current even while the detector is silent, so all time
        // counts for it. A setting is judged only by the time in which it could be read.
        const auto age = is_reading ? passed : while_answering;
        ++values;
        auto& oldest = is_reading ? oldest_reading : oldest_setting;
        oldest = std::max(oldest, age);
        // For a setting, this makes 12 s and another 10 s, 22 s in all.
        EXPECT_LE(age, (is_reading ? kOldestReading : kOldestSetting) + kRoundOfReading)
            << ToUtf8(history.GetParameter(id).GetName()) << " is " << ToUtf8(history.GetLatest(id)) << ", and \""
            << shown->GetName() << "\" shows " << ToUtf8(value.value + u" " + value.unit) << " in step " << step
            << "\nafter " << last;
      }
    }
  }
  while (dialogs.IsOpen()) dialogs.CloseWhenRead();
  // By now no dialog holds the DTM's thread. With the link back, the windows can finish their work
  // and be released, while the workplace they use still exists.
  link.is_gone = false;
  link.rarity = 1U << 30;
  second.reset();
  window.reset();
  Clock::SetSpeed(1);
  // Without enough compared values, a run could pass without having tested anything.
  EXPECT_GT(values, count);
  RecordProperty("looks", looks);
  std::printf("%d values in %d looks (%d skipped), the oldest reading %lld ms, the oldest setting %lld ms\n", values,
              looks, skipped, static_cast<long long>(oldest_reading.count()),
              static_cast<long long>(oldest_setting.count()));
}

INSTANTIATE_TEST_SUITE_P(, AllShownValues, testing::Bool(), [](const auto& test) {
  return test.param ? "WithADtmOnAnotherThread" : "WithADtmOnItsThread";
});

// Another system changes a setting while somebody looks at it. In an alarm, the detector has much else to tell.
TEST_F(ShownValues, FollowEachSettingThatOthersChange) {
  Clock::SetSpeed(kSpeed / 2);  // the computer may be busy
  Link link;
  link.rarity = 1U << 30;
  link.answer_time_ms = 450;  // at 1200 bit/s
  const auto frame = MakeCom<FrameApplication>();
  Workplace workplace(frame, &link);
  auto window = std::make_unique<Window>(workplace.GetDtm().Get(), u"1");
  Truth truth(link.detector);
  Random random(1);
  const Stalls stalls(std::chrono::milliseconds(250));
  // Returns the time it took, so it serves both to wait and to measure. At least the limit comes
  // back when the condition did not come true.
  const auto wait_for = [](const auto& condition, Clock::milliseconds limit) {
    const auto begin = Clock::Elapsed();
    while (!condition() && Clock::Elapsed() - begin < limit) QApplication::processEvents(QEventLoop::AllEvents, 1);
    return Clock::Elapsed() - begin;
  };
  // Picks the last current value that can be written and does not move by itself, as only a change
  // made here should alter it.
  const auto find_setting = [&]() -> std::optional<std::pair<ParameterId, Shown>> {
    auto values = window->GetCurrentValues();
    std::erase_if(values, [](const auto& value) {
      return kMoving.contains(value.first) || value.first == ids::polling_address ||
             !GetDetectorDescription().selector.HasWriteCommand(value.first);
    });
    return values.empty() ? std::nullopt : std::optional(values.back());
  };
  int views = 0;
  for (const bool has_gas : {false, true}) {
    link.detector.SetGasPresent(has_gas);
    for (const auto* view :
         {"Setup of sensor 1", "Alarms and warnings", "Transmitter setup", "Transmitter information"}) {
      SCOPED_TRACE(std::string(view) + (has_gas ? " in an alarm" : ""));
      window->GoTo(view);
      wait_for([&] { return window->GetName() == view && find_setting(); }, std::chrono::minutes(1));
      // The condition is never true, so this just lets 5 to 24 s pass. The change then falls at a
      // different point of the DTM's round of reading in each view.
      wait_for([] { return false; }, std::chrono::seconds(5 + random.Below(20)));
      wait_for(find_setting, std::chrono::minutes(1));
      ASSERT_TRUE(find_setting());
      Clock::milliseconds time{}, begin{};
      do {  // again when this process stood still
        const auto before = *find_setting();
        const auto held = truth.Read().GetPrimitiveParameter(before.first).GetEngineeringValue();
        begin = Clock::Elapsed();
        // The random value may be the one the detector has already, and nobody could see that
        // change. So it is typed until the detector holds another.
        while (truth.Read().GetPrimitiveParameter(before.first).GetEngineeringValue() == held) {
          truth.Set(before.first, TypeValue(truth.GetImage().GetPrimitiveParameter(before.first), random));
        }
        // Also true when the setting no longer looks current: the old value has to stop passing
        // for the present one, even if the new one is not there yet.
        const auto is_gone = [&] { return find_setting() != before; };
        // Waits up to 120 s, ten times what is allowed, so that a failure tells the real delay.
        time = wait_for(is_gone, 10 * kOldestSetting);
        // A repetition starts from what is shown, so a setting has to look current again first.
        wait_for(find_setting, std::chrono::minutes(1));
        ASSERT_TRUE(find_setting());
      } while (time > kOldestSetting && stalls.WereThereSince(begin));
      EXPECT_LE(time.count(), kOldestSetting.count());
      ++views;
    }
  }
  window.reset();
  Clock::SetSpeed(1);
  // Four views, each without and with an alarm.
  EXPECT_EQ(views, 8);
}

// Behind a multiplexer, each answer takes a while. A limit that shows now and then can't be read.
TEST_F(ShownValues, LeaveOnlyReadingsOutOnASlowChannel) {
  Clock::SetSpeed(kSpeed);
  Link link;
  link.rarity = 1U << 30;
  link.answer_time_ms = 1500;
  const auto frame = MakeCom<FrameApplication>();
  Workplace workplace(frame, &link);
  auto window = std::make_unique<Window>(workplace.GetDtm().Get(), u"1");
  // Names, for each view, the parameters that may be missing on so slow a channel.
  const std::pair<const char*, std::set<ParameterId>> kReadings[] = {
      {"Alarms and warnings", {}}, {"Setup of sensor 1", {ids::VAR_sensorOperMode_1}}};
  for (const auto& [view, readings] : kReadings) {
    SCOPED_TRACE(view);
    window->GoTo(view);
    const auto process = [] { QApplication::processEvents(QEventLoop::AllEvents, 1); };
    const auto begin = Clock::Elapsed();
    std::set<ParameterId> late;  // that have not come yet
    do {
      process();
      late = window->GetMissingValues();
      for (const auto id : readings) late.erase(id);
    } while ((window->GetName() != view || window->GetCurrentValues().empty() || !late.empty()) &&
             Clock::Elapsed() - begin < std::chrono::minutes(30));
    EXPECT_TRUE(late.empty());
    // Gathers whatever is missing at any moment of the next 40 s. A value that disappears only
    // briefly stays in the set and fails the test.
    std::set<ParameterId> missing;
    for (const auto then = Clock::Elapsed(); Clock::Elapsed() - then < std::chrono::seconds(40); process()) {
      missing.merge(window->GetMissingValues());
    }
    for (const auto id : readings) missing.erase(id);
    for (const auto id : missing) ADD_FAILURE() << id;
    TakePicture(view);
  }
  window.reset();
  Clock::SetSpeed(1);
}

// A detector with one sensor refuses half of what the views ask.
TEST_F(ShownValues, TellWhyThereAreNone) {
  Clock::SetSpeed(kSpeed);
  Link link;
  link.rarity = 1U << 30;
  link.has_second_sensor = false;
  const auto frame = MakeCom<FrameApplication>();
  Workplace workplace(frame, &link);
  auto window = std::make_unique<Window>(workplace.GetDtm().Get(), u"1");
  const auto wait_for = [](const auto& condition) {
    const auto begin = Clock::Elapsed();
    while (!condition() && Clock::Elapsed() - begin < std::chrono::minutes(30)) {
      QApplication::processEvents(QEventLoop::AllEvents, 1);
    }
    // Asks once more, so the result tells whether the condition holds now, not just whether time
    // was left.
    return condition();
  };
  EXPECT_TRUE(wait_for([&] { return !window->GetCurrentValues().empty(); }));
  // Drops what the frame was told during the start, so that the count at the end covers only the
  // views below.
  frame->TakeLines();
  // The first view comes twice, to show that going back to refused values brings no second
  // message.
  for (const auto* view : {"Setup of sensor 2", "Calibration of sensor 2", "Setup of sensor 2"}) {
    EXPECT_TRUE(wait_for([&] {
      // Each try selects the entry anew, so a selection that changed meanwhile is put back.
      window->GoTo(view);
      return window->GetName() == view && window->CountTips("does not tell this value: Access is restricted") > 0;
    })) << view;
    const auto begin = Clock::Elapsed();
    // Leaves the view open for another 20 s, in which a repeated message would still be caught.
    wait_for([&] { return Clock::Elapsed() - begin > std::chrono::seconds(20); });
  }
  TakePicture();
  const auto lines = frame->TakeLines();
  const auto is_message = [](const auto& line) { return line.starts_with("OnErrorMessage"); };
  // The three views with refused values may bring just one message in all; the tooltips tell the
  // rest.
  EXPECT_EQ(std::ranges::count_if(lines, is_message), 1) << testing::PrintToString(lines);
  window.reset();
  Clock::SetSpeed(1);
}

}  // namespace dtm
