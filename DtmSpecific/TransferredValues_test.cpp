#include <algorithm>
#include <gtest/gtest.h>

#include "DeviceModel/HARTDeviceModel.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/LogCapture.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth.h"
#include "frame/DtmStandIn.h"

namespace dtm {

// Settings go to and fro between a detector and the data set, over a link on which everything goes wrong, while other
// threads read, write, save and export.

namespace {

using Bytes = std::vector<std::uint8_t>;
using Values = std::map<ParameterId, Bytes>;

// Others write these meanwhile; their neighbours in the same commands belong to the transfers.
const std::set<ParameterId> kWrittenByOthers = {ids::date, ids::VAR_relayNormal_2, ids::VAR_outputLevel_Cal};

bool IsSteady(ParameterId id) { return !kMoving.contains(id) && !kWrittenByOthers.contains(id); }

Values GetValues(const CVirtualMemory& image, std::span<const ParameterId> ids) {
  Values values;
  for (const auto id : ids) {
    const auto value = image.GetPrimitiveParameter(id).GetRawValue();
    values[id] = {value.begin(), value.end()};
  }
  return values;
}

}  // namespace

TEST(TransferredValues, ArriveWholeOrNotAtAll) {
  constexpr std::uint32_t kRounds = 150;
  const LogCapture log(0);
  Clock::SetSpeed(20);
  BadLink link;
  link.rarity = 600;
  DtmStandIn dtm(link);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), u"Offline", u"Online");
  auto& parameters = model.GetParameters();
  auto& export_service = model.GetExportService();
  export_service.AddExportedParameter(ids::VAR_alarmSetpoint_1);
  const auto& device = model.GetDevice();
  Truth truth(link.detector);
  std::vector<ParameterId> readable;
  std::ranges::copy_if(device.upload, std::back_inserter(readable),
                       [&](ParameterId id) { return device.selector.HasReadCommand(id); });

  std::map<CTransferResult::End, int> ends;
  for (std::uint32_t round = 0; round < kRounds && !testing::Test::HasFailure(); ++round) {
    Random random(round);
    const bool is_upload = random.Below(2) == 0;
    if (!is_upload) {
      const auto offline = parameters.GetVirtualMemory(kOfflineImage);
      for (int i = 0; i < 5; ++i) {
        const auto id = device.download[random.Below(static_cast<std::uint32_t>(device.download.size()))];
        const auto& parameter = offline->GetPrimitiveParameter(id);
        if (!IsSteady(id) || parameter.Attributes().handling == Handling::kRead) continue;
        const auto entry = parameter.ReadEntry(Entry(parameter, random));
        if (!entry.problem) parameter.GetValueWrapper().WriteBytes(entry.value);
      }
      offline->CommitEdit();
    }
    const auto held_before = GetValues(truth.Read(), readable);
    const auto settings = GetValues(*parameters.GetVirtualMemory(kOfflineImage), readable);
    const auto offline_before = parameters.GetVirtualMemory(kOfflineImage)->SaveBytes();

    CTransferResult result;
    std::set<std::u16string> saved;
    std::atomic<bool> is_over = false;
    const auto cancel = [&] {
      Clock::Sleep(Clock::milliseconds(random.Below(random.Below(800) + 1)));
      model.GetUploadService().Cancel(u"1");
      model.GetDownloadService().Cancel(u"1");
    };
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
      Random other(round + kRounds);
      while (!is_over) {
        try {
          auto& service = model.GetCommunicationService();
          service.ReadParameter(readable[other.Below(static_cast<std::uint32_t>(readable.size()))]);
          auto written = kWrittenByOthers.begin();
          std::advance(written, other.Below(3));
          const auto& parameter = parameters.GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(*written);
          service.WriteParameter(*written, parameter.ReadEntry(Entry(parameter, other)).value, false);
          if (other.Below(100) == 0) dtm.Channel().LoseConnection();
        } catch (const CBaseException&) {
          // The user was told.
        }
      }
    };
    {
      std::vector<std::unique_ptr<Thread>> threads;
      if (is_upload) {
        model.GetUploadService().PrepareUpload(u"1");
      } else {
        ASSERT_TRUE(model.GetDownloadService().PrepareDownload(u"1"));
      }
      if (random.Below(3) == 0) threads.push_back(std::make_unique<Thread>(cancel));
      threads.push_back(std::make_unique<Thread>(save));
      threads.push_back(std::make_unique<Thread>(use));
      result = is_upload ? model.GetUploadService().PerformUploadFromDevice(u"1")
                         : model.GetDownloadService().PerformDownloadToDevice(u"1");
      is_over = true;
    }
    ++ends[result.end];

    const auto held = GetValues(truth.Read(), readable);
    const auto offline = parameters.GetVirtualMemory(kOfflineImage);
    const auto now = GetValues(*offline, readable);
    const auto offline_after = offline->SaveBytes();
    EXPECT_TRUE(offline_after == offline_before || (is_upload && result.end == CTransferResult::End::kSuccess));
    for (const auto& text : saved) {
      EXPECT_TRUE(text == CConversions::ByteArrayToString(offline_before) ||
                  text == CConversions::ByteArrayToString(offline_after))
          << "half of an upload was saved";
    }
    const auto online = parameters.GetVirtualMemory(kOnlineImage);
    for (const auto id : readable) {
      if (!IsSteady(id)) continue;
      const auto name = ToUtf8(offline->GetPrimitiveParameter(id).GetName());
      const bool is_confirmed = std::ranges::find(result.confirmed, id) != result.confirmed.end();
      EXPECT_TRUE(!is_confirmed || now.at(id) == held.at(id)) << name;
      const bool may_change = !is_upload && std::ranges::find(device.download, id) != device.download.end();
      EXPECT_TRUE(held.at(id) == held_before.at(id) || (may_change && held.at(id) == settings.at(id)))
          << name << " holds what nobody sent";
      const auto& shown = online->GetPrimitiveParameter(id);
      EXPECT_TRUE(!shown.IsUpToDate() || std::ranges::equal(shown.GetRawValue(), held.at(id))) << name;
    }
    dtm.TakeEvents();
  }
  Clock::SetSpeed(1);
  for (const auto end :
       {CTransferResult::End::kSuccess, CTransferResult::End::kFailed, CTransferResult::End::kCanceled}) {
    EXPECT_GT(ends[end], 0);
  }
}

}  // namespace dtm
