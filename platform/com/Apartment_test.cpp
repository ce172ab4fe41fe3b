/*
 * Runs apartments on real threads and checks how they handle calls, messages, error info and the
 * host's loop. Often the test's own thread opens a Scope and a TestApartment gives the other side.
 * Events mark the points that the threads must reach, and the Pump value of a wait decides what is
 * served meanwhile. Where a test has a Scope on its own thread, it comes first, so that the other
 * locals are destroyed before the apartment ends.
 */
#include "platform/com/Apartment.h"

#include <algorithm>
#include <gtest/gtest.h>

#include "platform/com/Apartment_test.h"
#include "platform/com/ComError.h"
#include "platform/com/Host_test.h"

namespace dtm {

using namespace std::chrono_literals;

TEST(Apartment, ServesCallsThatComeBackWhileItWaits) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  const auto chain = LogicalCall::Current().thread_id;
  const auto thread = std::this_thread::get_id();
  TestApartment server;
  int depth = 0;
  // Goes to the server, back here and to the server again. The inner steps run only because each
  // thread serves calls while it waits; without that, both would wait for ever.
  EXPECT_EQ(server->Call([&] {
    EXPECT_NE(std::this_thread::get_id(), thread);
    EXPECT_EQ(LogicalCall::Current().thread_id, chain);
    return own->Call([&] {
      EXPECT_EQ(std::this_thread::get_id(), thread);
      return server->Call([&] { return ++depth, S_FALSE; });
    });
  }),
            S_FALSE);
  EXPECT_EQ(depth, 1);
}

TEST(Apartment, CallsAnotherThatCallsItAtTheSameTime) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  TestApartment server;
  Event begun(Event::Reset::kManual);
  Event returned(Event::Reset::kManual);
  server->Post([&] {
    begun.Set();
    EXPECT_EQ(own->Call([&] { return server->Call([] { return S_OK; }); }), S_OK);
    returned.Set();
  });
  Wait::For(begun, Clock::kForever);
  EXPECT_EQ(server->Call([&] { return own->Call([] { return S_OK; }); }), S_OK);
  // The server's call may still be on its way, so this wait has to serve calls.
  EXPECT_TRUE(Wait::For(returned, Clock::kForever, Pump::kCalls));
}

// Whatever interrupts a call keeps it from going on, on whatever thread, and so does what that leads to.
TEST(LogicalCall, KnowsWhoseEndItWaitsFor) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  const TestApartment server;
  const auto call = LogicalCall::Current();
  std::vector<bool> answers;
  // The unused parameter lets ask serve as the deleter of a shared_ptr too.
  const auto ask = [&](void* = nullptr) { answers.push_back(call.WaitsForThisThread()); };
  const auto ask_on = [&](const std::shared_ptr<Apartment>& apartment) {
    Thread([&] { apartment->Call([&] { return ask(), S_OK; }); });
  };
  // Asks in six situations: a foreign call here, a foreign call on the server while it works for
  // this thread, a message, a call from a message, the destruction of a message's captures, and
  // the host's loop.
  ask_on(own);
  server->Call([&] { return ask_on(server.Get()), S_OK; });
  own->Post(ask);
  own->Post([&] { server->Call([&] { return ask(), S_OK; }); });
  own->Post([held = std::shared_ptr<void>(nullptr, ask)] {});
  Apartment::PumpMessages();
  const TestHost host(1ms, ask);
  Event never(Event::Reset::kManual);
  while (answers.size() < 6) Wait::For(never, 1ms, Pump::kMessages);
  EXPECT_EQ(answers, std::vector<bool>(answers.size(), true));

  // A thread that nobody called has no link to this call.
  Thread([&] { EXPECT_FALSE(call.WaitsForThisThread()); });
}

TEST(Apartment, FailsCallsWhenItsThreadHasEnded) {
  std::shared_ptr<Apartment> ended;
  {
    TestApartment server;
    ended = server.Get();
  }
  EXPECT_EQ(ended->Call([] { return S_OK; }), RPC_E_DISCONNECTED);
  EXPECT_FALSE(ended->Post([] {}));
}

TEST(Apartment, FailsACallThatItsThreadNeverServes) {
  std::shared_ptr<Apartment> apartment;
  Event ready(Event::Reset::kManual);
  Thread owner([&] {
    const Apartment::Scope scope;
    TestHost host;
    apartment = Apartment::Current()->shared_from_this();
    ready.Set();
    // Sleeps without pumping, so the call wakes the loop but isn't served; it gets its answer when
    // the scope ends.
    while (!host.SleepUntil(std::chrono::steady_clock::time_point::max())) {
    }
  });
  Wait::For(ready, Clock::kForever);
  EXPECT_EQ(apartment->Call([] { return S_OK; }), RPC_E_DISCONNECTED);
}

TEST(Apartment, BringsTheErrorInfoOfAFailedCall) {
  TestApartment server;
  EXPECT_EQ(server->Call([] {
    SetErrorInfo({{}, u"", u"over there"});
    return E_FAIL;
  }),
            E_FAIL);
  EXPECT_EQ(TakeErrorInfo().description, u"over there");

  server->Call([] {
    SetErrorInfo({{}, u"", u"of a failure that nobody asked about"});
    return S_OK;
  });
  // The info of the successful call was dropped and must not be taken for this failure's.
  EXPECT_EQ(server->Call([] { return E_FAIL; }), E_FAIL);
  EXPECT_EQ(TakeErrorInfo().description, u"");
}

TEST(Apartment, ServesMessagesInTheirTimeAndWakesItsHost) {
  const Apartment::Scope scope;
  auto& apartment = *Apartment::Current();
  EXPECT_EQ(Apartment::PumpMessages(), Clock::kForever);

  std::string order;
  apartment.Post([&] { order += "late "; }, 1h);
  TestHost host;
  // The late message was queued before the host existed; setting the host has to report it.
  EXPECT_TRUE(host.SleepUntil({})) << "something was queued before";
  apartment.Post([&] { order += "now "; });
  EXPECT_TRUE(host.SleepUntil({}));
  const auto left = Apartment::PumpMessages();
  EXPECT_TRUE(left > 0h && left <= 1h) << left.count();

  Event done(Event::Reset::kManual);
  apartment.Post([&] { done.Set(); }, 1ms);
  EXPECT_TRUE(Wait::For(done, Clock::kForever, Pump::kMessages));
  EXPECT_EQ(order, "now ");
}

TEST(Apartment, ServesWhatOneThreadSendsInItsOrder) {
  TestApartment server;
  std::vector<int> served;
  for (int i = 0; i < 1000; ++i) {
    const auto serve = [&served, i] { served.push_back(i); };
    if (i % 3 == 0) {
      // Calls and messages are in separate queues and must still be served in one order, by their
      // times.
      server->Call([&] { return serve(), S_OK; });
    } else {
      server->Post(serve);
    }
  }
  server->Call([] { return S_OK; });
  EXPECT_EQ(served.size(), 1000u);
  EXPECT_TRUE(std::ranges::is_sorted(served));
}

TEST(Apartment, LeavesMessagesForLaterWhileItWaitsForACall) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  TestApartment server;
  std::string order;
  own->Post([&] { order += "message "; });
  // This thread has no host, so its wait serves calls alone, and the older message stays in the
  // queue.
  server->Call([&] { return own->Call([&] { return order += "call ", S_OK; }); });
  Apartment::PumpMessages();
  EXPECT_EQ(order, "call message ");
}

TEST(Apartment, ReturnsFromPumpingAlthoughAMessagePostsItselfAgain) {
  const Apartment::Scope scope;
  int served = 0;
  std::function<void()> again = [&] {
    ++served;
    Apartment::Current()->Post(again);
  };
  again();
  // Once directly and once from the pump makes 2; the message posted last is already due, hence 0
  // ms.
  EXPECT_EQ(Apartment::PumpMessages(), 0ms);
  EXPECT_EQ(served, 2);
}

TEST(Apartment, DropsTheMessagesOfAnOwnerThatEnds) {
  const Apartment::Scope scope;
  auto& apartment = *Apartment::Current();
  std::string order;
  const int owner = 0;
  const int other = 0;
  const std::shared_ptr<void> held(nullptr, [&](void*) { apartment.Withdraw(&owner); });
  // Runs first and drops the owner's message before its turn. Owners are told apart by address, so
  // their equal values don't matter.
  apartment.Post([&] { apartment.Withdraw(&owner); });
  apartment.Post([&, held] { order += "owner "; }, {}, &owner);
  apartment.Post([&] { order += "other "; }, {}, &other);
  Apartment::PumpMessages();
  EXPECT_EQ(order, "other ");
  EXPECT_EQ(held.use_count(), 1);
}

TEST(HostLoop, RunsInPlaceOfASleep) {
  const Apartment::Scope scope;
  int ticks = 0;
  TestHost host(1ms, [&] { ++ticks; });
  Event never(Event::Reset::kManual);
  EXPECT_FALSE(Wait::For(never, 50ms, Pump::kMessages));
  EXPECT_GE(ticks, 49);
  EXPECT_LE(host.runs, 2) << "it is left alone until something happens";
}

TEST(HostLoop, HasItsTurnWhileTheApartmentIsBusy) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  std::function<void()> again = [&] { own->Post(again); };
  // With a message that posts itself and a thread that calls without pause, the queues hardly run
  // empty; the host must tick all the same.
  again();
  std::atomic<bool> stops = false;
  const Thread caller([&] {
    while (!stops) own->Call([] { return S_OK; });
  });
  int ticks = 0;
  Event enough(Event::Reset::kManual);
  const TestHost host(1ms, [&] {
    if (++ticks == 10) enough.Set();
  });
  EXPECT_TRUE(Wait::For(enough, 1min, Pump::kMessages));
  stops = true;
}

// The other thread may need something that only the host's loop does.
TEST(HostLoop, RunsDuringALongCall) {
  const Apartment::Scope scope;
  TestApartment server;
  Event done(Event::Reset::kManual);
  const TestHost host(1ms, [&] {
    EXPECT_TRUE(Apartment::IsCalling());
    done.Set();
  });
  // Only the host's loop on the calling thread sets done, and it runs after the first 200 ms of
  // the call. If it didn't, the server would give up after a minute with E_FAIL.
  EXPECT_EQ(server->Call([&] { return Wait::For(done, 1min) ? S_OK : E_FAIL; }), S_OK);
  EXPECT_FALSE(Apartment::IsCalling());
}

TEST(HostLoop, MayEndWithTheApartment) {
  const Apartment::Scope scope;
  const auto host = std::make_shared<TestHost>();
  // The queued message holds the last reference, so the host is destroyed inside End, when
  // sleeper_ is already null.
  Apartment::Current()->Post([host] {});
}

TEST(HostLoop, EndsAWaitWhoseEventCameDuringAnInnerOne) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  Event outer(Event::Reset::kManual);
  Event inner(Event::Reset::kManual);
  std::unique_ptr<Thread> other;
  const TestHost host(1ms, [&] {
    if (other) return;
    other = std::make_unique<Thread>([&] {
      outer.Set();
      own->Call([] { return S_OK; });
      inner.Set();
    });
    // outer is set while this inner wait runs, so its wake-up may be used up here; the outer wait
    // must still notice the event.
    EXPECT_TRUE(Wait::For(inner, Clock::kForever, Pump::kMessages));
  });
  EXPECT_TRUE(Wait::For(outer, Clock::kForever, Pump::kMessages));
}

}  // namespace dtm
