/*
 * Drives the offline parameters with simulated mouse clicks and keys, in two settings.
 * OfflineParameters runs a whole frame window with tabs, files and messages; OfflineControl hosts
 * the control alone, before a scripted frame whose answers are set beforehand and whose calls are
 * read back as lines. Work that goes on in the event loop is awaited by its visible result, such
 * as a title, a message or an enabled button, before the next step relies on it. Questions block
 * the call that raises them, so a timer has to run before that call to answer them.
 */
#include <QAccessible>
#include <QFileDialog>
#include <QListWidget>
#include <QMenuBar>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QSplitter>
#include <QStatusBar>
#include <QTabBar>
#include <QTabWidget>
#include <QTextDocument>
#include <QToolButton>
#include <csignal>
#include <gmock/gmock.h>
#include <sys/resource.h>

#include "frame/PrintedPage.h"
#include "frame/Programs_main.h"
#include "gui/Text.h"
#include "ui/OnlineControl_test.h"
#include "ui/offline/OfflineEditModel.h"

namespace dtm {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// Answers for the scripted frame's "UserDialog". In these tests kNo lets a control close without
// applying what was typed, and kOk agrees to go on after a warning.
constexpr char16_t kOk[] = u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='buttonOk'/>";
constexpr char16_t kNo[] = u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='buttonNo'/>";

// The fields, in the order of the view.
enum Field { kTag, kLongTag, kMessage, kDescriptor, kDate };

// The '&' that marks a shortcut letter is removed from a copy, so callers give the plain text. The
// result is null when no such button exists; callers that wait for a button to appear test for
// that, the others need it to be there.
QPushButton* FindButton(const QWidget* widget, const QString& text) {
  for (auto* button : widget->findChildren<QPushButton*>()) {
    if (button->text().remove('&') == text) return button;
  }
  return nullptr;
}

// Counts every line edit below the widget, read-only ones too. The position must exist, as at()
// does not check it for the caller.
QLineEdit* FindField(const QWidget* widget, int position) { return widget->findChildren<QLineEdit*>().at(position); }

// The click gives the field the focus, and the selection makes the first key replace the old text.
// The text goes in key by key, so it counts as typed by the user. With an empty text no key is
// sent and the old text stays selected; a following insert() then replaces it.
void Type(QLineEdit* field, const char* text) {
  QTest::mouseClick(field, Qt::LeftButton);
  field->selectAll();
  QTest::keyClicks(field, text);
}

// As on a full disk, only a part of a data set finds room.
class FullDisk {
 public:
  // Limits each file that this process writes to 1000 bytes. The hard limit stays as it was,
  // because an ordinary process may not raise it again afterwards.
  FullDisk() {
    getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit little{1000, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &little);
  }
  // The limit goes first. In the other order, a write between the two calls could still exceed it
  // and meet the earlier signal handling, which by default ends the process.
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &before_);
    std::signal(SIGXFSZ, handler_before_);
  }

 private:
  // As a member initializer this runs before the constructor's body sets the limit. With SIGXFSZ
  // ignored, a write beyond the limit fails with EFBIG, "File too large", instead of ending the
  // process.
  void (*const handler_before_)(int) = std::signal(SIGXFSZ, SIG_IGN);
  rlimit before_ = {};
};

// Makes a DTM useless as soon as it could be used.
void EndEarly(const ComPtr<IDtm>& dtm) {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm->PrepareToRelease(&accepted);
  // The DTM may refuse at first, so the request is posted again until it is accepted. The lambda
  // holds a ComPtr of its own, which keeps the DTM alive between the attempts.
  if (accepted != VARIANT_TRUE) Apartment::Current()->Post([dtm] { EndEarly(dtm); });
}

// The data set's window in the frame application, where the online control is open as well.
class OfflineParameters : public WindowTest {
 protected:
  // Each test of this fixture starts with the offline parameters as the current, active tab. The
  // online control stands at index 0.
  OfflineParameters() {
    window_->show();
    Open();
  }

  // Opens a function with the menu, as the user does.
  void Choose(const char* text) const {
    auto* menus = window_->findChild<QMenuBar*>();
    auto* device = menus->actions().at(1);
    // The click opens the menu and returns, so the function can then be picked inside it with a
    // key.
    QTest::mouseClick(menus, Qt::LeftButton, {}, menus->actionGeometry(device).center());
    for (auto* function : device->menu()->actions()) {
      if (function->text().remove('&') != text) continue;
      device->menu()->setActiveAction(function);
      QTest::keyClick(device->menu(), Qt::Key_Return);
      break;
    }
  }
  void ChooseForFile(const char* text, const std::filesystem::path& file) const {
    // Trigger looks for the action in the whole window, so this also reaches functions outside the
    // device menu, to which Choose is limited.
    AnswerWithFile(file, [&] { Trigger(text); });
  }
  void Trigger(const char* text) const {
    for (auto* action : window_->findChildren<QAction*>()) {
      // The first action with the text wins, and returning here keeps the failure below for a text
      // that no action has.
      if (action->text().remove('&') == text) return action->trigger();
    }
    FAIL() << text;
  }
  void WaitFor(const char* message) const {
    const auto is_told = [&] {
      // The whole list is searched, old messages included. A second wait for a text that was
      // already told ends at once and proves nothing new.
      return !window_->findChild<QListWidget*>()->findItems(message, Qt::MatchContains).isEmpty();
    };
    EXPECT_TRUE(QTest::qWaitFor(is_told, 60000)) << message;
  }
  void WaitForTitle(const char* end) const {
    EXPECT_TRUE(QTest::qWaitFor([&] { return window_->windowTitle().endsWith(end); }, 60000)) << end;
  }
  void Open() {
    Choose("Offline parameters");
    ASSERT_TRUE(IsOpen());
    Activate();
  }
  // Without a screen, a menu or dialog that closes gives nobody the focus.
  void Activate() const {
    window_->activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(window_.get(), 60000));
    LookFirst();
  }
  // Tells only about the tab in front. Offline parameters that stand behind another tab count as
  // not open, so WaitUntilClosed also ends when another tab comes forward.
  bool IsOpen() const { return tabs_->tabText(tabs_->currentIndex()) == "Offline parameters"; }
  bool WaitUntilClosed() const {
    return QTest::qWaitFor([this] { return !IsOpen(); }, 60000);
  }

  QWidget* GetControl() const { return tabs_->currentWidget(); }
  void Press(const char* text) const {
    // A click that comes too soon after the window has appeared is not taken, as the test with the
    // double click shows. This call makes the click count.
    LookFirst();
    QTest::mouseClick(FindButton(GetControl(), text), Qt::LeftButton);
  }
  void ApplyTag(const char* tag) const {
    // Apply takes what was typed into the other fields as well, so a test that wants only the tag
    // applied must leave those untouched. A blank as tag empties it.
    Type(FindField(GetControl(), kTag), tag);
    Press("Apply");
  }
  void Print() const {
    LookFirst();
    QTest::mouseClick(GetControl()->findChild<QToolButton*>(), Qt::LeftButton);
  }
  // Shows the online control with the field for the detector's tag, or for another of its texts.
  QLineEdit* ShowDetectorText(const char* text = "GD-4711") const {
    tabs_->setCurrentIndex(0);
    auto* tree = GetControl()->findChild<QTreeWidget*>();
    // The tree is disabled while the online control is busy, and a page can be chosen only after
    // that.
    EXPECT_TRUE(QTest::qWaitFor([&] { return tree->isEnabled(); }, 60000));
    tree->setCurrentItem(tree->findItems("Transmitter information", Qt::MatchExactly | Qt::MatchRecursive).at(0));
    QLineEdit* found = nullptr;
    const auto find = [&] {
      for (auto* field : GetControl()->findChildren<QLineEdit*>()) {
        // The field is known by the text it shows, so the caller must pass what the detector holds
        // at present. The text comes from the device and may arrive late, hence the repeated
        // search. Read-only fields can show the same text and are passed over.
        if (field->text() == text && !field->isReadOnly()) found = field;
      }
      return found != nullptr;
    };
    EXPECT_TRUE(QTest::qWaitFor(find, 60000));
    Activate();
    return found;
  }
  void PressCross() const {
    QTest::mouseClick(tabs_->tabBar()->tabButton(tabs_->currentIndex(), QTabBar::RightSide), Qt::LeftButton);
  }
  // Does something that asks the user, and answers with this button. Returns the question.
  std::string Answer(const char* button, const std::function<void()>& act) const {
    // The act usually blocks in the question's own event loop. The timer fires inside that loop,
    // finds the dialog and presses the button, after which the act can return. Should several
    // message boxes follow each other, each gets the same button and the last text is returned.
    std::string question;
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, [&] {
      const auto* dialog = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
      if (!dialog) return;
      question = dialog->text().toStdString();
      EXPECT_EQ(dialog->textFormat(), Qt::PlainText);
      EXPECT_EQ(dialog->palette().color(QPalette::Text), window_->palette().color(QPalette::Text)) << "on any desktop";
      QTest::mouseClick(FindButton(dialog, button), Qt::LeftButton);
    });
    look.start(1);
    act();
    // Some questions come only after the act has returned, so the wait goes on here with the timer
    // still running. This also lets an empty act answer a question that is already due.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !question.empty(); }, 60000));
    // The answer may have closed the window, and a hidden window can't become active.
    if (window_->isVisible()) Activate();
    return question;
  }

  // The same for a question for a file. Returns the name that was suggested.
  static std::string AnswerWithFile(const std::filesystem::path& file, const std::function<void()>& act) {
    std::string suggested;
    bool is_asked = false;
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, [&] {
      auto* dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
      // The timer fires again while the dialog is still open. Only the first pass may act, or the
      // name would be entered and confirmed twice.
      if (!dialog || std::exchange(is_asked, true)) return;
      // Has to be read before selectFile puts the test's own name in its place.
      suggested = dialog->findChild<QLineEdit*>()->text().toStdString();
      dialog->selectFile(QString::fromStdString(file));
      QTest::keyClick(dialog->findChild<QLineEdit*>(), Qt::Key_Return);
    });
    look.start(1);
    act();
    EXPECT_TRUE(QTest::qWaitFor([&] { return is_asked; }, 60000));
    return suggested;
  }

  // The frame window calls this for each data set it opens. A DTM that is to be useless is left
  // out of dtm_, which then still points to the one before; the tests rely on the window keeping
  // that one.
  HRESULT CreateDtm(ComPtr<IDtm>& dtm) {
    const HRESULT result = InstalledDtm::CreateDtm(dtm);
    if (is_next_dtm_useless_) {
      EndEarly(dtm);
    } else {
      dtm_ = dtm.Get();
    }
    return result;
  }

  // These two stand before window_, whose factory function uses them through this. They are
  // therefore set before it can run, and they outlive the window. The pointer holds no reference
  // and depends on the window's own.
  bool is_next_dtm_useless_ = false;
  IDtm* dtm_ = nullptr;  // of the window
  const std::unique_ptr<QWidget> window_ = MakeFrameWindow([this](auto& dtm) { return CreateDtm(dtm); });
  QTabWidget* const tabs_ = window_->findChild<QTabWidget*>();
};

class OfflineControl : public ControlTest {
 protected:
  OfflineControl() : ControlTest(u"Velmor_Zemla_DTM_OfflineUI.UICtrl") {}

  // Hides the method of the base class. Typed keys need a field with the focus, and so an active
  // window.
  void Open() {
    ControlTest::Open();
    window_.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
    Settle();
  }
  void Press(const char* text) const {
    LookFirst();
    QTest::mouseClick(FindButton(widget_, text), Qt::LeftButton);
  }
  bool CanApply() const { return FindButton(widget_, "Apply")->isEnabled(); }
  std::string GetTexts() const {
    QStringList texts;
    for (const auto* field : FindInView<QLineEdit>()) texts << field->text();
    return texts.join('|').toStdString();
  }
  // The upload goes on until EndTransfer.
  void BeginUpload() {
    // Each answer of the simulated detector now takes three seconds, so the upload is still
    // running while a test does its steps. EndTransfer removes the delay and lets it finish.
    workplace_.GetDetector().SetAnswerDelay(Clock::milliseconds(3000));
    VARIANT_BOOL accepted = VARIANT_FALSE;
    workplace_.GetDtm().As<IDtmOnlineParameter>()->UploadRequest(Bstr(u"9").Get(), nullptr, &accepted);
    ASSERT_EQ(accepted, VARIANT_TRUE);
    // A test may begin an upload before it opens the control. There is no widget then, and nothing
    // to wait for.
    ASSERT_TRUE(!widget_ || WaitUntil([&] { return !FindButton(widget_, "Cancel")->isEnabled(); }));
  }
  void EndTransfer() {
    workplace_.GetDetector().SetAnswerDelay({});
    // "Cancel" is disabled during a transfer, so its return shows that the control has noticed the
    // end. The control has to be open here.
    ASSERT_TRUE(WaitUntil([&] { return FindButton(widget_, "Cancel")->isEnabled(); }));
    Settle();
  }
  bool MayClose() {
    // Starts with true, so the control has to write a false of its own to refuse.
    VARIANT_BOOL accepted = VARIANT_TRUE;
    EXPECT_EQ(control_->PrepareToRelease(&accepted), S_OK);
    return accepted == VARIANT_TRUE;
  }
};

}  // namespace

// Follows changes through Apply, OK and a second opening. Apply must be enabled as soon as a text
// differs, whether it came by keys or from a screen reader, and disabled again once everything is
// applied.
TEST_F(OfflineParameters, AreThereAgainAfterOk) {
  EXPECT_TRUE(window_->screen()->availableGeometry().contains(window_->geometry())) << "also its lowest line";
  EXPECT_FALSE(FindButton(GetControl(), "Apply")->isEnabled());
  Type(FindField(GetControl(), kTag), "gd-30");
  EXPECT_TRUE(FindButton(GetControl(), "Apply")->isEnabled()) << "before the field is left";
  Press("Apply");
  EXPECT_FALSE(FindButton(GetControl(), "Apply")->isEnabled());

  // A screen reader sets a text without keys.
  QAccessible::queryAccessibleInterface(FindField(GetControl(), kLongTag))->setText(QAccessible::Value, "North");
  EXPECT_TRUE(FindButton(GetControl(), "Apply")->isEnabled());
  Type(FindField(GetControl(), kDate), "7 Feb 2028");
  Press("OK");
  ASSERT_TRUE(WaitUntilClosed());

  Open();
  EXPECT_EQ(FindField(GetControl(), kLongTag)->text(), "North");
  EXPECT_EQ(FindField(GetControl(), kTag)->text(), "GD-30");
  EXPECT_EQ(FindField(GetControl(), kDate)->text(), "7 Feb 2028");
  EXPECT_FALSE(FindButton(GetControl(), "Apply")->isEnabled());
  // The tag is kept in capitals, so "gd-30" is the same as the "GD-30" that is already stored. OK
  // then has nothing to apply and must still close.
  Type(FindField(GetControl(), kTag), "gd-30");
  Press("OK");
  ASSERT_TRUE(WaitUntilClosed()) << "also when he typed what stands there";

  // The values are applied to the data set but have not been saved to a file, so closing the
  // window asks about that.
  EXPECT_THAT(Answer("Cancel", [this] { window_->close(); }), HasSubstr("to a file?"));
  EXPECT_EQ(tabs_->tabText(0), "Online parameters") << "who stays has something to go on with";
}

// The second click of a double click on "Close" falls on the "Apply" of the window that comes up there.
TEST_F(OfflineParameters, AreNotAppliedByWhoClosesAnotherWindow) {
  Type(FindField(GetControl(), kTag), "PUMP 7");
  tabs_->setCurrentIndex(0);
  Activate();
  const auto* close = FindButton(GetControl(), "Close");
  const auto place = close->mapTo(window_.get(), close->rect().center());
  // Sends the click to the window and not to a button, so whatever lies at this place gets it.
  // After the first click that is the "Apply" of the other tab.
  const auto click = [&] { QTest::mouseClick(window_->windowHandle(), Qt::LeftButton, {}, place); };
  click();
  EXPECT_TRUE(QTest::qWaitFor([&] { return IsOpen(); }, 60000));
  const auto* apply = FindButton(GetControl(), "Apply");
  // The test means something only if both buttons lie at the same place.
  ASSERT_EQ(window_->childAt(place), apply);
  click();
  EXPECT_TRUE(apply->isEnabled()) << "there still is something to apply";
  // The click before came too soon and was ignored. After this call the same click applies the
  // changes.
  LookFirst();
  click();
  EXPECT_FALSE(apply->isEnabled());
}

TEST_F(OfflineParameters, AskBeforeTheyCloseWithChanges) {
  const auto press_cancel = [this] { Press("Cancel"); };
  const auto press_cross = [this] { PressCross(); };
  // The cases build on each other. "B" is applied with Yes; "C" stays in the field after Cancel
  // and is then overwritten by "D", which No drops, so the next opening shows "B" again. In the
  // same way "F" is applied and "G" falls back to it.
  const std::tuple<const char*, std::function<void()>, const char*, bool, const char*> cases[] = {
      // typed, how to close, answer, closes, shown afterwards
      {"A", press_cancel, "Cancel", false, "A"}, {"B", press_cancel, "Yes", true, "B"},
      {"C", press_cancel, "Cancel", false, "C"}, {"D", press_cancel, "No", true, "B"},
      {"E", press_cross, "Cancel", false, "E"},  {"F", press_cross, "Yes", true, "F"},
      {"G", press_cross, "No", true, "F"},
  };
  for (const auto& [typed, close, answer, closes, shown] : cases) {
    SCOPED_TRACE(typed);
    Type(FindField(GetControl(), kTag), typed);
    EXPECT_THAT(Answer(answer, close), HasSubstr("not applied yet"));
    if (closes) {
      ASSERT_TRUE(WaitUntilClosed());
      // The next case needs an open tab, and the reopened field shows what the data set really
      // holds.
      Open();
    }
    ASSERT_TRUE(IsOpen());
    EXPECT_EQ(FindField(GetControl(), kTag)->text(), shown);
  }
  // Called without Answer, as the last reopening left nothing unapplied. A question would block
  // here with nobody to answer it.
  PressCross();
  EXPECT_FALSE(IsOpen()) << "there is nothing to ask";
}

TEST_F(OfflineParameters, ReturnLosesNothing) {
  PressCross();
  // Puts the focus elsewhere, so that finding it in the tag's field later is the work of the
  // opening.
  FindButton(GetControl(), "Close")->setFocus();
  Open();
  EXPECT_EQ(QApplication::focusWidget(), FindField(GetControl(), kTag)) << "the user can type at once";
  Type(FindField(GetControl(), kTag), "A");
  bool is_asked = false;
  QTimer look;
  QObject::connect(&look, &QTimer::timeout, [&] {
    auto* dialog = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
    if (!dialog) return;
    is_asked = true;
    EXPECT_TRUE(qobject_cast<QPushButton*>(dialog->defaultButton()));
    EXPECT_EQ(dialog->defaultButton()->text().remove('&'), "Cancel");
    // Return presses the default button. As that is "Cancel", a user who types on without seeing
    // the question keeps both the tab and the unfinished date.
    QTest::keyClick(dialog, Qt::Key_Return);
  });
  look.start(1);
  Type(FindField(GetControl(), kDate), "7 Feb 202");
  PressCross();
  EXPECT_TRUE(is_asked);
  EXPECT_TRUE(IsOpen());
}

TEST_F(OfflineParameters, AreNeitherReplacedNorWrittenWithoutAQuestion) {
  // Until the detector has told its tag, the title and the questions can't name it.
  WaitForTitle("the detector GD-4711");
  ApplyTag("PUMP 7");
  EXPECT_THAT(Answer("No", [this] { Choose("Upload from the device"); }), HasSubstr("no detector has got yet"));
  EXPECT_EQ(FindField(GetControl(), kTag)->text(), "PUMP 7");
  const auto download = [this] { Choose("Download to the device..."); };
  const auto is_about_download =
      AllOf(StartsWith("Write the new data set to the detector GD-4711?"), HasSubstr("Only what was entered"));
  // Choose returns before the question about the download appears. That leaves time to type
  // something and to close the tab, which raises a question of its own first.
  download();
  Type(FindField(GetControl(), kTag), "PUMP 8");
  EXPECT_THAT(Answer("No", [this] { PressCross(); }), StartsWith("Some changes are not applied")) << "another question";
  // Nothing needs to be done here: the question from the download above is still due, and Answer
  // only waits for it.
  EXPECT_THAT(Answer("No", [] {}), is_about_download);
  WaitFor("Nothing was written");
  EXPECT_THAT(Answer("Yes", download), is_about_download);
  WaitFor("Download finished");
  Choose("Upload from the device");  // without a question, as the detector has all settings
  WaitFor("Upload finished");
  // The download gave the detector the tag of the data set, and the title now follows it. "PUMP 8"
  // was dropped with No and must not turn up.
  WaitForTitle("the detector PUMP 7");
}

// The detector takes the tag, but not the limit: a new data set has it in another unit.
TEST_F(OfflineParameters, AreNotReplacedUnaskedWhenTheDetectorHasRefusedOne) {
  WaitForTitle("the detector GD-4711");
  constexpr std::int32_t kOfDataSet = 1, kAlarmSetpoint = 53;
  const auto values = ComPtr(dtm_).As<IParameterAccess>();
  // Writes the limit straight into the data set, past the view. The tag is typed afterwards and
  // applied in the usual way.
  EXPECT_EQ(values->SetParameterValue(kOfDataSet, kAlarmSetpoint, Bstr(u"3").Get(), nullptr), S_OK);
  Type(FindField(GetControl(), kTag), "PUMP 7");
  Press("Apply");
  Answer("Yes", [this] { Choose("Download to the device..."); });
  WaitFor("Sensor 1 alarm setpoint");
  WaitFor("Download finished");
  // The download has finished, yet one refused value is enough: the data set still holds something
  // the detector lacks, so an upload has to ask.
  EXPECT_THAT(Answer("No", [this] { Choose("Upload from the device"); }), HasSubstr("no detector has got yet"));
}

// The engineer has changed a setting of the detector, and wants to keep it. An upload would cost him what he has
// entered.
TEST_F(OfflineParameters, AreSavedWithAWordOnADetectorThatWasChanged) {
  const TemporaryFolder folder;
  const auto save = [&](const char* name) {
    ChooseForFile("Save data set as...", folder.Path() / name);
    // The status bar tells how the last save went, so this must be read before another action
    // writes there.
    return window_->findChild<QStatusBar*>()->currentMessage().toStdString();
  };
  const auto rename_detector = [this](const char* present, const char* next) {
    auto* tag = ShowDetectorText(present);
    Type(tag, next);
    QTest::keyClick(tag, Qt::Key_Return);
    // The DTM learns of the change only after the write to the detector has ended. Asking it
    // directly avoids saving too early, when the difference is not known yet.
    const auto is_noted = [this] {
      Variant answer;
      Check(ComPtr(dtm_).As<IDTMBaseServices>()->GetItem(Bstr(u"IsModifiedInDevice").Get(), &answer));
      return answer.text == u"1";
    };
    EXPECT_TRUE(QTest::qWaitFor(is_noted, 60000));
  };
  ApplyTag("PUMP 7");
  rename_detector("GD-4711", "GD-30");
  // The detector has already been renamed here, but no upload has taken place, so the message
  // stays short. The longer one below comes when the detector is changed after an upload.
  EXPECT_EQ(save("PUMP 7"), "\"PUMP 7.data\" was written");
  EXPECT_THAT(Answer("Yes", [this] { Choose("Upload from the device"); }), HasSubstr("no detector has got yet"));
  WaitFor("Upload finished");
  EXPECT_EQ(save("PUMP"), "\"PUMP.data\" was written");
  rename_detector("GD-30", "GD-31");
  EXPECT_EQ(save("PUMP 2"),
            "\"PUMP 2.data\" was written. It may lack the detector's settings. An upload would replace those in the "
            "data set.");
  TakePicture();
}

// The engineer has worked with the detector, and only looked at the parameters. Only the tag in the data set is new.
TEST_F(OfflineParameters, AskForNoFileWhenTheUserHasNotChangedThem) {
  PressCross();
  auto* tag = ShowDetectorText();
  Type(tag, "GD-30");
  QTest::keyClick(tag, Qt::Key_Return);
  WaitForTitle("the detector GD-30");
  Open();
  PressCross();
  QTimer look;
  QObject::connect(&look, &QTimer::timeout, [this] {
    // No question is expected. If one came, this would turn it down, the window would stay visible
    // and the test would fail instead of blocking.
    if (auto* question = window_->findChild<QMessageBox*>()) question->reject();
  });
  look.start(1);
  window_->close();
  EXPECT_FALSE(window_->isVisible());
}

TEST_F(OfflineParameters, AreOpenAgainForWhoStays) {
  Type(FindField(tabs_->widget(1), kTag), "PUMP 7");
  tabs_->setCurrentIndex(0);
  // The unapplied text stands in the tab behind the current one. Closing must ask about it all the
  // same, and Cancel must leave both tabs and the current one as they were.
  EXPECT_THAT(Answer("Cancel", [this] { window_->close(); }), HasSubstr("not applied yet"));
  EXPECT_EQ(tabs_->count(), 2);
  EXPECT_EQ(tabs_->currentIndex(), 0);
}

TEST_F(OfflineParameters, ArePrintedToAFile) {
  const TemporaryFolder folder;
  ApplyTag(" ");
  const auto print = [this] { Print(); };
  // The blank empties the tag, so the suggested name can't be made from it and falls back to
  // "GD-1". The name that is entered has no ending and gets ".pdf".
  EXPECT_EQ(AnswerWithFile(folder.Path() / "my page", print), "GD-1.pdf") << "also without a tag";
  EXPECT_TRUE(QTest::qWaitFor([&] { return folder.Read("my page.pdf").starts_with("%PDF"); }, 60000));
  EXPECT_EQ(window_->findChild<QStatusBar*>()->currentMessage(), "\"my page.pdf\" was written");
}

TEST_F(OfflineParameters, ArePrintedWithoutWhatIsNotApplied) {
  Type(FindField(GetControl(), kTag), "PUMP 7");
  // Cancel belongs to the question before printing. No file dialog may follow, and the typed text
  // has to stay in its field.
  EXPECT_THAT(Answer("Cancel", [this] { Print(); }), HasSubstr("not applied yet"));
  EXPECT_EQ(FindField(GetControl(), kTag)->text(), "PUMP 7") << "he goes on";
}

TEST_F(OfflineParameters, HaveWhatTheUserHasJustTypedForTheDetector) {
  const auto upload = [this] { Choose("Upload from the device"); };
  // No Return is sent: the text is still being typed when the upload is chosen. It has to reach
  // the detector first, or the upload would bring the old text into the data set.
  Type(ShowDetectorText("COMPRESSOR HALL"), "HALL 7");
  upload();
  WaitFor("Upload finished");
  tabs_->setCurrentIndex(1);
  EXPECT_TRUE(QTest::qWaitFor([this] { return FindField(GetControl(), kDescriptor)->text() == "HALL 7"; }, 60000));

  // There is no such date, so the text can't be written to the detector. The user is told that
  // instead of getting an upload that lacks it.
  Type(ShowDetectorText("14 Mar 2025"), "31 Feb 2028");
  EXPECT_THAT(Answer("OK", upload), HasSubstr("was not written to the device"));
}

TEST_F(OfflineParameters, ShowEveryMessage) {
  Trigger("Save data set");
  auto* messages = window_->findChild<QListWidget*>();
  WaitFor("holds no values yet");
  auto* line = window_->findChild<QSplitter*>()->handle(1);
  QTest::mousePress(line, Qt::LeftButton);
  QTest::mouseMove(line, QPoint(0, 500));
  QTest::mouseRelease(line, Qt::LeftButton, {}, QPoint(0, 500));
  EXPECT_GE(messages->visibleRegion().boundingRect().height(), messages->sizeHintForRow(0));
}

// What the DTM says is enough.
TEST_F(OfflineParameters, TellOnceWhyNothingIsPrintedOrUploaded) {
  const auto* messages = window_->findChild<QListWidget*>();
  WaitForTitle("the detector GD-4711");
  // Holds a reference of its own, so the DTM stays alive for the calls below.
  const ComPtr dtm(dtm_);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm.As<IMethodInteraction>()->RunMethod(Bstr(u"Velmor_Zemla_DTM_OnlineUI.UICtrl").Get(),
                                          Bstr(u"METHOD_Calibrate_Start1").Get(), &accepted);
  const auto has_page = [this] {
    return std::ranges::any_of(window_->findChildren<QLabel*>(),
                               [](auto* label) { return label->text().contains("Starts the calibration"); });
  };
  // The running method is the reason for the refusals below, so its first page must have appeared
  // before anything is chosen.
  ASSERT_TRUE(QTest::qWaitFor(has_page, 60000));
  for (const char* item : {"Print...", "Upload from the device"}) {
    const auto count = messages->count();
    Choose(item);
    // Exactly one more message: the DTM's reason. A second, general one from the frame would raise
    // the count by two.
    EXPECT_EQ(messages->count(), count + 1) << item;
    EXPECT_TRUE(messages->item(count)->text().endsWith("while a method of the device runs.")) << item;
  }
  // Once the method has ended, the DTM gives no reason any more.
  dtm->PrepareToReleaseCommunication(&accepted);
  // The method needs time to end. Each attempt adds a message, so only the newest counts, and the
  // attempts go on until it is the frame's own sentence.
  const auto speaks_for_itself = [&] {
    Choose("Upload from the device");
    return messages->item(messages->count() - 1)->text().endsWith("The DTM can't do this now");
  };
  EXPECT_TRUE(QTest::qWaitFor(speaks_for_itself, 60000));
}

TEST_F(OfflineParameters, AreNotLostToAWrongFile) {
  const TemporaryFolder folder;
  const auto choose = [this](const char* action, const std::filesystem::path& file) {
    ChooseForFile(action, file);
    const auto* messages = window_->findChild<QListWidget*>();
    // Relies on each action having told its failure by the time its file dialog is done; the
    // newest message is then the one that belongs to it.
    return messages->item(messages->count() - 1)->text().toStdString();
  };
  EXPECT_THAT(choose("Open data set...", folder.Write("letter", "Dear all")),
              HasSubstr("letter\" could not be opened: It is no data set"));
  const auto film = folder.Write("film", "");
  // Gives the file a size of 1073741824 bytes without writing them, so the limit can be tested
  // without waiting for a large file.
  std::filesystem::resize_file(film, 1 << 30);
  EXPECT_THAT(choose("Open data set...", film), HasSubstr("It is too large"));
  EXPECT_THAT(choose("Open data set...", "/dev/zero"), HasSubstr("It is no file")) << "this one never ends";
  ApplyTag("PUMP 7");
  // The folder "missing" does not exist, so the save must fail. The title then still speaks of the
  // new data set, because the failed name is not taken over.
  EXPECT_THAT(choose("Save data set", folder.Path() / "missing/PUMP 7"), HasSubstr("could not be written"));
  EXPECT_TRUE(QTest::qWaitFor([this] { return window_->windowTitle().startsWith("Plant: the new data set"); }));
  Open();
}

TEST_F(OfflineParameters, AreSavedUnderTheNameThatTheUserTypes) {
  const TemporaryFolder folder;
  ApplyTag("PUMP 7");
  // Each name has something that careless handling would change: quotes as they also stand around
  // names in messages, "%1", which QString::arg replaces, a backslash, and letters outside ASCII.
  const std::string names[] = {"5\" pump", "\"new\" it's 100 %1 \\", "Größe 泵"};
  for (const auto& name : names) {
    ChooseForFile("Save data set as...", folder.Path() / name);
    EXPECT_NE(folder.Read(name + ".data"), "") << name;
  }
  for (const auto& name : names) {
    ChooseForFile("Open data set...", folder.Path() / (name + ".data"));
    EXPECT_TRUE(QTest::qWaitFor([&] {
      return window_->windowTitle().startsWith(QString::fromStdString("Plant: " + name + ".data"));
    })) << name;
  }
}

TEST_F(OfflineParameters, AreSavedForWhoWantsToKeepThem) {
  const TemporaryFolder folder;
  ApplyTag("PUMP 7");
  Type(FindField(GetControl(), kTag), "PUMP 8");
  const auto quit = [this] { EXPECT_THAT(Answer("Yes", [this] { window_->close(); }), HasSubstr("to keep them?")); };
  // Two timers run at once here. The inner one answers the message box, the outer one the file
  // dialog that follows; each looks only for its own kind of dialog, so they do not get in each
  // other's way.
  AnswerWithFile(folder.Path() / "PUMP.data", quit);
  EXPECT_FALSE(window_->isVisible()) << "after one question, and one for the file's name";
  EXPECT_NE(folder.Read("PUMP.data"), "");
}

// He has also typed a new tag for the detector. It arrives while he is asked.
TEST_F(OfflineParameters, AreNotSavedForWhoDropsThem) {
  const TemporaryFolder folder;
  ApplyTag("PUMP 6");
  ChooseForFile("Save data set as...", folder.Path() / "PUMP.data");
  const auto saved = folder.Read("PUMP.data");
  ApplyTag("PUMP 7");
  Type(FindField(GetControl(), kTag), "PUMP 8");
  // Without Return, so this text is still on its way to the detector when the window is asked to
  // close.
  Type(ShowDetectorText(), "GD-30");
  std::vector<std::string> questions;
  int looks = 0;
  QTimer look;
  QObject::connect(&look, &QTimer::timeout, [&] {
    const auto* dialog = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
    // Leaves the first question open until the title shows the new tag, and then for about a
    // hundred more looks. The change thus arrives while the question stands. From the second
    // question on there is no delay.
    if (!dialog || (questions.empty() && !(window_->windowTitle().endsWith("GD-30") && ++looks > 100))) return;
    questions.push_back(dialog->text().toStdString());
    // The first question is about changes that are not applied, the second about the file.
    // Refusing the first must not decide the second.
    QTest::mouseClick(FindButton(dialog, questions.size() == 1 ? "No" : "Discard"), Qt::LeftButton);
  });
  look.start(1);
  window_->close();
  EXPECT_THAT(questions, ElementsAre(HasSubstr("to keep them?"), HasSubstr("Save the changes to PUMP.data?")));
  EXPECT_TRUE(folder.Read("PUMP.data") == saved);
}

// When he is asked whether to save, the user saves to the very file that he is about to open.
TEST_F(OfflineParameters, AreOpenedAsTheyWereSavedLast) {
  const TemporaryFolder folder;
  const auto file = folder.Path() / "PUMP.data";
  ApplyTag("OLD");
  ChooseForFile("Save data set as...", file);
  ApplyTag("NEW");
  // The file dialog and the question are answered in one nested call. The file must be read only
  // after the save, or the tag would go back to "OLD".
  EXPECT_THAT(Answer("Save", [&] { ChooseForFile("Open data set...", file); }), HasSubstr("changes to PUMP.data?"));
  EXPECT_EQ(FindField(GetControl(), kTag)->text(), "NEW");
}

TEST_F(OfflineParameters, AreOpenedThoughTheirUserClosesTheWindowMeanwhile) {
  const TemporaryFolder folder;
  ApplyTag("PUMP 7");
  const auto file = folder.Path() / "PUMP.data";
  ChooseForFile("Save data set as...", file);
  QTimer user;
  int tries = 0;
  QObject::connect(&user, &QTimer::timeout, [&] {
    // Tries to close the window on each turn of the event loop in which no dialog is open, and so
    // also in the middle of the opening.
    if (!QApplication::activeModalWidget()) ++tries, window_->close();
  });
  user.start(0);
  ChooseForFile("Open data set...", file);
  user.stop();
  // Shows that the opening did let events through; otherwise the test would have tried nothing.
  EXPECT_GT(tries, 0);
  EXPECT_TRUE(IsOpen());
  // The refusals lasted only as long as the opening. Afterwards the window closes without a
  // question, as the data set is the one in the file.
  window_->close();
  EXPECT_FALSE(window_->isVisible());
}

TEST_F(OfflineParameters, ChangeTheirFileOnlyWhenTheUserSaves) {
  const TemporaryFolder folder;
  const auto file = folder.Path() / "PUMP 7.data";
  std::string saved;
  // exchange puts the present content into saved and returns the content seen last, and the
  // comparison then uses both. The answer is true once for each change, as every call moves the
  // mark. At the first call the mark is an empty text.
  const auto is_written = [&] { return std::exchange(saved, folder.Read("PUMP 7.data")) != saved; };
  ApplyTag("PUMP 7");
  ChooseForFile("Save data set as...", file);
  EXPECT_TRUE(is_written());

  ChooseForFile("Open data set...", file);
  WaitForTitle("the detector GD-4711");
  EXPECT_FALSE(is_written());
  EXPECT_FALSE(window_->isWindowModified()) << "the detector's tag is no change of the user's";
  EXPECT_THAT(Answer("Yes", [this] { Choose("Upload from the device"); }), HasSubstr("PUMP 7.data"));
  WaitFor("Upload finished");
  // The upload has changed values of the data set. That marks the window as modified but must not
  // touch the file.
  EXPECT_TRUE(QTest::qWaitFor([this] { return window_->isWindowModified(); }, 60000));
  Type(FindField(GetControl(), kTag), "PUMP 8");
  // During a transfer nothing can be applied, so Apply becomes enabled only after the control has
  // seen its end.
  EXPECT_TRUE(QTest::qWaitFor([this] { return FindButton(GetControl(), "Apply")->isEnabled(); }, 60000));
  Press("Apply");
  EXPECT_FALSE(is_written());

  Type(FindField(GetControl(), kMessage), "HALL 2");
  EXPECT_THAT(Answer("Cancel", [this] { Trigger("Save data set"); }), HasSubstr("not applied yet"));
  EXPECT_FALSE(is_written());
  EXPECT_EQ(FindField(GetControl(), kMessage)->text(), "HALL 2");
  // Yes applies the typed text first and then saves, so the file includes "HALL 2" and nothing is
  // left modified.
  Answer("Yes", [this] { Trigger("Save data set"); });
  EXPECT_TRUE(is_written());
  EXPECT_EQ(FindField(GetControl(), kMessage)->text(), "HALL 2");
  EXPECT_FALSE(window_->isWindowModified());

  ApplyTag("PUMP 9");
  std::filesystem::remove(file);
  // A folder in the file's place makes the save fail, whatever rights the user has.
  std::filesystem::create_directory(file);
  Answer("Save", [this] { window_->close(); });
  WaitFor("could not be written");
  EXPECT_TRUE(window_->isVisible()) << "nothing is lost";
  std::filesystem::remove(file);
  // With the folder gone, the same changes can still be saved under the same name. This shows that
  // the failed attempt kept both.
  Trigger("Save data set");
  EXPECT_TRUE(is_written());
  EXPECT_FALSE(window_->isWindowModified());

  Answer("Yes", [this] { Choose("Download to the device..."); });
  WaitFor("Download finished");
  EXPECT_TRUE(QTest::qWaitFor(is_written, 60000)) << "it notes which detector has got it";
  window_->close();
  EXPECT_FALSE(window_->isVisible()) << "there is nothing to ask";
}

TEST_F(OfflineParameters, AreNotLostToAFullDisk) {
  const TemporaryFolder folder;
  ApplyTag("OLD");
  ChooseForFile("Save data set as...", folder.Path() / "PUMP.data");
  const auto old = folder.Read("PUMP.data");
  ApplyTag("NEW");
  {
    // Lives only in this block. The three attempts to write fail under the limit, and the messages
    // about them are awaited after it has been lifted.
    const FullDisk disk;
    Trigger("Save data set");
    EXPECT_EQ(window_->findChild<QStatusBar*>()->currentMessage(), "") << "no word of the earlier save";
    ChooseForFile("Save data set as...", folder.Path() / "other.data");
    AnswerWithFile(folder.Path() / "page.pdf", [this] { Print(); });
  }
  for (const auto* file : {"PUMP.data", "other.data", "page.pdf"}) {
    WaitFor((std::string(file) + "\" could not be written: File too large").c_str());
  }
  // A failed save must leave the earlier file whole, not cut off at the limit.
  EXPECT_EQ(folder.Read("PUMP.data"), old);
  // Only PUMP.data may remain. A part of another file or a temporary one would raise the count.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 1) << "nothing is left behind";
  // The data set still counts as changed after the failure, so closing asks, and this time the
  // save succeeds.
  EXPECT_THAT(Answer("Save", [this] { window_->close(); }), HasSubstr("changes to PUMP.data?"));
  EXPECT_NE(folder.Read("PUMP.data"), old);
}

// Two frame applications have the same file open.
TEST_F(OfflineParameters, ReplaceNobodyElsesWorkUnasked) {
  const TemporaryFolder folder;
  const auto file = folder.Path() / "PUMP.data";
  const auto save = [this] { Trigger("Save data set"); };
  ApplyTag("PUMP 7");
  ChooseForFile("Save data set as...", file);
  // Stands for the second application: the content now differs from what this window wrote last.
  folder.Write("PUMP.data", "of somebody else");
  // After a download the file is otherwise updated without a question. Here that would destroy the
  // other user's content, so the note is left out and a message tells why.
  Answer("Yes", [this] { Choose("Download to the device..."); });
  WaitFor("PUMP.data was changed or removed by somebody else");
  EXPECT_EQ(folder.Read("PUMP.data"), "of somebody else") << "for a note on the detector";

  Type(FindField(GetControl(), kTag), "PUMP 8");
  EXPECT_TRUE(QTest::qWaitFor([this] { return FindButton(GetControl(), "Apply")->isEnabled(); }, 60000));
  Press("Apply");
  EXPECT_THAT(Answer("No", save), HasSubstr("changed by somebody else"));
  EXPECT_EQ(folder.Read("PUMP.data"), "of somebody else");
  EXPECT_THAT(Answer("Yes",
                     [&] {
                       // Somebody else has time to write once more while the question stands open.
                       QTimer::singleShot(0, [&] { folder.Write("PUMP.data", "and his latest"); });
                       // The save blocks in its question, and the timer set above writes the file
                       // inside that event loop. The answer Yes then meets a file that has changed
                       // once more since the question was asked.
                       save();
                     }),
              HasSubstr("changed by somebody else"));
  EXPECT_NE(folder.Read("PUMP.data"), "of somebody else");
  // Runs without Answer: the file is now this window's own again, and no question may come.
  save();
  window_->close();
  EXPECT_FALSE(window_->isVisible()) << "there is nothing more to ask";
}

TEST_F(OfflineParameters, StayWhenAnotherDataSetCantBeUsed) {
  const TemporaryFolder folder;
  ApplyTag("PUMP 7");
  ChooseForFile("Save data set as...", folder.Path() / "PUMP.data");
  // The next DTM is created but is told at once to end, so opening the file must fail only after
  // the file itself has been read.
  is_next_dtm_useless_ = true;
  ChooseForFile("Open data set...", folder.Write("VALVE.data", folder.Read("PUMP.data")));
  WaitFor("VALVE.data\" could not be opened: The DTM");
  EXPECT_EQ(FindField(GetControl(), kTag)->text(), "PUMP 7");
  // The earlier data set has to be more than visible: its DTM is connected to the detector, and
  // the title still names its file. The save that follows checks that it can also be written.
  WaitForTitle("the detector GD-4711");
  EXPECT_TRUE(window_->windowTitle().startsWith("Plant: PUMP.data"));
  Trigger("Save data set");
  is_next_dtm_useless_ = false;
  ChooseForFile("Open data set...", folder.Path() / "PUMP.data");
  EXPECT_EQ(FindField(GetControl(), kTag)->text(), "PUMP 7");
  window_->close();
  EXPECT_FALSE(window_->isVisible());
}

TEST_F(OfflineParameters, CloseAlsoWhenTheDtmRefusesToEnd) {
  PressCross();
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm_->PrepareToReleaseCommunication(&accepted);
  // The communication is ended here, without the frame's doing, so that the DTM later refuses when
  // the frame wants to end it. Accepting takes time, hence the repeated call; the comma makes the
  // second part the condition.
  EXPECT_TRUE(QTest::qWaitFor([&] { return dtm_->ReleaseCommunication(&accepted), accepted == VARIANT_TRUE; }, 60000));
  const auto close = [this] { window_->close(); };
  // Such a refusal must not trap the user. Cancel keeps the window, and "Close" ends it although
  // the DTM has not agreed.
  EXPECT_THAT(Answer("Cancel", close), AllOf(HasSubstr("does not end its work"), EndsWith("Close the window?")));
  EXPECT_TRUE(window_->isVisible());
  Answer("Close", close);
  EXPECT_FALSE(window_->isVisible());
}

// A step of a calibration has come to its end, and the engineer wants to go home. He stays to end the calibration.
TEST_F(OfflineParameters, CloseWithAWordOnASensorThatDoesNotMeasure) {
  ApplyTag("PUMP 7");
  tabs_->setCurrentIndex(0);
  // Runs one method of the calibration page from its start button to its end. The tree is disabled
  // while a method runs, so its return tells that the method is over.
  const auto run = [&](const char* method) {
    const auto press = [&](const char* text) {
      const auto is_ready = [&] {
        const auto* button = FindButton(GetControl(), text);
        return button && button->isEnabled();
      };
      ASSERT_TRUE(QTest::qWaitFor(is_ready, 60000)) << text;
      Press(text);
    };
    auto* tree = GetControl()->findChild<QTreeWidget*>();
    const auto is_free = [&] { return tree->isEnabled(); };
    ASSERT_TRUE(QTest::qWaitFor(is_free, 60000));
    tree->setCurrentItem(tree->findItems("Calibration of sensor 1", Qt::MatchExactly | Qt::MatchRecursive).at(0));
    press(method);
    // Lets the clock run fifty times as fast, so that the waiting times of the calibration pass
    // quickly. It has to go back to normal speed afterwards, for the time limits of the other
    // steps.
    Clock::SetSpeed(50);
    const auto agree_until_free = [&] {
      const auto* ok = FindButton(GetControl(), "OK");
      // The method shows pages that need agreement. Each pass presses OK if it can be pressed,
      // until the tree is free.
      if (ok && ok->isEnabled()) Press("OK");
      return is_free();
    };
    ASSERT_TRUE(QTest::qWaitFor(agree_until_free, 60000));
    Clock::SetSpeed(1);
  };
  const TemporaryFolder folder;
  const auto file = folder.Path() / "PUMP.data";
  // Saved first, so that no question about unsaved changes comes before the one about the sensor.
  ChooseForFile("Save data set as...", file);
  run("Start calibration of sensor 1");
  TakePicture();
  const auto open = [&] { ChooseForFile("Open data set...", file); };
  EXPECT_THAT(Answer("Cancel", open), AllOf(HasSubstr("Sensor 1 may not be measuring"), EndsWith("data set?")));
  EXPECT_THAT(Answer("Cancel", [this] { window_->close(); }), HasSubstr("Sensor 1 may not be measuring"));
  ASSERT_TRUE(window_->isVisible());
  const auto* messages = window_->findChild<QListWidget*>();
  // The question was asked twice, once for opening and once for closing, but the list of messages
  // holds the warning only once.
  EXPECT_EQ(messages->findItems("may not be measuring", Qt::MatchContains).size(), 1) << "however often it is told";
  run("Abort calibration");
  EXPECT_TRUE(messages->item(messages->count() - 1)->text().endsWith("Sensor 1 measures again."));
  window_->close();
  EXPECT_FALSE(window_->isVisible()) << "there is nothing more to tell";
}

// The window refuses to close, and tells why. Nobody may be there to read that.
TEST_F(WindowTest, EndsWithTheSecondSignalUnlessItsUserGoesOn) {
  const auto get_handler = [] {
    // The standard library can't read a handler without setting one. The default is set for a
    // moment, and the handler that this returns is put back at once.
    const auto handler = std::signal(SIGTERM, SIG_DFL);
    std::signal(SIGTERM, handler);
    return handler;
  };
  // The handler is noted before RunUntilClosed begins. While the same one is in place again, the
  // next signal ends the process; while another is, the signal only asks the window to close.
  const auto ends_at_once = [&, before = get_handler()] { return get_handler() == before; };
  struct Window : QWidget {
    void closeEvent(QCloseEvent* event) override {
      // Refuses the first attempt and accepts the second. The message is shown later from the
      // event loop, so the refusal is complete before it opens.
      event->setAccepted(++closes == 2);
      if (closes == 1) QTimer::singleShot(0, tell);
    }
    int closes = 0;
    std::function<void()> tell;
  };
  Window window;
  window.tell = [&] {
    QMessageBox message(QMessageBox::Warning, {}, "A calibration is running", QMessageBox::Ok);
    QTimer::singleShot(0, [&] {
      // After the first signal nobody may be there, so a second one must end the process. The
      // click on OK shows that somebody is there, and from then on a signal asks the window again.
      // The one raised here therefore leads to a second closeEvent and does not end the test.
      EXPECT_TRUE(ends_at_once());
      QTest::mouseClick(message.button(QMessageBox::Ok), Qt::LeftButton);
      EXPECT_FALSE(ends_at_once());
      std::raise(SIGTERM);
    });
    message.exec();
  };
  window.show();
  QTimer::singleShot(0, [] { std::raise(SIGTERM); });
  RunUntilClosed(window);
  EXPECT_EQ(window.closes, 2);
}

TEST_F(OfflineControl, KeepsChangesWhenTheQuestionFails) {
  Open();
  Type(FindField(widget_, kTag), "GD-30");
  // Two ways in which a question can go wrong: the call fails, or it succeeds with an answer that
  // is no XML document. Neither is a consent, so the control must stay open with the text in
  // place.
  for (const auto& [result, answer] : {std::pair(E_FAIL, u""), std::pair(S_OK, u"no document")}) {
    const auto ask_again = [this] { EXPECT_FALSE(MayClose()) << "while the user is asked"; };
    // The frame asks once more whether the control may close while the first question is still
    // open. That must be refused too.
    frame_->Set("UserDialog", {.result = result, .answer = answer, .meanwhile = ask_again});
    EXPECT_FALSE(MayClose());
    EXPECT_EQ(FindField(widget_, kTag)->text(), "GD-30");
    EXPECT_TRUE(CanApply());
  }
  frame_->Set("UserDialog", {.answer = kNo});
  Close();
}

TEST_F(OfflineControl, LeavesAWrongTextToBeMended) {
  Open();
  Type(FindField(widget_, kMessage), "HALL 2");
  Type(FindField(widget_, kLongTag), "");
  // The old text is still selected, because typing an empty text sent no key, so insert() replaces
  // it. The character can't be sent as a key; the blank typed after it makes the text count as the
  // user's edit.
  FindField(widget_, kLongTag)->insert("5 €");
  QTest::keyClicks(FindField(widget_, kLongTag), " ");
  frame_->TakeLines();
  Press("Apply");
  // The message is valid and could be applied by itself. One wrong field must hold back all of
  // them.
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(StartsWith("SaveRequest")))) << "a part of what he sees";
  EXPECT_EQ(FindField(widget_, kLongTag)->text(), "5 € ");
  EXPECT_FALSE(CanApply());
  TakePicture("Wrong");
  frame_->TakeLines();
  // The calls before were taken out of the list, so the reason found below belongs to this
  // attempt.
  EXPECT_FALSE(MayClose());
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Some values are not valid")));
  Type(FindField(widget_, kMessage), "????????????????????????????????");
  EXPECT_FALSE(MayClose());
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Some values are not valid"))) << "also without another change";

  Type(FindField(widget_, kLongTag), "Detector 5");
  EXPECT_TRUE(CanApply());
  Type(FindField(widget_, kDate), "31 Feb 2028");
  const auto shown = FindInView<QLabel>();
  EXPECT_TRUE(std::ranges::any_of(shown, [](const auto* label) {
    return label->toolTip().contains("Please enter a date from 1 Jan 1900 to 31 Dec 2155.");
  })) << "in the way of the field";
  const auto is_named_below = [this] {
    return std::ranges::any_of(widget_->findChildren<QLabel*>(),
                               [](const auto* label) { return label->text().startsWith("Date, \"31 Feb 2028\": "); });
  };
  // While the field has the focus, its fault is shown beside it. Leaving the field names it below,
  // together with the wrong text, and typing on takes that line away again.
  QTest::keyClick(FindField(widget_, kDate), Qt::Key_Tab);
  EXPECT_TRUE(is_named_below());
  Type(FindField(widget_, kDate), "3");
  EXPECT_FALSE(is_named_below());
  Type(FindField(widget_, kDate), "7 Feb 2028");
  Press("Apply");
  EXPECT_FALSE(CanApply());
  Close();
}

// The detector's own view has no tabs.
TEST_F(OfflineControl, AppliesNothingWhileAWrongTextStandsBehindATab) {
  const auto window = MakeWindow<COfflineEditModel>(UIKind::kOffline);
  window->SetLayout(XmlDocument::FromText(
      u"<ApplicationArea><TabbedContainer viewId='7'><GenericView viewId='71'><FdtPackedAsciiControl tag='2'/>"
      u"</GenericView><GenericView viewId='72'><FdtDatePickerControl tag='527'/></GenericView></TabbedContainer>"
      u"</ApplicationArea>"));
  window->ShowView(7);
  window->GetWidget()->show();
  window_.show();
  auto* tabs = window_.findChild<QTabWidget*>();
  const auto enter = [&](int page, const char* text) {
    tabs->setCurrentIndex(page);
    // Each page of the tabs has a single field, so position 0 in the current page is enough.
    Type(FindField(tabs->currentWidget(), 0), text);
    QTest::keyClick(FindField(tabs->currentWidget(), 0), Qt::Key_Return);
    return FindButton(&window_, "Apply")->isEnabled();
  };
  EXPECT_TRUE(enter(0, "GD-30"));
  EXPECT_FALSE(enter(1, "31 Feb"));
  // The text on this page is valid, but the wrong date stands on the page that is now hidden.
  // Apply must follow all pages, not only the visible one.
  EXPECT_FALSE(enter(0, "GD-31"));
}

// The detector's own view has no such button either.
TEST_F(OfflineControl, StartsTheMethodOfAButton) {
  Open();  // the pages of the method come here
  const auto window = MakeWindow<COfflineEditModel>(UIKind::kOffline);
  window->SetLayout(XmlDocument::FromText(
      u"<ApplicationArea><GenericView viewId='8'><FdtButtonControl tag='METHOD_Alarm_Acknowledge'/></GenericView>"
      u"</ApplicationArea>"));
  window->ShowView(8);
  QTest::mouseClick(window->GetCurrentView()->GetWidget()->findChild<QPushButton*>(), Qt::LeftButton);
  // Checked directly after the click: the navigation is disabled from the start of the method, not
  // from its first page on.
  EXPECT_FALSE(window->GetNavigationArea().GetWidget()->isEnabled());
  // Gives the button only when it is there and enabled, and null otherwise, so the same function
  // serves as a condition for waiting and as a search. It is called again for the click, because
  // the page may have been replaced meanwhile.
  const auto find_cancel = [this] {
    const auto buttons = FindInView<QPushButton>();
    const auto cancel = std::ranges::find(buttons, "Cancel", &QPushButton::text);
    return cancel != buttons.end() && (*cancel)->isEnabled() ? *cancel : nullptr;
  };
  ASSERT_TRUE(WaitUntil(find_cancel));
  TakePicture("Page");
  QTest::mouseClick(find_cancel(), Qt::LeftButton);
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  Close();
}

TEST_F(OfflineControl, PrintsWhatItShows) {
  Open();
  Type(FindField(widget_, kTag), "A & B");
  Press("Apply");
  // Not applied: the page has to show the view as it stands. The extra blanks check that the page
  // keeps them, and the "&" in the tag that it is not taken for markup.
  Type(FindField(widget_, kMessage), "  HALL  2");
  QTest::mouseClick(widget_->findChild<QToolButton*>(), Qt::LeftButton);
  // The scripted frame notes the request to print with this beginning. What follows it is the
  // function call, which is handed to PrintPage below as a frame would do.
  const std::string asked = "OnPrint GD-1 ";
  std::string function;
  EXPECT_TRUE(WaitUntil([&] {
    for (const auto& line : frame_->TakeLines()) {
      if (line.starts_with(asked)) function = line.substr(asked.size());
    }
    return !function.empty();
  }));
  const auto read = [this](const std::u16string& call) {
    QTextDocument page;
    page.setHtml(ToQt(PrintPage(workplace_.GetDtm(), call)));
    return page.toPlainText().toStdString();
  };
  EXPECT_THAT(read(FromUtf8(function)), AllOf(StartsWith("Data set A & B\nprinted 20"), HasSubstr("\n  HALL  2\n")));
  EXPECT_THAT(read(MakeFunctionCall(kOnlineFunction)), StartsWith("Detector GD-4711\nread 20"));
  frame_->Set("UserDialog", {.answer = kNo});
  Close();
}

TEST_F(OfflineControl, KeepsWhatTheUserDoesBesideATransfer) {
  Open();
  Type(FindField(widget_, kDate), "6e");
  Type(FindField(widget_, kTag), "GD-30");
  Type(FindField(widget_, kMessage), "HALL");
  BeginUpload();
  // Typing goes on during the transfer. Only applying and closing have to wait for its end.
  QTest::keyClicks(FindField(widget_, kMessage), " 7");
  EXPECT_FALSE(CanApply());
  TakePicture("Upload");
  frame_->TakeLines();
  EXPECT_FALSE(MayClose());
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("being transferred")));
  Type(FindField(widget_, kLongTag), "Detector");
  EndTransfer();
  TakePicture("After");
  // The transfer no longer stands in the way, but "6e" from before it still does.
  EXPECT_FALSE(CanApply()) << "the date is wrong";
  QTest::keyClicks(FindField(widget_, kLongTag), " 5");
  Type(FindField(widget_, kDate), "7 Feb 2028");
  Press("Apply");
  EXPECT_FALSE(CanApply());
  Close();

  Open();
  // Shows how both sources are merged. The four fields that were edited keep the user's texts,
  // such as "HALL" with the " 7" typed during the upload; the descriptor was not touched and comes
  // from the device.
  EXPECT_EQ(GetTexts(), "GD-30|Detector 5|HALL 7|COMPRESSOR HALL|7 Feb 2028") << "the descriptor is the device's";
  Close();
}

TEST_F(OfflineControl, ShowsWhatTheFrameSets) {
  Open();
  QTest::keyClicks(FindField(widget_, kMessage), "HALL");
  const auto set_tag = [&](const char* tag) {
    const Bstr document(FromUtf8(
        "<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><DtmDevice>"
        "<ExportedVariables><fdt:DtmVariable name='tag'><fdt:Value><fdt:Variant><fdt:StringData string='" +
        std::string(tag) + "'/></fdt:Variant></fdt:Value></fdt:DtmVariable></ExportedVariables></DtmDevice></FDT>"));
    VARIANT_BOOL accepted = VARIANT_FALSE;
    workplace_.GetDtm().As<IDtmParameter>()->SetParameters(nullptr, document.Get(), &accepted);
    EXPECT_EQ(accepted, VARIANT_TRUE);
    // The DTM tells the control of the new value later, so the field is watched until it shows it.
    EXPECT_TRUE(WaitUntil([&] { return FindField(widget_, kTag)->text() == tag; })) << tag;
  };
  set_tag("PUMP 9");
  set_tag("");
  EXPECT_EQ(FindField(widget_, kMessage)->text(), "HALL") << "the user goes on";
  // The field follows the empty tag, but the DTM's own parameters still hold "PUMP 9", the last
  // tag that was not empty.
  EXPECT_THAT(ToUtf8(workplace_.GetInstance().GetParameters()), HasSubstr("tag=\"PUMP 9\"")) << "the DTM keeps a name";
  frame_->Set("UserDialog", {.answer = kNo});
  Close();
}

// The cursor stands in the tag's field, and the frame has a menu of its own.
TEST_F(OfflineControl, LetsNoDownloadPassOverWhatIsBeingTyped) {
  Open();
  const auto download = [this] {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    workplace_.GetDtm().As<IDtmOnlineParameter>()->DownloadRequest(Bstr(u"9").Get(), nullptr, &accepted);
    return accepted == VARIANT_TRUE;
  };
  // Sent without a click, because the field has the focus from the opening on. The text has not
  // been applied and the field has not been left.
  QTest::keyClicks(FindField(widget_, kTag), "G");
  frame_->TakeLines();
  // Without an answer that agrees, the DTM must refuse. With kOk the same request is accepted, and
  // the typed text stays unapplied in its field.
  EXPECT_FALSE(download());
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Some changes have not been applied")));
  frame_->Set("UserDialog", {.answer = kOk});
  EXPECT_TRUE(download());
  EXPECT_TRUE(frame_->WaitFor("OnDownloadFinished 9 yes"));
  // Waits until the field can be edited again. The next key then continues the text, so "G"
  // becomes "GD" rather than being replaced.
  EndTransfer();
  QTest::keyClicks(FindField(widget_, kTag), "D");
  EXPECT_EQ(FindField(widget_, kTag)->text(), "GD") << "he goes on";
  frame_->Set("UserDialog", {.answer = kNo});
  Close();

  Open();
  QTest::keyClicks(FindField(widget_, kTag), "G");
  // Escape takes back what was typed. There is no unapplied change any more, so the download must
  // start without a question.
  QTest::keyClick(FindField(widget_, kTag), Qt::Key_Escape);
  frame_->TakeLines();
  EXPECT_TRUE(download());
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(StartsWith("UserDialog")))) << "he has given it up";
  EXPECT_TRUE(frame_->WaitFor("OnDownloadFinished 9 yes"));
  Close();
}

TEST_F(OfflineControl, OpensInTheMiddleOfATransfer) {
  // The order is the point here: the control has to learn on opening that a transfer is already
  // running.
  BeginUpload();
  Open();
  Type(FindField(widget_, kTag), "GD-30");
  EXPECT_FALSE(CanApply());
  EndTransfer();
  EXPECT_TRUE(CanApply());
  // This text came with the upload, although the control was opened only after it had begun. The
  // tag typed meanwhile keeps Apply enabled.
  EXPECT_EQ(FindField(widget_, kMessage)->text(), "CALL 4711 BEFORE WORK ON SENSORS");
  EXPECT_EQ(FindField(widget_, kMessage)->toolTip(), "") << "it shows as a whole";
  frame_->Set("UserDialog", {.answer = kNo});
  Close();
}

// The window that shows the device's values tells the same.
TEST_F(OfflineControl, TellsThatTheDetectorIsGone) {
  Open();
  EXPECT_TRUE(Shows("Stand by")) << "nobody has asked for it yet";
  // The DTM notices that the detector has gone or come back only when it talks to it. Each turn of
  // the wait below therefore asks for a new check.
  const auto check_device = [this] {
    constexpr std::int32_t kOnline = 2;
    VARIANT_BOOL accepted = VARIANT_FALSE;
    workplace_.GetDtm().As<IParameterAccess>()->ManageEditSession(
        kOnline, static_cast<std::int32_t>(EditAction::kCheckDevice), nullptr, &accepted);
  };
  for (const bool is_gone : {true, false}) {
    workplace_.GetDetector().SetGone(is_gone);
    EXPECT_TRUE(WaitUntil([&] {
      check_device();
      return Shows(is_gone ? "Disconnected" : "Connected");
    }));
  }
  Close();
}

TEST_F(OfflineControl, ShowsAMethodAndIsNotClosedMeanwhile) {
  Open();
  Type(FindField(widget_, kTag), "GD-30");
  const auto tell = [this](NotificationCode code, const char16_t* text) {
    // Hands the control a page of a method just as the DTM would, without a method that really
    // runs.
    control_.As<IUpdateUI>()->UpdateUI(static_cast<std::int32_t>(code), Variant::Of(std::u16string(text)));
    Settle();
  };
  tell(NotificationCode::kMethodPage,
       u"<MethodPage clicked=''><ApplicationArea><GenericView viewId='1' layoutManager='SingleColumnLayout'>"
       u"<FdtButtonControl tag='ok' label='Go on'/></GenericView></ApplicationArea></MethodPage>");
  frame_->TakeLines();
  // The buttons stay usable but only tell why they do nothing, as does an attempt to close. The
  // tag typed before must survive all three.
  for (const auto* button : {"OK", "Apply"}) {
    Press(button);
    EXPECT_TRUE(WaitUntilTold("is running. Please end or cancel it")) << button;
  }
  EXPECT_FALSE(MayClose());
  EXPECT_TRUE(WaitUntilTold("is running. Please end or cancel it"));
  ASSERT_TRUE(WaitUntil([&] { return FindButton(widget_, "Go on")->isEnabled(); }));
  Press("Go on");
  // One press is one answer. The button is disabled until the method sends another page or ends.
  EXPECT_FALSE(FindButton(widget_, "Go on")->isEnabled());
  tell(NotificationCode::kMethodEnded, u"");
  EXPECT_EQ(FindField(widget_, kTag)->text(), "GD-30");
  Press("Apply");
  EXPECT_FALSE(CanApply());
  Close();
}

TEST_F(OfflineControl, OnlyShowsWhatTheUserMayNotChange) {
  // The frame refuses the lock, so the control must open for reading only.
  frame_->Set("LockDataSet", {.accepts = false});
  Open();
  EXPECT_TRUE(FindField(widget_, kTag)->isReadOnly()) << "somebody else has the data set";
  const auto* advice = "The data set was locked when this window opened. To edit, open it again.";
  EXPECT_TRUE(Shows(advice));
  TakePicture("Locked");
  control_.As<IUpdateUI>()->UpdateUI(1, Variant::Of(std::u16string(u"<DTMInfo userLevel='observer'/>")));
  Settle();
  // Opening again would not help an observer, who may not edit in any case, so the advice
  // disappears.
  EXPECT_FALSE(Shows(advice)) << "to an observer";
  Close();
  frame_->Set("LockDataSet", {});
  Open();
  EXPECT_FALSE(FindField(widget_, kTag)->isReadOnly());
  Type(FindField(widget_, kTag), "GD-30");
  // This time the right is taken away after something was typed. The text can no longer be
  // applied, and closing would lose it, so the control refuses until the user agrees with kOk.
  EXPECT_EQ(control_.As<IUpdateUI>()->UpdateUI(1, Variant::Of(std::u16string(u"<DTMInfo userLevel='observer'/>"))),
            S_OK);
  Settle();
  EXPECT_FALSE(CanApply());
  EXPECT_TRUE(FindField(widget_, kMessage)->isReadOnly());
  frame_->TakeLines();
  EXPECT_FALSE(MayClose());
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("you may not change it")));
  frame_->Set("UserDialog", {.answer = kOk});
  Close();
}

TEST_F(OfflineControl, HasAnIdentityOfItsOwnAndLetsItsLibraryGo) {
  // Repeated, because a single reference that is left behind in any round would keep the library
  // loaded and make the wait at the end fail.
  for (int round = 0; round < 10; ++round) {
    Open();
    EXPECT_TRUE(control_.As<IOfflineUICtrl>());
    // The object must answer only to its own interface; asking for that of the online control has
    // to give null.
    EXPECT_FALSE(control_.As<IUICtrl>());
    Close();
  }
  EXPECT_TRUE(WaitUntil([&] { return IsUnloaded(); }));
}

}  // namespace dtm
