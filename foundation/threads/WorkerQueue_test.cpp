/*
 * Tests the worker queue, InvokeAsync and the progress ticker, mostly with events that hold a
 * handler or a report at a known point, so that little depends on timing. Handlers write plain
 * variables on other threads, and the tests read these after Stop or an event. One typed test runs
 * the same random endings on a queue, a ticker and a thread, which share Begin and Stop. Another
 * unloads a library while its threads run.
 */
#include "foundation/threads/WorkerQueue.h"

#include <atomic>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <random>

#include "foundation/errors/LogCapture_test.h"
#include "foundation/threads/InvokeAsync.h"
#include "foundation/threads/NoMoreThreads_test.h"
#include "foundation/threads/ProgressTicker.h"
#include "platform/System.h"
#include "platform/com/Library_test.h"
#include "platform/com/Unknown.h"

namespace dtm {

using namespace std::chrono_literals;
using Threading::CWorkerQueue;

namespace {

std::unique_ptr<char> Item(char name) { return std::make_unique<char>(name); }

// A queue whose handler writes down the items, and can be held up inside the item '0'.
class WorkerQueue : public testing::Test {
 protected:
  void Start() {
    queue_.Start([this](char& item) {
      if (item == '0') {
        busy_.Set();
        Wait::For(go_on_, Clock::kForever);
      }
      // Written down before '!' raises, so the failing item shows up in the result too.
      served_ += item;
      if (item == '!') throw std::runtime_error("a handler that fails");
      if (item == '+') queue_.PushBack(Item('p'));
      if (item == 'p') pushed_by_handler_.Set();
    });
  }
  // On return the thread is inside '0', which has left the queue. Items pushed now stay until
  // go_on_ is set.
  void Hold() {
    queue_.PushBack(Item('0'));
    Wait::For(busy_, Clock::kForever);
  }

  // Resets itself, so that a test can hold the queue a second time.
  Event busy_{Event::Reset::kAutomatic};
  Event go_on_{Event::Reset::kAutomatic};
  Event pushed_by_handler_{Event::Reset::kAutomatic};
  std::string served_;
  // Declared last and so destroyed first: its thread has ended before the events and the text go.
  CWorkerQueue<char> queue_;
};

}  // namespace

TEST_F(WorkerQueue, ServesInOrderAndDrainsWhenItStops) {
  auto refused = Item('r');
  EXPECT_FALSE(queue_.PushBack(std::move(refused)));
  EXPECT_TRUE(refused) << "a refused item stays with the caller";

  // The second round starts the same queue again. The text is not cleared, so it holds both
  // rounds.
  for (const auto* expected : {"0ZX!Y", "0ZX!Y0ZX!Y"}) {
    Start();
    Hold();
    for (const char item : {'X', '!', 'Y'}) queue_.PushBack(Item(item));
    queue_.PushFront(Item('Z'));
    // X, !, Y and the Z in front of them. The '0' is being served and no longer counts.
    EXPECT_EQ(queue_.GetCount(), 4u);
    go_on_.Set();
    queue_.Stop(Pump::kNothing);
    EXPECT_EQ(served_, expected);
    EXPECT_FALSE(queue_.IsRunning());
  }
}

TEST_F(WorkerQueue, RefusesItemsWhenItsThreadCanNotStart) {
  {
    const NoMoreThreads none;
    // The failed start must leave the queue as it was, or the Start below would have no effect.
    EXPECT_THROW(Start(), std::runtime_error);
    EXPECT_FALSE(queue_.IsRunning());
    EXPECT_FALSE(queue_.PushBack(Item('a')));
  }
  Start();
  EXPECT_TRUE(queue_.PushBack(Item('b')));
  queue_.Stop(Pump::kNothing);
  EXPECT_EQ(served_, "b");
}

TEST_F(WorkerQueue, DropsWhatIsRemovedFirst) {
  Start();
  Hold();
  for (const char item : {'a', 'b', '+'}) queue_.PushBack(Item(item));
  EXPECT_EQ(queue_.RemoveIf([](const char& item) { return item == 'b'; }), 1u);
  go_on_.Set();
  // Stop refuses new items from its beginning, so 'p' has to be in the queue before it is called.
  Wait::For(pushed_by_handler_, Clock::kForever);
  queue_.Stop(Pump::kMessages);
  EXPECT_EQ(served_, "0a+p");
}

TEST(WorkerQueueItems, MayAskTheQueueWhenTheyEnd) {
  using Item = std::shared_ptr<void>;
  Event busy(Event::Reset::kManual);
  Event go_on(Event::Reset::kManual);
  CWorkerQueue<Item> queue;
  queue.Start([&](Item&) {
    busy.Set();
    Wait::For(go_on, Clock::kForever);
  });
  queue.PushBack(std::make_unique<Item>());
  Wait::For(busy, Clock::kForever);
  // A count that the queue can't have here, so the 0 below shows that the deleter ran.
  std::size_t left = 7;
  // A shared_ptr made with a deleter calls it even for a null pointer. This one asks for the
  // count, which takes the queue's mutex, so RemoveIf must not hold that mutex when it destroys
  // the item.
  queue.PushBack(std::make_unique<Item>(nullptr, [&](void*) { left = queue.GetCount(); }));
  EXPECT_EQ(queue.RemoveIf([](const Item&) { return true; }), 1u);
  EXPECT_EQ(left, 0u);
  // Without this, the destructor of the queue would wait forever for the handler.
  go_on.Set();
}

namespace {

using Work = std::function<void()>;

// A queue, a ticker and a thread, each of which does some work on a thread of its own.
struct QueueAtWork {
  explicit QueueAtWork(const Work& own_work) : work(own_work) {
    queue.Start([own_work](char&) { own_work(); });
  }
  void Begin() {
    for (const char item : {'a', 'b', 'c'}) queue.PushBack(Item(item));
  }
  void Stop(Pump pump) { queue.Stop(pump); }

  // A second copy beside the handler's, so that what the work captures lives until both the object
  // and its thread have let go of it.
  const Work work;
  CWorkerQueue<char> queue;
};

struct TickerAtWork {
  explicit TickerAtWork(const Work& work) : ticker([work](auto...) { work(); }) {}
  void Begin() { ticker.RunSteps(0ms, 1, u""); }
  void Stop(Pump pump) { ticker.Stop(pump); }

  CProgressTicker ticker;
};

struct ThreadAtWork {
  explicit ThreadAtWork(const Work& own_work)
      : work(own_work), thread([own_work, begin = begin] {
          // The work must not run before the test has stored the object in `known`, which happens
          // after the construction.
          Wait::For(*begin, Clock::kForever);
          own_work();
        }) {}
  void Begin() { begin->Set(); }
  void Stop(Pump pump) { thread.Join(pump); }

  const Work work;
  // Declared before `thread`, whose function copies it during construction. It is shared because
  // the object may be destroyed while that function still runs.
  const std::shared_ptr<Event> begin = std::make_shared<Event>(Event::Reset::kManual);
  Thread thread;
};

template <typename AtWork>
class ThreadThatEnds : public testing::Test {};

using AllAtWork = testing::Types<QueueAtWork, TickerAtWork, ThreadAtWork>;
TYPED_TEST_SUITE(ThreadThatEnds, AllAtWork);

}  // namespace

// The object's own work, calls from that work, messages and another thread stop the object at the same time. Whichever
// holds it last destroys it.
TYPED_TEST(ThreadThatEnds, IsEndedFromAllSides) {
  const Apartment::Scope scope;
  const auto own = Apartment::Current()->shared_from_this();
  // The default seed gives the same sequence of choices in each run. Only the interleaving of the
  // threads differs.
  std::minstd_rand random;
  for (int i = 0; i < 500; ++i) {
    std::weak_ptr<TypeParam> known;
    std::atomic<bool> is_over = false;
    int calls = 0;  // calls that the work waits for
    const auto stop = [&](const std::shared_ptr<TypeParam>& object, Pump pump) {
      object->Stop(pump);
      // While the work waits for a call on this thread, Stop returns before the work is done, so
      // only a stop outside such calls proves the end.
      if (calls == 0) is_over = true;
    };
    const auto call = [&, pumps = random() % 2 == 0] {
      ++calls;
      // Lets a posted stop run inside the call, while the work waits for it.
      if (pumps) Apartment::PumpMessages();
      if (const auto object = known.lock()) object->Stop(Pump::kMessages);
      --calls;
      return S_OK;
    };
    Event all_gone(Event::Reset::kManual);
    // Sets all_gone when the last copy of the work is destroyed, and with it the object and its
    // thread's function are done.
    std::shared_ptr<void> held(nullptr, [&](void*) { all_gone.Set(); });
    // Of the four kinds, 0 only checks, 1 stops its own object, and 2 and 3 have this thread stop
    // it. `itself` may be the last holder, so the object can be destroyed on its own thread.
    auto object = std::make_shared<TypeParam>([&, kind = random() % 4, held = std::move(held)] {
      EXPECT_FALSE(is_over);
      const auto itself = known.lock();
      if (kind == 1 && itself) itself->Stop(Pump::kCalls);
      if (kind > 1) own->Call(call);
      EXPECT_FALSE(is_over);
    });
    known = object;
    object->Begin();
    for (const auto pump : {Pump::kMessages, Pump::kCalls}) {
      if (random() % 2) own->Post([&stop, object, pump] { stop(object, pump); });
    }
    // Holds the object even when it does not stop it, and so may be the one that destroys it.
    const Thread other([object, stops = random() % 2 == 0] {
      if (stops) object->Stop(Pump::kNothing);
    });
    if (random() % 2) stop(object, Pump::kMessages);
    object.reset();
    // The lambdas refer to locals of this round, so it can't end sooner. The pump serves the calls
    // that the work waits for and the posted stops.
    Wait::For(all_gone, Clock::kForever, Pump::kMessages);
  }
}

TEST(ThreadsOfALibrary, KeepItLoaded) {
  const auto path = GetModuleDirectory(&living_objects) / "libThreads_test_library.so";
  const auto call = [](const LibraryPin& library, const char* name) {
    reinterpret_cast<void (*)()>(dlsym(library.get(), name))();
  };
  for (const auto* start : {"StartQueue", "StartTicker"}) {
    // The pin is a temporary that ends with this statement. What keeps the library loaded
    // afterwards has to come from the thread that it started.
    call(LoadLibrary(path), start);
    FreeUnusedLibraries();
    ASSERT_TRUE(IsLoaded(path)) << start;
    // The library is still loaded, so this reaches the same queue and ticker. Resetting the one
    // that was not started has no effect.
    call(LoadLibrary(path), "Stop");
    while (IsLoaded(path)) FreeUnusedLibraries();  // the thread that made the last report may still be ending itself
  }
}

TEST(InvokeAsync, LogsWhatTheFunctionRaisesAndLeavesItsThreadClean) {
  LogCapture log;
  Event gone(Event::Reset::kManual);
  std::shared_ptr<Apartment> apartment;
  std::shared_ptr<void> held(nullptr, [&](void*) { gone.Set(); });
  InvokeAsync([&apartment, held = std::move(held)] {
    apartment = Apartment::Current()->shared_from_this();
    throw std::runtime_error("fails");
  });
  EXPECT_TRUE(Wait::For(gone, Clock::kForever));
  while (apartment->Post([] {})) std::this_thread::yield();
  EXPECT_EQ(log.Take(), std::vector<std::string>{"1 C++ Exception|fails"});
}

// A call that stands in a dialog keeps its thread, and nobody triggers the next one.
TEST(InvokeAsync, GoesOnWhenThreadsCanStartAgain) {
  const CReadyThreads ready;
  // Shared, because the first function may still be returning from its wait when the test ends.
  const auto answer = std::make_shared<Event>(Event::Reset::kManual);
  Event is_urgent_done(Event::Reset::kManual), is_done(Event::Reset::kManual);
  {
    const NoMoreThreads none;
    Event is_open(Event::Reset::kManual);
    InvokeAsync([&is_open, answer] {
      is_open.Set();
      Wait::For(*answer, Clock::kForever);
    });
    Wait::For(is_open, Clock::kForever);
    InvokeAsync([&] { is_done.Set(); });
    // Asked for later than the function above, yet served first, on the thread that is kept for
    // urgent ones.
    InvokeAsync([&] { is_urgent_done.Set(); }, {}, Urgency::kUrgent);
    EXPECT_TRUE(Wait::For(is_urgent_done, Clock::kForever));
    EXPECT_FALSE(Wait::For(is_done, 50ms));
  }
  // The first function still has its thread and nobody calls InvokeAsync again, so the waiting
  // function must go on by itself.
  EXPECT_TRUE(Wait::For(is_done, Clock::kForever));
  answer->Set();
}

TEST(ProgressTicker, StepsRoundUntilItIsStopped) {
  std::vector<int> reports;
  Event enough(Event::Reset::kManual);
  CProgressTicker ticker([&](std::u16string_view, std::uint16_t percent, bool show) {
    // A negative number marks a report with `show` false, so -100 is the last one.
    reports.push_back(show ? percent : -percent);
    if (reports.size() == 7) enough.Set();
  });
  ticker.Stop(Pump::kNothing);
  EXPECT_THROW(ticker.RunSteps(1ms, 101, u""), CBaseException);
  EXPECT_TRUE(ticker.RunSteps(1ms, 30, u""));
  EXPECT_FALSE(ticker.RunSteps(1ms, 30, u""));
  Wait::For(enough, Clock::kForever);
  ticker.Stop(Pump::kNothing);
  EXPECT_EQ(reports.back(), -100);
  // More reports may come between the seventh and the stop, so only the first seven are compared.
  reports.resize(7);
  EXPECT_EQ(reports, (std::vector<int>{0, 30, 60, 90, 100, 30, 60}));

  reports.clear();
  EXPECT_TRUE(ticker.RunSteps(1h, 30, u""));
  ticker.Stop(Pump::kNothing);
  // Stop neither waits for the hour nor skips the 0 when it comes before the first report.
  EXPECT_EQ(reports, (std::vector<int>{0, -100}));
}

TEST(ProgressTicker, IsSilentAfterAReportThatEndsIt) {
  int reports = 0;
  std::unique_ptr<CProgressTicker> ticker;
  Event gone(Event::Reset::kManual);
  const auto end = [&](void*) { gone.Set(); };
  ticker = std::make_unique<CProgressTicker>([&, held = std::shared_ptr<void>(nullptr, end)](auto...) {
    if (++reports == 2) ticker.reset();
  });
  ticker->RunSteps(1ms, 1, u"");
  // Fires when the ticker's and the run's copies of the report are gone, after which no third
  // report can come.
  Wait::For(gone, Clock::kForever);
  EXPECT_EQ(reports, 2);
}

TEST(ProgressTicker, RisesWithTheTimeToItsEnd) {
  std::vector<int> reports;
  Event ended(Event::Reset::kManual);
  CProgressTicker ticker([&](std::u16string_view, std::uint16_t percent, bool) { reports.push_back(percent); });
  EXPECT_TRUE(ticker.RunTimed(2ms, 10ms, u"", [&] { ended.Set(); }));
  EXPECT_TRUE(Wait::For(ended, Clock::kForever));
  // `on_end` runs before the last report, so the test must still wait for the 100.
  ticker.Stop(Pump::kNothing);
  // How many reports come depends on the timing, so only their order, the first and the last are
  // checked.
  EXPECT_TRUE(std::is_sorted(reports.begin(), reports.end()));
  EXPECT_EQ(reports.front(), 0);
  EXPECT_EQ(reports.back(), 100);
}

}  // namespace dtm
