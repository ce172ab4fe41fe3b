#include <benchmark/benchmark.h>

#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"

namespace dtm {

namespace {

// One command over the frame's channel, with the detector's answer; the link itself takes no time.
void ExchangeOneCommand(benchmark::State& state) {
  SimulatedDetector detector;
  DtmStandIn dtm(detector);
  dtm.Channel().SetAnswers(static_cast<CommunicationChannel::Answers>(state.range(0)));
  dtm.Access().ConnectWithStoredParameters();
  CDataExchangeStatus status;
  for (auto _ : state) benchmark::DoNotOptimize(dtm.Access().DataExchange(0, status, {}));
}
BENCHMARK(ExchangeOneCommand)
    ->Arg(static_cast<int>(CommunicationChannel::Answers::kInsideTheCall))
    ->Arg(static_cast<int>(CommunicationChannel::Answers::kLater))
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace dtm
