#include <QWidget>
#include <benchmark/benchmark.h>

#include "DtmSpecific/ParameterIds.h"
#include "foundation/text/Conversions.h"
#include "frame/Workplace.h"
#include "gui/OffscreenApplication_test.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

// The online control with its main view, as a frame opens it, but on no screen.
class OpenWindow {
 public:
  OpenWindow() {
    Check(CreateObject(u"Velmor_Zemla_DTM_OnlineUI.UICtrl", control_));
    void* widget = nullptr;
    Check(control_.As<IControlWidget>()->CreateWidget(&window_, &widget));
    window_.resize(900, 700);
    static_cast<QWidget*>(widget)->resize(window_.size());
    window_.show();
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Check(control_->Init(Bstr(u"1").Get(), Bstr(MakeFunctionCall(kOnlineFunction)).Get(), workplace_.GetDtm().Get(),
                         &accepted));
    Run(std::chrono::seconds(5));  // until the device is known and its first values are there
  }
  ~OpenWindow() {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    control_->PrepareToRelease(&accepted);
  }

  void TellNewValue(ParameterId parameter) {
    constexpr auto kCode = static_cast<std::int32_t>(NotificationCode::kValueRead);
    Check(control_.As<IUpdateUI>()->UpdateUI(kCode, Variant::Of(CConversions::ToString(parameter))));
    QApplication::processEvents();
  }

  static void Run(Clock::milliseconds time) {
    Apartment::Current()->Post([] { QApplication::exit(); }, time);
    QApplication::exec();
  }

 private:
  const bool is_quiet_ = qputenv("QT_LOGGING_RULES", "default.warning=false");  // the table is for the results
  const OffscreenApplication application_;
  const Workplace workplace_{MakeCom<FrameApplication>()};
  QWidget window_;
  ComPtr<IDtmActiveXControl> control_;
};

// From the notification of a new value to its picture on the screen.
void ShowReading(benchmark::State& state) {
  OpenWindow window;
  for (auto _ : state) window.TellNewValue(ids::VAR_sensorValue_1);
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(ShowReading)->Unit(benchmark::kMillisecond);

// What an open window costs, with the DTM and the detector behind it: the processor time for a stretch of real time.
void KeepWindowOpen(benchmark::State& state) {
  OpenWindow window;
  for (auto _ : state) window.Run(std::chrono::seconds(20));
}
BENCHMARK(KeepWindowOpen)->Iterations(1)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace dtm
