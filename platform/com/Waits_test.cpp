/*
 * Runs waits on events, mutexes and threads, and the clock under them, with real threads. Those
 * threads use the locals of their test by reference, which works because the destructor of Thread
 * joins before these locals end.
 */
#include "platform/com/Waits.h"

#include <gtest/gtest.h>

#include "platform/com/Apartment.h"

namespace dtm {

using namespace std::chrono_literals;

TEST(Wait, TakesTheLowestThatIsReady) {
  Event first(Event::Reset::kAutomatic);
  Event second(Event::Reset::kAutomatic, true);
  Event third(Event::Reset::kManual, true);
  EXPECT_EQ(Wait::ForAny({&first, &second, &third}, Clock::kForever), 1u);
  // The wait before took `second`, an automatic event, and so cleared it. `third` is manual and
  // stays set.
  EXPECT_EQ(Wait::ForAny({&first, &second, &third}, Clock::kForever), 2u);
  EXPECT_FALSE(Wait::ForAll({&first, &third}, 1ms));
  first.Set();
  EXPECT_TRUE(Wait::ForAll({&first, &third}, Clock::kForever));
  third.Clear();
  EXPECT_EQ(Wait::ForAny({&first, &second, &third}, 1ms), std::nullopt);
}

TEST(Wait, LetsOneWaiterThroughAnAutomaticEvent) {
  Event event(Event::Reset::kAutomatic);
  std::atomic<int> through = 0;
  std::vector<std::unique_ptr<Thread>> threads;
  for (int i = 0; i < 4; ++i) {
    threads.push_back(std::make_unique<Thread>([&] {
      Wait::For(event, Clock::kForever);
      ++through;
    }));
  }
  for (int i = 1; i <= 4; ++i) {
    // An event is a flag and doesn't count: a second Set before a thread has taken the first would
    // be lost, and the loop below would never end.
    event.Set();
    while (through < i) std::this_thread::yield();
    EXPECT_EQ(through, i);
  }
}

TEST(Wait, HoldsItsLimitWhileMessagesKeepComing) {
  const Apartment::Scope apartment;
  Event never(Event::Reset::kManual);
  int served = 0;
  std::function<void()> again = [&] {
    ++served;
    Apartment::Current()->Post(again);
  };
  // This counts 1 and posts the first message, so a higher count proves that the wait served
  // messages.
  again();
  EXPECT_FALSE(Wait::For(never, 5ms, Pump::kMessages));
  EXPECT_GT(served, 1);
}

TEST(Mutex, BelongsToItsThreadAndIsFreedByItsEnd) {
  Mutex mutex;
  EXPECT_TRUE(mutex.Obtain(0ms));
  EXPECT_TRUE(mutex.Obtain(0ms));
  const auto from_another = [&mutex](Clock::milliseconds timeout) {
    bool obtained = false;
    // This Thread is a temporary that joins at the end of the statement, so `obtained` is final
    // when it is returned.
    Thread([&] {
      mutex.Release();  // without effect: this thread does not own the mutex
      obtained = mutex.Obtain(timeout);
    });
    return obtained;
  };
  mutex.Release();
  // Two obtains and one release leave a count of 1.
  EXPECT_FALSE(from_another(1ms));
  mutex.Release();
  EXPECT_TRUE(from_another(0ms));
  EXPECT_TRUE(mutex.Obtain(Clock::kForever)) << "its owner ended without giving it back";
}

TEST(Mutex, MayEndBeforeTheThreadThatOwnsIt) {
  auto mutex = std::make_unique<Mutex>();
  Event owned(Event::Reset::kManual);
  Event gone(Event::Reset::kManual);
  Thread owner([&] {
    mutex->Obtain(0ms);
    owned.Set();
    Wait::For(gone, Clock::kForever);
  });
  Wait::For(owned, Clock::kForever);
  // `owned` ensures that the mutex has its owner by now, and `gone` keeps that thread from ending
  // first.
  mutex.reset();
  gone.Set();
}

TEST(Clock, RunsAsFastAsATestWantsAndNeverBack) {
  const auto start = Clock::Elapsed();
  const auto with_sleep = Clock::ElapsedWithSleep();
  const auto day = Clock::Now();
  Clock::SetSpeed(100000);
  // At this speed, 600 s come to 6 ms.
  Clock::Sleep(10min);
  Clock::SetSpeed(1);
  EXPECT_GE(Clock::Elapsed() - start, 10min);
  EXPECT_GE(Clock::ElapsedWithSleep() - with_sleep, 10min);
  EXPECT_GE(Clock::Now() - day, 10min);
}

}  // namespace dtm
