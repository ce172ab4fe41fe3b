/*
 * Measures the work on HART commands without a link: assembling a request, taking an answer apart,
 * and building the command index. The first two use a Detector, which joins an offline parameter
 * image with the assembler for the detector's commands.
 */
#include <benchmark/benchmark.h>

#include "DeviceModel/commands/CommandAssembler.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/ParameterTable.h"

namespace dtm {

namespace {

struct Detector {
  Detector() {
    DefineStandardHartParameters(image, nullptr);
    DefineParameters(kDetectorParameters, image, nullptr);
  }

  CCommonServices services;
  // Takes services, which must therefore be declared before it.
  CVirtualMemory image{services, u"OfflineParameters", false};
  CCommandAssembler assembler{GetDetectorCommands()};
};

// Command 18 sends tag, descriptor and date.
void AssembleRequest(benchmark::State& state) {
  const Detector detector;
  for (auto _ : state) benchmark::DoNotOptimize(detector.assembler.AssembleRequest({18, 0}, detector.image));
}
BENCHMARK(AssembleRequest);

// Command 9 brings the values of four sensors: the longest answer, with paths and groups of bits.
void DisassembleResponse(benchmark::State& state) {
  Detector detector;
  // The parentheses matter: they make a buffer of zeros with the expected length.
  const std::vector<std::uint8_t> answer(detector.assembler.GetExpectedResponseLength({9, 0}, detector.image));
  const auto request = detector.assembler.AssembleRequest({9, 0}, detector.image);
  for (auto _ : state) detector.assembler.DisassembleResponse({9, 0}, detector.image, request, answer);
}
BENCHMARK(DisassembleResponse);

void IndexCommands(benchmark::State& state) {
  for (auto _ : state) {
    // Built anew in each round, so the time covers the store as well as the selector on top of it.
    const CCommandStore store(GetDetectorCommands().GetTable());
    benchmark::DoNotOptimize(CCommandSelector(store, kDetectorParameters.groups));
  }
}
BENCHMARK(IndexCommands)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace dtm
