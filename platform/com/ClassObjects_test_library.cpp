#include "platform/com/Apartment.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/Counter_test.h"

namespace dtm {

namespace {

class Counter : public Unknown<ICounter> {
 public:
  Counter() { const ComPtr<ICounter> handed_out(this); }

  HRESULT Add(std::int32_t number, ICounter* partner, std::int32_t* sum) override {
    sum_ += number;
    *sum = sum_;
    return partner ? partner->Add(number, nullptr, sum) : S_OK;
  }
  HRESULT CreateAnother(ICounter** counter) override {
    *counter = MakeCom<Counter>().Detach();
    return S_OK;
  }
  HRESULT StartThread(std::shared_ptr<Event> stop) override {
    const auto thread = std::make_shared<std::unique_ptr<Thread>>();
    *thread = std::make_unique<Thread>([thread, stop] {
      Wait::For(*stop, Clock::kForever);
      thread->reset();  // nobody waits for it
    });
    return S_OK;
  }
  HRESULT Post(int* served) override {
    Apartment::Current()->Post([served] { ++*served; });
    return S_OK;
  }
  HRESULT Leave(ComPtr<ICounter>& last, Event& left) override {
    last.Reset();
    left.Set();
    std::this_thread::sleep_for(Clock::milliseconds(10));
    return S_OK;
  }

 private:
  std::int32_t sum_ = 0;
};

class BrokenCounter : public Counter {
 public:
  BrokenCounter() { throw ComError(E_ACCESSDENIED, {{}, u"Test.BrokenCounter.1", u"It is broken"}); }
};

constexpr Guid kCategories[] = {ICounter::kCategory};
constexpr ClassDefinition kClasses[] = {
    {ICounter::kClassId, u"Test.Counter.1", CreateInstanceOf<Counter>, kCategories},
    {ICounter::kBrokenClassId, u"Test.BrokenCounter.1", CreateInstanceOf<BrokenCounter>},
};

}  // namespace

EXPORT_CLASSES(kClasses)

}  // namespace dtm
