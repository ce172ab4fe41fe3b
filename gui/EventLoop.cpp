/*
 * Ties a thread's Qt event loop to its apartment. WakeUp raises an eventfd, whose notifier leads
 * to Serve; so does a one-shot timer when the next message is due. Serve pumps the messages and
 * sets that timer anew. Run works the other way: a waiting thread lets Qt handle one round of
 * events.
 */
#include "gui/EventLoop.h"

#include <QAbstractEventDispatcher>
#include <QSocketNotifier>
#include <QTimer>
#include <algorithm>
#include <sys/eventfd.h>
#include <unistd.h>

#include "platform/com/Apartment.h"

namespace dtm {

namespace {

// Timers count in 32 bits.
int ToTimer(Clock::milliseconds time) {
  return static_cast<int>(std::min<Clock::milliseconds>(time, std::chrono::hours(1)).count());
}

}  // namespace

struct CEventLoop::Watches {
  explicit Watches(int wake_up) : notifier(wake_up, QSocketNotifier::Read) {
    for (auto* timer : {&next_message, &end_of_run}) {
      timer->setSingleShot(true);
      timer->setTimerType(Qt::PreciseTimer);
    }
  }

  QSocketNotifier notifier;
  QTimer next_message;
  QTimer end_of_run;  // wakes a loop that has nothing else to do
};

CEventLoop::CEventLoop()
    : wake_up_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), watches_(std::make_unique<Watches>(wake_up_)) {
  QObject::connect(&watches_->notifier, &QSocketNotifier::activated, [this] { Serve(); });
  QObject::connect(&watches_->next_message, &QTimer::timeout, [this] { Serve(); });
  Apartment::Current()->SetHost(this);
}

CEventLoop::~CEventLoop() {
  // The apartment lets go of this object first; then the notifier goes, and only then its
  // descriptor is closed.
  Apartment::Current()->SetHost(nullptr);
  watches_.reset();
  close(wake_up_);
}

void CEventLoop::WakeUp() { eventfd_write(wake_up_, 1); }

void CEventLoop::Run(Clock::milliseconds at_most) {
  watches_->end_of_run.start(ToTimer(at_most));
  QAbstractEventDispatcher::instance()->processEvents(QEventLoop::ExcludeUserInputEvents |
                                                      QEventLoop::WaitForMoreEvents);
}

void CEventLoop::Serve() {
  eventfd_t count;
  // Sets the counter back to 0, or the notifier would fire again at once. After a timer the
  // counter may be 0 already: the read then fails without blocking. A WakeUp during the pumping
  // counts anew and is not lost.
  eventfd_read(wake_up_, &count);
  // A message that is served here may open a dialog, whose event loop must serve the others.
  watches_->next_message.start(0);
  const auto next = Apartment::PumpMessages();
  if (next == Clock::kForever) {
    watches_->next_message.stop();
  } else {
    watches_->next_message.start(ToTimer(next));
  }
}

}  // namespace dtm
