#include "DeviceModel/transfer/UploadService.h"

#include <algorithm>
#include <map>
#include <set>

#include "DeviceModel/communication/AutoHARTAccessRelease.h"
#include "DeviceModel/transfer/ReadList.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// The values that the device told in the course of an upload.
class Answers {
 public:
  void Add(const std::vector<RequestValue>& answer) {
    ++count_;
    for (const auto& [id, value] : answer) {
      auto& told = told_.try_emplace(id, Told{count_, count_, value}).first->second;
      told.last = count_;
      told.has_changed = told.has_changed || told.value != value;
    }
  }

  // Returns the parameters whose values count. A value with a unit counts only when the device told the unit before and
  // after the value. Raises an error when the unit changed in between.
  std::vector<ParameterId> GetConfirmed(const CVirtualMemory& image) const {
    std::vector<ParameterId> confirmed;
    for (const auto& [id, value] : told_) {
      const auto unit_id = image.GetPrimitiveParameter(id).Attributes().unit_parameter;
      if (unit_id != kNoParameter) {
        const auto unit = told_.find(unit_id);
        if (unit == told_.end() || value.last < unit->second.first || value.last > unit->second.last) continue;
        if (unit->second.has_changed) throw CBaseException(HERE, Translate(u"TRANSFER_UNIT_CHANGED"));
      }
      confirmed.push_back(id);
    }
    return confirmed;
  }

 private:
  struct Told {
    int first;  // the number of the first answer with the value
    int last;
    std::vector<std::uint8_t> value;
    bool has_changed = false;
  };

  std::map<ParameterId, Told> told_;
  int count_ = 0;
};

}  // namespace

CUploadService::CUploadService(const CUpDownLoadEnvironment& environment, CStringObject& met_device)
    : CTransferService(environment, met_device,
                       {.progress_text = u"UPLOAD_SERVICE_PROGRESS",
                        .refused_text = u"UPLOAD_SERVICE_ERROR_READING_PARAM",
                        .log_title = u"Error during upload",
                        .fills_data_set = true}) {}

std::u16string CUploadService::DescribeFailure(std::u16string_view reason) const {
  return FormatText(Translate(u"UPLOAD_SERVICE_FAILED"), reason);
}

CTransferResult CUploadService::Transfer(CTransferRequest& request) {
  using enum CTransferResult::End;
  const auto& [interfaces, services, parameters, device, communication, methods, assembler, identification] =
      environment_;
  const auto restarts = identification->CountRestarts();
  CTransferImage image(environment_);
  Answers answers;
  std::set<ParameterId> missing;
  bool tells_settings = false;
  const auto reads = ListReads(device.selector, assembler, image, device.upload);
  const bool is_complete = TakeSteps(request, reads.size(), [&](std::size_t i) {
    const auto shown = FindShown(reads[i], image);
    if (!shown) return;
    const auto result = Ask(*shown, parameters.Share(image));
    EndOn(result, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
    if (result.end == CParameterResult::End::kNotPossible) return;
    missing.insert(reads[i].delivered.begin(), reads[i].delivered.end());
    if (result.IsDone()) answers.Add(result.brought);
    const auto brings = [&](ParameterId id) { return std::ranges::count(reads[i].delivered, id) > 0; };
    const bool is_identity = brings(device.device_id);
    tells_settings =
        tells_settings || (result.IsDone() && !is_identity && std::ranges::any_of(device.download, brings));
  });
  if (!is_complete) {
    ReportProgress(100);
    return {kCanceled};
  }
  CheckDevice(ReadDeviceId(device, image));
  if (identification->CountRestarts() != restarts) throw CBaseException(HERE, Translate(u"TRANSFER_DEVICE_RESTARTED"));
  if (CountChanges(image.GetPrimitiveParameter(device.change_counter).GetValueWrapper().GetUInt32()) != 0) {
    throw CBaseException(HERE, Translate(u"TRANSFER_SETTINGS_CHANGED"));
  }
  if (!tells_settings && !device.download.empty()) throw CBaseException(HERE, Translate(u"TRANSFER_ALL_REFUSED"));
  const auto confirmed = answers.GetConfirmed(image);
  for (const auto id : confirmed) missing.erase(id);

  CTransferImage settings(environment_);
  settings.TakeValues(image, confirmed);
  const bool is_loaded = TakeOffline(settings, missing);
  TakeOnline(image, confirmed);
  std::vector<Refusal> refusals;
  for (const auto id : device.upload) {
    if (missing.contains(id) && image.GetPrimitiveParameter(id).IsVisible()) refusals.push_back({id});
  }
  if (is_loaded) SetDataSetState(DataSetState::kAllDataLoaded);
  Complete(image, refusals);
  return {kSuccess};
}

// A missing value gets the value of a new data set, and keeps none of an earlier device.
bool CUploadService::TakeOffline(CVirtualMemory& settings, std::set<ParameterId> missing) const {
  struct Entry {
    ParameterId id;
    std::u16string text;
    std::u16string unit;
  };
  const auto offline = environment_.parameters.GetVirtualMemory(kOfflineImage);
  std::vector<Entry> entries;
  for (const auto id : offline->GetEditedIds()) {
    const auto& value = offline->GetPrimitiveParameter(id);
    entries.push_back({id, value.GetEngineeringValue(), value.GetUnitText()});
  }
  CTransferImage known(environment_);
  known.RestoreBytes(offline->SaveBytes(), offline->GetMissingIds());
  const auto met = GetMetDevice(known);
  const bool is_same = met && met->device_id == GetDevice().device_id;
  const auto staying = is_same ? ListStaying(known, settings, missing) : std::vector<ParameterId>();
  settings.TakeValues(known, staying);
  for (const auto id : staying) missing.erase(id);
  offline->RestoreBytes(settings.SaveBytes(), {missing.begin(), missing.end()});
  // Before anybody can store the values. What stays may be older than the device's latest changes.
  staying.empty() ? NoteDevice(0) : NoteDevice(*met);
  for (const auto& [id, text, unit] : entries) {
    auto& value = offline->GetPrimitiveParameter(id);
    std::u16string known_to_the_user;
    if (value.GetUnitText() == unit) value.SetFromEngineeringValue(text, known_to_the_user);
  }
  return staying.empty();
}

// Settings that the data set has from this device, and the types and units of the sensors that they are for. A setting
// does not stay when the device tells another type or unit now. Nor does the switch of a sensor that is off: the sensor
// may be gone, and each download would ask whether to switch it off.
std::vector<ParameterId> CUploadService::ListStaying(const CVirtualMemory& known, const CVirtualMemory& told,
                                                     const std::set<ParameterId>& missing) const {
  const auto& device = environment_.device;
  if (ReadDeviceId(device, known) != ReadDeviceId(device, told)) return {};
  const auto has_changed = [&](ParameterId id) {
    const auto get = [id](const CVirtualMemory& image) { return image.GetPrimitiveParameter(id).GetRawValue(); };
    return !missing.contains(id) && (known.IsMissing(id) || !std::ranges::equal(get(known), get(told)));
  };
  std::set<ParameterId> staying;
  for (const auto id : device.download) {
    const auto unit = known.GetPrimitiveParameter(id).Attributes().unit_parameter;
    if (unit != kNoParameter && has_changed(unit)) continue;
    staying.insert({id, unit});
  }
  for (const auto& [type, power, of_sensor] : device.sensors) {
    staying.insert(type);
    if (known.GetPrimitiveParameter(power).GetValueWrapper().GetUInt32() == 0) staying.erase(power);
    if (!has_changed(type)) continue;
    for (const auto id : of_sensor) staying.erase(id);
  }
  std::erase_if(staying, [&](ParameterId id) { return !missing.contains(id) || known.IsMissing(id); });
  return {staying.begin(), staying.end()};
}

// The values are as fresh in the online image as if they had been read one by one, unless the connection is lost by
// now.
void CUploadService::TakeOnline(const CVirtualMemory& image, std::span<const ParameterId> confirmed) const {
  const CAutoHARTAccessRelease device(*environment_.interfaces.hart_access, 10000);
  std::vector<ParameterId> taken(confirmed.begin(), confirmed.end());
  std::erase(taken, environment_.device.extended_status);  // an alarm may have come or gone since
  environment_.parameters.GetVirtualMemory(kOnlineImage)->TakeValues(image, taken);
  environment_.identification->EndExchange();
}

}  // namespace dtm
