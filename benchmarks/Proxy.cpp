/*
 * Times a call that crosses from one apartment to another through the proxy of an interface. The
 * adder is made in the server's apartment, shared by a global interface, and then called from the
 * benchmark's own thread.
 */
#include "platform/com/Proxy.h"

#include <benchmark/benchmark.h>

#include "platform/com/Apartment_test.h"

namespace dtm {

namespace {

class IAdder : public IUnknown {
 public:
  static constexpr Guid kIid{0x5B1C5E0E, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};

  virtual HRESULT Add(std::int32_t number, std::int32_t* sum) = 0;

 protected:
  ~IAdder() = default;
};

PROXY(IAdder, Add);

class Adder : public Unknown<IAdder> {
 public:
  // Reads the sum as well as writing it, so the caller's variable carries the total on.
  HRESULT Add(std::int32_t number, std::int32_t* sum) override {
    *sum += number;
    return S_OK;
  }
};

// One call to an object of an apartment that has nothing else to do.
void CallThroughProxy(benchmark::State& state) {
  const Apartment::Scope scope;
  GlobalInterface<IAdder> shared;
  const TestApartment server;
  server->Call([&] {
    shared = GlobalInterface<IAdder>(MakeCom<Adder>().Get());
    return S_OK;
  });
  const auto adder = shared.Get();
  std::int32_t sum = 0;
  for (auto _ : state) adder->Add(1, &sum);
  // Each call adds 1, so 500 iterations must leave 500.
  if (sum != state.iterations()) state.SkipWithError("A call was lost");
}
BENCHMARK(CallThroughProxy)->UseRealTime()->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace dtm
