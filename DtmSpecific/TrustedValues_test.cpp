#include <gtest/gtest.h>
#include <set>

#include "DeviceModel/HARTDeviceModel.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "foundation/errors/LogCapture.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"
#include "platform/Format.h"

namespace dtm {

// Several threads read and write a detector over a link on which everything goes wrong.

TEST(TrustedValues, AreTheDetectorsOwnWhateverHappensOnTheLink) {
  constexpr int kThreads = 4;
  constexpr int kRounds = 100;
  constexpr int kSteps = 10;
  const LogCapture log(0);
  Clock::SetSpeed(100);
  BadLink link;
  DtmStandIn dtm(link);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  auto& service = model.GetCommunicationService();
  const auto& device = model.GetDevice();

  Truth truth(link.detector);
  std::vector<ParameterId> readable, settings;
  std::map<ParameterId, std::set<std::u16string>> possible;  // what the detector may hold, in hexadecimal digits
  const auto& at_first = truth.Read();
  for (const auto id : device.upload) {
    if (!device.selector.HasReadCommand(id)) continue;
    readable.push_back(id);
    possible[id] = {CConversions::ByteArrayToString(at_first.GetPrimitiveParameter(id).GetRawValue())};
    const bool starts_something = id == ids::VAR_sensorCalMode_1 || id == ids::VAR_sensorCalMode_2;
    if (device.selector.HasWriteCommand(id) && !kMoving.contains(id) && !starts_something) settings.push_back(id);
  }

  std::atomic<int> reads = 0;
  std::atomic<int> writes = 0;
  const auto write = [&](ParameterId id, Random& random) {
    const auto& parameter = model.GetParameters().GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(id);
    const auto value = parameter.ReadEntry(Entry(parameter, random)).value;
    auto& held = possible.at(id);
    const auto before = held;
    held.insert(CConversions::ByteArrayToString(value));  // also when no answer comes, it may have arrived
    const auto result = service.WriteParameter(id, value, false);
    if (result.end == CParameterResult::End::kRefused) held = before;
    if (!result.IsDone()) return;
    held = {CConversions::ByteArrayToString(value)};
    ++writes;
  };
  const auto exchange_detector = [&](bool is_other) {
    dtm.Access().ObtainOwnership(0xFFFFFFFF);
    dtm.Channel().LoseConnection();
    link.is_other = is_other;
    dtm.Access().ReleaseOwnership();
  };
  const auto step = [&](std::uint32_t thread, Random& random) {
    const auto id = readable[random.Below(static_cast<std::uint32_t>(readable.size()))];
    switch (random.Below(thread == 0 ? 10 : 8)) {
      case 0:
        return dtm.Channel().LoseConnection();
      case 1:
        model.GetCommandService().SendCommand(device.selector.GetCommandIdentifierForParameterRead(id));
        return;
      case 2:
      case 3:
      case 4: {
        // Each setting belongs to one thread, but not each command.
        const auto count = static_cast<std::uint32_t>(settings.size()) / kThreads;
        return write(settings[random.Below(count) * kThreads + thread], random);
      }
      case 9:
        return exchange_detector(!link.is_other);
      default:
        reads += service.ReadParameter(id).IsDone();
    }
  };

  for (int round = 0; round < kRounds && !testing::Test::HasFailure(); ++round) {
    {
      std::vector<std::unique_ptr<Thread>> threads;
      for (std::uint32_t thread = 0; thread < kThreads; ++thread) {
        threads.push_back(std::make_unique<Thread>([&, thread] {
          Random random(static_cast<std::uint32_t>(round) * kThreads + thread);
          for (int i = 0; i < kSteps; ++i) {
            try {
              step(thread, random);
            } catch (const CBaseException&) {
              // The user was told.
            }
          }
        }));
      }
    }
    const auto& held = truth.Read();
    const auto shown = model.GetParameters().GetVirtualMemory(kOnlineImage);
    for (const auto id : readable) {
      const auto& own = held.GetPrimitiveParameter(id);
      const auto& value = shown->GetPrimitiveParameter(id);
      if (kMoving.contains(id)) continue;
      EXPECT_TRUE(possible.at(id).contains(CConversions::ByteArrayToString(own.GetRawValue())))
          << ToUtf8(own.GetName()) << " holds what nobody wrote";
      if (!value.IsUpToDate()) continue;
      EXPECT_EQ(value.GetEngineeringValue(), own.GetEngineeringValue()) << ToUtf8(own.GetName());
      const auto unit = value.GetUnitText();
      EXPECT_TRUE(unit.empty() || unit == own.GetUnitText()) << ToUtf8(own.GetName()) << " in " << ToUtf8(unit);
    }
    for (const auto id : {ids::VAR_sensorValue_1, ids::VAR_sensorValue_2}) {
      const auto& reading = shown->GetPrimitiveParameter(id);
      EXPECT_TRUE(!reading.IsUpToDate() || std::abs(reading.GetValueWrapper().GetFloat() - 3) <= 3);
    }
  }
  Clock::SetSpeed(1);
  EXPECT_GT(reads, 100);
  EXPECT_GT(writes, 100);
}

}  // namespace dtm
