/*
 * Tests how threads that are apartments call one another, post functions and fail once an
 * apartment has ended. Most tests start a Server, a second thread that publishes its apartment and
 * then pumps messages until the Server is destroyed. Events, not pauses, bring the threads to the
 * wanted point.
 */
#include "platform/Apartment.h"

#include <gtest/gtest.h>

#include "platform/ComError.h"

using namespace std::chrono_literals;

namespace {

// Another thread that is an apartment and serves until the test ends.
class Server {
 public:
  // A test may use `apartment` right after construction, because this returns only when the thread
  // has set it.
  Server() { Wait::For(ready_, Clock::kForever); }
  ~Server() { stop_.Set(); }

  std::shared_ptr<Apartment> apartment;

 private:
  Event ready_{Event::Reset::kManual};
  Event stop_{Event::Reset::kManual};
  // Declared last, so that the thread starts after the events it uses are constructed, and is
  // destroyed before them.
  Thread thread_{[this] {
    const Apartment::Scope scope;
    apartment = Apartment::Current()->shared_from_this();
    ready_.Set();
    Wait::For(stop_, Clock::kForever, Pump::kMessages);
  }};
};

}  // namespace

TEST(Apartment, ServesCallsThatComeBackWhileItWaits) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  const auto chain = GetLogicalThreadId();
  const auto thread = std::this_thread::get_id();
  Server server;
  int depth = 0;
  EXPECT_EQ(server.apartment->Call([&] {
    EXPECT_NE(std::this_thread::get_id(), thread);
    EXPECT_EQ(GetLogicalThreadId(), chain);
    return own->Call([&] {
      EXPECT_EQ(std::this_thread::get_id(), thread);
      // S_FALSE is a success code other than S_OK, so it shows that the innermost result came back
      // through all three calls.
      return server.apartment->Call([&] { return ++depth, S_FALSE; });
    });
  }),
            S_FALSE);
  EXPECT_EQ(depth, 1);
}

TEST(Apartment, CallsAnotherThatCallsItAtTheSameTime) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  Server server;
  Event begun(Event::Reset::kManual);
  Event returned(Event::Reset::kManual);
  server.apartment->Post([&] {
    begun.Set();
    EXPECT_EQ(own->Call([&] { return server.apartment->Call([] { return S_OK; }); }), S_OK);
    returned.Set();
  });
  // From here the posted function is running, so the two threads' calls can cross. Each call needs
  // the other thread to serve a nested one before it can return.
  Wait::For(begun, Clock::kForever);
  EXPECT_EQ(server.apartment->Call([&] { return own->Call([] { return S_OK; }); }), S_OK);
  // The server's own call may still need this thread, so this wait goes on serving calls.
  EXPECT_TRUE(Wait::For(returned, Clock::kForever, Pump::kCalls));
}

TEST(Apartment, FailsCallsWhenItsThreadHasEnded) {
  std::shared_ptr<Apartment> ended;
  {
    Server server;
    // The shared pointer keeps the object alive after its thread has ended, so that it can still
    // answer with a failure.
    ended = server.apartment;
  }
  EXPECT_EQ(ended->Call([] { return S_OK; }), RPC_E_DISCONNECTED);
  EXPECT_FALSE(ended->Post([] {}));
}

TEST(Apartment, FailsACallThatItsThreadNeverServes) {
  std::shared_ptr<Apartment> apartment;
  Event ready(Event::Reset::kManual);
  Event queued(Event::Reset::kManual);
  Thread owner([&] {
    const Apartment::Scope scope;
    apartment = Apartment::Current()->shared_from_this();
    apartment->SetHostWakeUp([] {});
    ready.Set();
    Wait::For(queued, Clock::kForever);
  });
  Wait::For(ready, Clock::kForever);
  Thread caller([&] { EXPECT_EQ(apartment->Call([] { return S_OK; }), RPC_E_DISCONNECTED); });
  // The owner may end before or after the call is queued; the caller must get the same error
  // either way.
  queued.Set();
}

TEST(Apartment, BringsTheErrorInfoOfAFailedCall) {
  Server server;
  // The error info is set on the server's thread and must be found on the calling one.
  EXPECT_EQ(server.apartment->Call([] {
    SetErrorInfo({{}, u"", u"over there"});
    return E_FAIL;
  }),
            E_FAIL);
  EXPECT_EQ(TakeErrorInfo().description, u"over there");
}

TEST(Apartment, ServesMessagesInTheirTimeAndWakesItsHost) {
  const Apartment::Scope scope;
  int woken = 0;
  Apartment::Current()->SetHostWakeUp([&] { ++woken; });
  std::string order;
  Event done(Event::Reset::kManual);
  Apartment::Current()->Post(
      [&] {
        order += "late ";
        done.Set();
      },
      2ms);
  // Posted second but due first: the order must follow the due time, not the order of posting.
  Apartment::Current()->Post([&] { order += "now "; });
  // Each post wakes the host at once, also the delayed one, and before either function has run.
  EXPECT_EQ(woken, 2);
  Apartment::PumpMessages();
  EXPECT_EQ(order, "now ");
  EXPECT_TRUE(Wait::For(done, Clock::kForever, Pump::kMessages));
  EXPECT_EQ(order, "now late ");
}
