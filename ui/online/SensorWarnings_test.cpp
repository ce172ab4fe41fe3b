#include <array>

#include "ui/OnlineControl_test.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kLimit = std::chrono::seconds(45);

// Begins with a detector at a slow link, whose sensors measure.
class SensorWarnings : public OnlineControl {
 protected:
  SensorWarnings() {
    Clock::SetSpeed(20);
    workplace_.GetDetector().SetLinkSpeed(1200);
    Open();
    EXPECT_TRUE(WaitUntil([&] { return GetReading() > 0; }));
    Pass(std::chrono::seconds(20));
  }
  ~SensorWarnings() override { Close(); }

  // Returns the part of the time in which the condition was true.
  template <typename Condition>
  static double Watch(Clock::milliseconds time, Condition condition) {
    int looks = 0, hits = 0;
    for (const auto begin = Clock::Elapsed(); Clock::Elapsed() - begin < time; ++looks) {
      WaitALittle();
      hits += condition();
    }
    return static_cast<double>(hits) / looks;
  }
  static void Pass(Clock::milliseconds time) {
    Watch(time, [] { return true; });
  }
  // Waits until the warning shows below the views, or is gone. Returns false when that takes too long.
  bool WaitForWarning(const char* text, bool is_there) {
    const auto begin = Clock::Elapsed();
    return WaitUntil([&] {
             const auto labels = widget_->findChildren<QLabel*>();
             return is_there ==
                    std::ranges::any_of(labels, [&](const auto* label) { return label->text().contains(text); });
           }) &&
           Clock::Elapsed() - begin <= kLimit;
  }
};

}  // namespace

// Somebody calibrates a sensor, or switches it off, at the detector's panel, while a view shows no sensor.
TEST_F(SensorWarnings, ShowBelowAnyView) {
  constexpr auto kCalibrated = "Sensor 1 may not be measuring gas";
  constexpr auto kOff = "Sensor 2 is switched off";
  auto& detector = workplace_.GetDetector();
  for (const auto* view : {"Clock", "Relays", "Calibration"}) {
    ShowView(view);
    detector.Exchange(192, std::array<std::uint8_t, 2>{0, 4});
    EXPECT_TRUE(WaitForWarning(kCalibrated, true)) << view;
    detector.Exchange(181, std::array<std::uint8_t, 2>{1, 0});
    EXPECT_TRUE(WaitForWarning(kOff, true)) << view;
    detector.Exchange(193, std::array<std::uint8_t, 1>{0});
    EXPECT_TRUE(WaitForWarning(kCalibrated, false)) << view;
    detector.Exchange(181, std::array<std::uint8_t, 2>{1, 1});
    EXPECT_TRUE(WaitForWarning(kOff, false)) << view;
  }
}

// After a lost connection, the detector tells its readings, and refuses its settings as busy.
TEST_F(SensorWarnings, HoldUpNoReading) {
  workplace_.GetDetector().SetBusy(1'000'000);
  workplace_.GetChannel().LoseConnection();
  EXPECT_LT(Watch(std::chrono::minutes(4), [&] { return GetReading() == 0; }), 0.2);
}

}  // namespace dtm
