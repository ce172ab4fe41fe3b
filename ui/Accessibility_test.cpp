/*
 * Reads and works widgets through their QAccessible interfaces instead of mouse and focus, and
 * checks that the same rules hold as for a user at the screen. The tests on Accessibility open
 * small layouts from XML, tell them device values with Update, act through Reach, Toggle or
 * Replace, and then compare the widgets with what has gathered in the fixture's sent list.
 * AccessibleWindow instead opens whole controls with a DTM behind them and walks through their
 * views. FindNameless searches a tree of accessible parts for those that a screen reader could not
 * explain.
 */
#include <QAbstractItemView>
#include <QAccessible>
#include <QCalendarWidget>
#include <QCheckBox>
#include <QComboBox>
#include <QRadioButton>
#include <gmock/gmock.h>

#include "ui/OnlineControl_test.h"
#include "ui/views/View_test.h"

// What a screen reader or an automation tool does and reads: it needs neither mouse nor focus.

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The widget must exist and have an accessible interface, since the result is dereferenced
// unchecked. Qt keeps the interface, so callers must not delete it.
QAccessibleInterface& Reach(QWidget* widget) { return *QAccessible::queryAccessibleInterface(widget); }

void Toggle(QAccessibleInterface& part) {
  part.actionInterface()->doAction(QAccessibleActionInterface::toggleAction());
}

// Swaps the whole range from 0 to the character count through the editable text interface, a
// second way in beside setText with QAccessible::Value.
void Replace(QWidget* field, const QString& text) {
  auto* content = Reach(field).editableTextInterface();
  content->replaceText(0, Reach(field).textInterface()->characterCount(), text);
}

// Lists what is there to be used or read and does not tell what it is for.
void FindNameless(QAccessibleInterface& part, std::vector<std::string>& found) {
  // Leaves out all that lies below an invisible part too, so a popup must be open before it is
  // searched.
  if (part.state().invisible) return;
  const auto name = part.text(QAccessible::Name);
  constexpr QAccessible::Role kRoles[] = {QAccessible::EditableText, QAccessible::Button,      QAccessible::ButtonMenu,
                                          QAccessible::CheckBox,     QAccessible::RadioButton, QAccessible::ComboBox,
                                          QAccessible::List,         QAccessible::Tree,        QAccessible::Table,
                                          QAccessible::SpinBox,      QAccessible::ProgressBar};
  bool is_number = false;
  name.toDouble(&is_number);
  // A bare number such as "20.00" is a value and no name, except on a button. An empty name counts
  // only for the roles above, so a plain frame or label may go without one.
  if ((is_number && part.role() != QAccessible::Button) ||
      (name.isEmpty() && std::ranges::count(kRoles, part.role()) > 0)) {
    found.push_back(part.object()->metaObject()->className() + (" " + name.toStdString()));
  }
  for (int i = 0; i < part.childCount(); ++i) {
    // Parts without a QObject, such as the cells of a list, are passed over; the line that notes a
    // find relies on object() not being null.
    if (auto* child = part.child(i); child && child->object()) FindNameless(*child, found);
  }
}

class Accessibility : public ViewTest {
 protected:
  std::string GetText() { return Find<QLineEdit>()->text().toStdString(); }
};

// The parameter is the prog id of the control to open, so the test body runs once for each
// control.
class AccessibleWindow : public ControlTest, public testing::WithParamInterface<const char16_t*> {
 protected:
  AccessibleWindow() : ControlTest(GetParam()) {}
};

}  // namespace

TEST_F(Accessibility, ATextThatIsSetIsAnEntry) {
  const struct {
    const char* kind;
    const char* told;
    const char* text;
    const char* sent;
  } kCases[] = {{"FdtTextControl", "GD-1", "GD-2", "2: GD-2"},
                {"FdtNumericControl", "20.00", "35", "2: 35"},
                {"FdtPackedAsciiControl", "GD-1", "gd-2", "2: GD-2"},
                {"FdtIPAddressControl", "10.0.0.1", "10 0 0 2", "2: 10.0.0.2"},
                {"FdtDatePickerControl", "2027-12-11", "2028-02-07", "2: 2028-02-07"},
                {"FdtNumericControl", "20.00", "3 5", "2: 3 5 (invalid)"}};
  for (const auto& [kind, told, text, expected] : kCases) {
    SCOPED_TRACE(kind);
    // The second field is there to take the focus later, which is what sends the entry.
    Open(std::string("<") + kind + " tag='2'/><FdtTextControl tag='3'/>");
    const auto tell = [&](const char* attributes) {
      Update(std::string("<ControlData tag='2' value='") + told + "' " + attributes + "/>");
    };
    tell("");
    // Later checks compare with the field's own wording, which need not be that of the told value.
    const auto shown = GetText();
    EXPECT_EQ(view->GetState(), DisplayState::kNormal) << "what the window shows is no entry";

    Reach(Find<QLineEdit>()).setText(QAccessible::Value, text);
    EXPECT_NE(view->GetState(), DisplayState::kNormal);
    // Putting the old text back must end the entry, not count as another one.
    Replace(Find<QLineEdit>(), shown.c_str());
    EXPECT_EQ(view->GetState(), DisplayState::kNormal) << "as it was";
    Replace(Find<QLineEdit>(), text);
    tell("");
    EXPECT_NE(GetText(), shown) << "no new value replaces an entry";
    EXPECT_THAT(sent, IsEmpty());
    Find<QLineEdit>(1)->setFocus();
    EXPECT_THAT(sent, ElementsAre(expected));

    Open(std::string("<") + kind + " tag='2'/>");
    tell("enabled='0'");
    Reach(Find<QLineEdit>()).setText(QAccessible::Value, text);
    EXPECT_EQ(GetText(), shown) << "locked";
    // Still the one entry from before, so the locked field sent nothing. The exchange also empties
    // the list, which the next case expects to find empty before its focus moves.
    EXPECT_EQ(std::exchange(sent, {}).size(), 1u);

    Open(std::string("<") + kind + " tag='2'/>");
    tell("");
    view->GetWidget()->hide();
    Reach(Find<QLineEdit>()).setText(QAccessible::Value, text);
    EXPECT_EQ(GetText(), shown) << "behind a page";
  }
}

TEST_F(Accessibility, ATickOrChoiceThatIsSetIsSent) {
  Open(
      "<FdtBitEnumeratedControl tag='1'/><FdtOptionControl tag='2'><Choice tag='0' caption='Off'/><Choice tag='1' "
      "caption='On'/></FdtOptionControl><FdtLEDControl tag='3'/>");
  // Value 3 sets both flags, 1 and 2, of the first control; value 1 chooses "On" in the second and
  // lights only "Low" in the third.
  const auto tell = [this](const std::string& attributes) {
    const std::string flags = "<BitEnumerator value='1' label='Low'/><BitEnumerator value='2' label='High'/>";
    Update("<ControlData tag='1' value='3' " + attributes + ">" + flags +
           "</ControlData><ControlData tag='2' value='1' " + attributes + "/><ControlData tag='3' value='1'>" + flags +
           "</ControlData>");
  };
  const auto toggle_all = [this] {
    for (int i : {1, 2, 3}) Toggle(Reach(Find<QCheckBox>(i)));
    // "On" comes first because it is already chosen and must send nothing; after "Off" it would be
    // a real change.
    for (int i : {1, 0}) Toggle(Reach(Find<QRadioButton>(i)));
  };
  const auto get_marks = [this] {
    std::string marks;
    // Indexing the two-character string gives a blank for false and an x for true. The marks stand
    // in the order Low, High, Off, On, Low, High.
    for (const auto* button : view->GetWidget()->findChildren<QAbstractButton*>()) marks += " x"[button->isChecked()];
    return marks;
  };
  tell("");
  ASSERT_EQ(get_marks(), "xx xx ");
  toggle_all();
  // Clearing "High" takes 2 from 3 and leaves 1.
  EXPECT_THAT(sent, ElementsAre("1: 1", "2: 0")) << "a lamp can't be set, nor the choice that is set already";
  EXPECT_EQ(get_marks(), "x x x ");

  refusal = "The device is busy.";
  tell("");
  toggle_all();
  // Both entries still go out, 2 + 2 = 4, but the marks return to the told values.
  EXPECT_EQ(sent.size(), 4u);
  EXPECT_EQ(get_marks(), "xx xx ") << "as the device has it";

  tell("enabled='0'");
  toggle_all();
  // The refusal still holds and would reset the marks anyway, so it is the unchanged count that
  // proves the lock.
  EXPECT_EQ(sent.size(), 4u);
  EXPECT_EQ(get_marks(), "xx xx ");
}

TEST_F(Accessibility, AListKeepsTheNamesOfItsChoices) {
  Open(
      "<FdtCustomComboBoxControl tag='1'><Choice tag='0' caption='Off'/><Choice tag='1' "
      "caption='On'/></FdtCustomComboBoxControl>");
  Update("<ControlData tag='1' value='1'/>");
  auto& choices = *Reach(Find<QComboBox>()).child(0);
  // Tries to rename the current choice, then to pick the other one. If either changed the current
  // choice, the box would read "Off".
  choices.child(1)->setText(QAccessible::Value, "Off");
  Toggle(*choices.child(0));
  EXPECT_EQ(Find<QComboBox>()->currentText(), "On");
}

TEST_F(Accessibility, NothingOpensBehindAPage) {
  Open(
      "<FdtCustomComboBoxControl tag='1'><Choice tag='1' caption='On'/></FdtCustomComboBoxControl>"
      "<FdtDatePickerControl tag='2'/>");
  Update("<ControlData tag='1' value='1'/><ControlData tag='2' value='2027-12-11'/>");
  auto* arrow = Find<QLineEdit>()->findChild<QAbstractButton*>();
  // The visible pass comes first and proves that both ways of opening work, so that nothing
  // opening in the hidden pass means something.
  for (const bool is_hidden : {false, true}) {
    view->GetWidget()->setHidden(is_hidden);
    Reach(Find<QComboBox>()).actionInterface()->doAction(QAccessibleActionInterface::showMenuAction());
    EXPECT_NE(Find<QComboBox>()->view()->isVisible(), is_hidden);
    Find<QComboBox>()->hidePopup();
    arrow->click();
    auto* calendar = Find<QLineEdit>()->findChild<QCalendarWidget*>();
    EXPECT_NE(calendar != nullptr, is_hidden);
    // Otherwise the next pass would find this calendar again. Deleting null does nothing.
    delete calendar;
  }
}

TEST_F(Accessibility, AFieldTellsItsLabelAndAReadingItsUnitToo) {
  Open(
      "<FdtNumericControl tag='1' label='Limit'/><FdtAnalogDisplayControl tag='2' label='Sensor 1'/>"
      "<FdtCustomComboBoxControl tag='3' label='Relay'><Choice tag='1' caption='On'/></FdtCustomComboBoxControl>");
  Update(
      "<ControlData tag='1' value='20' unit='ppm'/><ControlData tag='2' value='5.5' unit='% LEL'/>"
      "<ControlData tag='3' value='1'/>");
  EXPECT_EQ(Reach(Find<QLineEdit>()).text(QAccessible::Name), "Limit");
  EXPECT_EQ(Reach(Find<QLineEdit>()).text(QAccessible::Description), "ppm");
  // A reading is a label, so its name has to carry label, value and unit together; a field gives
  // its unit as the description, and a list gives its choice as the name and its label as the
  // description.
  EXPECT_EQ(Reach(Find<QLabel>(6)).text(QAccessible::Name), "Sensor 1: 5.5 % LEL");
  EXPECT_EQ(Reach(Find<QComboBox>()).text(QAccessible::Name), "On");
  EXPECT_EQ(Reach(Find<QComboBox>()).text(QAccessible::Description), "Relay");
}

TEST_F(Accessibility, ListsAndCalendarsAreNamed) {
  Open("<FdtCustomComboBoxControl tag='1' label='State'/><FdtDatePickerControl tag='2' label='Day'/>");
  std::vector<std::string> nameless;
  Find<QComboBox>()->showPopup();
  FindNameless(Reach(Find<QComboBox>()), nameless);
  Find<QComboBox>()->hidePopup();
  Settle();
  Find<QLineEdit>()->setFocus();
  QTest::keyClick(Find<QLineEdit>(), Qt::Key_F4);
  FindNameless(Reach(Find<QCalendarWidget>()), nameless);
  EXPECT_THAT(nameless, IsEmpty());
}

TEST_P(AccessibleWindow, NamesAllThatItShows) {
  Open();
  ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
  for (QTreeWidgetItemIterator entry(GetTree()); *entry; ++entry) {
    SCOPED_TRACE((*entry)->text(0).toStdString());
    GetTree()->setCurrentItem(*entry);
    // A view may get its content only after it is chosen; searching sooner could pass on an empty
    // page.
    ASSERT_TRUE(WaitUntil([&] { return IsFree() && FindInView<QLabel>().size() > 1; }));
    std::vector<std::string> nameless;
    FindNameless(Reach(widget_), nameless);
    EXPECT_THAT(nameless, IsEmpty());
    auto* view = widget_->findChild<QStackedWidget*>()->currentWidget();
    EXPECT_EQ(Reach(view).text(QAccessible::Name), (*entry)->text(0));
  }
  Close();
}

INSTANTIATE_TEST_SUITE_P(Both, AccessibleWindow,
                         testing::Values(u"Velmor_Zemla_DTM_OnlineUI.UICtrl", u"Velmor_Zemla_DTM_OfflineUI.UICtrl"));

}  // namespace dtm
