/*
 * Drives the state machine through accepted and refused moves, then checks which calls some states
 * allow, the order of the news, and changes from two threads. Observer records each change as text
 * and ErrorOf turns a CBaseException into text, so the expectations are plain strings.
 */
#include "dtm/state/DTMStateMachine.h"

#include <gtest/gtest.h>
#include <thread>

#include "foundation/errors/BaseException.h"
#include "foundation/errors/LogCapture_test.h"

namespace dtm {

namespace {

using enum DtmState;

class Observer : public IStateObserver {
 public:
  void OnStateChanged(DtmState previous, DtmState state, std::u16string_view details) override {
    // The text is recorded before on_change runs, so a throw from there loses nothing. A move from
    // ExistingCreated to Running with the details "!" becomes "ExistingCreated-Running!".
    changes.push_back(ToUtf8(GetStateName(previous)) + "-" + ToUtf8(GetStateName(state)) + ToUtf8(details));
    if (on_change) on_change(state);
  }

  std::vector<std::string> changes;
  std::function<void(DtmState)> on_change;
};

template <typename Operation>
std::string ErrorOf(Operation operation) try {
  operation();
  return "none";
} catch (const CBaseException& error) {
  return std::to_string(error.GetCode()) + " " + ToUtf8(error.GetDetails());
}

}  // namespace

TEST(DTMStateMachine, LeadsThroughTheLifeOfADtm) {
  const struct {
    std::vector<DtmState> way;
    DtmState refused;
    const char* error;
  } cases[] = {
      {{kNewCreated, kNewEnabled, kRunning, kConfigured, kCommunicationSet, kGoingOnline, kOnline, kGoingOffline,
        kCommunicationSet, kConfigured, kDestroyed, kZombie},
       kNewCreated,
       "518 Zombie -> NewCreated"},
      {{kExistingCreated, kRunning}, kZombie, "518 Running -> Zombie"},
      {{kNewCreated, kNewEnabled, kZombie}, kExistingCreated, "518 Zombie -> ExistingCreated"},
      {{kExistingCreated, kRunning, kConfigured, kCommunicationSet, kGoingOnline, kOnline, kCommunicationSet},
       kOnline,
       "518 CommunicationSet -> Online"},
  };
  for (const auto& test : cases) {
    CDTMStateMachine machine({});
    for (const auto state : test.way) machine.SetState(state);
    EXPECT_EQ(ErrorOf([&] { machine.SetState(test.refused); }), test.error);
    // A refused move throws before the state is touched, so the machine still stands at the end of
    // the way.
    EXPECT_EQ(machine.GetState(), test.way.back());
  }
}

TEST(DTMStateMachine, AllowsTheCallsThatFitTheState) {
  using enum DtmCondition;
  CDTMStateMachine machine({});
  machine.SetState(kExistingCreated);
  machine.SetState(kRunning);
  EXPECT_EQ(ErrorOf([&] { machine.VerifyCondition(kConfig); }), "none");
  EXPECT_EQ(ErrorOf([&] { machine.VerifyCondition(kPrepareToRelease); }), "525 IDtm::PrepareToRelease [State:Running]");
  EXPECT_EQ(ErrorOf([&] { machine.VerifyCondition(kPersistSave); }), "525 IPersistXXX::Save [State:Running]");

  for (const auto state : {kConfigured, kCommunicationSet, kGoingOnline, kOnline}) machine.SetState(state);
  EXPECT_EQ(ErrorOf([&] { machine.VerifyCondition(kDeviceWrite); }), "none");
  EXPECT_EQ(ErrorOf([&] { machine.VerifyCondition(kConfig); }), "525 IDtm::Config [State:Online]");

  for (const auto state : {kCommunicationSet, kConfigured, kZombie}) machine.SetState(state);
  EXPECT_EQ(ErrorOf([&] { machine.VerifyCondition(kPersistLoad); }), "525 IPersistXXX::Load [State:Zombie]");
}

TEST(DTMStateMachine, TellsAllObserversInOrderWhateverOneOfThemDoes) {
  LogCapture log;
  Observer first, second;
  CDTMStateMachine machine({&first, &second});
  first.on_change = [&](DtmState state) {
    // This nested call only queues its change. It is told once the second observer has heard of
    // Running, so both lists keep the same order.
    if (state == kRunning) machine.SetState(kConfigured);
    throw std::runtime_error("broken");
  };
  machine.SetState(kExistingCreated);
  // Setting the present state is no change and tells nobody, hence three entries below and not
  // four.
  machine.SetState(kExistingCreated);
  machine.SetState(kRunning, u"!");
  const std::vector<std::string> all = {"Up-ExistingCreated", "ExistingCreated-Running!", "Running-Configured"};
  EXPECT_EQ(first.changes, all);
  EXPECT_EQ(second.changes, all);
  // The first observer throws at each of the three changes. Each throw is logged once and does not
  // keep the news from the second observer.
  EXPECT_EQ(log.Take(), std::vector<std::string>(3, "1 C++ Exception|broken"));
}

// Two threads change the state as they can; what the observer hears is one unbroken chain.
TEST(DTMStateMachine, KeepsTheOrderOfChangesFromSeveralThreads) {
  Observer observer;
  CDTMStateMachine machine({&observer});
  for (const auto state : {kExistingCreated, kRunning, kConfigured, kCommunicationSet}) machine.SetState(state);
  const auto change = [&] {
    for (int i = 0; i < 5000; ++i) {
      // The remainders 0, 1 and 2 mean going online, online and back. The threads interfere, so a
      // move may be refused; ErrorOf catches that error, which would end the program if it left
      // the thread function.
      ErrorOf([&] { machine.SetState(i % 3 == 0 ? kGoingOnline : i % 3 == 1 ? kOnline : kCommunicationSet); });
    }
  };
  std::thread other(change);
  change();
  other.join();

  std::string state = "Up";
  // A thread that tells leaves SetState only when the queue is empty, so the list is complete
  // after the join. Each text must begin with the state that ended the one before:
  // "Up-ExistingCreated", then "ExistingCreated-Running".
  for (const auto& text : observer.changes) {
    ASSERT_EQ(text.substr(0, text.find('-')), state);
    state = text.substr(text.find('-') + 1);
  }
  // The four moves made before the threads start would pass the loop above by themselves.
  EXPECT_GT(observer.changes.size(), 100u);
}

}  // namespace dtm
