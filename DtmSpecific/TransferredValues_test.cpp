/*
 * Runs uploads and downloads against simulated detectors while something interferes, then compares
 * what the detector holds, what the offline data set holds and what the online image shows. Both
 * tests take snapshots before a transfer and judge those taken afterwards by the way it ended. The
 * first interferes from other threads over a poor link; the second fires one event from within a
 * chosen exchange with the detector. A value that a successful transfer did not bring across must
 * be missing or named in a message to the user. Both tests finally require that six combinations
 * of direction and end have occurred.
 */
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <sstream>

#include "DeviceModel/HARTDeviceModel.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"
#include "frame/DtmStandIn.h"
#include "platform/System.h"

namespace dtm {

// Settings go to and fro between a detector and the data set, over a link on which everything goes wrong, while other
// threads read, write, save and export.

namespace {

using Bytes = std::vector<std::uint8_t>;
using Values = std::map<ParameterId, Bytes>;

// Other threads write these settings during the transfers. Other settings in the same commands belong to the transfers.
const std::set<ParameterId> kWrittenByOthers = {ids::date, ids::VAR_relayNormal_2, ids::VAR_outputLevel_Cal};

// Performs a transfer whose user agrees to every question.
CTransferResult Perform(const std::function<CTransferResult()>& transfer) {
  // The same callable runs again after each question, so it must bear repetition and work on the
  // same request. kAsks is therefore an end that no caller gets to see.
  auto result = transfer();
  while (result.end == CTransferResult::End::kAsks) result = transfer();
  return result;
}

// Only values that neither move by themselves nor are written by the `use` thread can be compared
// before and after a transfer.
bool IsSteady(ParameterId id) { return !kMoving.contains(id) && !kWrittenByOthers.contains(id); }

// The bytes are copied, so a snapshot keeps its content when the image changes later. Looking up
// an id that was not in `ids` with at() throws.
Values GetValues(const CVirtualMemory& image, std::span<const ParameterId> ids) {
  Values values;
  for (const auto id : ids) {
    const auto value = image.GetPrimitiveParameter(id).GetRawValue();
    values[id] = {value.begin(), value.end()};
  }
  return values;
}

class TransferredValues : public testing::Test {
 protected:
  // TakeNamed yields names as the user reads them, and the tests compare these with translated
  // labels. Both need the same language to be loaded.
  TransferredValues() {
    GetLanguageSupport().SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
  }
  // Speed and language are global and would outlast the fixture. Resetting them here also covers a
  // test that ends early by an exception.
  ~TransferredValues() override {
    Clock::SetSpeed(1);
    GetLanguageSupport().Clear();
  }

  // The names of the values in the messages of the last transfer.
  static std::set<std::string> TakeNamed(DtmStandIn& dtm) {
    // The search for the second ": " starts behind the seven characters of "error: ", and + 1
    // keeps the space, so that each item begins with one. "error: Not read: Span (3); Unit (4)"
    // gives " Span (3)" and " Unit (4)", from which the first space and everything from " (" on
    // are cut: "Span" and "Unit".
    std::set<std::string> names;
    for (const auto& event : dtm.TakeEvents()) {
      if (!event.starts_with("error: ")) continue;
      std::istringstream list(event.substr(event.find(": ", 7) + 1));
      for (std::string name; std::getline(list, name, ';');) names.insert(name.substr(1, name.find(" (") - 1));
    }
    return names;
  }

  const LogCapture log_{0};
};

}  // namespace

TEST_F(TransferredValues, ArriveWholeOrNotAtAll) {
  constexpr std::uint32_t kRounds = 150;
  Clock::SetSpeed(20);
  BadLink link;
  link.rarity = 600;
  DtmStandIn dtm(link);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  auto& parameters = model.GetParameters();
  auto& export_service = model.GetExportService();
  export_service.AddExportedParameter(ids::VAR_alarmSetpoint_1);
  const auto& device = model.GetDevice();
  // This reads the detector itself and not the link, so the faults of the link do not reach the
  // values that serve as the measure.
  Truth truth(link.detector);
  std::vector<ParameterId> readable;
  std::ranges::copy_if(device.upload, std::back_inserter(readable),
                       [&](ParameterId id) { return device.selector.HasReadCommand(id); });

  // Counts the rounds by direction, true for an upload, and by end.
  std::map<std::pair<bool, CTransferResult::End>, int> ends;
  for (std::uint32_t round = 0; round < kRounds && !testing::Test::HasFailure(); ++round) {
    // The seed is the round, so the choices made here repeat from run to run. The timing of the
    // threads does not.
    Random random(round);
    const bool is_upload = random.Below(2) == 0;
    const bool others_write = random.Below(2) == 0;  // an upload then fails, or begins after the write
    // A download gets up to five fresh settings to send. This has to come before the snapshots
    // below, because `settings` is what the detector is later allowed to have received.
    if (!is_upload) {
      const auto offline = parameters.GetVirtualMemory(kOfflineImage);
      for (int i = 0; i < 5; ++i) {
        const auto id = device.download[random.Below(static_cast<std::uint32_t>(device.download.size()))];
        const auto& parameter = offline->GetPrimitiveParameter(id);
        if (!IsSteady(id) || parameter.Attributes().handling == Handling::kRead) continue;
        const auto entry = parameter.ReadEntry(TypeValue(parameter, random));
        if (!entry.problem) parameter.GetValueWrapper().WriteBytes(entry.value);
      }
      offline->CommitEdit();
    }
    const auto held_before = GetValues(truth.Read(), readable);
    const auto settings = GetValues(*parameters.GetVirtualMemory(kOfflineImage), readable);
    // Covers the whole image, not just the readable values, so that any change to the data set
    // shows.
    const auto offline_before = parameters.GetVirtualMemory(kOfflineImage)->SaveBytes();

    CTransferResult result;
    std::set<std::u16string> saved;
    std::atomic<bool> is_over = false;
    // The inner draw limits the outer one, which favours early cancels: if it gives 99, the delay
    // is 0 to 99 ms, and it never exceeds 799 ms. This thread uses the generator of the round, so
    // nobody else may draw from it once the thread runs.
    const auto cancel = [&] {
      Clock::Sleep(Clock::milliseconds(random.Below(random.Below(800) + 1)));
      model.GetUploadService().Cancel(u"1");
      model.GetDownloadService().Cancel(u"1");
    };
    // Exports and saves over and over during the transfer. Only the saved offline data are kept
    // for the checks; the export just has to run alongside. As a set, `saved` holds each distinct
    // text once.
    const auto save = [&] {
      const auto document = GetXMLLoader().LoadFromString(
          u"<FDT xmlns='x-schema:DTMParameterSchema.xml'><DtmDevice/></FDT>", Validation::kNone, kFdtPrefixes);
      while (!is_over) {
        export_service.WriteExportedParameters(document);
        const auto text = model.GetPersistence().GetValue();
        saved.insert(GetXMLLoader().LoadFromString(text).Select(u"//OfflineData").Text());
        Clock::Sleep(Clock::milliseconds(10));
      }
    };
    const auto use = [&] {
      // A generator of its own, since this runs in another thread. The offset keeps its seeds, 150
      // to 299, apart from those of the rounds, 0 to 149.
      Random other(round + kRounds);
      while (!is_over) {
        try {
          auto& service = model.GetCommunicationService();
          service.ReadParameter(readable[other.Below(static_cast<std::uint32_t>(readable.size()))]);
          if (!others_write) continue;
          auto written = kWrittenByOthers.begin();
          // The limit is the size of kWrittenByOthers and must follow it.
          std::advance(written, other.Below(3));
          const auto& parameter = parameters.GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(*written);
          service.WriteParameter(*written, parameter.ReadEntry(TypeValue(parameter, other)).value, false);
          if (other.Below(100) == 0) dtm.Channel().LoseConnection();
        } catch (const CBaseException&) {
          // The user was told.
        }
      }
    };
    {
      std::vector<std::unique_ptr<Thread>> threads;
      // The request exists before the cancelling thread starts, and carries the same identifier
      // that Cancel is given. A cancel can thus come at any point of the transfer, but not before
      // there is something to cancel.
      const auto request =
          is_upload ? model.GetUploadService().PrepareUpload(u"1") : model.GetDownloadService().PrepareDownload(u"1");
      if (random.Below(3) == 0) threads.push_back(std::make_unique<Thread>(cancel));
      threads.push_back(std::make_unique<Thread>(save));
      threads.push_back(std::make_unique<Thread>(use));
      result = Perform([&] {
        return is_upload ? model.GetUploadService().PerformUploadFromDevice(*request)
                         : model.GetDownloadService().PerformDownloadToDevice(*request);
      });
      // `save` and `use` loop until this is set, so it must happen before the block ends and the
      // threads are destroyed. The checks below read `saved` without a lock and count on the
      // threads having ended.
      is_over = true;
    }
    ++ends[{is_upload, result.end}];
    const auto named = TakeNamed(dtm);
    const bool is_success = result.end == CTransferResult::End::kSuccess;

    const auto held = GetValues(truth.Read(), readable);
    const auto offline = parameters.GetVirtualMemory(kOfflineImage);
    const auto now = GetValues(*offline, readable);
    const auto offline_after = offline->SaveBytes();
    // A download, and an upload that fails or is cancelled, must leave the data set identical to
    // the last byte.
    EXPECT_TRUE(offline_after == offline_before || (is_upload && is_success));
    // A save in the middle of the transfer may show the data set before or after it, but no
    // mixture.
    for (const auto& text : saved) {
      EXPECT_TRUE(text == CConversions::ByteArrayToString(offline_before) ||
                  text == CConversions::ByteArrayToString(offline_after))
          << "half of an upload was saved";
    }
    const auto online = parameters.GetVirtualMemory(kOnlineImage);
    for (const auto id : readable) {
      if (!IsSteady(id)) continue;
      const auto& parameter = offline->GetPrimitiveParameter(id);
      const auto name = ToUtf8(parameter.GetName());
      // A download may touch whatever is in its list, but is only expected to deliver what is not
      // read-only. An upload is meant to bring every readable value and to change none of the
      // steady ones in the detector.
      const bool may_change = !is_upload && std::ranges::find(device.download, id) != device.download.end();
      const bool is_meant = is_upload || (may_change && parameter.Attributes().handling != Handling::kRead);
      // The transfer may leave a value out if it says so: it is marked as missing, or the message
      // names it. Equality is then not required, even after a success.
      const bool is_left = offline->IsMissing(id) || named.contains(ToUtf8(Translate(parameter.GetLabel())));
      const bool is_transferred = is_success && is_meant && !is_left;
      EXPECT_TRUE(!is_transferred || now.at(id) == held.at(id)) << name;
      // This holds for every end. A download broken off halfway may have changed some settings,
      // but each of them has either its old value or the one from the data set.
      EXPECT_TRUE(held.at(id) == held_before.at(id) || (may_change && held.at(id) == settings.at(id)))
          << name << " holds what nobody sent";
      const auto& shown = online->GetPrimitiveParameter(id);
      // What the online image calls current must agree with the detector, also after a failure.
      // Values that are not current may differ.
      EXPECT_TRUE(!shown.IsUpToDate() || std::ranges::equal(shown.GetRawValue(), held.at(id))) << name;
    }
  }
  // Two directions times three ends, since Perform never returns kAsks. If a failure has stopped
  // the loop early, this can fail as a consequence.
  EXPECT_EQ(ends.size(), 6) << "each kind of transfer ends in each way";
}

// One transfer after another, while all that can happen at the detectors happens.

namespace {

// Detectors of one type that take each other's place without a loss of the connection.
class Yard : public IHartDevice {
 public:
  // The ids are 1, 2 and 3, so that the detectors can be told apart although they are of one type.
  Yard() {
    for (std::uint32_t i = 0; i < detectors.size(); ++i) detectors[i].SetDeviceId(i + 1);
  }
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    // The event comes before the request is served, so the answer already reflects it, even from
    // another detector. A count that starts at 0 goes negative and fires nothing; one that starts
    // at 2 fires in the second exchange, and not again.
    if (--exchanges_to_event == 0) event();
    if (command == 0) has_unseen_change = false;
    // Faults 0 to 4 return before the detector sees the request, so nothing has changed in it.
    // From 5 on the detector has already carried out the command, and only the answer suffers.
    const auto fault = random.Below(1500);
    if (fault == 0) return std::nullopt;
    if (fault == 1) return HartAnswer{0x88, 0, {}};  // the request arrived damaged
    if (fault < 5) return HartAnswer{64, 0, {}};
    auto answer = detectors[present].Exchange(command, data);
    // The faults below need at least one byte of data: Below needs a size above 0, and the first
    // byte is altered.
    if (answer->response_code != 0 || answer->data.empty()) return answer;
    // At least one byte is lost: of 6 bytes, 0 to 5 remain.
    if (fault == 5) answer->data.resize(random.Below(static_cast<std::uint32_t>(answer->data.size())));
    if (fault == 6 && !data.empty() &&
        GetDetectorCommands().FindTransaction(command, 0)->use != TransactionDefinition::Use::kWrites) {
      answer->data[0] ^= 1;  // the answer is about the other sensor
    }
    constexpr std::uint8_t kWarnings[] = {8, 14, 30, 112};
    // The data stay whole and only the code differs from 0. Fault 7 picks 112, fault 8 picks 8.
    if (fault > 6 && fault < 20) answer->response_code = kWarnings[fault % 4];
    // The unit follows from this setting.
    if (command == 188 && std::exchange(toxic_units_[present], data[0]) != data[0]) detectors[present].ChangeUnit();
    return answer;
  }

  std::array<SimulatedDetector, 3> detectors;
  std::size_t present = 0;
  std::function<void()> event;
  int exchanges_to_event = 0;
  bool has_unseen_change = false;  // since the DTM last asked for the count of changes
  Random random{1};

 private:
  // The last unit byte sent with command 188, for each detector. The unit is changed only when
  // that byte differs from the one before.
  std::array<std::uint8_t, 3> toxic_units_ = {};
};

// These values stand for themselves, not in a unit, and somebody may change them after they were read.
const std::set<ParameterId> kSetAtThePanel = {ids::VAR_sensorUnits_1, ids::input_units, ids::upperRange_value};

// Whether a value means the same in `values` and in `others`. A value of the first sensor can stand in either of two
// units.
bool IsSame(const Values& values, const Values& others, ParameterId id, ParameterId unit) {
  // Without a unit the bytes must match. With one, both amounts are first brought to the same
  // unit: 2.5 under unit code 57 counts as 50 and equals 50 under another code. `unit` must then
  // be in both snapshots, and the value must be a float.
  if (unit == kNoParameter) return values.at(id) == others.at(id);
  const auto get_amount = [&](const Values& all) {
    float amount;
    std::memcpy(&amount, all.at(id).data(), sizeof(amount));
    return all.at(unit)[0] == 57 ? 20 * amount : amount;
  };
  return std::abs(get_amount(values) - get_amount(others)) < 0.001F;
}

}  // namespace

TEST_F(TransferredValues, BelongToOneDetectorAndItsUnits) {
  constexpr int kRounds = 250;
  Clock::SetSpeed(1000);
  Yard yard;
  // The test and the yard draw from one generator, so the choices of a round also depend on how
  // many exchanges took place before it.
  auto& random = yard.random;
  BusyStandIn dtm(yard);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  const auto& device = model.GetDevice();
  auto& upload = model.GetUploadService();
  auto& download = model.GetDownloadService();
  auto& persistence = model.GetPersistence();
  const auto offline = [&] { return model.GetParameters().GetVirtualMemory(kOfflineImage); };
  std::vector<ParameterId> readable, settings;
  for (const auto id : device.upload) {
    if (device.selector.HasReadCommand(id) && !kMoving.contains(id)) readable.push_back(id);
  }
  for (const auto id : device.download) {
    // Values of `settings` are looked up below in snapshots of `readable`, so each setting must be
    // in both lists.
    if (offline()->GetPrimitiveParameter(id).Attributes().handling != Handling::kRead) settings.push_back(id);
  }
  // Taken before anything else happens: the content of a data set that has not met any detector
  // yet. Later it tells such a data set by its device id, and gives the value a missing parameter
  // must have.
  const auto initial = GetValues(*offline(), readable);
  const auto new_data_set = persistence.GetValue();

  const auto edit = [&] {
    const auto image = offline();
    for (int i = 0; i < 3; ++i) {
      const auto id = settings[random.Below(static_cast<std::uint32_t>(settings.size()))];
      const auto& parameter = image->GetPrimitiveParameter(id);
      const auto entry = parameter.ReadEntry(TypeValue(parameter, random));
      if (!entry.problem) parameter.GetValueWrapper().WriteBytes(entry.value);
    }
    image->CommitEdit();
  };
  const auto get_offline_text = [&] {
    const auto text = persistence.GetValue();
    // Only the offline data are cut out, without the checksum, so that changes elsewhere in the
    // text do not count.
    const auto begin = text.find(u"<OfflineData>");
    return text.substr(begin, text.find(u"<Checksum>") - begin);
  };

  std::map<std::pair<bool, CTransferResult::End>, int> ends;
  for (int round = 0; round < kRounds && !testing::Test::HasFailure(); ++round) {
    // These three steps come before the snapshots, and in this order: a data set may be new, may
    // then be edited, and may then be saved and loaded again.
    if (random.Below(16) == 0) persistence.SetValue(new_data_set);
    if (random.Below(3) == 0) edit();
    if (random.Below(8) == 0) persistence.SetValue(persistence.GetValue());
    const auto saved = persistence.GetValue();
    const auto offline_text = get_offline_text();
    const auto before = GetValues(*offline(), readable);
    auto present = yard.present;
    const std::function<void()> events[] = {
        [&] { yard.present = random.Below(3); },
        [&] { yard.detectors[yard.present].ChangeUnit(); },
        [&] {
          // One or several settings are changed at the detector's panel.
          auto& detector = yard.detectors[yard.present];
          // Until the DTM sends command 0, it cannot know of this change, and the values it read
          // earlier may be outdated. The flag outlasts the round if need be. The exchanges below
          // go to the detector directly, so they meet no faults and do not count towards the next
          // event.
          yard.has_unseen_change = true;
          for (std::uint8_t sensor = 0; sensor < 2; ++sensor) {
            const auto setpoint = static_cast<std::uint8_t>(random.Below(2));
            detector.Exchange(136, Bytes{sensor, setpoint, 0x41, static_cast<std::uint8_t>(random.Below(200)), 0, 0});
            if (random.Below(2) == 0) detector.Exchange(185, Bytes{static_cast<std::uint8_t>(random.Below(9))});
          }
        },
        [&] { upload.Cancel(u"1"), download.Cancel(u"1"); },
        [&] {
          // Loads a data set in the middle of the transfer. It was saved just before, so the
          // offline text stays the same and the check after the transfer still applies.
          dtm.on_notification = [&](NotificationCode code) {
            if (code == NotificationCode::kResponseCode) persistence.SetValue(saved);
          };
        },
        [&] { dtm.Channel().LoseConnection(); },
        [] {},
    };
    yard.event = events[random.Below(std::size(events))];
    // Gives 2 to 71. If the transfer takes fewer exchanges than that, it runs undisturbed.
    yard.exchanges_to_event = static_cast<int>(random.Below(70)) + 2;

    const bool is_upload = random.Below(2) == 0;
    const auto request = is_upload ? upload.PrepareUpload(u"1") : download.PrepareDownload(u"1");
    // Afterwards, only what the upload has brought counts as current.
    if (is_upload) model.GetParameters().GetVirtualMemory(kOnlineImage)->InvalidateAll();
    // After a question the transfer begins anew, perhaps with another detector, so the one present
    // is noted at each start.
    const auto result = Perform([&] {
      present = yard.present;
      return is_upload ? upload.PerformUploadFromDevice(*request) : download.PerformDownloadToDevice(*request);
    });
    ++ends[{is_upload, result.end}];
    // The event and the notification refer to variables of this round. They must be disarmed
    // before the `continue` below can end it.
    dtm.on_notification = nullptr;
    yard.exchanges_to_event = 0;
    const auto named = TakeNamed(dtm);
    const bool is_success = result.end == CTransferResult::End::kSuccess;
    EXPECT_TRUE(get_offline_text() == offline_text || (is_upload && is_success));
    if (!is_success || yard.has_unseen_change) continue;

    // If the detectors were exchanged during the transfer, it must not end as a success.
    EXPECT_EQ(yard.present, present) << "round " << round;
    const auto held = GetValues(Truth(yard.detectors[present]).Read(), readable);
    const auto image = offline();
    const auto stored = GetValues(*image, readable);
    const auto online = model.GetParameters().GetVirtualMemory(kOnlineImage);
    const auto shown = GetValues(*online, readable);
    // The data set still has the device id of a new one, so no upload has filled it. Only then may
    // a value be missing in the checks at the end of the loop.
    const bool is_new = stored.at(ids::device_id) == initial.at(ids::device_id);
    for (const auto id : is_upload ? readable : settings) {
      const auto& parameter = image->GetPrimitiveParameter(id);
      const auto name = ToUtf8(parameter.GetName()) + " in round " + std::to_string(round);
      const bool is_named = named.contains(ToUtf8(Translate(parameter.GetLabel())));
      // All online values were invalidated before the upload, so this one was not read. Unless it
      // is invisible, the user must have been told.
      if (is_upload && !online->GetPrimitiveParameter(id).IsUpToDate()) {
        EXPECT_TRUE(is_named || !parameter.IsVisible()) << name;
        // A value that was not read either keeps what it had or is missing and returns to its
        // initial content.
        const bool stays = !image->IsMissing(id);
        EXPECT_EQ(stored.at(id), (stays ? before : initial).at(id)) << name;
        if (!stays) continue;
        const auto unit = parameter.Attributes().unit_parameter;
        // An old value may stay only if it still belongs to the same detector and the same unit.
        // Otherwise the data set would mix two detectors, or show an old number in a new unit.
        // Without a unit, the value itself is compared once more, which changes nothing.
        for (const ParameterId same :
             {ParameterId{ids::device_type}, ParameterId{ids::device_id}, unit == kNoParameter ? id : unit}) {
          EXPECT_EQ(stored.at(same), before.at(same)) << name;
        }
      } else if (!kSetAtThePanel.contains(id) && !is_named) {
        // The smallest span names no unit, but changes with that of the readings.
        const bool is_span = id == ids::VAR_sensorMinimumSpan_1;
        const auto unit = is_span ? ParameterId{ids::VAR_sensorUnits_1} : parameter.Attributes().unit_parameter;
        EXPECT_TRUE(image->IsMissing(id) ? is_new : IsSame(stored, held, id, unit)) << name;
        EXPECT_TRUE(!online->GetPrimitiveParameter(id).IsUpToDate() || IsSame(shown, held, id, unit)) << name;
      }
    }
  }
  EXPECT_EQ(ends.size(), 6) << "each kind of transfer ends in each way";
}

}  // namespace dtm
