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
  IPAddressControlTest() { Open("<FdtIPAddressControl tag='2'/><FdtTextControl tag='3'/>"); }

  void Show(const std::string& address) { Update("<ControlData tag='2' value='" + address + "'/>"); }
  std::string GetText() {
    std::string text;
    for (int i = 0; i < 4; ++i) text += (i > 0 ? "." : "") + Find<QLineEdit>(i)->text().toStdString();
    return text;
  }
  // Into whatever field has the focus.
  void Type(const char* text) {
    Find<QLineEdit>()->setFocus();
    Find<QLineEdit>()->selectAll();
    for (; *text; ++text) QTest::keyClick(QApplication::focusWidget(), *text);
  }
  void Leave() { Find<QLineEdit>(4)->setFocus(); }
};

}  // namespace

TEST_F(IPAddressControlTest, SendsNothingThatNobodyTyped) {
  const std::pair<const char*, const char*> kTold[] = {
      {"10.1.2.3", "10.1.2.3"}, {"10.1.2", "0.0.0.0"}, {"1..2.3", "0.0.0.0"}, {"300.1.1.1", "0.0.0.0"}};
  for (const auto& [told, shown] : kTold) {
    Show(told);
    EXPECT_EQ(GetText(), shown) << told;
    for (int i = 0; i < 4; ++i) Find<QLineEdit>(i)->setFocus();
    Leave();
  }
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(IPAddressControlTest, SendsAWholeAddressOnce) {
  for (const auto* typed : {"10.1.2.4", "10,1,2,4", "010001002004"}) {
    Show("192.168.0.1");
    Type(typed);
    EXPECT_THAT(sent, IsEmpty()) << "before it is left";
    Leave();
    EXPECT_THAT(sent, ElementsAre("2: 10.1.2.4")) << typed;
    sent.clear();
  }
  Show("192.168.0.1");
  Type("256.10.");
  Leave();
  EXPECT_EQ(GetText(), "256.10.0.1");
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(IPAddressControlTest, HalfAnAddressStaysToBeMended) {
  Show("192.168.0.1");
  Find<QLineEdit>(3)->setFocus();
  Find<QLineEdit>(3)->selectAll();
  QTest::keyClick(Find<QLineEdit>(3), Qt::Key_Delete);
  Leave();
  Show("192.168.0.2");
  EXPECT_EQ(GetText(), "192.168.0.");
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  EXPECT_THAT(sent, IsEmpty());
}

}  // namespace dtm
