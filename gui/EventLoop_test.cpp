#include "gui/EventLoop.h"

#include <QAbstractEventDispatcher>
#include <QDialog>
#include <QLabel>
#include <QTest>
#include <QTimer>

#include "gui/Window_test.h"

namespace dtm {

namespace {

class EventLoopTest : public WindowTest {
 protected:
  const std::shared_ptr<Apartment> apartment_ = Apartment::Current()->shared_from_this();
};

}  // namespace

// A DTM calls from its own thread while the user looks at a dialog.
TEST_F(EventLoopTest, ServesCallsAndMessagesBehindADialog) {
  QDialog dialog;
  int served = 0;
  const Thread dtm([&] {
    for (int call = 0; call < 1000; ++call) {
      apartment_->Call([&] {
        ++served;
        return S_OK;
      });
    }
    apartment_->Post([&] { dialog.accept(); }, std::chrono::milliseconds(5));
  });
  EXPECT_EQ(dialog.exec(), QDialog::Accepted);
  EXPECT_EQ(served, 1000);
}

TEST_F(EventLoopTest, AMessageMayOpenADialogThatOthersEnd) {
  bool is_over = false;
  apartment_->Post([&] {
    QDialog dialog;
    apartment_->Post([&] { dialog.reject(); }, std::chrono::milliseconds(5));
    dialog.exec();
    is_over = true;
  });
  EXPECT_TRUE(QTest::qWaitFor([&] { return is_over; }, 60000));
}

// A thread that waits for the DTM keeps its windows alive.
TEST_F(EventLoopTest, RunsTimersAndPaintsDuringAWait) {
  Event is_done(Event::Reset::kManual);
  QLabel text("Reading");
  text.show();
  QTimer::singleShot(20, &text, [&] {
    text.setText("12 ppm");
    QTimer::singleShot(0, &text, [&] { is_done.Set(); });
  });
  EXPECT_TRUE(Wait::For(is_done, std::chrono::minutes(1), Pump::kMessages));
}

// Otherwise the wait would take a whole processor.
TEST_F(EventLoopTest, SleepsWhileNothingHappensDuringAWait) {
  int rounds = 0;
  QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake, [&] { ++rounds; });
  Event never(Event::Reset::kManual);
  EXPECT_FALSE(Wait::For(never, std::chrono::milliseconds(200), Pump::kMessages));
  EXPECT_LT(rounds, 20);
}

}  // namespace dtm
