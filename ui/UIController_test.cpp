/*
 * Drives a real controller inside a shown Qt window with simulated mouse and key events, and
 * checks what reaches a recording edit model, what state the controller reports and what is
 * painted. Layouts and readings go in as XML through SetLayout and Update; requests, values and
 * notifications come back as short strings in the model's list, in the order in which they
 * happened. Showing a view is itself reported, so many tests empty that list just before the step
 * they are about. A press soon after something has gone from the screen may be dropped on purpose,
 * which is why tests call LookFirst before input that has to count. Settle stands between a step
 * and its check where work is left to the event loop.
 */
#include "ui/UIController.h"

#include <QAbstractItemView>
#include <QAccessible>
#include <QCalendarWidget>
#include <QComboBox>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QProgressBar>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QShortcut>
#include <QSplitter>
#include <QTabBar>
#include <QTest>
#include <QToolButton>
#include <QTreeWidget>
#include <gmock/gmock.h>

#include "foundation/errors/BaseException.h"
#include "gui/Colours.h"
#include "gui/Window_test.h"
#include "platform/TemporaryFolder.h"
#include "platform/Text.h"

namespace dtm {

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

namespace {

// Notes what it is told, and does what a test wants meanwhile.
class Model : public IUIEditModel {
 public:
  // The text returned is the reason for turning the value down, and an empty one accepts it. It is
  // read after Tell, so a callback that throws leaves the entry without an answer.
  std::u16string OnEntry(const Entry& entry) override {
    Tell("value " + ToUtf8(entry.value));
    return refusal;
  }
  // Leaves no trace in the list, so tests that compare the list exactly see the value alone.
  void AfterEntry(const Entry&) override {
    if (after_entry) after_entry();
  }
  void OnAction(const UIAction& action) override { Tell("action " + std::to_string(action.id)); }
  void OnViewMissing(std::uint32_t id) override { Tell("missing " + std::to_string(id)); }
  void OnViewShown(std::uint32_t id) override { Tell("shown " + std::to_string(id)); }
  void OnViewStateChanged() override {}
  void ShowHelp(std::uint32_t id) override { Tell("help " + std::to_string(id)); }
  void OnNotification(NotificationCode, std::u16string_view text) override { Tell("note " + ToUtf8(text)); }
  bool IsEditingAllowed() const override { return true; }
  // Runs the callback only when the answer is no, which lets a test change the layout in the
  // middle of the question. When leaving is allowed the callback stays armed for the next event
  // that is told.
  bool MayLeaveView(std::uint32_t, std::uint32_t) override {
    if (!may_leave && meanwhile) std::exchange(meanwhile, nullptr)();
    return may_leave;
  }

  std::vector<std::string> told;
  // Runs once, at the next event told or the next refusal to leave, and is then empty.
  std::function<void()> meanwhile;
  // Stays set after it has run, unlike the callback above, so it follows each entry until a test
  // clears it.
  std::function<void()> after_entry;
  std::u16string refusal;  // of all values
  bool may_leave = true;

 private:
  void Tell(std::string event) {
    // The event is noted before the callback runs, so whatever the callback causes stands behind
    // it. A view that is supplied while "missing 8" is told thus gives "missing 8", "shown 8".
    told.push_back(std::move(event));
    // The member is emptied before the call. A callback that raises an event comes back into this
    // method, and would otherwise start itself again without end.
    if (meanwhile) std::exchange(meanwhile, nullptr)();
  }
};

class UIControllerTest : public WindowTest {
 protected:
  UIControllerTest() {
    // The model is a member of the fixture, so the shared pointer gets a deleter that does
    // nothing. With the usual one the model would be destroyed twice.
    controller_.SetEditModel(std::shared_ptr<Model>(&model_, [](Model*) {}));
    window_.resize(600, 400);
    // No Qt layout manages the window, so the controller's widget is fitted to its 600 x 400 by
    // hand.
    controller_.GetWidget()->setGeometry(window_.rect());
    window_.show();
    window_.activateWindow();
    // Focus and key events depend on an active window. The call returns as soon as the window is
    // active; 60000 milliseconds is merely the limit for a slow desktop.
    EXPECT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
    // Lets the time pass in which presses may be dropped, so that a test can begin with a click at
    // once.
    LookFirst();
  }

  // Sets the layout of one view. Views with other ids stay known, so a test can call this once for
  // each view it needs; a call with an id in use replaces that view if the controls differ.
  void SetView(const std::string& id, const std::string& controls) {
    controller_.SetLayout(XmlDocument::FromText(
        FromUtf8("<UILayoutDescription><ApplicationArea><GenericView layoutManager='SingleColumnLayout' viewId='" + id +
                 "'>" + controls + "</GenericView></ApplicationArea></UILayoutDescription>")));
  }
  template <typename Widget>
  Widget* Find() {
    // Gives the first match in the view on the screen, or null if it has none. There must be a
    // current view. After a layout has been replaced the result has to be fetched again, since the
    // old widget may be gone.
    return controller_.GetCurrentView()->GetWidget()->findChild<Widget*>();
  }

  // Declared first, so it exists before the window and the controller are made and is destroyed
  // after them.
  const FastClock clock_;
  QWidget window_;
  CUIController controller_{&window_, [] {}};
  Model model_;
};

// Stands in front of a window until it is pressed.
class Notice : public QWidget {
 public:
  explicit Notice(QWidget* window) : QWidget(window) { resize(window->size()); }

 private:
  // Hides on the release and not on the press, so that a whole click is spent here and the next
  // one meets what stood behind. The key handler does the same for keys.
  void mouseReleaseEvent(QMouseEvent*) override { hide(); }
  void keyReleaseEvent(QKeyEvent*) override { hide(); }
};

using WindowLook = WindowTest;

// The id 5 is what the model notes as "action 5" when the button is pressed.
constexpr auto kButton = "<FdtButtonControl label='Go' actionId='5'/>";

}  // namespace

TEST_F(UIControllerTest, AsksForAViewThatItLacks) {
  controller_.ShowView(7);
  // The view is supplied from inside the report that it is missing. ShowView has to look for it
  // again after that call, or "shown 8" would not follow.
  model_.meanwhile = [&] { SetView("8", ""); };
  controller_.ShowView(8);
  EXPECT_THAT(model_.told, ElementsAre("missing 7", "missing 8", "shown 8"));
  EXPECT_EQ(controller_.GetCurrentViewId(), 8u);
  model_.told.clear();
  // View 7 is asked for a second time, so an earlier failure is not remembered. View 8 has no
  // controls, yet it exists and is shown without a question.
  for (const auto view : {7, 8}) controller_.ShowView(view);
  EXPECT_THAT(model_.told, ElementsAre("missing 7", "shown 8")) << "an empty view is not missing";
}

// Each row makes the notice vanish in one way and says whether the presses right after it count,
// once for clicks and once for keys. After a wait a press counts in each row, so no block lasts.
TEST_F(UIControllerTest, AButtonTakesNoPressThatWasMeantForWhatStoodInFrontOfIt) {
  SetView("7", kButton);
  controller_.ShowView(7);
  auto* button = Find<QPushButton>();
  // The notice covers the window from its top left corner, so this one point is the middle of the
  // button in both.
  const auto place = button->mapTo(&window_, button->rect().center());
  const QPoint elsewhere(1, 1);
  Notice notice(&window_);
  const auto click = [](QWidget& on, QPoint at) { QTest::mouseClick(&on, Qt::LeftButton, {}, at); };
  const auto press_return = [&] {
    notice.setFocus();
    QTest::keyClick(&notice, Qt::Key_Return);
  };
  // Imitates a notice closed by its title bar, where no mouse event reaches the application. The
  // event is marked as coming from the window system, and the cursor is put over the button
  // because its position is all that tells where the user clicked. Delivering a close event hides
  // nothing by itself, so the notice is hidden by hand.
  const auto click_on_title = [&] {
    QCursor::setPos(window_.mapToGlobal(place));
    QCloseEvent close;
    QSpontaneKeyEvent::setSpontaneous(&close);
    qApp->notify(&notice, &close);
    notice.hide();
  };
  // The loop below runs with the clock's speed at 1, so a wait brings a FastClock of its own for
  // the length of the call.
  const auto wait = [] {
    const FastClock clock;
    LookFirst();
  };
  const auto restore = [&] {
    window_.showMinimized();
    Settle();
    window_.showNormal();
  };
  // A click where the button stands blocks clicks but not keys, and a key blocks keys but not
  // clicks. A click elsewhere blocks nothing, nor does an earlier press once another one has
  // followed it. A page that leaves the front blocks both. In the busy frame the wait comes before
  // the event loop has run, so it doesn't lift the block.
  const struct {
    const char* what_hides_it;
    std::function<void()> hide;
    bool takes_click;
    bool takes_key;
  } cases[] = {
      {"a click", [&] { click(notice, place); }, false, true},
      {"a click in a busy frame", [&] { click(notice, place), wait(); }, false, true},
      {"a click elsewhere", [&] { click(notice, elsewhere); }, true, true},
      {"a click, before another one", [&] { click(notice, place), click(window_, elsewhere); }, true, true},
      {"a click on its title", click_on_title, false, true},
      {"a key", press_return, true, false},
      {"a key, before Tab", [&] { press_return(), QTest::keyClick(&window_, Qt::Key_Tab); }, true, true},
      {"nobody", [&] { click(*button, {}), notice.hide(); }, true, true},
      {"a click that opens the window", [&] { click(notice, place), window_.hide(), wait(), window_.show(); }, false,
       true},
      {"nobody, but the window was restored", [&] { notice.hide(), click(*button, {}), restore(); }, true, true},
      {"nobody, but a page went", [&] { notice.hide(), controller_.ShowInFront(1), controller_.ShowInFront(0); }, false,
       false},
  };
  // At this speed the two presses that follow a notice come close together, as those of a double
  // click do.
  Clock::SetSpeed(1);
  for (const auto& [what_hides_it, hide, takes_click, takes_key] : cases) {
    for (const bool is_key : {false, true}) {
      SCOPED_TRACE(std::string(what_hides_it) + (is_key ? ", then a key" : ", then a click"));
      // For the row "a key", two clicks give 2 and a third one 3, while two keys give 0 and a
      // third one 1.
      const int taken = (is_key ? takes_key : takes_click) ? 2 : 0;
      const auto press = [&] { is_key ? QTest::keyClick(button, Qt::Key_Space) : click(*button, {}); };
      notice.show();
      hide();
      Settle();
      // Some rows press the button itself while they hide the notice, and those presses must not
      // be counted below.
      model_.told.clear();
      press();
      // The second press shows that a dropped one doesn't open the way for the next.
      press();
      EXPECT_EQ(model_.told.size(), taken);
      wait();
      press();
      EXPECT_EQ(model_.told.size(), taken + 1);
    }
  }
}

TEST_F(UIControllerTest, AMessageTakesNoReturnThatRepeatsTheOneBefore) {
  SetView("7", kButton);
  controller_.ShowView(7);
  // Puts the page in front and names the button that Return and Escape press there, which is why
  // both keys end in "action 5" below.
  controller_.ShowInFront(7, Find<QPushButton>());
  LookFirst();
  model_.told.clear();
  Notice notice(&window_);
  for (const auto key : {Qt::Key_Return, Qt::Key_Escape}) {
    notice.show();
    // The key goes to the notice first and hides it on release, as a user does who confirms one
    // message while the next one waits behind it.
    notice.setFocus();
    QTest::keyClick(&notice, key);
    EXPECT_FALSE(notice.isVisible());
    auto* page = controller_.GetCurrentView()->GetWidget();
    page->setFocus();
    // The same key at once may be a repeat that was meant for the notice, so the page must swallow
    // it.
    QTest::keyClick(page, key);
    EXPECT_THAT(std::exchange(model_.told, {}), IsEmpty());
    // After the user has had time to look, the same key on the same page counts. The exchange
    // below also empties the list for the round with the other key.
    LookFirst();
    QTest::keyClick(page, key);
    EXPECT_THAT(std::exchange(model_.told, {}), ElementsAre("action 5"));
  }
}

// The second click of a double click on an entry falls on what stands below the list.
TEST_F(UIControllerTest, AListIsPickedFromWithADoubleClickAsWell) {
  SetView("7", std::string("<FdtCustomComboBoxControl tag='6'><ChoiceCollection><Choice tag='1' caption='Methane'/>"
                           "<Choice tag='2' caption='Propane'/></ChoiceCollection></FdtCustomComboBoxControl>") +
                   kButton);
  controller_.ShowView(7);
  auto* list = Find<QComboBox>();
  const auto* button = Find<QPushButton>();
  // Moves the button's parent to just below the list, where the popup will cover it. A widget is
  // moved in the coordinates of its own parent, hence the mapping to the parent's parent.
  button->parentWidget()->move(list->mapTo(button->parentWidget()->parentWidget(), QPoint(0, list->height())));
  // Sent to the native window and not to a widget, so that Qt itself finds the receiver: the popup
  // while it is open, and afterwards what lies beneath it.
  const auto click = [&](QPoint place) { QTest::mouseClick(window_.windowHandle(), Qt::LeftButton, {}, place); };
  list->showPopup();
  Settle();
  // Without this the first click could be dropped as well, since the popup has just appeared.
  LookFirst();
  const auto place = button->mapTo(&window_, button->rect().center());
  // If the button weren't at this place, the missing "action 5" further down would prove nothing.
  ASSERT_EQ(window_.childAt(place), button);
  // This click picks Methane, whose tag is 1, hence "value 1". The next one falls on the button
  // and is dropped as the second half of a double click.
  click(place);
  Settle();
  click(place);
  EXPECT_THAT(model_.told, ElementsAre("shown 7", "value 1"));
  LookFirst();
  click(place);
  EXPECT_THAT(model_.told, ElementsAre("shown 7", "value 1", "action 5"));
}

TEST_F(UIControllerTest, AViewMayHavePagesBehindTabs) {
  // The first page is the same in each call, and only the second one changes. A call thus tests
  // what a new layout does to one page of a view that stays.
  const auto set_pages = [this](const std::string& second) {
    controller_.SetLayout(
        XmlDocument::FromText(FromUtf8("<ApplicationArea><TabbedContainer viewId='7' autoSizeLables='1'>"
                                       "<GenericView viewId='71' label='Sensor 1' "
                                       "layoutManager='SingleColumnLayout'><FdtTextControl tag='1'/></GenericView>"
                                       "<GenericView viewId='72' layoutManager='SingleColumnLayout'>" +
                                       second + "</GenericView></TabbedContainer></ApplicationArea>")));
  };
  set_pages("<FdtTextControl tag='2' label='Name'/>");
  controller_.ShowView(7);
  auto* tabs = window_.findChild<QTabBar*>();
  // The second page has no label, so its tab shows the name of its element.
  EXPECT_EQ(tabs->tabText(1), "GenericView");
  const auto go_to = [tabs](int page) { QTest::mouseClick(tabs, Qt::LeftButton, {}, tabs->tabRect(page).center()); };
  QTest::mouseClick(Find<QLineEdit>(), Qt::LeftButton);
  QTest::keyClicks(Find<QLineEdit>(), "A");
  go_to(1);
  // View 7 is just the container, so the page is what is reported as shown. The entry is sent
  // before the other page is, while page 71 is still the one it belongs to.
  EXPECT_THAT(model_.told, ElementsAre("shown 71", "value A", "shown 72"));
  EXPECT_EQ(controller_.GetCurrentView()->GetId(), 72u);
  // A page that comes to the front gives the focus to its field, so the user can type without
  // another click.
  EXPECT_TRUE(Find<QLineEdit>()->hasFocus());
  EXPECT_LT(Find<QLineEdit>()->x(), 100) << "the labels have no more room than they need";
  TakePicture("Second");

  // A refusal that the user has seen on the page ends when he leaves the page.
  model_.refusal = u"Too long";
  QTest::keyClicks(Find<QLineEdit>(), "B");
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_Return);
  // A reading from the device doesn't end the refusal; the state stays invalid until the page is
  // left.
  controller_.GetCurrentView()->Update(XmlDocument::FromText(u"<ControlData tag='2' value=''/>"));
  EXPECT_EQ(controller_.GetState(), DisplayState::kInvalid);
  go_to(0);
  EXPECT_EQ(controller_.GetState(), DisplayState::kNormal);

  // A user who closes the window is led to each refusal that he has not seen, in the order in which he typed.
  for (const int page : {0, 1}) {
    // On the way from page 0 to page 1 the first "C" is sent and refused while the user is already
    // looking elsewhere. The second "C" is still unsent when the window is to close.
    go_to(page);
    QTest::keyClicks(Find<QLineEdit>(), "C");
  }
  for (const auto page : {71u, 72u}) {
    // Each call returns a text and turns to the page it speaks of: first 71, where he typed first,
    // then 72. Both refusals have been seen after that, so a third call has nothing left to
    // report.
    EXPECT_NE(controller_.EndEntry(), u"");
    EXPECT_EQ(controller_.GetCurrentView()->GetId(), page);
  }
  EXPECT_EQ(controller_.EndEntry(), u"");

  set_pages("");
  // Page 72 was on the screen, and a click on the tab that is already chosen would report nothing.
  go_to(0);
  model_.told.clear();
  go_to(1);
  EXPECT_THAT(model_.told, ElementsAre("shown 72")) << "though it is empty";

  model_.told.clear();
  // Replaces the page under the user's eyes. It must neither throw him back to the first tab nor
  // be reported as shown again, and taking the whole view away is silent too, as the empty list at
  // the end proves.
  set_pages("<FdtTextControl tag='3'/>");
  Settle();
  EXPECT_EQ(controller_.GetCurrentView()->GetId(), 72u) << "the user stays on his page";
  controller_.RemoveView(7);
  Settle();
  EXPECT_THAT(model_.told, IsEmpty());
}

TEST_F(UIControllerTest, AnEntryWithoutPagesShowsNoneOfAnother) {
  SetView("8", "<FdtTextControl tag='1'/>");
  controller_.ShowView(8);
  // This container has tabs but no pages, so there is no view that could be current.
  controller_.SetLayout(XmlDocument::FromText(u"<ApplicationArea><TabbedContainer viewId='9'/></ApplicationArea>"));
  controller_.ShowView(9);
  EXPECT_FALSE(controller_.GetCurrentView());
  // The field of view 8 still exists as a widget. It has to be hidden, or its value would be read
  // as belonging to view 9.
  EXPECT_FALSE(window_.findChild<QLineEdit*>()->isVisible());
}

TEST_F(UIControllerTest, HelpIsAboutTheViewOnTheScreen) {
  SetView("8", "<FdtTextControl tag='1'/>");
  controller_.ShowView(8);
  controller_.GetActionArea().ShowHelpButton(true);
  model_.told.clear();
  // The key and the button lead to the same request. Both carry the id of the view on the screen,
  // though neither names a view itself.
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_F1);
  QTest::mouseClick(controller_.GetActionArea().GetWidget()->findChild<QToolButton*>(), Qt::LeftButton);
  EXPECT_THAT(model_.told, ElementsAre("help 8", "help 8"));
}

// A view that the user left before all was read stays as it was.
TEST_F(UIControllerTest, TheStateIsThatOfWhatTheUserSees) {
  for (const auto* id : {"1", "2"}) SetView(id, "<FdtTextControl tag='1'/>");
  controller_.ShowView(1);
  // The one control of view 1 is not available, so the whole view counts as not available.
  controller_.GetCurrentView()->Update(XmlDocument::FromText(u"<ControlData tag='1' available='0'/>"));
  EXPECT_EQ(controller_.GetState(), DisplayState::kNotAvailable);
  // View 1 keeps its state while it is out of sight, but the controller now answers for view 2.
  // Bringing view 1 to the front below turns the answer back without a new reading.
  controller_.ShowView(2);
  EXPECT_EQ(controller_.GetState(), DisplayState::kNormal);
  controller_.ShowInFront(1);
  EXPECT_EQ(controller_.GetState(), DisplayState::kNotAvailable);
}

// A handler may wait for an answer of the DTM, and a notification that comes meanwhile builds the view anew, with the
// button that is being pressed.
TEST_F(UIControllerTest, WhatComesDuringAnEventWaitsForItsEnd) {
  SetView("7", kButton);
  controller_.ShowView(7);
  model_.told.clear();
  bool is_gone = false;
  auto* button = Find<QPushButton>();
  // Tells exactly when the old button dies. The click below is still inside the button's own code
  // while the callback runs, so a deletion there would pull the object from under it.
  QObject::connect(button, &QObject::destroyed, [&] { is_gone = true; });

  // All of this runs inside the report of action 5. The new layout has no button, so the old one
  // is due to go but must outlive the event.
  model_.meanwhile = [&] {
    SetView("7", "<FdtTextControl tag='2'/>");
    controller_.Notify(NotificationCode::kValueRead, u"1");
    // Actions are passed on at once while notifications are queued, so "action 6" comes before
    // "note 1" although it was asked for later.
    controller_.DoAction({6});
    controller_.Notify(NotificationCode::kValueRead, u"2");
    // The model hears of this alarm after the event like the other notes, but the window shows its
    // text immediately and in one place only.
    controller_.Notify(NotificationCode::kDtmInfo, u"<DTMInfo alarm='Gas!'/>");
    const auto labels = window_.findChildren<QLabel*>();
    EXPECT_EQ(std::ranges::count(labels, "Gas!", &QLabel::text), 1) << "the event may be a question";
    // Runs the event loop inside the event, which is when a deletion put off too briefly would
    // strike.
    Settle();
    EXPECT_FALSE(is_gone);
    EXPECT_TRUE(controller_.IsHandlingEvent());
  };
  QTest::mouseClick(button, Qt::LeftButton);
  // The event has ended, yet the notes are still waiting, because they are delivered from the
  // event loop and not at the end of the click.
  EXPECT_THAT(model_.told, ElementsAre("action 5", "action 6"));
  // Nothing else overtakes the notifications that wait.
  controller_.Notify(NotificationCode::kValueRead, u"3");
  // Six events are two actions and four notes. Note 3 came when no event was running, but goes to
  // the end of the queue and so keeps the order of arrival.
  EXPECT_TRUE(QTest::qWaitFor([&] { return model_.told.size() == 6; }, 60000));
  EXPECT_THAT(model_.told,
              ElementsAre("action 5", "action 6", "note 1", "note 2", "note <DTMInfo alarm='Gas!'/>", "note 3"));
  EXPECT_TRUE(is_gone);
}

// Each answer of the device may bring the layout again. A limit that is half typed must not be sent.
TEST_F(UIControllerTest, TheSameLayoutLeavesAnEntryAloneAndAnotherOneDropsIt) {
  SetView("7", "<FdtTextControl tag='2'/>");
  controller_.ShowView(7);
  model_.told.clear();
  // Kept to compare addresses. After the layout has changed the object may be gone, so the pointer
  // is not followed any more.
  const auto* field = Find<QLineEdit>();
  Find<QLineEdit>()->setFocus();
  // No Return follows, so this is a half entry that has not been sent.
  QTest::keyClicks(Find<QLineEdit>(), "1");
  // An equal layout must build nothing: the same field object is still there, with the typed text
  // in it.
  SetView("7", "<FdtTextControl tag='2'/>");
  EXPECT_EQ(Find<QLineEdit>(), field);
  EXPECT_EQ(field->text(), "1");
  // Another tag means another parameter. The field is built anew, and the "1" typed for the old
  // one is neither sent nor carried over.
  SetView("7", "<FdtTextControl tag='3'/>");
  Settle();
  EXPECT_NE(Find<QLineEdit>(), field);
  EXPECT_THAT(model_.told, IsEmpty());
}

// Of "35", the 3 must not become one limit and the 5 another.
TEST_F(UIControllerTest, AFieldThatGoesTakesItsHalfEntryAlong) {
  SetView("7", "<FdtTextControl tag='2' label='Warning'/><FdtTextControl tag='3' label='Alarm'/>");
  controller_.ShowView(7);
  model_.told.clear();
  const auto fields = controller_.GetCurrentView()->GetWidget()->findChildren<QLineEdit*>();
  QTest::mouseClick(fields[0], Qt::LeftButton);
  QTest::keyClicks(fields[0], "3");
  controller_.GetCurrentView()->Update(XmlDocument::FromText(u"<ControlData tag='2' value='20'/>"));
  // The first round hides the field and drops its entry. The second finds it hidden already, and
  // what the user has been told must survive that.
  for (int round = 0; round < 2; ++round) {
    controller_.GetCurrentView()->Update(XmlDocument::FromText(u"<ControlData tag='2' visible='0' value='20'/>"));
  }
  Settle();
  // The user types on without looking, so the key goes wherever the focus is now. It must not have
  // moved to the second field, where the "5" would become an alarm limit.
  QTest::keyClicks(QApplication::focusWidget(), "5");
  EXPECT_EQ(fields[1]->text(), "");
  EXPECT_THAT(model_.told, IsEmpty());
  TakePicture("Told");
  const auto is_told = [this](const char* text) {
    return std::ranges::any_of(window_.findChildren<QLabel*>(),
                               [=](auto* label) { return label->text().contains(text); });
  };
  // The message quotes both the label and the half entry, so that the user knows what to type
  // again.
  EXPECT_TRUE(is_told("Warning, \"3\": "));
  QTest::mouseClick(fields[1], Qt::LeftButton);
  QTest::keyClicks(fields[1], "4");
  controller_.GetCurrentView()->Update(XmlDocument::FromText(u"<ControlData tag='3' visible='0' value='40'/>"));
  // A second lost entry joins the first in the message and doesn't replace it. EndEntry gives the
  // same names, so closing the window tells of both too.
  EXPECT_TRUE(is_told("\"Warning\", \"Alarm\"")) << "both";
  EXPECT_THAT(ToUtf8(controller_.EndEntry()), EndsWith("\"Warning\", \"Alarm\""));
}

// A new field may stand in the very memory of the old one.
TEST_F(UIControllerTest, AnEntryEndsWithItsFieldAlsoWhenItChangesNothing) {
  const auto show = [this](const char* value) {
    controller_.GetCurrentView()->Update(
        XmlDocument::FromText(FromUtf8(std::string("<ControlData tag='2' value='") + value + "'/>")));
  };
  SetView("7", "<FdtTextControl tag='2' label='Warning'/>");
  controller_.ShowView(7);
  show("20");
  Find<QLineEdit>()->setFocus();
  QTest::keyClicks(Find<QLineEdit>(), "20");
  // The tag is the same and only the label differs, but that is enough to build the field anew.
  // The entry belonged to the old field and has to end with it, even if the new one has the same
  // address.
  SetView("7", "<FdtTextControl tag='2' label='Warning setpoint'/>");
  EXPECT_NE(controller_.EndEntry(), u"") << "he is told that he was interrupted";
}

// While the entry is sent, code of the calendar still runs.
TEST_F(UIControllerTest, ACalendarMayWaitForItsEntry) {
  SetView("7", "<FdtDatePickerControl tag='2'/>");
  controller_.ShowView(7);
  model_.told.clear();
  Find<QLineEdit>()->setFocus();
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_F4);
  // Turns null when the calendar is deleted, so it can be tested after the object has gone.
  const QPointer<QWidget> calendar = Find<QCalendarWidget>();
  ASSERT_TRUE(calendar);
  auto* days = calendar->findChild<QAbstractItemView*>();
  // Runs while the value is being sent, which happens inside the calendar's own key handling.
  // Settle gives a pending deletion the chance to act, and the calendar has to be there
  // afterwards.
  model_.meanwhile = [&] {
    Settle();
    EXPECT_TRUE(calendar);
  };
  QTest::keyClick(days, Qt::Key_Right);
  QTest::keyClick(days, Qt::Key_Return);
  // Moving to the next day sends nothing. Return sends the value, and sends it once although the
  // calendar closes as well.
  EXPECT_EQ(model_.told.size(), 1u);
  Settle();
  EXPECT_FALSE(calendar);
}

TEST_F(UIControllerTest, AnEditModelMayHaveControlsOfItsOwn) {
  class Lamp : public CFdtControl {
   public:
    Lamp(IControlView& view, const XmlNode& element) : CFdtControl(view, ReadControlSettings(element)) {}
    // Takes a reading without a value as off, since a missing attribute is not equal to "1".
    void Update(const XmlNode& data) override { GetWidget()->setEnabled(data.Attribute(u"value") == u"1"); }
  };
  // The element's name in a layout selects the function that builds the control, so the kind is
  // registered before the layout that uses it. An element of a kind nobody knows is passed over,
  // which leaves one control out of two.
  controller_.RegisterKind(u"Lamp", [](auto& view, auto& element) { return ControlPointer(new Lamp(view, element)); });
  SetView("7", "<Lamp tag='2'/><Unknown tag='3'/>");
  controller_.ShowView(7);
  const auto& controls = controller_.GetCurrentView()->GetControls();
  ASSERT_EQ(controls.size(), 1u);
  // A widget begins enabled, so off comes first; the other way round, the first step would pass
  // without any effect.
  for (const bool is_on : {false, true}) {
    controller_.GetCurrentView()->Update(
        XmlDocument::FromText(is_on ? u"<ControlData tag='2' value='1'/>" : u"<ControlData tag='2' value='0'/>"));
    EXPECT_EQ(controls.front()->GetWidget()->isEnabled(), is_on);
  }
}

TEST_F(UIControllerTest, AnEditModelMayHaveRulesForValues) {
  // An empty text accepts the value and any other one is the reason against it. The rule gets the
  // element of the control and not that of the validator, so it can name the field: "4" gives
  // "Relay is even".
  controller_.RegisterRule(u"odd", [](const XmlNode& control, std::u16string_view value) {
    return value == u"3" ? std::u16string() : control.Attribute(u"label").value_or(u"") + u" is even";
  });
  SetView("7", "<FdtTextControl label='Relay' tag='2'><Validator type='odd'/></FdtTextControl>");
  controller_.ShowView(7);
  // The bad value comes first, which shows that a good one lifts the invalid state again.
  const std::pair<const char*, DisplayState> kEntries[] = {{"4", DisplayState::kInvalid},
                                                           {"3", DisplayState::kModified}};
  for (const auto& [entry, state] : kEntries) {
    // Makes the next key replace the text. Without it the second entry would be "43".
    Find<QLineEdit>()->selectAll();
    QTest::keyClicks(Find<QLineEdit>(), entry);
    EXPECT_EQ(controller_.GetState(), state) << entry;
  }
}

TEST_F(UIControllerTest, AHiddenAreaGivesItsRoomToTheViews) {
  auto* views = window_.findChild<QSplitter*>();
  controller_.SetTreeShare(0.5);
  // The two parts may differ by one pixel, because an odd width can't be halved.
  EXPECT_NEAR(views->sizes()[0], views->sizes()[1], 1);
  const int height = views->height();
  const std::pair<QWidget*, int> kAreas[] = {
      {controller_.GetIdentificationArea().GetWidget(), CIdentificationArea::kHeight},
      {controller_.GetToolbarArea().GetWidget(), CToolbarArea::kHeight},
      {controller_.GetActionArea().GetWidget(), CActionArea::kHeight},
      {controller_.GetStatusArea().GetWidget(), CStatusArea::kHeight}};
  for (const auto& [area, room] : kAreas) {
    controller_.ShowArea(area, false);
    // The views gain exactly the fixed height of the area that was hidden. Each area is shown
    // again before the next is tried, so each check starts from the same height.
    EXPECT_EQ(views->height(), height + room);
    controller_.ShowArea(area, true);
    EXPECT_EQ(views->height(), height);
  }
}

// Pairs the state in the XML with the icon the tree must show; an empty icon means that the entry
// has none. A view's id is "1" followed by its state, so state 3 belongs to view 13 and state 259
// to view 1259.
TEST_F(UIControllerTest, TheTreeShowsWhatEachViewHolds) {
  constexpr std::pair<const char*, std::optional<Icon>> kStates[] = {{"0", Icon::kNormal},
                                                                     {"3", Icon::kModified},
                                                                     {"4", Icon::kInvalid},
                                                                     {"7", Icon::kInvalid},
                                                                     {"5", Icon::kNotAvailable},
                                                                     {"6", {}},
                                                                     {"8", {}},
                                                                     {"259", {}}};
  std::string entries, states;
  for (const auto& [state, icon] : kStates) {
    entries += "<Entry label='View " + std::string(state) + "' assignedApplicationViewId='1" + state + "'/>";
    states += "<ApplicationView viewID='1" + std::string(state) + "' state='" + state + "'/>";
  }
  controller_.SetLayout(XmlDocument::FromText(FromUtf8("<NavigationArea>" + entries + "</NavigationArea>")));
  // No entry leads to view 7, so this call has to pass without any effect on the others.
  controller_.GetNavigationArea().SetStateIcon(7, Icon::kInvalid);
  controller_.GetNavigationArea().ShowStates(
      XmlDocument::FromText(FromUtf8("<NavigationArea>" + states + "</NavigationArea>")));
  int position = 0;
  for (const auto& [state, icon] : kStates) {
    // Entries stand in the order of the layout, so counting along with the table finds the
    // matching one.
    const auto* entry = controller_.GetNavigationArea().GetWidget()->topLevelItem(position++);
    // An entry without an icon gives a null image, which equals an empty QImage.
    EXPECT_EQ(entry->icon(0).pixmap(16).toImage(), icon ? GetIcon(*icon).toImage() : QImage()) << state;
  }
}

TEST_F(UIControllerTest, ALayoutDecidesHowTheTreeBegins) {
  EXPECT_EQ(controller_.GetWidget()->sizeHint(), QSize(664, 520));
  const auto set_layout = [this](const std::string& name) {
    // Asks for a hidden tree, and marks the second entry as the one to begin with. ShowFirstView
    // must follow that mark and not simply take the top entry.
    controller_.SetLayout(
        XmlDocument::FromText(FromUtf8("<NavigationArea hide='1'><Entry label='" + name +
                                       "' assignedApplicationViewId='1'/><Entry label='Detector' tag='RootItem' "
                                       "assignedApplicationViewId='2'/></NavigationArea>")));
  };
  set_layout("Help");
  EXPECT_FALSE(controller_.IsNavigationAreaShown());
  controller_.ShowFirstView();
  EXPECT_EQ(controller_.GetNavigationArea().GetWidget()->currentItem()->text(0), "Detector");
  // Stands for the user's own choice, which outweighs the hide attribute of later layouts. The
  // next layout has another name in it so that it isn't taken for the same one.
  controller_.ShowNavigationArea(true);
  set_layout("Hints");
  EXPECT_TRUE(controller_.IsNavigationAreaShown()) << "the user wants it";
}

// An edit model may fill the areas as it likes.
TEST_F(UIControllerTest, AreasTakeButtonsAndPicturesOfAnyKind) {
  const TemporaryFolder folder;
  const auto picture = folder.Path() / "a.png";
  QImage image(40, 52, QImage::Format_RGB32);
  image.fill(Qt::magenta);
  // One black dot on a coloured ground tells later whether black was made transparent and the rest
  // left alone.
  image.setPixelColor(9, 9, Qt::black);
  ASSERT_TRUE(image.save(QString::fromStdString(picture)));

  auto& actions = controller_.GetActionArea();
  // The second call with the same id changes the text of the button and adds none. The ampersand
  // has to be doubled for Qt, which would otherwise take it as the mark of a shortcut key.
  for (const auto* text : {u"Close", u"Save & close"}) actions.SetButton(1, text);
  actions.SetButton(2, u"A text that needs more room than others do", CActionArea::Side::kLeft, true);
  actions.SetButton(3, u"Gone");
  actions.RemoveButton(3);
  actions.SetLogo(picture);
  auto& toolbar = controller_.GetToolbarArea();
  toolbar.SetButton(4, picture, std::u16string(300, u'a'));
  // There is no file of this name, and the check further down expects that no button comes of it.
  toolbar.SetButton(5, folder.Path() / "missing.png", u"None");
  toolbar.AddSeparator();
  toolbar.SetButton(6, Icon::kPrint, u"Gone");
  toolbar.RemoveButton(6);
  controller_.GetIdentificationArea().SetBackground(picture);
  Settle();
  TakePicture();

  const auto find = [this](const char* id) { return window_.findChild<QAbstractButton*>(id); };
  EXPECT_EQ(find("1")->text(), "Save && close");
  EXPECT_LT(find("2")->geometry().right(), find("1")->x());
  EXPECT_GT(find("2")->width(), 100);
  const auto* title = actions.GetWidget()->findChild<QLabel*>();
  // The logo of 40 x 52 is shrunk to half its size, which keeps its proportions.
  EXPECT_EQ(title->pixmap().size(), QSize(20, 26));
  // The caption takes the label that held the logo. Its font is fitted to the room, so the height
  // of the text must come out above 20 and not above 26.
  actions.SetCaption(u"Detector", QFont(), colours::kAccent);
  Settle();
  TakePicture("Caption");
  EXPECT_EQ(title->text(), "Detector");
  EXPECT_GT(title->fontMetrics().height(), 20);
  EXPECT_LE(title->fontMetrics().height(), 26);
  // A picture for the toolbar loses its black ground: the magenta corner stays as it was, and the
  // black dot becomes fully transparent.
  const auto sign = find("4")->icon().pixmap(40, 52).toImage();
  EXPECT_EQ(sign.pixelColor(0, 0), QColor(Qt::magenta));
  EXPECT_EQ(sign.pixelColor(9, 9).alpha(), 0) << "its ground is black";
  // The tip had 300 letters and is cut after 255, with dots to show that something is missing.
  EXPECT_TRUE(find("4")->toolTip().contains(QString(255, 'a') + "..."));
  for (const auto* id : {"3", "5", "6"}) EXPECT_FALSE(find(id)) << id;
  EXPECT_TRUE(find("2")->isVisible());
  // At this width the long button has no room and is hidden, not squeezed. It is still there, and
  // comes back once the window is 600 wide again.
  controller_.GetWidget()->resize(400, 400);
  Settle();
  EXPECT_FALSE(find("2")->isVisible()) << "there is no room";
  controller_.GetWidget()->resize(600, 400);
  Settle();
  EXPECT_TRUE(find("2")->isVisible());
  const auto band = controller_.GetIdentificationArea().GetWidget()->grab().toImage();
  EXPECT_EQ(band.pixelColor(band.width() / 2, 1), QColor(Qt::magenta));
}

// Two sensors may be blind, in a window with many buttons.
TEST_F(UIControllerTest, AWarningShowsTheBeginOfEachLineWhereItHasNoRoom) {
  auto& actions = controller_.GetActionArea();
  // The buttons take their share of the width first, and the warning gets what is left.
  for (const std::uint32_t id : {1, 2, 3}) actions.SetButton(id, u"Close");
  actions.SetWarning(
      u"Sensor 1 may not be measuring gas: its calibration has not come to its end.\n"
      u"Sensor 2 may not be measuring gas: its calibration has not come to its end.");
  const auto labels = actions.GetWidget()->findChildren<QLabel*>();
  // The area has other labels too, so the warning is found by how its text begins.
  const auto* warning = *std::ranges::find_if(labels, [](auto* label) { return label->text().startsWith("Sensor"); });
  // Measures the height of the wrapped text at the label's width, with 1000 pixels as a height
  // that doesn't limit it, and compares that with the height the label really has.
  const auto fits = [&] {
    Settle();
    const QRect unlimited(0, 0, warning->width(), 1000);
    return warning->fontMetrics().boundingRect(unlimited, Qt::TextWordWrap, warning->text()).height() <=
           warning->height();
  };
  for (const int width : {550, 1400}) {
    controller_.GetWidget()->resize(width, 400);
    EXPECT_TRUE(fits()) << width;
    EXPECT_TRUE(warning->text().contains("\nSensor 2"));
    // At 550 the end of the text is cut, but the break before "Sensor 2" is kept, so each sensor
    // is still named. At 1400 both sentences fit in full, which also shows that the text is
    // restored when the window grows.
    EXPECT_EQ(warning->text().endsWith("its end."), width == 1400);
    TakePicture(std::to_string(width).c_str());
  }
}

TEST_F(UIControllerTest, TheStatusLineTellsWhatTheDeviceSaysOfItself) {
  auto& status = controller_.GetStatusArea();
  std::vector<Diagnosis> clicked;
  status.SetDiagnosisAction([&](Diagnosis diagnosis) { clicked.push_back(diagnosis); });
  // Finds a label by its tip and skips hidden ones, so null can mean that the sign exists but
  // isn't shown.
  const auto find = [&](const char* tip) -> QLabel* {
    for (auto* label : status.GetWidget()->findChildren<QLabel*>()) {
      if (label->isVisible() && label->toolTip() == tip) return label;
    }
    return nullptr;
  };
  // A diagnosis without a connection is kept but not shown. It appears as soon as the connection
  // is set, without being told again.
  status.SetDiagnosis(Diagnosis::kFailure);
  EXPECT_FALSE(find("Failure")) << "there is no device";
  status.SetConnection(u"Online");
  ASSERT_TRUE(find("Failure"));
  TakePicture();
  QTest::mouseClick(find("Failure"), Qt::LeftButton);
  EXPECT_THAT(clicked, ElementsAre(Diagnosis::kFailure));
  status.SetDiagnosis(Diagnosis::kNone);
  EXPECT_FALSE(find("Failure"));
}

TEST_F(UIControllerTest, TheStatusLineTellsWhatTheUserWorksOnAndHowFarItIs) {
  auto& status = controller_.GetStatusArea();
  for (const auto& [source, text] : {std::pair(DataSource::kBoth, "Device/Data set"),
                                     std::pair(DataSource::kBothLocked, "Device/Data set locked")}) {
    status.SetDataSource(source);
    const auto labels = status.GetWidget()->findChildren<QLabel*>();
    EXPECT_TRUE(std::ranges::any_of(labels, [text](auto* label) { return label->text() == text; })) << text;
  }
  const auto* progress = status.GetWidget()->findChild<QProgressBar*>();
  status.SetProgress(30);
  // From 30, a step of 50 leads to 80. The next one would lead to 130 and stops at the end of the
  // range, which is 100.
  for (const int percent : {80, 100}) {
    status.MoveProgress(50);
    EXPECT_EQ(progress->value(), percent);
  }
  // A wider range keeps the value reached, so the step goes from 100 to 150.
  status.SetProgressRange(0, 400);
  status.MoveProgress(50);
  EXPECT_EQ(progress->value(), 150);

  const auto shows = [&](const char* tip) {
    return std::ranges::any_of(status.GetWidget()->findChildren<QLabel*>(),
                               [tip](auto* label) { return label->isVisible() && label->toolTip() == tip; });
  };
  for (const bool is_direct : {true, false}) {
    status.SetDirectMode(is_direct);
    EXPECT_EQ(shows("Direct mode"), is_direct);
  }
  status.SetDataSetState(DataSetState::kValidModified);
  EXPECT_TRUE(shows("Instance data set not equal device data set"));
  // Hiding holds for later states as well: the same call that showed the sign above shows nothing
  // now.
  status.HideDataSetState();
  status.SetDataSetState(DataSetState::kValidModified);
  EXPECT_FALSE(shows("Instance data set not equal device data set"));
}

TEST_F(UIControllerTest, TheDevicesPictureOpensItsPageWhereTheFrameAllowsIt) {
  const TemporaryFolder folder;
  // Stands in for the program that opens links on the desktop. It writes its first argument to a
  // file named after itself with ".txt" added, so the test can read which address was asked for
  // and no browser starts.
  const auto browser = folder.Write("xdg-open", "#!/bin/sh\necho \"$1\" >\"$0.txt\"\n");
  // A file just written is not executable, and without this the script couldn't be started.
  std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
  const auto path = qgetenv("PATH");
  // The folder goes to the front of the search path, so its script is found before the one of the
  // system. The old path is put back at the end, because it belongs to the whole process.
  qputenv("PATH", folder.Path().c_str() + (":" + path));
  auto& area = controller_.GetIdentificationArea();
  const auto* picture = area.GetWidget()->findChild<QLabel*>();
  area.SetDeviceLink(u"https://detector.example/");
  // Links are off at first, so the picture doesn't offer one though the address is known.
  EXPECT_EQ(picture->toolTip(), "");
  area.EnableLinks(true);
  QTest::mouseClick(area.GetWidget()->findChild<QLabel*>(), Qt::LeftButton);
  // The script runs in a process of its own, so its file may come some time after the click. The
  // line break is the one that echo adds.
  EXPECT_TRUE(QTest::qWaitFor([&] { return folder.Read("xdg-open.txt") == "https://detector.example/\n"; }, 60000));
  qputenv("PATH", path);
}

TEST_F(UIControllerTest, TheUserStaysWhereTheEditModelKeepsHim) {
  controller_.SetLayout(
      XmlDocument::FromText(u"<NavigationArea><Entry label='1' assignedApplicationViewId='1'/><Entry label='2' "
                            u"assignedApplicationViewId='2'/>"
                            u"</NavigationArea>"));
  for (const auto* id : {"1", "2"}) SetView(id, "");
  controller_.ShowFirstView();
  auto* tree = controller_.GetNavigationArea().GetWidget();
  for (const bool may_leave : {false, true}) {
    model_.may_leave = may_leave;
    // The rectangle of an entry is in the coordinates of the viewport, which is why the click goes
    // there and not to the tree itself.
    QTest::mouseClick(tree->viewport(), Qt::LeftButton, {}, tree->visualItemRect(tree->topLevelItem(1)).center());
    Settle();
    // The row that should be on the screen; the ids are one higher. After a refusal it is row 0
    // with view 1, and the selection must go back there although the click was on row 1.
    const auto shown = may_leave ? 1 : 0;
    EXPECT_EQ(controller_.GetCurrentViewId(), shown + 1U);
    EXPECT_THAT(tree->selectedItems(), ElementsAre(tree->topLevelItem(shown)));
    // A screen reader marks entries without opening their views.
    for (const int row : {0, 1}) {
      auto* entry = QAccessible::queryAccessibleInterface(tree)->child(row + 1);  // after the header
      // Whatever the screen reader toggles, the selection has to stay with the view that is shown,
      // or the tree would name a view that isn't there.
      entry->actionInterface()->doAction(QAccessibleActionInterface::toggleAction());
      Settle();
      EXPECT_THAT(tree->selectedItems(), ElementsAre(tree->topLevelItem(shown))) << row;
    }
  }
}

// Sensor 1 may not show under the name of sensor 2.
TEST_F(UIControllerTest, TheTreeNamesTheViewOnTheScreenAlsoWhenThatIsMissing) {
  controller_.SetLayout(
      XmlDocument::FromText(u"<NavigationArea><Entry label='Sensor 1' assignedApplicationViewId='1'/>"
                            u"<Entry label='Sensor 2' assignedApplicationViewId='2'/></NavigationArea>"));
  SetView("1", "<FdtTextControl tag='1'/>");
  controller_.ShowFirstView();
  const auto* reading = Find<QLineEdit>();
  auto* tree = controller_.GetNavigationArea().GetWidget();
  const auto click = [&](int row) {
    QTest::mouseClick(tree->viewport(), Qt::LeftButton, {}, tree->visualItemRect(tree->topLevelItem(row)).center());
    Settle();
  };
  // View 2 has no layout. The tree still moves to its name, so the reading of sensor 1 has to
  // leave the screen with it.
  click(1);
  EXPECT_EQ(tree->currentItem()->text(0), "Sensor 2");
  EXPECT_FALSE(reading->isVisible());

  click(0);
  // The same field object is visible again, so view 1 was hidden and not rebuilt.
  EXPECT_TRUE(reading->isVisible());
  model_.may_leave = false;
  // Runs while the model is being asked whether the view may be left. The tree is filled anew at
  // that moment, so the entry to go back to has to be found by its view and not by the old item.
  model_.meanwhile = [&] {
    controller_.SetLayout(
        XmlDocument::FromText(u"<NavigationArea><Entry label='First sensor' assignedApplicationViewId='1'/>"
                              u"<Entry label='Second sensor' assignedApplicationViewId='2'/></NavigationArea>"));
  };
  click(1);
  EXPECT_EQ(tree->currentItem()->text(0), "First sensor");
  EXPECT_THAT(tree->selectedItems(), ElementsAre(tree->currentItem()));
}

TEST_F(UIControllerTest, AViewBesideTheNamesGivesWayToThem) {
  auto& area = controller_.GetIdentificationArea();
  auto view = std::make_unique<QWidget>();
  view->resize(200, 50);
  // The area takes ownership in the next call, and this pointer serves to watch the widget
  // afterwards.
  const auto* shown = view.get();
  area.SetView(std::move(view));
  EXPECT_TRUE(shown->isVisible());
  // A hundred wide letters leave no room beside them, so the view is hidden. The short name that
  // follows brings it back without another call.
  area.SetDeviceName(std::u16string(100, u'W'));
  Settle();
  EXPECT_FALSE(shown->isVisible());
  area.SetDeviceName(u"Detector");
  Settle();
  EXPECT_TRUE(shown->isVisible());
  for (const bool is_shown : {false, true}) {
    area.ShowView(is_shown);
    EXPECT_EQ(shown->isVisible(), is_shown);
  }
  const TemporaryFolder folder;
  const auto logo = folder.Path() / "a.png";
  ASSERT_TRUE(QImage(500, 50, QImage::Format_RGB32).save(QString::fromStdString(logo)));
  // A wide logo takes the room just as a long name does, though the name is short again by now.
  area.SetLogo(logo);
  Settle();
  EXPECT_FALSE(shown->isVisible());
}

TEST_F(UIControllerTest, AnEntryMayTellWhatStandsBelowIt) {
  controller_.SetLayout(XmlDocument::FromText(
      u"<NavigationArea><Entry label='Detector' assignedApplicationViewId='1'>"
      u"<Entry label='Sensor 1' assignedApplicationViewId='2'/><Entry label='Sensor 2' assignedApplicationViewId='3'/>"
      u"</Entry></NavigationArea>"));
  auto& area = controller_.GetNavigationArea();
  // The root sums up what its branch holds, with the more serious state winning. View 2 gets the
  // given state and the others are modified, so an invalid view 2 makes the root invalid, and a
  // normal one leaves it modified. The sensor's own entry shows just its own state.
  const auto expect = [&](DisplayState first, Icon root, Icon sensor) {
    area.SumUpStates([first](auto view) { return view == 2 ? first : DisplayState::kModified; });
    const auto* item = area.GetWidget()->topLevelItem(0);
    EXPECT_EQ(item->icon(0).pixmap(16).toImage(), GetIcon(root).toImage());
    EXPECT_EQ(item->child(0)->icon(0).pixmap(16).toImage(), GetIcon(sensor).toImage());
  };
  expect(DisplayState::kInvalid, Icon::kInvalid, Icon::kInvalid);
  expect(DisplayState::kNormal, Icon::kModified, Icon::kNormal);
}

TEST_F(UIControllerTest, CollapsingSelectsWhatHidesTheCurrentEntryAndExpandingKeepsItInSight) {
  std::string sensors;
  // Gives 58 entries with the ids 2 to 59, more than the tree can show at once.
  for (int i = 2; i < 60; ++i) {
    sensors += "<Entry label='Sensor' assignedApplicationViewId='" + std::to_string(i) + "'/>";
  }
  controller_.SetLayout(XmlDocument::FromText(
      FromUtf8("<NavigationArea><Entry label='Detector' assignedApplicationViewId='1'>" + sensors +
               "</Entry><Entry label='Log' assignedApplicationViewId='60'/></NavigationArea>")));
  auto& area = controller_.GetNavigationArea();
  auto* tree = area.GetWidget();
  // Opens the menu as a right click would and triggers the entry at this position. The menu is
  // deleted afterwards, because the next search would find the old one first.
  const auto choose = [&](int command) {
    Q_EMIT tree->customContextMenuRequested({});
    tree->findChild<QMenu*>()->actions().at(command)->trigger();
    delete tree->findChild<QMenu*>();
  };
  area.SelectView(30);
  model_.told.clear();
  // Entry 0 collapses the tree. That hides entry 30, so its parent becomes the current one and its
  // view is asked for, which is missing here as no view was ever set.
  choose(0);
  EXPECT_EQ(tree->currentItem(), tree->topLevelItem(0));
  EXPECT_THAT(model_.told, ElementsAre("missing 1"));
  area.SelectView(60);
  // Entry 1 expands the tree. The 58 sensors push "Log" far down, so the tree has to scroll to
  // keep it in sight.
  choose(1);
  EXPECT_TRUE(tree->viewport()->rect().contains(tree->visualItemRect(tree->currentItem())));

  bool is_chosen = false;
  // What the edit model adds takes the place of the tree's own entries at the top, so position 0
  // is now "Calibrate".
  area.SetMenu([&](QMenu& menu) { menu.addAction("Calibrate", [&] { is_chosen = true; }); });
  choose(0);
  EXPECT_TRUE(is_chosen);
  // Without a function that fills it there is no menu at all, and the earlier default doesn't
  // return.
  area.SetMenu({});
  Q_EMIT tree->customContextMenuRequested({});
  EXPECT_FALSE(tree->findChild<QMenu*>());
}

// A user who calibrates sensor 2 in place of sensor 1 leaves the wrong place unwatched.
TEST_F(UIControllerTest, ANarrowTreeStillTellsTheSensorsApart) {
  controller_.SetLayout(XmlDocument::FromText(
      u"<NavigationArea><Entry label='Calibration of sensor 1' assignedApplicationViewId='1'/>"
      u"<Entry label='Calibration of sensor 2' assignedApplicationViewId='2'/></NavigationArea>"));
  auto* tree = controller_.GetNavigationArea().GetWidget();
  // The names differ in their last character alone. If the tree cut them at the end for lack of
  // room, both would look the same.
  tree->resize(100, 200);
  const auto look_at = [tree](int entry) {
    return tree->viewport()->grab(tree->visualItemRect(tree->topLevelItem(entry))).toImage();
  };
  EXPECT_NE(look_at(0), look_at(1));
}

TEST_F(UIControllerTest, WhatAHandlerRaisesEndsThere) {
  SetView("7", kButton);
  controller_.ShowView(7);
  model_.meanwhile = [] { throw std::runtime_error("The DTM is gone"); };
  QTest::mouseClick(Find<QPushButton>(), Qt::LeftButton);
  // The mark for a running event must be cleared on the way out of an exception too, or later
  // notifications would wait for an end that has already passed.
  EXPECT_FALSE(controller_.IsHandlingEvent());
  model_.meanwhile = [] { throw CBaseException(HERE, u"The DTM is gone"); };
  Entry entry{.view_id = 7, .tag = u"2", .value = u"1"};
  // Send changes the entry it is given. The text of the exception comes back as the reason, in the
  // same place as a refusal by the model.
  controller_.Send(entry);
  EXPECT_EQ(ToUtf8(entry.reason), "The DTM is gone");

  // An error after a write can't undo the write.
  model_.after_entry = [] { throw std::runtime_error("The view can't be read"); };
  // The model has accepted this value by the time the callback throws, so the entry has to stay
  // sent. Calling it failed would make the user write it twice.
  Entry next{.view_id = 7, .tag = u"2", .value = u"2"};
  controller_.Send(next);
  EXPECT_EQ(next.state, Entry::State::kSent);
}

TEST_F(UIControllerTest, TabGoesThroughTreeViewAndButtons) {
  auto search = std::make_unique<QLineEdit>("Search");
  search->resize(100, 24);
  controller_.GetIdentificationArea().SetView(std::move(search));
  controller_.GetActionArea().SetButton(1, u"Close");
  controller_.GetActionArea().ShowHelpButton(true);
  SetView("7", "<FdtTextControl tag='1'/>");
  // The second layout replaces the first, so the order of the stops is tested on a view that was
  // rebuilt and not just on a fresh one.
  SetView("7",
          "<FdtTextControl tag='2'/><FdtButtonControl label='Go'/><FdtCaptionControl label='Sensor'/>"
          "<FdtTextControl tag='3'/>");
  controller_.ShowView(7);
  Settle();
  controller_.GetNavigationArea().GetWidget()->setFocus();
  // Sends the key to whatever has the focus and describes what has it afterwards, as class and
  // text. A field's content is included, so the search field can be told from the empty ones.
  const auto press = [&](Qt::Key key) {
    QTest::keyClick(QApplication::focusWidget(), key);
    return QApplication::focusWidget()->metaObject()->className() + std::string(" ") +
           QApplication::focusWidget()->property("text").toString().toStdString();
  };
  // Both fields come before "Go", though that button stands between them in the layout. The
  // caption takes no focus and is missing here. The tree comes last because the walk starts from
  // it.
  const std::vector<std::string> kStops = {"QLineEdit ",   "QLineEdit ",       "QPushButton Go", "QPushButton Close",
                                           "QToolButton ", "QLineEdit Search", "QTreeWidget "};
  // The second round proves that the stops form a ring and nothing falls out of it after one pass.
  for (int round = 0; round < 2; ++round) {
    for (const auto& stop : kStops) EXPECT_EQ(press(Qt::Key_Tab), stop);
  }
  // Walks the same ring backwards from the tree, which is stop 6, and so ends at the tree again.
  for (const int stop : {5, 4, 3, 2, 1, 0, 6}) EXPECT_EQ(press(Qt::Key_Backtab), kStops[stop]);

  const auto* window = controller_.GetWidget()->findChild<QWidget*>();
  // A locked widget hands the focus to no other one: the next key could change a setting there.
  Find<QPushButton>()->setFocus();
  // Qt would pass the focus of a disabled widget on to the next one in the ring. Here it has to
  // rest on the window itself.
  Find<QPushButton>()->setEnabled(false);
  EXPECT_EQ(QApplication::focusWidget(), window);
  controller_.GetNavigationArea().GetWidget()->setFocus();
  controller_.EnableNavigation(false);
  EXPECT_EQ(QApplication::focusWidget(), window);
  controller_.EnableNavigation(true);
  // The tree gets the focus back once it is usable again, so that the user can go on with the keys
  // where he was.
  EXPECT_EQ(QApplication::focusWidget(), controller_.GetNavigationArea().GetWidget());
}

TEST_F(UIControllerTest, TheKeysScrollAViewThatOnlyShows) {
  std::string controls;
  for (int i = 0; i < 40; ++i) controls += "<FdtCaptionControl label='Status'/>";
  SetView("7", controls);
  controller_.ShowView(7);
  Settle();
  const auto* bar = controller_.GetCurrentView()->GetWidget()->verticalScrollBar();
  // The captions have to overflow the view, otherwise Page Down would have nothing to scroll.
  ASSERT_GT(bar->maximum(), 0);
  controller_.GetNavigationArea().GetWidget()->setFocus();
  // Looks at the corner pixel, which is part of the frame painted around a view that has the
  // focus.
  const auto is_framed = [&] {
    return controller_.GetCurrentView()->GetWidget()->grab().toImage().pixelColor(0, 0) == QColor(colours::kAccent);
  };
  EXPECT_FALSE(is_framed());
  // Tab moves the focus from the tree to the view, and Page Down scrolls it. The receiver is
  // looked up anew for each key, since the first one changes it.
  for (const auto key : {Qt::Key_Tab, Qt::Key_PageDown}) QTest::keyClick(QApplication::focusWidget(), key);
  EXPECT_GT(bar->value(), 0);
  EXPECT_TRUE(is_framed());
  QTest::keyClick(QApplication::focusWidget(), Qt::Key_Backtab);
  EXPECT_TRUE(controller_.GetNavigationArea().GetWidget()->hasFocus());
  EXPECT_FALSE(is_framed());
}

// A page of a method has the focus as soon as it comes. The thin frame is for whoever uses the keys.
TEST_F(UIControllerTest, AViewThatHasTheFocusShowsItsTextsAlsoInAFrameWithAStyleSheet) {
  window_.setStyleSheet("QWidget { background-color: #2b2b2b; color: #ddd }");
  SetView("7", "<FdtCaptionControl label='Apply the gas'/>");
  controller_.ShowView(7);
  auto* view = controller_.GetCurrentView()->GetWidget();
  // Takes a picture of the view without its outer pixels: 0 includes the frame, and 1 leaves it
  // out and keeps the texts.
  const auto look = [view](int edge) { return view->grab(view->rect().adjusted(edge, edge, -edge, -edge)).toImage(); };
  const auto all = look(0), texts = look(1);
  for (const bool has_used_keys : {false, true}) {
    // Qt sets this mark on a window when the focus is moved by key. Setting it by hand gives both
    // cases without any key.
    window_.setAttribute(Qt::WA_KeyboardFocusChange, has_used_keys);
    view->clearFocus();
    view->setFocus();
    EXPECT_TRUE(view->hasFocus());
    EXPECT_TRUE(look(1) == texts);
    // The frame may appear only for a user of the keys, while the inner part has to look the same
    // in both rounds.
    EXPECT_EQ(look(0) == all, !has_used_keys);
  }
}

// Its title hands the focus on to the window, which Qt hides for a moment to give it another size.
TEST_F(UIControllerTest, AnEntryOutlastsWhatTheUserDoesWithTheSubWindowAroundIt) {
  QMdiArea frame;
  frame.resize(1000, 700);
  auto* place = frame.addSubWindow(new QWidget);
  place->resize(600, 500);
  frame.addSubWindow(new QLineEdit);
  // The fixture's own controller isn't inside a sub-window, so this test builds one there and
  // shares just the model with it.
  CUIController controller(place->widget(), [] {});
  controller.SetEditModel(std::shared_ptr<Model>(&model_, [](Model*) {}));
  controller.SetLayout(XmlDocument::FromText(
      u"<ApplicationArea><GenericView viewId='7' layoutManager='SingleColumnLayout'><FdtTextControl tag='1'/>"
      u"<FdtTextControl tag='2'/><FdtTextControl tag='3'/></GenericView></ApplicationArea>"));
  controller.ShowView(7);
  frame.show();
  frame.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&frame, 60000));
  auto* field = controller.GetCurrentView()->GetWidget()->findChildren<QLineEdit*>().at(1);
  // A point in the title bar, to the right of the buttons at its left and the left of those at its
  // right.
  const QPoint title(300, 10);
  const auto click = [&] { QTest::mouseClick(place, Qt::LeftButton, {}, title); };
  const auto double_click = [&] { click(), QTest::mouseDClick(place, Qt::LeftButton, {}, title); };
  // The order counts: the second double click undoes what the first one did to the size.
  const std::pair<const char*, std::function<void()>> kSteps[] = {
      {"a click on the title", click},
      {"a double click, which makes it large", double_click},
      {"a double click, which gives it its old size", double_click},
      {"minimized and restored", [&] { place->showMinimized(), Settle(), place->showNormal(); }},
  };
  model_.told.clear();
  for (const auto& [name, step] : kSteps) {
    // Puts the focus in the tree and brings the other sub-window to the front. The click on the
    // field then has to activate this sub-window anew, as it would after work elsewhere.
    controller.GetNavigationArea().GetWidget()->setFocus();
    frame.activateNextSubWindow();
    QTest::mouseClick(field, Qt::LeftButton);
    field->selectAll();
    QTest::keyClicks(field, "3");
    step();
    Settle();
    EXPECT_THAT(model_.told, IsEmpty()) << name;
    // The key goes to whatever has the focus now. Only if that is still the field with its entry
    // open does "3" become "35".
    QTest::keyClicks(QApplication::focusWidget(), "5");
    EXPECT_EQ(field->text(), "35") << name;
    // Drops the entry without sending it, so the next step starts with a new one.
    QTest::keyClick(field, Qt::Key_Escape);
    model_.told.clear();
  }
}

// A dialog of the frame would press the first button that it finds, and begin a calibration.
TEST_F(UIControllerTest, ReturnInAFieldOfTheFramePressesNoButtonOfTheView) {
  QDialog dialog;
  QLineEdit field(&dialog);
  CUIController controller(&dialog, [] {});
  controller.SetEditModel(std::shared_ptr<Model>(&model_, [](Model*) {}));
  controller.SetLayout(XmlDocument::FromText(FromUtf8(std::string("<ApplicationArea><GenericView viewId='7'>") +
                                                      kButton + "</GenericView></ApplicationArea>")));
  controller.ShowView(7);
  dialog.show();
  model_.told.clear();
  // A push button inside a QDialog may be pressed by Return even if the focus is in a field beside
  // it, which the button of the view must not allow.
  QTest::keyClick(&field, Qt::Key_Return);
  EXPECT_THAT(model_.told, IsEmpty());
}

// Also a sheet for the frame's menu bar alone keeps Qt from handing fonts and colours on to children.
TEST_F(WindowLook, IsTheSameInAFrameWithAStyleSheet) {
  constexpr auto kControls =
      u"<ApplicationArea><GenericView viewId='7' layoutManager='SingleColumnLayout'><FdtCaptionControl label='Sensor'/>"
      u"<FdtAnalogDisplayControl tag='1' label='Reading' unit='ppm'/><FdtNumericControl tag='2' label='Limit'/>"
      u"<FdtCustomComboBoxControl tag='3' label='State'/><FdtDatePickerControl tag='4' label='Day'/>"
      u"<FdtBitEnumeratedControl tag='5'/><FdtLEDControl tag='6'/><FdtStaticTextControl label='Wait'/>"
      u"<FdtButtonControl label='Go'/></GenericView></ApplicationArea>";
  constexpr auto kData =
      u"<ViewData><ControlData tag='1' value='5.32'/><ControlData tag='2' value='x' valueType='EUInt8'/>"
      u"<ControlData tag='5' value='1'><BitEnumerator value='1' label='Horn'/></ControlData>"
      u"<ControlData tag='6' value='1'><BitEnumerator value='1' label='Fault'/></ControlData></ViewData>";
  // Touches menu bars alone, yet Qt styles all widgets below it in another way once any sheet is
  // set.
  constexpr auto kSheet = "QMenuBar { background: red }";
  constexpr auto kTheme = "* { background: #222; color: #eee }";
  const struct {
    const char* of_application;  // before the control opens, and then
    const char* of_application_later;
    const char* of_window;
    const char* of_window_later;
  } kSheets[] = {{"", "", "", ""},         {kSheet, kSheet, "", ""}, {"", "", kSheet, kSheet},
                 {"", kSheet, "", ""},     {"", "", "", kSheet},     {kSheet, "QMenuBar { color: red }", "", ""},
                 {kSheet, "", "", kSheet}, {"", "", kSheet, ""},     {kTheme, "", "", ""}};
  // The palette and the sheet belong to the whole application, so both are put back at the end for
  // the tests that follow.
  const auto usual = QApplication::palette();
  // Holds the picture of the first row, which has no sheet and the usual palette. Each later one
  // must equal it pixel by pixel, those on the dark desktop included.
  QImage expected;
  for (const bool is_dark : {false, true}) {
    if (is_dark) QApplication::setPalette(QPalette(QColor(0xFF202020)));
    for (const auto& sheets : kSheets) {
      // The distance from the start of the table is the row's number, so a failure names its row,
      // as in "2 on a dark desktop".
      const auto name = std::to_string(&sheets - kSheets) + (is_dark ? " on a dark desktop" : "");
      qApp->setStyleSheet(sheets.of_application);
      QWidget frame;
      frame.resize(664, 620);
      frame.setStyleSheet(sheets.of_window);
      CUIController controller(&frame, [] {});
      controller.SetEditModel(std::make_shared<Model>());
      controller.GetWidget()->setGeometry(frame.rect());
      frame.show();
      controller.SetLayout(XmlDocument::FromText(
          u"<NavigationArea><Entry label='Detector' assignedApplicationViewId='7'/></NavigationArea>"));
      controller.SetLayout(XmlDocument::FromText(kControls));
      controller.GetIdentificationArea().SetDeviceName(u"Detector");
      controller.GetActionArea().SetButton(1, u"Close");
      controller.GetActionArea().SetWarning(u"Gas!");
      controller.GetStatusArea().SetConnection(u"Online");
      controller.ShowFirstView();
      controller.GetCurrentView()->Update(XmlDocument::FromText(kData));
      Settle();
      // Changes the sheets while the window is open. The window has to stand both a sheet that is
      // there from the start and one that comes or goes later.
      qApp->setStyleSheet(sheets.of_application_later);
      frame.setStyleSheet(sheets.of_window_later);
      Settle();
      TakePicture(name.c_str());
      const auto picture = controller.GetWidget()->grab().toImage();
      if (expected.isNull()) expected = picture;
      EXPECT_TRUE(picture == expected) << name;
    }
  }
  qApp->setStyleSheet({});
  QApplication::setPalette(usual);
}

// A method would run on unseen behind the dialog, and an entry would be lost.
TEST_F(UIControllerTest, KeysThatAreMeantForTheWindowCloseNoDialogOfTheFrame) {
  QDialog dialog;
  auto* ok = new QPushButton("OK", &dialog);
  // Return anywhere in the dialog would press this button and close it, unless the window keeps
  // the key for itself.
  ok->setDefault(true);
  QObject::connect(ok, &QPushButton::clicked, &dialog, &QDialog::accept);
  CUIController controller(&dialog, [] {});
  controller.SetEditModel(std::shared_ptr<Model>(&model_, [](Model*) {}));
  controller.SetLayout(XmlDocument::FromText(
      FromUtf8(std::string("<ApplicationArea><GenericView viewId='7'><FdtTextControl tag='2'/><FdtDatePickerControl "
                           "tag='3'/><FdtCustomComboBoxControl tag='4'><ChoiceCollection><Choice tag='1' "
                           "caption='Methane'/></ChoiceCollection></FdtCustomComboBoxControl>") +
               kButton + "</GenericView></ApplicationArea>")));
  controller.ShowView(7);
  dialog.show();
  dialog.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog, 60000));
  LookFirst();
  auto* area = controller.GetCurrentView()->GetWidget();
  auto* text = area->findChildren<QLineEdit*>().at(0);
  auto* day = area->findChildren<QLineEdit*>().at(1);
  auto* list = area->findChild<QComboBox*>();
  auto* button = area->findChild<QPushButton*>();
  const auto press = [](QWidget* place, Qt::Key key) {
    place->setFocus();
    QTest::keyClick(place, key);
  };
  constexpr Qt::Key kKeys[] = {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape};
  for (QWidget* place :
       std::initializer_list<QWidget*>{controller.GetNavigationArea().GetWidget(), text, day, list, button, area}) {
    for (const auto key : kKeys) {
      press(place, key);
      EXPECT_TRUE(dialog.isVisible()) << place->metaObject()->className() << " " << key;
      // Opens the dialog again if a key has closed it, so that one failure doesn't spoil the
      // checks that follow.
      dialog.show();
    }
  }

  // What the frame wants with a key counts where the window has no use for the key.
  int taken = 0;
  for (const auto key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape, Qt::Key_F4}) {
    // A shortcut of the frame fires only for a key that the focused widget doesn't claim, so the
    // count shows which keys the window lets through.
    QObject::connect(new QShortcut(key, &dialog), &QShortcut::activated, [&] { ++taken; });
  }
  model_.told.clear();
  for (const auto key : kKeys) {
    text->setFocus();
    QTest::keyClicks(text, "A");
    // This press ends the entry and is used up by that. The one simulated next is a repeat from a
    // key held down, and must not reach the frame although there is no entry left to end.
    press(text, key);
    QTest::simulateEvent(text, true, key, Qt::NoModifier, {}, true);
    EXPECT_EQ(std::exchange(taken, 0), 0) << key << ", which he holds down";
    // A fresh press with no entry open has no use in the field, so it goes to the frame.
    press(text, key);
    EXPECT_EQ(std::exchange(taken, 0), 1) << key;
    // The list grows over the loop: Return sends the first value and Enter the second, while
    // Escape drops its entry and leaves the count at 2.
    EXPECT_EQ(model_.told.size(), key == Qt::Key_Return ? 1 : 2);
  }
  press(button, Qt::Key_Return);
  EXPECT_EQ(model_.told.back(), "action 5");
  // F4 opens the calendar and the list, so these two keep it. The plain text field further down
  // has no use for it, and there the frame gets it.
  press(day, Qt::Key_F4);
  ASSERT_TRUE(day->findChild<QCalendarWidget*>());
  day->findChild<QCalendarWidget*>()->close();
  press(list, Qt::Key_F4);
  EXPECT_TRUE(list->view()->isVisible());
  list->hidePopup();
  EXPECT_EQ(taken, 0);
  press(text, Qt::Key_F4);
  EXPECT_EQ(std::exchange(taken, 0), 1);
  // With the view brought to the front, even keys without any use there are held back from the
  // frame.
  controller.ShowInFront(7);
  for (const auto key : kKeys) press(area, key);
  EXPECT_EQ(taken, 0) << "on a method's page";
}

// The state is told with each reading.
TEST_F(UIControllerTest, AStateThatStaysIsNotPaintedAgain) {
  struct : QObject {
    bool eventFilter(QObject*, QEvent* event) override {
      // Adds one for each paint event, whatever widget it is for, as the filter sits on the
      // application. Returning false lets the event go on to its receiver.
      count += event->type() == QEvent::Paint;
      return false;
    }
    int count = 0;
  } paints;
  qApp->installEventFilter(&paints);
  const auto tell = [&](DisplayState state) {
    controller_.GetStatusArea().SetValueState(state);
    Settle();
    // Hands back the paint events since the last call and starts again from zero.
    return std::exchange(paints.count, 0);
  };
  // Its count is ignored, since it may include paint events left over from the start. The next
  // call has to paint because the state changes, and the last one must not because it doesn't.
  tell(DisplayState::kInvalid);
  EXPECT_GT(tell(DisplayState::kNormal), 0);
  EXPECT_EQ(tell(DisplayState::kNormal), 0);
}

}  // namespace dtm
