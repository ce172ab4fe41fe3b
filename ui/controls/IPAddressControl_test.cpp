/*
 * Checks an address field beside a second field that takes the focus away. Values that the device
 * model tells must not be sent back, a whole address is sent in its usual form, and anything less
 * is marked as invalid.
 */
#include "ui/controls/IPAddressControl.h"

#include <QLineEdit>
#include <gmock/gmock.h>

#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class IPAddressControlTest : public ViewTest {
 protected:
  IPAddressControlTest() { Open("<FdtIPAddressControl tag='2' value='10.0.0.1'/><FdtTextControl tag='3'/>"); }

  void Show(const std::string& attributes) { Update("<ControlData tag='2' " + attributes + "/>"); }
  std::string GetText() { return Find<QLineEdit>()->text().toStdString(); }
  void Type(const char* text) {
    Find<QLineEdit>()->setFocus();
    Find<QLineEdit>()->selectAll();
    // The text arrives in one piece over the selected old one, as when it is pasted.
    Find<QLineEdit>()->insert(text);
  }
  void Leave() { Find<QLineEdit>(1)->setFocus(); }
};

}  // namespace

TEST_F(IPAddressControlTest, SendsNothingThatNobodyTyped) {
  EXPECT_EQ(GetText(), "10.0.0.1");
  // The last case tells no value at all. The field has a text by then, so it shows 0.0.0.0.
  const std::pair<const char*, const char*> kTold[] = {
      {"value='10.1.2.3'", "10.1.2.3"}, {"value='10.1.2'", "0.0.0.0"},    {"value='1..2.3'", "0.0.0.0"},
      {"value='300.1.1.1'", "0.0.0.0"}, {"value='10.1.2.3'", "10.1.2.3"}, {"", "0.0.0.0"}};
  for (const auto& [told, shown] : kTold) {
    Show(told);
    EXPECT_EQ(GetText(), shown) << told;
    Find<QLineEdit>()->setFocus();
    Leave();
  }
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(IPAddressControlTest, SendsAWholeAddressOnce) {
  for (const auto* typed : {"10.1.2.4", "10,1 2.4", "010001002004", " 10.1.2.4\n"}) {
    // The told address differs from the typed one, so that each round has something to send.
    Show("value='192.168.0.1'");
    Type(typed);
    EXPECT_THAT(sent, IsEmpty()) << "before it is left";
    Leave();
    EXPECT_THAT(sent, ElementsAre("2: 10.1.2.4")) << typed;
    sent.clear();
  }
}

TEST_F(IPAddressControlTest, HalfAnAddressIsRefusedOrGivenUp) {
  // These have too few or too many parts, a number beyond a byte, a letter, or four empty parts as
  // in "...".
  for (const auto* typed :
       {"192.168.0.", "192.168", "256.10.0.1", "...", "1921681", "10.1.x2.4", "10.5.20.30.40", "1020.30.40"}) {
    Show("value='10.0.0.1'");
    Type(typed);
    EXPECT_EQ(view->GetState(), DisplayState::kInvalid) << typed;
    // Escape brings the told address back; the same text is then typed again to leave the field
    // with it.
    QTest::keyClick(Find<QLineEdit>(), Qt::Key_Escape);
    EXPECT_EQ(GetText(), "10.0.0.1");
    EXPECT_EQ(view->GetState(), DisplayState::kNormal);
    Type(typed);
    Leave();
    EXPECT_EQ(view->GetState(), DisplayState::kInvalid) << typed;
    EXPECT_THAT(sent, ElementsAre(std::string("2: ") + typed + " (invalid)"));
    sent.clear();
  }
}

}  // namespace dtm
