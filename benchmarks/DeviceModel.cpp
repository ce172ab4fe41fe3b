#include <benchmark/benchmark.h>
#include <malloc.h>
#include <memory>
#include <vector>

#include "DeviceModel/HARTDeviceModel.h"
#include "DtmSpecific/DetectorDescription.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"

namespace dtm {

namespace {

// As many models as a frame holds of one plant.
void StartDeviceModels(benchmark::State& state) {
  SimulatedDetector detector;
  DtmStandIn dtm(detector);
  const auto start = [&] {
    return std::make_unique<CHARTDeviceModel>(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  };
  const auto first = start();  // what all models share is there from now on
  std::vector<std::unique_ptr<CHARTDeviceModel>> models;
  for (auto _ : state) {
    for (int i = 0; i < state.range(0); ++i) models.push_back(start());
    state.PauseTiming();
    const auto with_models = mallinfo2().uordblks;
    models.clear();
    state.counters["KB"] = static_cast<double>(with_models - mallinfo2().uordblks) / 1024;
    state.ResumeTiming();
  }
}
BENCHMARK(StartDeviceModels)->Arg(1)->Arg(1000)->Unit(benchmark::kMillisecond);

// The readings of both sensors over a link of 1200 bit/s: the processor's share of the time.
void ReadOverRealLink(benchmark::State& state) {
  SimulatedDetector detector;
  DtmStandIn dtm(detector);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  dtm.Access().ConnectWithStoredParameters();
  detector.SetLinkSpeed(1200);
  constexpr ParameterId kGasValue = 8;
  const auto read = [&] { model.GetCommunicationService().ReadParameter(kGasValue); };
  read();  // the first reading on a connection also asks which device answers
  for (auto _ : state) read();
}
BENCHMARK(ReadOverRealLink)->Iterations(5)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace dtm
