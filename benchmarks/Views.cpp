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
class DetectorViews : public benchmark::Fixture {
 public:
  DetectorViews() {
    const auto texts = GetModuleDirectory(&living_objects) / "NLS/Language.xml";
    GetLanguageSupport().SetLanguageFromFile(texts, u"1033", false);
  }

 protected:
  CHARTDeviceModel model_{GetDetectorDescription(), {}, kOfflineControl, kOnlineControl};
  const CUIServiceBase& ui_ = model_.GetUIService();
};

BENCHMARK_F(DetectorViews, WriteWholeLayout)(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(ui_.GetLayoutDescription(kAllUsers, kOnlineControl, kOnlineImage));
}

// The argument is the largest view: all lamps of both sensors.
BENCHMARK_DEFINE_F(DetectorViews, WriteValues)(benchmark::State& state) {
  const auto view = static_cast<std::uint32_t>(state.range(0));
  for (auto _ : state) {
    benchmark::DoNotOptimize(ui_.GetViewData(kAllUsers, kOnlineControl, kOnlineImage, view));
  }
}
BENCHMARK_REGISTER_F(DetectorViews, WriteValues)->Arg(1005012)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace dtm
