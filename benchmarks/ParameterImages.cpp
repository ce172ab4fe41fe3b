/*
 * Measures what the detector's online and offline parameter images cost in memory and time, and
 * how long a search by id takes. Images builds both in its constructor, as each benchmark needs
 * them.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/ParameterTable.h"
#include "DtmSpecific/ParameterTable.h"

namespace dtm {

namespace {

// What one device model holds of the detector's parameters.
struct Images {
  Images() {
    for (auto* image : {&online, &offline}) {
      // Only the online image gets the services here; the offline one is defined with null.
      auto* names = image->IsOnline() ? &services : nullptr;
      DefineStandardHartParameters(*image, names);
      DefineParameters(kDetectorParameters, *image, names);
    }
    offline.BeginEdit();
  }

  CCommonServices services;
  CVirtualMemory online{services, u"OnlineParameters", true};
  CVirtualMemory offline{services, u"OfflineParameters", false};
};

void BuildParameterImages(benchmark::State& state) {
  const Images first;  // texts that all instances share are kept from here on
  // Taken after the first pair exists, so the difference counts only what a further pair adds.
  const auto before = mallinfo2().uordblks;
  const Images second;
  state.counters["bytes"] = static_cast<double>(mallinfo2().uordblks - before);
  for (auto _ : state) {
    const Images images;
    benchmark::DoNotOptimize(&images.online);
  }
}
BENCHMARK(BuildParameterImages)->Unit(benchmark::kMicrosecond);

void FindParameter(benchmark::State& state) {
  const Images images;
  ParameterId id = 4;
  for (auto _ : state) {
    benchmark::DoNotOptimize(images.online.FindParameter(id));
    // Walks through the ids 4 to 543 and starts again, so the searches do not repeat one id.
    id = id < 543 ? id + 1 : 4;
  }
}
BENCHMARK(FindParameter);

}  // namespace

}  // namespace dtm
