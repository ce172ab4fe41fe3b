/*
 * Checks that whatever the online image marks as current agrees with the simulated detector. Each
 * test reaches the detector in two ways, through the device model and through a Truth built on the
 * detector itself, and compares the results. The first test lets several threads work over a poor
 * link, the second exchanges and restarts detectors, and the third runs each command that does
 * more than read. Values that are not current are passed over, so a model that never showed
 * anything would pass; the minimum counts at the end of each test rule that out.
 */
#include <array>
#include <gtest/gtest.h>
#include <map>
#include <set>

#include "DeviceModel/HARTDeviceModel.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"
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
    // Every entry is made here, before the threads start. Later they only look entries up and
    // change the set of a setting of their own, so the map needs no lock.
    possible[id] = {CConversions::ByteArrayToString(at_first.GetPrimitiveParameter(id).GetRawValue())};
    const bool starts_something = id == ids::VAR_sensorCalMode_1 || id == ids::VAR_sensorCalMode_2;
    if (device.selector.HasWriteCommand(id) && !kMoving.contains(id) && !starts_something) settings.push_back(id);
  }

  std::atomic<int> reads = 0;
  std::atomic<int> writes = 0;
  const auto write = [&](ParameterId id, Random& random) {
    // The image is held only inside this lambda. The write below starts with nothing but the new
    // value.
    const auto value = [&] {
      const auto image = model.GetParameters().GetVirtualMemory(kOnlineImage);
      const auto& parameter = image->GetPrimitiveParameter(id);
      return parameter.ReadEntry(TypeValue(parameter, random)).value;
    }();
    // Suppose the detector holds 00 and 01 is written. During the write both are possible. If it
    // is refused, only 00 remains; if it is done, only 01. Without a clear answer, or after an
    // exception, both stay possible until a later write succeeds.
    auto& held = possible.at(id);
    const auto before = held;
    held.insert(CConversions::ByteArrayToString(value));  // also without an answer, the value may have arrived
    const auto result = service.WriteParameter(id, value, false);
    if (result.end == CParameterResult::End::kRefused) held = before;
    if (!result.IsDone()) return;
    held = {CConversions::ByteArrayToString(value)};
    ++writes;
  };
  // Ownership is held over both steps, so that no other thread can connect again between the loss
  // of the connection and the exchange.
  const auto exchange_detector = [&](bool is_other) {
    dtm.Access().ObtainOwnership(0xFFFFFFFF);
    dtm.Channel().LoseConnection();
    link.is_other = is_other;
    dtm.Access().ReleaseOwnership();
  };
  const auto step = [&](std::uint32_t thread, Random& random) {
    const auto id = readable[random.Below(static_cast<std::uint32_t>(readable.size()))];
    // Only thread 0 can draw 8 or 9, so only one thread ever exchanges the detector and changes
    // `is_other`. Draws 5 to 8 read a value.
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
        // Gives each thread every fourth setting, so no two threads write the same one or touch
        // the same set in `possible`. With 10 settings `count` is 2: thread 1 writes numbers 1 and
        // 5, and numbers 8 and 9 are not written at all.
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
        // `thread` is copied because the loop variable changes while the threads run.
        threads.push_back(std::make_unique<Thread>([&, thread] {
          // The seed differs for each round and thread: round 2 and thread 3 give 11.
          Random random(static_cast<std::uint32_t>(round) * kThreads + thread);
          for (int i = 0; i < kSteps; ++i) {
            // Caught around each step, so that a thread goes on with its remaining steps after a
            // loss of the connection.
            try {
              step(thread, random);
            } catch (const CBaseException&) {
              // The user was told.
            }
          }
        }));
      }
    }
    // Read only after the block above has destroyed the threads, since `possible` must not change
    // any more.
    const auto& held = truth.Read();
    const auto shown = model.GetParameters().GetVirtualMemory(kOnlineImage);
    for (const auto id : readable) {
      const auto& own = held.GetPrimitiveParameter(id);
      const auto& value = shown->GetPrimitiveParameter(id);
      if (kMoving.contains(id)) continue;
      // This concerns the detector alone and so comes before the question whether the shown value
      // is current: no fault of the link may leave a value there that no thread has sent.
      EXPECT_TRUE(possible.at(id).contains(CConversions::ByteArrayToString(own.GetRawValue())))
          << ToUtf8(own.GetName()) << " holds what nobody wrote";
      if (!value.IsUpToDate()) continue;
      EXPECT_EQ(value.GetEngineeringValue(), own.GetEngineeringValue()) << ToUtf8(own.GetName());
      // The image may not know the unit, but must not show a wrong one.
      const auto unit = value.GetUnitText();
      EXPECT_TRUE(unit.empty() || unit == own.GetUnitText()) << ToUtf8(own.GetName()) << " in " << ToUtf8(unit);
    }
    // The readings move, so they cannot be compared with a later look at the detector. From 0 to 6
    // they count as plausible.
    for (const auto id : {ids::VAR_sensorValue_1, ids::VAR_sensorValue_2}) {
      const auto& reading = shown->GetPrimitiveParameter(id);
      EXPECT_TRUE(!reading.IsUpToDate() || std::abs(reading.GetValueWrapper().GetFloat() - 3) <= 3);
    }
  }
  // The speed is global and would otherwise carry over to the next test.
  Clock::SetSpeed(1);
  EXPECT_GT(reads, 100);
  EXPECT_GT(writes, 100);
}

// Detectors of one type take each other's place at any moment, while people work at their panels.

namespace {

class Plant : public IHartDevice {
 public:
  // The first answer after a restart carries the bit 0x20 in its device status, later ones do not
  // get it from here. The flag belongs to the detector, so it waits while another one is present.
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    auto answer = detectors[present].Exchange(command, data);
    if (std::exchange(has_restarted[present], false)) answer->device_status |= 0x20;
    return answer;
  }

  std::array<SimulatedDetector, 3> detectors;
  std::array<bool, 3> has_restarted = {};  // and have not reported the restart yet
  std::size_t present = 0;
};

// Values that are not compared with those of the detector.
const std::set<ParameterId> kNotCompared = {
    // Time passes.
    ids::VAR_rtcDate, ids::VAR_rtcHours, ids::VAR_rtcMinutes, ids::VAR_rtcSeconds, ids::time_stamp,
    // The amount of gas changes, and so do the values that depend on it.
    ids::VAR_sensorValue_1, ids::VAR_sensorValue_2, ids::VAR_minValue_1, ids::VAR_maxValue_1, ids::VAR_avgValue_1,
    ids::VAR_minValue_2, ids::VAR_maxValue_2, ids::VAR_avgValue_2, ids::VAR_analogOut_1, ids::VAR_analogOut_2,
    ids::loopCurrent, ids::percentRange, ids::VAR_relayStatus, ids::VAR_logCounts_alarm, ids::VAR_logCounts_warning,
    ids::device_specific_status_0, ids::extended_fld_device_status, ids::VAR_sensorPDQ_1, ids::VAR_sensorPDQ_2,
    // These change with the unit, which people choose at the panel, but are not values in that unit.
    ids::input_units, ids::upperRange_value, ids::VAR_sensorMinimumSpan_1, ids::config_change_counter,
    // A calibration goes on by itself.
    ids::VAR_sensorOperMode_1, ids::VAR_sensorOperMode_2,
    // These repeat the last request, or belong to a record of the event log, which grows.
    ids::VAR_sensorNumber, ids::VAR_setpointType, ids::VAR_logIndex, ids::VAR_logType, ids::VAR_logDate,
    ids::VAR_logHour, ids::VAR_logMinute, ids::VAR_logSecond, ids::VAR_logCause, ids::VAR_logTimeStamp};

}  // namespace

TEST(TrustedValues, BelongToThePresentDetector) {
  constexpr int kSteps = 1000;
  const LogCapture log(0);
  Clock::SetSpeed(0.001);  // no calibration comes to its end
  Plant plant;
  BusyStandIn dtm(plant);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  model.GetCommandService().SetAdditionalStatus(false);
  auto& service = model.GetCommunicationService();
  const auto& selector = model.GetDevice().selector;
  const auto online = [&](ParameterId id) -> const CPrimitiveParameter& {
    return model.GetParameters().GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(id);
  };

  std::vector<ParameterId> readable, settings;
  for (const auto id : model.GetDevice().upload) {
    if (!selector.HasReadCommand(id)) continue;
    readable.push_back(id);
    // What is in kNotCompared is still read, but not written, because a change of it could not be
    // judged.
    if (selector.HasWriteCommand(id) && !kNotCompared.contains(id)) settings.push_back(id);
  }
  std::vector<std::unique_ptr<Truth>> truths;
  // The settings of each detector as hexadecimal digits, at the last look. The index is the same
  // as in `plant.detectors` and `truths`.
  std::vector<std::map<ParameterId, std::u16string>> held(plant.detectors.size());
  const auto look = [&](std::size_t detector) {
    const auto& image = truths[detector]->Read();
    for (const auto id : settings) {
      held[detector][id] = CConversions::ByteArrayToString(image.GetPrimitiveParameter(id).GetRawValue());
    }
  };
  for (auto& detector : plant.detectors) truths.push_back(std::make_unique<Truth>(detector));

  Random random(1);
  const auto one_of = [&](const auto& all) { return all[random.Below(static_cast<std::uint32_t>(all.size()))]; };
  // The draw may give the same detector again, so a loss of the connection does not always mean an
  // exchange.
  const auto lose = [&] {
    dtm.Channel().LoseConnection();
    plant.present = random.Below(static_cast<std::uint32_t>(plant.detectors.size()));
  };
  // Command 42 goes to the detector directly and not through the plant, so its answer does not use
  // up the flag set afterwards.
  const auto restart = [&] {
    plant.detectors[plant.present].Exchange(42, {});
    plant.has_restarted[plant.present] = true;
    // A restart may itself change settings. Looking again makes that the new starting point, so
    // that `write` does not blame its own request for it.
    look(plant.present);
  };
  // Something happens in 4 of 16 cases, before the next action begins.
  const auto happen = [&] {
    switch (random.Below(16)) {
      case 0:
        return lose();
      case 1:
        return restart();
      case 2:
        return plant.detectors[plant.present].ChangeUnit();
      case 3:
        lose();
        return dtm.Access().ConnectWithStoredParameters();  // as the DTM does by itself
      default:
        return;
    }
  };

  int written = 0, current = 0;
  const auto write = [&](ParameterId id) {
    // All detectors are looked at, because units may have changed since the last time and the
    // write could reach any of them.
    for (std::size_t i = 0; i < plant.detectors.size(); ++i) look(i);
    const auto& parameter = online(id);
    // Noted before the write: this is the unit in which the value is meant.
    const auto unit = parameter.GetUnitText();
    const auto value = parameter.ReadEntry(TypeValue(parameter, random)).value;
    try {
      written += service.WriteParameter(id, value, false).IsDone();
    } catch (const CBaseException&) {
      // The connection was lost.
    }
    for (std::size_t i = 0; i < plant.detectors.size(); ++i) {
      // Copied after the write and not before it, because a restart during the write may have
      // renewed `held`.
      const auto before = held[i];
      look(i);
      for (const auto setting : settings) {
        if (held[i][setting] == before.at(setting)) continue;
        // Nothing but the written setting may have changed, in any of the three detectors.
        EXPECT_EQ(setting, id) << "changed with it: " << ToUtf8(online(setting).GetName());
        EXPECT_EQ(held[i][setting], CConversions::ByteArrayToString(value));
        // The number must have reached a detector that uses the unit it was entered in. A 5 meant
        // in one unit would be a different setting in another.
        EXPECT_EQ(truths[i]->Read().GetPrimitiveParameter(id).GetUnitText(), unit);
      }
    }
  };
  const CCommandIdentifier commands[] = {{42, 0}, {179, 0}, {179, 255}, {193, 0}};

  for (int step = 0; step < kSteps && !testing::Test::HasFailure(); ++step) {
    happen();
    // Strikes in the middle of an action, right after a value was read: 2 of 150 notifications
    // lose the connection or restart the detector.
    dtm.on_notification = [&](NotificationCode code) {
      if (code != NotificationCode::kValueRead) return;
      const auto event = random.Below(150);
      if (event == 0) lose();
      if (event == 1) restart();
    };
    try {
      // Of 20 draws, 6 write, 1 executes a command and 13 read.
      const auto action = random.Below(20);
      if (action < 6) {
        write(one_of(settings));
      } else if (action == 6) {
        model.GetCommandService().ExecuteCommand(one_of(std::span(commands)));
      } else {
        service.ReadParameter(one_of(readable));
      }
    } catch (const CBaseException&) {
      // The connection was lost.
    }
    // From here on nothing may interfere, or the detector compared below could be exchanged during
    // the comparison.
    dtm.on_notification = {};
    service.ReadParameter(ids::VAR_sensorUnits_2);  // tells the units, and whatever else has happened

    // The detector present now is the measure. A value left over from the one before it must no
    // longer count as current.
    const auto& own = truths[plant.present]->Read();
    for (const auto id : readable) {
      if (kNotCompared.contains(id) || !online(id).IsUpToDate()) continue;
      ++current;
      EXPECT_EQ(online(id).GetEngineeringValue(), own.GetPrimitiveParameter(id).GetEngineeringValue())
          << ToUtf8(online(id).GetName()) << " in step " << step;
    }
  }
  Clock::SetSpeed(1);
  // At least 51 writes must have succeeded, and on average more than five values must have been
  // current in each step.
  EXPECT_GT(written, kSteps / 20);
  EXPECT_GT(current, kSteps * 5);
}

// After a command, no value counts as current that the command has changed in the detector without telling it.
TEST(TrustedValues, EndWithTheCommandThatChangesThem) {
  const std::set<ParameterId> not_compared = {ids::VAR_rtcDate,      ids::VAR_rtcHours,   ids::VAR_rtcMinutes,
                                              ids::VAR_rtcSeconds,   ids::time_stamp,     ids::VAR_sensorNumber,
                                              ids::VAR_setpointType, ids::VAR_logIndex,   ids::VAR_logType,
                                              ids::device_status,    ids::VAR_avgValue_1, ids::VAR_avgValue_2};
  const LogCapture log(0);
  Clock::SetSpeed(0.001);  // nothing moves by itself
  const auto& device = GetDetectorDescription();
  Random random(1);
  int changed = 0;
  // Each trial has its own detector and model, so no trial depends on what an earlier command has
  // left behind.
  const auto try_command = [&](const TransactionDefinition& transaction, bool is_calibrating) {
    SimulatedDetector detector;
    detector.SetGasPresent(true);
    // Sent to the detector before the model exists, so the calibration is already under way when
    // the DTM first reads.
    if (is_calibrating) detector.Exchange(192, std::array<std::uint8_t, 2>{0, 4});
    DtmStandIn dtm(detector);
    CHARTDeviceModel model(device, dtm.Interfaces(), u"Offline", u"Online");
    auto& service = model.GetCommunicationService();
    const auto online = [&] { return model.GetParameters().GetVirtualMemory(kOnlineImage); };
    const auto readable = online()->GetReadableIds();
    // Everything is read first. A value that was never current would be skipped below, and a
    // command that changes it would go unnoticed.
    for (const auto& command : GetReadCommands()) model.GetCommandService().ExecuteCommand(command, {false});
    Truth truth(detector);
    const auto before = truth.Read().SaveBytes();
    // A writing command is reached through its parameters, each written on its own with a random
    // value. Other commands are executed directly.
    if (transaction.use == TransactionDefinition::Use::kWrites) {
      for (const auto& item : transaction.request) {
        if (item.kind != CommandItem::Kind::kParameter) continue;
        const auto entry = [&] {
          const auto image = online();
          const auto& value = image->GetPrimitiveParameter(item.value);
          return value.ReadEntry(TypeValue(value, random)).value;
        }();
        // An empty entry has nothing to send and is left out.
        if (!entry.empty()) service.WriteParameter(item.value, entry, false);
      }
    } else {
      model.GetCommandService().ExecuteCommand({transaction.command, transaction.number}, {false});
    }
    const auto& own = truth.Read();
    // Counts the trials that really changed something in the detector, since the others prove
    // little.
    changed += own.SaveBytes() != before;
    const auto shown = online();
    for (const auto id : readable) {
      // A value passes in two ways: it was read again after the command and agrees, or it no
      // longer counts as current.
      const auto& value = shown->GetPrimitiveParameter(id);
      if (not_compared.contains(id) || !value.IsUpToDate()) continue;
      EXPECT_EQ(value.GetEngineeringValue(), own.GetPrimitiveParameter(id).GetEngineeringValue())
          << ToUtf8(value.GetName()) << " after command " << transaction.command
          << (is_calibrating ? " during a calibration" : "");
    }
  };
  for (const auto& transaction : device.commands.GetTable().transactions) {
    using enum TransactionDefinition::Use;
    // Commands that only read are left out; the rest run once with and once without a calibration
    // under way.
    if (transaction.use == kReads || transaction.use == kReadsSelected) continue;
    for (const bool is_calibrating : {false, true}) try_command(transaction, is_calibrating);
  }
  Clock::SetSpeed(1);
  EXPECT_GT(changed, 50);
}

}  // namespace dtm
