/*
 * Checks that a queue with the default patience holds back later events until the first one
 * returns.
 */
#include "dtm/state/EventQueue.h"

#include <gtest/gtest.h>

#include "platform/com/Waits.h"

namespace dtm {

// A slow control holds up the others, and hears everything in order.
TEST(EventQueue, WaitsForWhoeverHasAllTheTimeInTheWorld) {
  Clock::SetSpeed(10000);
  CEventQueue events;
  Event begun(Event::Reset::kManual), go_on(Event::Reset::kManual), is_over(Event::Reset::kManual);
  std::string told;
  events.Push([&] {
    begun.Set();
    Wait::For(go_on, Clock::kForever);
    told += 'a';
  });
  Wait::For(begun, Clock::kForever);
  events.Push([&] { told += '-'; });
  // Only the "-" still waits here. The first event has begun and is out of reach of Clear, so "ab"
  // remains.
  events.Clear();
  events.Push([&] { told += 'b'; });
  events.Push([&] { is_over.Set(); });
  EXPECT_FALSE(Wait::For(is_over, std::chrono::minutes(1)));
  go_on.Set();
  Wait::For(is_over, Clock::kForever);
  EXPECT_EQ(told, "ab");
  Clock::SetSpeed(1);
}

}  // namespace dtm
