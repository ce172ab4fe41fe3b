#include "platform/com/Apartment.h"

#include <gtest/gtest.h>

#include "platform/com/ComError.h"
#include "platform/com/TestApartment.h"

namespace dtm {

using namespace std::chrono_literals;

TEST(Apartment, ServesCallsThatComeBackWhileItWaits) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  const auto chain = GetLogicalThreadId();
  const auto thread = std::this_thread::get_id();
  TestApartment server;
  int depth = 0;
  EXPECT_EQ(server->Call([&] {
    EXPECT_NE(std::this_thread::get_id(), thread);
    EXPECT_EQ(GetLogicalThreadId(), chain);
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
  EXPECT_TRUE(Wait::For(returned, Clock::kForever, Pump::kCalls));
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
  std::atomic_flag is_queued;
  Thread owner([&] {
    const Apartment::Scope scope;
    apartment = Apartment::Current()->shared_from_this();
    apartment->SetHostWakeUp([&] {
      is_queued.test_and_set();
      is_queued.notify_one();
    });
    ready.Set();
    is_queued.wait(false);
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
  EXPECT_EQ(server->Call([] { return E_FAIL; }), E_FAIL);
  EXPECT_EQ(TakeErrorInfo().description, u"");
}

TEST(Apartment, ServesMessagesInTheirTimeAndWakesItsHost) {
  const Apartment::Scope scope;
  auto& apartment = *Apartment::Current();
  EXPECT_EQ(Apartment::PumpMessages(), Clock::kForever);

  std::string order;
  apartment.Post([&] { order += "late "; }, 1h);
  int woken = 0;
  apartment.SetHostWakeUp([&] { ++woken; });
  EXPECT_EQ(woken, 1) << "something was queued before";
  apartment.Post([&] { order += "now "; });
  EXPECT_EQ(woken, 2);
  const auto left = Apartment::PumpMessages();
  EXPECT_TRUE(left > 0h && left <= 1h) << left.count();

  Event done(Event::Reset::kManual);
  apartment.Post([&] { done.Set(); }, 1ms);
  EXPECT_TRUE(Wait::For(done, Clock::kForever, Pump::kMessages));
  EXPECT_EQ(order, "now ");
}

}  // namespace dtm
