/*
 * Times two texts that the UI service writes for the online control: its layout and the values of
 * one view. The model and the language are set up before the loop, so they do not count.
 */
#include <benchmark/benchmark.h>

#include "DeviceModel/HARTDeviceModel.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/MenuTable.h"
#include "foundation/LanguageSupport.h"
#include "platform/System.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

// What a control waits for before it can show anything, and then for the values of a view.
struct DetectorViews {
  // Runs after the members below are made, so the model exists before the language file is read.
  DetectorViews() {
    const auto texts = GetModuleDirectory(&living_objects) / "NLS/Language.xml";
    GetLanguageSupport().SetLanguageFromFile(texts, u"1033", false);
  }

  CHARTDeviceModel model{GetDetectorDescription(), {}, kOfflineControl, kOnlineControl};
  // Refers into the model, which must therefore be declared first.
  const CUIServiceBase& ui = model.GetUIService();
};

void WriteWholeLayout(benchmark::State& state) {
  const DetectorViews views;
  for (auto _ : state) benchmark::DoNotOptimize(views.ui.GetLayoutDescription(kAllUsers, kOnlineControl, kOnlineImage));
}
BENCHMARK(WriteWholeLayout)->Unit(benchmark::kMicrosecond);

void WriteValues(benchmark::State& state) {
  constexpr std::uint32_t kLampsOfBothSensors = 1005012;  // the largest view
  const DetectorViews views;
  for (auto _ : state) {
    benchmark::DoNotOptimize(views.ui.GetViewData(kAllUsers, kOnlineControl, kOnlineImage, kLampsOfBothSensors));
  }
}
BENCHMARK(WriteValues)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace dtm
