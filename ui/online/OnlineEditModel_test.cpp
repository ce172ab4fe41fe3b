#include <QLineEdit>
#include <gmock/gmock.h>

#include "ui/OnlineControl_test.h"

namespace dtm {

using testing::Contains;
using testing::HasSubstr;

namespace {

class Limits : public OnlineControl {
 protected:
  // The first field of the view, when the device has told its value.
  QLineEdit* OpenLimit() {
    ShowView("Alarms and warnings");
    auto* limit = FindInView<QLineEdit>().front();
    EXPECT_TRUE(WaitUntil([&] { return !limit->isReadOnly(); }));
    return limit;
  }
  void Enter(QLineEdit* limit, const char* text) {
    limit->setFocus();
    limit->selectAll();
    QTest::keyClicks(limit, text);
    QTest::keyClick(limit, Qt::Key_Return);
  }
  bool Shows(const QLineEdit* limit, const char* text) {
    return WaitUntil([&] { return !limit->isReadOnly() && limit->text() == text; });
  }
};

}  // namespace

TEST_F(Limits, AreChangedInTheDeviceOrStayAsTheyWere) {
  Open();
  auto* limit = OpenLimit();
  EXPECT_EQ(limit->text(), "20.00");
  Enter(limit, "25");
  EXPECT_TRUE(Shows(limit, "25.00"));

  workplace_.GetDetector().SetWriteProtected(true);
  frame_->TakeLines();
  Enter(limit, "30");
  EXPECT_TRUE(Shows(limit, "25.00"));
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("write-protected")));

  // A window that closes at once leaves nothing that looks like the device's value.
  Enter(limit, "35");
  Close();
  Open();
  EXPECT_EQ(OpenLimit()->text(), "25.00");
  Close();
}

}  // namespace dtm
