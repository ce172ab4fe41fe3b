/*
 * Measures how long an upload and a download take against a simulated detector, and how fast a
 * data set is saved and loaded with no device at all. In a transfer, the model works through the
 * interfaces of DtmStandIn, and the requests reach the detector over a link that counts them and
 * adds up its own time. Dividing the whole time by the link's time shows what the software adds.
 */
#include <benchmark/benchmark.h>

#include "DeviceModel/HARTDeviceModel.h"
#include "DtmSpecific/DetectorDescription.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"

namespace dtm {

namespace {

// Measures the time that the link itself needs.
class TimedLink : public IHartDevice {
 public:
  TimedLink() { detector_.SetLinkSpeed(1200); }
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    const auto begin = Clock::Elapsed();
    auto answer = detector_.Exchange(command, data);
    time += Clock::Elapsed() - begin;
    ++requests;
    return answer;
  }

  Clock::milliseconds time = {};
  int requests = 0;

 private:
  SimulatedDetector detector_;
};

// An upload and a download over a slow link. The clock runs `kSpeed` times faster, so the software's own time counts
// that many times.
void Transfer(benchmark::State& state) {
  constexpr double kSpeed = 10;
  Clock::SetSpeed(kSpeed);
  TimedLink link;
  DtmStandIn dtm(link);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  const auto upload = [&] {
    return model.GetUploadService().PerformUploadFromDevice(*model.GetUploadService().PrepareUpload(u"1")).end;
  };
  const auto download = [&] {
    return model.GetDownloadService().PerformDownloadToDevice(*model.GetDownloadService().PrepareDownload(u"1")).end;
  };
  const bool is_upload = state.range(0) == 0;
  // A download needs a filled data set, so an upload runs first, outside the loop. The reset of
  // the link's figures below keeps it out of the counters.
  if (!is_upload) upload();
  for (auto _ : state) {
    link.time = {};
    link.requests = 0;
    const auto begin = Clock::Elapsed();
    const auto end = is_upload ? upload() : download();
    const auto time = Clock::Elapsed() - begin;
    if (end != CTransferResult::End::kSuccess) state.SkipWithError("The transfer failed");
    state.counters["seconds"] = std::chrono::duration<double>(time).count();
    state.counters["requests"] = link.requests;
    // 12 s in all with 10 s in the link gives 1.2; the nearer to 1, the less the software adds.
    state.counters["to_link"] = std::chrono::duration<double>(time) / std::chrono::duration<double>(link.time);
  }
  // The speed belongs to the clock, not to this benchmark, so later ones would run with it too.
  Clock::SetSpeed(1);
}
BENCHMARK(Transfer)->ArgName("download")->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kMillisecond);

void SaveDataSet(benchmark::State& state) {
  CHARTDeviceModel model(GetDetectorDescription(), {}, u"Offline", u"Online");
  for (auto _ : state) benchmark::DoNotOptimize(model.GetPersistence().GetValue());
}
BENCHMARK(SaveDataSet)->Unit(benchmark::kMicrosecond);

void LoadDataSet(benchmark::State& state) {
  CHARTDeviceModel model(GetDetectorDescription(), {}, u"Offline", u"Online");
  // Taken before the loop, so that saving is not part of the time for loading.
  const auto text = model.GetPersistence().GetValue();
  for (auto _ : state) model.GetPersistence().SetValue(text);
}
BENCHMARK(LoadDataSet)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace dtm
