#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QPointer>
#include <QToolButton>
#include <QToolTip>
#include <gmock/gmock.h>
#include <random>
#include <set>

#include "gui/Colours.h"
#include "ui/DtmThread_test.h"
#include "ui/OnlineControl_test.h"
#include "ui/Relay_test.h"
#include "ui/Stalls_test.h"

// The frame has its DTMs on one thread and its windows on another.

// Some frames show their dialogs on the thread of the windows, and meanwhile let the DTM's thread do nothing at all.

namespace dtm {

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Is called on the DTM's thread, as a frame that does without an apartment for its own objects.
class FreeFrame : public FrameApplication {
 private:
  void* FindInterface(const Guid& iid) override {
    return iid == IAgileObject::kIid ? static_cast<IFdtContainer*>(this) : FrameApplication::FindInterface(iid);
  }
};

class OtherThread : public ControlTest {
 protected:
  // Without a server, the DTM lives on the thread of the windows.
  explicit OtherThread(std::u16string_view prog_id, std::shared_ptr<TestApartment> server = MakeServer(),
                       ComPtr<FrameApplication> frame = MakeCom<FreeFrame>())
      : ControlTest(prog_id, nullptr, std::move(frame),
                    [server](auto& dtm) { return server ? CreateDtmOn(*server, dtm) : InstalledDtm::CreateDtm(dtm); }),
        server_(std::move(server)) {}

  static std::shared_ptr<TestApartment> MakeServer() { return std::make_shared<TestApartment>(); }
  // Shows a dialog of the frame for as long as its user reads, called on the DTM's thread. Returns false when the
  // dialog takes nothing from its user.
  static bool ShowDialog(Clock::milliseconds reading_time) {
    const auto closed = std::make_shared<Event>(Event::Reset::kManual);
    const auto show = [closed, reading_time] {
      QDialog dialog;
      Apartment::Current()->Post([&dialog] { dialog.accept(); }, reading_time, &dialog);
      dialog.exec();
      Apartment::Current()->Withdraw(&dialog);
      closed->Set();
    };
    // As a Qt::BlockingQueuedConnection, but it does not wait for ever.
    QMetaObject::invokeMethod(qApp, show, Qt::QueuedConnection);
    return Wait::For(*closed, reading_time + std::chrono::minutes(10));
  }

  const std::shared_ptr<TestApartment> server_;
};

// Notes which controls the user of a window may edit next.
class Witness : public Relay {
 public:
  Witness(ComPtr<IDtm> dtm, std::vector<std::string>& told) : Relay(std::move(dtm)), told_(told) {}

 private:
  HRESULT ManageEditSession(std::int32_t ui_type, std::int32_t action, BSTR text, VARIANT_BOOL* accepted) override {
    if (action == static_cast<std::int32_t>(EditAction::kBeforeEdits)) told_.push_back(ToUtf8(ViewText(text)));
    return Relay::ManageEditSession(ui_type, action, text, accepted);
  }

  std::vector<std::string>& told_;
};

class OnlineOnOtherThread : public OtherThread {
 protected:
  OnlineOnOtherThread() : OtherThread(u"Velmor_Zemla_DTM_OnlineUI.UICtrl") {}

  bool AreReadingsOld() const {
    return std::ranges::all_of(FindReadings(), [](const auto* reading) { return reading->text() == "- - -"; });
  }
  // Returns what passes for a present value in the view on the screen, to the eye or to a screen reader.
  QStringList FindPresentValues() const {
    QStringList values;
    for (const auto* reading : FindReadings()) {
      const auto spoken = reading->accessibleName();
      if (reading->text() != "- - -" || !spoken.contains("- - -")) values += reading->text() + " | " + spoken;
    }
    const auto is_faint = [](const QWidget* field) {
      return field->palette().color(QPalette::Text) == QColor(colours::kFaintText);
    };
    for (const auto* lamp : FindInView<QCheckBox>()) {
      if (lamp->checkState() != Qt::PartiallyChecked && !is_faint(lamp)) values += lamp->text();
    }
    for (const auto* field : FindInView<QLineEdit>()) {
      if (!field->text().isEmpty() && !is_faint(field)) values += field->text();
    }
    return values;
  }

  // Lets the DTM's thread stand still while `meanwhile` runs here.
  void KeepDtm(const std::function<void()>& meanwhile) {
    Event is_kept(Event::Reset::kManual), is_free(Event::Reset::kManual), has_ended(Event::Reset::kManual);
    (*server_)->Post([&] {
      is_kept.Set();
      Wait::For(is_free, Clock::kForever);
      has_ended.Set();
    });
    Wait::For(is_kept, Clock::kForever);
    // As a call would, when the window makes one: then only timers go on.
    QTimer::singleShot(0, [&] {
      meanwhile();
      is_free.Set();
    });
    EXPECT_TRUE(WaitUntil([&] { return Wait::For(has_ended, {}); }));
  }
};

// A frame that shows each call in a dialog. Its user closes a dialog when gas has come and gone behind it.
class SlowFrame : public OtherThread, public testing::WithParamInterface<bool> {
 protected:
  SlowFrame()
      : OtherThread(u"Velmor_Zemla_DTM_OnlineUI.UICtrl", GetParam() ? MakeServer() : nullptr,
                    MakeCom<FrameApplication>()) {
    Clock::SetSpeed(2);
    QObject::connect(&timer_, &QTimer::timeout, [this] { Look(); });
  }

  void ShowCallsInDialogs() {
    for (const auto* call : kCalls) {
      frame_->Set(call, {.meanwhile = [this, call] {
                    dialogs_.insert(call);
                    const auto end = changes_ + 2;
                    WaitUntil([&] { return changes_ >= end; });
                    if (call == std::string("SaveRequest")) Save();
                  }});
    }
    changed_at_ = looked_at_ = Clock::Elapsed();
    timer_.start(1);
  }

  void ShowNoMoreDialogs() {
    for (const auto* call : kCalls) frame_->Set(call, {});
    timer_.stop();
  }
  void Save() { DtmInstance(workplace_.GetDtm(), frame_).Save(); }

  std::set<std::string> dialogs_;
  Clock::milliseconds latest_alarm_{};
  Clock::milliseconds longest_standstill_{};

 private:
  void Look() {
    const auto now = Clock::Elapsed();
    const auto note = [&](auto& longest, auto since) {
      if (!stalls_.WereThereSince(since)) longest = std::max(longest, now - since);
    };
    note(longest_standstill_, std::exchange(looked_at_, now));
    if (ShowsAlarm(*widget_) != has_gas_) return;
    note(latest_alarm_, std::exchange(changed_at_, now));
    has_gas_ = !has_gas_;
    workplace_.GetDetector().SetGasPresent(has_gas_);
    ++changes_;
  }

  static constexpr const char* kCalls[] = {"SaveRequest",          "OnErrorMessage",     "OnFunctionChanged",
                                           "OnOnlineStateChanged", "OnParameterChanged", "OnProgress",
                                           "OnUploadFinished"};

  Stalls stalls_{std::chrono::milliseconds(250)};
  QTimer timer_;
  bool has_gas_ = false;
  int changes_ = 0;
  Clock::milliseconds changed_at_{};
  Clock::milliseconds looked_at_{};
};

class OfflineOnOtherThread : public OtherThread {
 protected:
  OfflineOnOtherThread() : OtherThread(u"Velmor_Zemla_DTM_OfflineUI.UICtrl") {}
};

// A window whose DTM keeps it waiting again and again. The frame goes on meanwhile, and does what it likes:
// `ui_test --gtest_filter=Slow* --gtest_random_seed=7`. The address sanitizer shows what a window uses after its end.
class SlowDtm : public OtherThread {
 protected:
  explicit SlowDtm(std::u16string_view prog_id) : OtherThread(prog_id) {
    Stall();
    QObject::connect(&frame_timer_, &QTimer::timeout, [this] { ActAsFrame(); });
    frame_timer_.start(1);
  }
  ~SlowDtm() override {
    frame_timer_.stop();
    LetGo();
    (*server_)->Call([this] { return (*server_)->Withdraw(this), S_OK; });
  }

  // Lets the user work until the frame has done 200 things, above all while the window waited.
  void Work() {
    const QDeadlineTimer limit(60000);
    while (acts_ < 200 && !limit.hasExpired()) {
      if (!control_) OpenWindow();
      ActAsUser();
      Settle();
    }
    EXPECT_GE(acts_, 200);
  }

 private:
  std::size_t Below(std::size_t count) { return random_() % count; }

  void Stall() {
    const auto stall = [this] {
      std::this_thread::sleep_for(std::chrono::milliseconds(stall_random_() % 12));
      Stall();
    };
    (*server_)->Post(stall, Clock::milliseconds(stall_random_() % 500), this);
  }

  void OpenWindow() {
    LetGo();
    Check(CreateObject(prog_id_, control_));
    widget_ = Place(control_, window_);
    Init(ComPtr(control_), u"7", workplace_.GetDtm().Get());
  }
  void LetGo() {
    delete std::exchange(widget_, nullptr);
    control_.Reset();
  }

  void ActAsUser() {
    if (!control_) return;
    auto* tree = GetTree();
    QTreeWidgetItemIterator item(tree);
    for (auto steps = Below(21); steps > 0 && *item; --steps) ++item;
    if (*item && tree->isEnabled() && Below(2) == 0) return tree->setCurrentItem(*item);
    if (!widget_->isEnabled() || !widget_->findChild<QStackedWidget*>()->currentWidget()) return;
    const auto choose = [&](const auto& found) { return found.isEmpty() ? nullptr : found[Below(found.size())]; };
    if (Below(3) == 0) {
      if (auto* button = choose(widget_->findChildren<QPushButton*>())) button->click();
    } else if (QPointer<QLineEdit> field = choose(FindInView<QLineEdit>())) {
      for (const auto key : {Qt::Key_1, Qt::Key_2, Qt::Key_Return}) {
        if (field) QTest::keyClick(field, key);
      }
    }
  }

  void ActAsFrame() {
    if (depth_ > 2 || (!Apartment::IsCalling() && Below(20) > 0)) return;
    ++depth_;
    ++acts_;
    const auto control = control_;
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Bstr text;
    constexpr std::pair<std::int32_t, const char16_t*> kNews[] = {
        {110, u"2"}, {120, u""}, {130, u"2"}, {503, u"Success"}, {1, u"<DTMInfo state='Online' languageChanged='1'/>"}};
    switch (Below(20)) {
      case 0:
        if (control) control->PrepareToRelease(&accepted);
        if (accepted == VARIANT_TRUE) LetGo();
        break;
      case 1:
        LetGo();
        break;
      case 2:
        if (control) control.As<IUpdateUI>()->UpdateUI(static_cast<std::int32_t>(NotificationCode::kDtmEnded), {});
        control_.Reset();  // the window stays
        break;
      case 3:
        workplace_.GetDtm().As<IDtmDocumentation>()->GetDocumentation(Bstr(MakeFunctionCall(kOfflineFunction)).Get(),
                                                                      text.Out());
        break;
      default:
        if (const auto& [code, told] = kNews[Below(std::size(kNews))]; control) {
          control.As<IUpdateUI>()->UpdateUI(code, Variant::Of(std::u16string(told)));
        }
    }
    --depth_;
  }

  std::mt19937 random_{static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed))};
  std::mt19937 stall_random_{random_()};
  QTimer frame_timer_;
  int depth_ = 0;
  int acts_ = 0;
};

class SlowOnlineDtm : public SlowDtm {
 protected:
  SlowOnlineDtm() : SlowDtm(u"Velmor_Zemla_DTM_OnlineUI.UICtrl") {}
};
class SlowOfflineDtm : public SlowDtm {
 protected:
  SlowOfflineDtm() : SlowDtm(u"Velmor_Zemla_DTM_OfflineUI.UICtrl") {}
};

}  // namespace

TEST_F(OnlineOnOtherThread, TellsTheDtmWhatItsUserMayEditOnceThatIsKnown) {
  const GlobalInterface<IDtm> shared(workplace_.GetDtm().Get());
  GlobalInterface<IDtm> witness;
  std::vector<std::string> told;
  (*server_)->Call([&] {
    witness = GlobalInterface<IDtm>(MakeCom<Witness>(shared.Get(), told).Get());
    return S_OK;
  });
  ASSERT_EQ(Open(witness.Get().Get()), std::pair(S_OK, true));
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  ShowView("Clock");
  ASSERT_TRUE(WaitUntil([&] { return !FindInView<QLineEdit>().isEmpty(); }));
  Close();
  EXPECT_THAT(told, ElementsAre(HasSubstr("<Control "), HasSubstr("<Control ")));
}

TEST_F(OnlineOnOtherThread, PaintsAnAlarmDuringAPrintout) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  workplace_.GetDetector().SetLinkSpeed(1200);
  bool is_printed = false;
  bool has_shown_gas = false;
  QTimer::singleShot(0, [&] {
    workplace_.GetDetector().SetGasPresent(true);
    has_shown_gas = WaitUntil([&] { return is_printed || (ShowsAlarm(*widget_) && GetReading() > 70); }) && !is_printed;
  });
  const Bstr function(MakeFunctionCall(kOnlineFunction));
  Bstr document;
  EXPECT_EQ(workplace_.GetDtm().As<IDtmDocumentation>()->GetDocumentation(function.Get(), document.Out()), S_OK);
  is_printed = true;
  EXPECT_FALSE(document.View().empty());
  EXPECT_TRUE(has_shown_gas);
  Close();
}

TEST_F(OnlineOnOtherThread, ShowsNoOldValueWhileTheDtmDoesNotAnswer) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  constexpr const char* kViews[] = {"Sensor status", "Alarms and warnings", "Gas detector"};
  for (const auto* view : kViews) {
    ShowView(view);
    ASSERT_TRUE(WaitUntil([&] { return FindPresentValues().size() >= 4; })) << view;
    KeepDtm([&] {
      EXPECT_TRUE(WaitUntil([&] { return FindPresentValues().isEmpty(); }))
          << FindPresentValues().join("\n").toStdString();
      TakePicture(view);
    });
    EXPECT_TRUE(WaitUntil([&] { return FindPresentValues().size() >= 4; })) << view;
  }
  KeepDtm([&] {
    // The first one has no layout yet, and he comes from the second one.
    for (const auto* view : {"Clock", "Gas detector", "Sensor status", "Alarms and warnings", "Gas detector"}) {
      ShowView(view);
      EXPECT_EQ(FindPresentValues(), QStringList()) << "the values of his last visit";
    }
  });
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Close();
}

// The link is lost behind a dialog, and no value looks old yet.
TEST_F(OnlineOnOtherThread, AsksWhoEntersSomethingAfterALossToBeginAgain) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  ShowView("Relays");
  ASSERT_TRUE(
      WaitUntil([&] { return FindInView<QComboBox>().size() > 1 && FindInView<QComboBox>()[1]->currentIndex() >= 0; }));
  Clock::SetSpeed(1);
  KeepDtm([&] {
    workplace_.GetChannel().LoseConnection();
    EXPECT_TRUE(WaitUntil([&] { return !Shows("Connected"); }));
    Settle();
    auto* list = FindInView<QComboBox>()[1];
    QTest::keyClick(list, list->currentIndex() > 0 ? Qt::Key_Up : Qt::Key_Down);
    EXPECT_THAT(QToolTip::text().toStdString(), HasSubstr("begin again"));
  });
  Close();
}

// The user prints, and reads what the frame asks. Behind the dialog, the detector goes on telling its values.
TEST_F(OnlineOnOtherThread, LeavesADialogOfTheFrameToItsUser) {
  std::atomic<int> closed = 0, stuck = 0;
  frame_->Set("OnPrint", {.meanwhile = [&] { ShowDialog(std::chrono::seconds(15)) ? ++closed : ++stuck; }});
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  QTimer look;
  bool were_old = false;
  QObject::connect(&look, &QTimer::timeout, [&] { were_old = were_old || AreReadingsOld(); });
  look.start(1);
  constexpr auto kPrint = "11";
  widget_->findChild<QToolButton*>(kPrint)->click();
  EXPECT_TRUE(WaitUntil([&] { return closed + stuck == 1; }));
  EXPECT_EQ(stuck, 0);
  EXPECT_TRUE(were_old);
  EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Close();
}

TEST_P(SlowFrame, HidesNoAlarmFromTheWindow) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
  Save();
  ShowCallsInDialogs();
  VARIANT_BOOL accepted = VARIANT_FALSE;
  workplace_.GetDtm().As<IDtmOnlineParameter>()->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  EXPECT_TRUE(WaitUntil([&] { return dialogs_.contains("OnUploadFinished"); }));
  for (const auto* call : {"OnProgress", "SaveRequest"}) EXPECT_TRUE(dialogs_.contains(call)) << call;
  EXPECT_LE(latest_alarm_, std::chrono::seconds(5));
  EXPECT_LE(longest_standstill_, std::chrono::seconds(5));
  ShowNoMoreDialogs();
  Close();
}

INSTANTIATE_TEST_SUITE_P(, SlowFrame, testing::Bool(), [](const auto& test) {
  return test.param ? "WithADtmOnAnotherThread" : "WithADtmOnItsThread";
});

// The frame's dialogs belong to the thread of its windows.
TEST_F(OfflineOnOtherThread, LetsTheFrameAskBehindAClosingWindow) {
  bool is_answered = false;
  frame_->Set("UserDialog", {.answer = u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='buttonNo'/>",
                             .meanwhile = [&] { is_answered = ShowDialog(std::chrono::seconds(5)); }});
  Open();
  auto* tag = FindInView<QLineEdit>().front();
  ASSERT_TRUE(WaitUntil([&] { return !tag->isReadOnly(); }));
  QTest::keyClicks(tag, "1");
  Close();
  EXPECT_TRUE(is_answered);
}

TEST_F(SlowOnlineDtm, LetsTheFrameDoWhatItLikes) { Work(); }
TEST_F(SlowOfflineDtm, LetsTheFrameDoWhatItLikes) { Work(); }

}  // namespace dtm
