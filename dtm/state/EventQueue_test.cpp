#include "dtm/state/EventQueue.h"

#include <gtest/gtest.h>

namespace dtm {

// After the last event, the frame may have let go of the DTM.
TEST(EventQueue, BringsNothingAfterTheLastEvent) {
  CEventQueue events;
  Event answer(Event::Reset::kManual);
  Event is_last_told(Event::Reset::kManual);
  std::string told;
  events.Push([&] { Wait::For(answer, Clock::kForever); });  // the user of a dialog is away
  for (const char event : {'a', 'b'}) events.Push([&told, event] { told += event; });
  events.PushLast([&] {
    told += " last";
    is_last_told.Set();
  });
  Wait::For(is_last_told, Clock::kForever);
  answer.Set();
  events.Finish(Clock::kForever);
  EXPECT_EQ(told, "ab last");
}

}  // namespace dtm
