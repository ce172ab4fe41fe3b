#include "DeviceModel/transfer/DownloadService.h"

#include <algorithm>
#include <map>
#include <utility>

#include "DeviceModel/communication/AskAgain.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

namespace {

constexpr std::u16string_view kOtherUnit = u"TRANSFER_OTHER_UNIT";
constexpr std::u16string_view kOtherSensor = u"TRANSFER_OTHER_SENSOR";
constexpr std::u16string_view kOtherValue = u"TRANSFER_OTHER_VALUE";
constexpr std::u16string_view kNotConfirmed = u"TRANSFER_NOT_CONFIRMED";
constexpr std::u16string_view kNoValue = u"TRANSFER_NO_VALUE";

constexpr std::size_t kSentAll = 70;  // the progress when all settings have gone out, and are read back

// Whether the reason comes from reading a setting back, and not from the device, which refused it.
bool IsFound(std::u16string_view reason) {
  return reason == kOtherUnit || reason == kOtherValue || reason == kNotConfirmed;
}

}  // namespace

CDownloadService::CDownloadService(const CUpDownLoadEnvironment& environment, CStringObject& met_device)
    : CTransferService(environment, met_device,
                       {.progress_text = u"DOWNLOAD_SERVICE_PROGRESS",
                        .refused_text = u"DOWNLOAD_SERVICE_ERROR_WRITING_PARAM",
                        .log_title = u"Error during download",
                        .fills_data_set = false}) {}

std::shared_ptr<CTransferRequest> CDownloadService::PrepareDownload(std::u16string_view invoke_id,
                                                                    bool has_control_edits) {
  const auto& parameters = environment_.parameters;
  if (has_control_edits || parameters.GetVirtualMemory(kOfflineImage)->HasEditChanges()) {
    if (!MayDropEdits()) return nullptr;
    parameters.GetVirtualMemory(kOfflineImage)->CancelEdit();
  }
  return Accept(invoke_id);
}

bool CDownloadService::MayDropEdits() const {
  auto* dialog = environment_.interfaces.user_dialog;
  return dialog && dialog->ShowDialog(MessageType::kQuestion, Translate(u"DOWNLOAD_SERVICE_PROGRESS"),
                                      Translate(u"DOWNLOAD_SERVICE_UNAPPLIED_DATA"), MessageButtons::kOkCancel,
                                      MessageButton::kCancel) == MessageAnswer::kOk;
}

CTransferResult CDownloadService::Transfer(CTransferRequest& request) {
  using enum CTransferResult::End;
  has_part_ = has_sent_all_ = false;
  refused_.clear();
  Download download{CTransferImage(environment_)};
  TakeOfflineValues(download.settings);
  download.device_tag = ReadName(kTag);
  device_name_ = FormatText(Translate(u"TRANSFER_DEVICE"), download.device_tag, GetDevice().device_id.number);
  const auto writes = ListWrites(download);
  const auto doubt = writes.empty() ? std::u16string() : FindDoubt(request, download, writes);
  if (!doubt.empty()) {
    const auto* dialog = environment_.interfaces.user_dialog;
    if (dialog && dialog->IsThere()) {
      ReportProgress(100);
      const bool is_new = IsNew(environment_.device, download.settings);
      const auto* question = is_new ? u"DOWNLOAD_SERVICE_ASK_NEW" : u"DOWNLOAD_SERVICE_ASK";
      const auto begin = request.question.empty() ? std::u16string() : request.question + u"\n\n";
      return {.end = kAsks, .question = begin + doubt + u"\n" + Translate(question)};
    }
    environment_.interfaces.SignalError(doubt);
  }
  const auto& ids = environment_.device.download;
  const bool is_complete = TakeSteps(
      request, ids.size(),
      [&](std::size_t i) {
        const auto write = std::ranges::find(writes, ids[i], [](const auto& group) { return group.front(); });
        if (write != writes.end()) Write(*write, download, request);
        refused_ = DescribeRefusals(download.settings, ListRefusals(download));
      },
      kSentAll);
  has_sent_all_ = is_complete;
  progress_left_ = 100 - kSentAll;
  if (!is_complete || !Settle(download, request)) {
    if (has_part_) TellFailure(Translate(u"TRANSFER_CANCELLED"));
    return {kCanceled};
  }
  const auto refusals = ListRefusals(download);
  const bool has_refused =
      std::ranges::any_of(refusals, [](const auto& refusal) { return refusal.reason != kNoValue; });
  if (!has_refused && download.is_steady) NoteDelivery(download);
  const auto* remark = !download.is_steady                  ? u"TRANSFER_SETTINGS_KEEP_CHANGING"
                       : writes.empty() && refusals.empty() ? u"DOWNLOAD_SERVICE_NOTHING_TO_WRITE"
                                                            : u"";
  Complete(download.settings, refusals, remark);
  const bool has_failed = has_refused && download.is_steady && download.changes == 0;
  return {has_failed ? kFailed : kSuccess};
}

// All that the user must know.
std::vector<CDownloadService::Refusal> CDownloadService::ListRefusals(const Download& download) {
  auto refusals = download.left_out;
  for (const auto& [id, reason] : download.lacking) refusals.push_back({id, reason});
  return refusals;
}

std::u16string CDownloadService::DescribeFailure(std::u16string_view reason) const {
  const auto* text = has_sent_all_ ? u"DOWNLOAD_SERVICE_NOT_CONFIRMED" : u"DOWNLOAD_SERVICE_FAILED";
  return (has_part_ ? FormatText(Translate(text), device_name_, reason)
                    : FormatText(Translate(u"ERROR_CONNECTED_DEVICE"), reason)) +
         (refused_.empty() ? u"" : u"\n" + refused_);
}

void CDownloadService::TakeOfflineValues(CVirtualMemory& settings) const {
  const auto offline = environment_.parameters.GetVirtualMemory(kOfflineImage);
  settings.RestoreBytes(offline->SaveBytes(), offline->GetMissingIds());
}

std::u16string CDownloadService::FindDoubt(CTransferRequest& request, const Download& download,
                                           const Writes& writes) const {
  const auto present = GetDevice();
  if (request.asked_about) CheckDevice(request.asked_about->device_id);
  const auto met = GetMetDevice(download.settings).value_or(present);
  const auto switched_off = ListSwitchedOff(download.settings, writes);
  const CSettingsContent settings(download.settings);
  auto& methods = environment_.methods;
  auto in_calibration = methods.GetCalibrationWarning();
  if (!in_calibration.empty()) {  // it may have ended while no window was open, or another device may answer
    // Each call asks at most one question, and each sensor has two.
    for (std::size_t i = 0; i < 2 * environment_.device.sensors.size(); ++i) methods.FollowSensors();
    methods.UpdateWarnings();
    in_calibration = methods.GetCalibrationWarning();
    CheckDevice(environment_.identification->GetDeviceId());
  }
  // Another data set may have taken the place of the one that the user has agreed to write.
  const bool is_replaced = request.asked_to_write && request.asked_to_write != settings;
  const bool is_known =
      !is_replaced && ((met == present && request.question.empty()) || request.asked_about == present);
  const bool is_warned = in_calibration.empty() || in_calibration == request.asked_in_calibration;
  if (is_known && is_warned && std::ranges::includes(request.asked_to_switch_off, switched_off)) return {};
  request.asked_about = present;
  request.asked_to_write = settings;
  request.asked_to_switch_off = switched_off;
  request.asked_in_calibration = in_calibration;
  return DescribeDoubt(request, download, met);
}

std::u16string CDownloadService::DescribeDoubt(const CTransferRequest& request, const Download& download,
                                               const CDeviceState& met) const {
  const auto present = GetDevice();
  auto doubt = request.asked_in_calibration;
  if (!doubt.empty()) doubt += u"\n\n";
  doubt += FormatText(Translate(met == present                       ? u"DOWNLOAD_SERVICE_KNOWN_DEVICE"
                                : met.device_id == present.device_id ? u"DOWNLOAD_SERVICE_NEWER_SETTINGS"
                                                                     : u"DOWNLOAD_SERVICE_OTHER_DEVICE"),
                      device_name_, met.device_id.number);
  for (const auto sensor : request.asked_to_switch_off) {
    doubt += u"\n" + FormatText(Translate(u"DOWNLOAD_SERVICE_SENSOR_OFF"), sensor + 1);
  }
  const auto tell_name = [&](ParameterId id, const std::u16string& held, auto new_name, auto no_name) {
    const auto name = download.settings.GetPrimitiveParameter(id).GetEngineeringValue();
    if (name != held) doubt += u"\n" + FormatText(Translate(name.empty() ? no_name : new_name), name);
  };
  const auto sends = [&](ParameterId id) { return std::ranges::find(download.to_send, id) != download.to_send.end(); };
  if (sends(kTag)) tell_name(kTag, download.device_tag, u"DOWNLOAD_SERVICE_NEW_TAG", u"DOWNLOAD_SERVICE_NO_TAG");
  const auto long_tag = environment_.device.long_tag;
  if (sends(long_tag)) {
    tell_name(long_tag, ReadName(long_tag), u"DOWNLOAD_SERVICE_NEW_LONG_TAG", u"DOWNLOAD_SERVICE_NO_LONG_TAG");
  }
  return doubt;
}

std::set<std::size_t> CDownloadService::ListSwitchedOff(const CVirtualMemory& settings, const Writes& writes) const {
  std::set<std::size_t> sensors;
  for (std::size_t i = 0; i < environment_.device.sensors.size(); ++i) {
    const auto id = environment_.device.sensors[i].power;
    const auto& power = settings.GetPrimitiveParameter(id);
    const auto sends = [id](const auto& group) { return std::ranges::find(group, id) != group.end(); };
    if (power.GetValueWrapper().GetUInt32() != 0 || std::ranges::none_of(writes, sends)) continue;
    const auto held = Ask(id, environment_.parameters.GetImage(kOnlineImage)).brought;
    if (std::ranges::find(held, GetRequestValue(power)) == held.end()) sensors.insert(i);
  }
  return sensors;
}

// Writes settings that go out together, and notes which of them the device did not take.
void CDownloadService::Write(const std::vector<ParameterId>& ids, Download& download, const CTransferRequest& request) {
  if (!std::exchange(download.has_begun, true)) {
    NoteDevice(0);
    SetDataSetState(DataSetState::kValidModified);  // until the device has everything
  }
  const bool had_part = std::exchange(has_part_, true);
  int tries = 0;
  std::uint16_t counted = 0;
  const auto write = [&] {
    if (++tries > 1) {  // the device may have taken the settings, and counted that, although its answer got lost
      environment_.identification->IsStillConnected();  // tells how much it has counted
      const bool has_taken = FindLacking(ids, download.settings, request).empty();
      if (has_taken && CountChanges() != counted) ++download.doubts;
    }
    counted = CountChanges();
    return environment_.communication.DownloadParameters(ids, download.settings, GetDevice().device_id);
  };
  const auto result = AskAgain(environment_.interfaces.hart_access, write, [](const CParameterResult& answer) {
    return answer.end != CParameterResult::End::kNoData;
  });
  const bool is_refused = !result.IsDone() && result.end != CParameterResult::End::kNoData;
  if (is_refused && tries == 1) has_part_ = had_part;
  EndOn(result, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
  EndOn(result, kWriteProtected, u"TRANSFER_WRITE_PROTECTED");
  if (result.end == CParameterResult::End::kNotPossible) return;
  if (result.end == CParameterResult::End::kRefused) return SortOut(ids, result, download, request);
  if (!result.IsDone()) {
    const auto problem = result.end == CParameterResult::End::kOtherUnit ? kOtherUnit : kNotConfirmed;
    for (const auto id : ids) download.lacking[id] = problem;
    return;
  }
  for (const auto id : ids) download.lacking.erase(id);
  ++download.changes;
  NoteDevice(download.changes);  // a doubtful one may be somebody else's
}

// The device has refused settings that go out together. When it lacks several of them, each goes out alone: the device
// may refuse only one, unless it refuses the command itself.
void CDownloadService::SortOut(const std::vector<ParameterId>& ids, const CParameterResult& refusal, Download& download,
                               const CTransferRequest& request) {
  const auto lacking = FindLacking(ids, download.settings, request);
  const bool is_for_all = lacking.size() == 1 || refusal.code == kAccessRestricted || refusal.code == kNoSuchCommand;
  for (const auto& [id, reason] : lacking) {
    if (request.is_cancelled) return;
    if (is_for_all) {
      download.lacking[id] = refusal.remark.empty() ? reason : refusal.remark;
    } else {
      Write({id}, download, request);
    }
  }
}

// Reads back what was written. A device may hold its settings against each other, such as a limit against the full
// scale, and may change some along with others. So what it lacks goes out again, as long as it takes any of that and
// its counter tells that nobody else changes settings. Returns false when the request was cancelled.
bool CDownloadService::Settle(Download& download, const CTransferRequest& request) {
  constexpr int kMostRounds = 3;
  ReadBack(download, request);
  for (int round = 0; round < kMostRounds && environment_.identification->HasChangeCounter(); ++round) {
    const auto lacking = download.lacking;
    const auto counted = CountChanges();
    WriteLacking(download, request);
    const bool is_alone = CountChanges() == download.CountOwnChanges();
    if (is_alone && download.lacking == lacking) break;  // as when the device rounds a value
    if (CountChanges() != counted) ReadBack(download, request);
    const auto is_taken = [&](const auto& lack) { return !download.lacking.contains(lack.first); };
    if (std::ranges::none_of(lacking, is_taken)) break;
  }
  const bool may_be_of_others =
      std::ranges::any_of(download.lacking, [](const auto& lack) { return IsFound(lack.second); });
  const auto own = may_be_of_others ? download.changes : download.CountOwnChanges();
  NoteDevice(std::min(own, CountChanges()));  // a device need not count the write of a value that it has already
  return !request.is_cancelled;
}

// Writes what the device lacks once more, each setting alone, until somebody else changes a setting.
void CDownloadService::WriteLacking(Download& download, const CTransferRequest& request) {
  const auto get_command = [this](ParameterId id) {
    return environment_.device.selector.GetCommandIdentifierForParameterWrite(id).command;
  };
  // Of few writes, the device may have left out as many from its count as somebody else has made.
  const bool is_sure = download.doubts == 0 && !IsNew(environment_.device, download.settings);
  for (const auto id : download.to_send) {
    if (request.is_cancelled || CountChanges() != download.CountOwnChanges()) return;
    const auto lack = download.lacking.find(id);
    if (lack == download.lacking.end() || lack->second == kNotConfirmed) continue;
    if (!is_sure && IsFound(lack->second)) continue;  // only what the device has refused is surely not somebody else's
    Write({id}, download, request);
    refused_ = DescribeRefusals(download.settings, ListRefusals(download));
    if (!download.lacking.contains(id)) {
      // It may have moved others of its kind, as a warning limit the alarm limit. Those after it follow at once.
      auto alike = download.to_send;
      std::erase_if(alike, [&](ParameterId other) { return get_command(other) != get_command(id); });
      download.lacking.merge(FindLacking(alike, download.settings, request));
    }
    CheckDeviceAgain();  // after the reading: what somebody else has changed until then is not written again
  }
}

// Reads a setting when all of them were sent: a device that is away or busy for a moment makes no failure of that.
// Nobody knows how many answers it takes until the device has all that it takes. So each brings the progress nearer to
// its end, by less and less.
CParameterResult CDownloadService::AskPatiently(ParameterId id, const SharedImage& image,
                                                const CTransferRequest& request) {
  constexpr std::chrono::seconds kPatience(10), kPause(1);
  progress_left_ *= 0.975;
  ReportProgress(static_cast<std::size_t>(100 - progress_left_));
  bool has_new_connection = false;
  for (const auto begin = Clock::Elapsed();; Clock::Sleep(kPause)) {
    const auto is_over = [&] { return request.is_cancelled || Clock::Elapsed() - begin > kPatience; };
    try {
      auto answer = Ask(id, image);
      const bool is_busy = answer.end == CParameterResult::End::kRefused && answer.code == kDeviceBusy;
      if (!is_busy || is_over()) return answer;
    } catch (const CBaseException& error) {
      const bool is_ended = error.GetCode() == kErrorNoResponse && !std::exchange(has_new_connection, true);
      if (!is_ended && (!IsAnswerLost(error) || is_over())) throw;
    }
  }
}

// Finds out what the device lacks at a moment when nobody changes any setting.
void CDownloadService::ReadBack(Download& download, const CTransferRequest& request) {
  constexpr int kMostRounds = 4;
  Reasons lacking;
  std::uint16_t known = 0;
  int rounds = 0;
  do {
    known = CountChanges();
    lacking = FindLacking(download.to_send, download.settings, request);
    if (request.is_cancelled) return;
    CheckDeviceAgain();
  } while (CountChanges() != known && ++rounds < kMostRounds);
  download.is_steady = rounds < kMostRounds;
  for (auto& [id, reason] : lacking) {  // the device's own reason tells more than its value
    const auto refused = download.lacking.find(id);
    if (refused != download.lacking.end() && !IsFound(refused->second)) reason = refused->second;
  }
  download.lacking = std::move(lacking);
  refused_ = DescribeRefusals(download.settings, ListRefusals(download));
}

// Somebody may have edited the data set meanwhile: then it does not agree with the device. Later edits wait for the
// locked image, and set the state after this function.
void CDownloadService::NoteDelivery(const Download& download) {
  const auto offline = environment_.parameters.GetVirtualMemory(kOfflineImage);
  delivered_.emplace(download.settings);
  const bool is_whole = ListRefusals(download).empty() && download.is_whole;
  if (is_whole && HasDelivered()) SetDataSetState(DataSetState::kAllDataLoaded);
}

bool CDownloadService::HasDelivered() const {
  const auto offline = environment_.parameters.GetVirtualMemory(kOfflineImage);
  return delivered_ == CSettingsContent(*offline);
}

bool CDownloadService::HasValues() const {
  Download download{CTransferImage(environment_)};
  TakeOfflineValues(download.settings);
  return !IsNew(environment_.device, download.settings) || !ListWrites(download).empty();
}

// Groups the settings to write. The settings of a group have one command and one unit.
CDownloadService::Writes CDownloadService::ListWrites(Download& download) const {
  const auto& device = environment_.device;
  const auto& settings = download.settings;
  const bool is_new = IsNew(device, settings);
  // Older data sets that no upload has filled do not tell which values were entered. There, the values count that
  // differ from those of a new data set.
  const bool is_marked = !is_new || !settings.GetMissingIds().empty();
  const auto changed = is_marked ? std::vector<ParameterId>() : settings.GetDifferingIds(CTransferImage(environment_));
  const auto unfit = is_new ? std::vector<Refusal>() : ListUnfit(settings);
  Writes writes;
  for (const auto id : device.download) {
    const auto& setting = settings.GetPrimitiveParameter(id);
    if (setting.Attributes().handling == Handling::kRead) continue;
    const bool is_entered = is_marked || std::ranges::binary_search(changed, id);
    if (!setting.IsUpToDate() || !is_entered || (is_new && setting.GetEngineeringValue().empty())) {
      download.is_whole = false;
      if (!is_new) download.left_out.push_back({id, kNoValue});
      continue;
    }
    if (const auto refusal = std::ranges::find(unfit, id, &Refusal::parameter); refusal != unfit.end()) {
      download.left_out.push_back(*refusal);
      continue;
    }
    download.to_send.push_back(id);
    const auto goes_with = [&](const std::vector<ParameterId>& ids) {
      const auto command = [&](ParameterId other) {
        return device.selector.GetCommandIdentifierForParameterWrite(other);
      };
      return command(ids.front()) == command(id) && GetUnit(settings, ids.front()) == GetUnit(settings, id);
    };
    const auto write = std::ranges::find_if(writes, goes_with);
    (write == writes.end() ? writes.emplace_back() : *write).push_back(id);
  }
  return writes;
}

// Settings that were made for another type of sensor than the device has, or may have.
std::vector<CDownloadService::Refusal> CDownloadService::ListUnfit(const CVirtualMemory& settings) const {
  const auto source = ReadDeviceId(environment_.device, settings);
  std::vector<Refusal> unfit;
  for (const auto& [type, power, of_sensor] : environment_.device.sensors) {
    const bool is_known = !settings.IsMissing(type);
    if (!is_known && source == GetDevice().device_id) continue;
    const auto result = Ask(type, environment_.parameters.GetImage(kOnlineImage));
    const auto wanted = GetRequestValue(settings.GetPrimitiveParameter(type));
    if (is_known && std::ranges::find(result.brought, wanted) != result.brought.end()) continue;
    for (const auto id : of_sensor) unfit.push_back({id, is_known && result.IsDone() ? kOtherSensor : kNotConfirmed});
  }
  return unfit;
}

void CDownloadService::CheckDeviceAgain() const {
  auto& identification = *environment_.identification;
  CheckDevice(identification.IsExpectedDeviceTypeConnected() ? identification.GetDeviceId() : DeviceId());
}

std::uint16_t CDownloadService::CountChanges() const {
  return CTransferService::CountChanges(environment_.identification->GetChangeCounter());
}

// The settings that the device does not have, each with the reason. The unit counts too, as it gives the value its
// meaning. After a cancel, nothing more is read.
CDownloadService::Reasons CDownloadService::FindLacking(const std::vector<ParameterId>& ids,
                                                        const CVirtualMemory& settings,
                                                        const CTransferRequest& request) {
  const auto online = environment_.parameters.GetImage(kOnlineImage);
  std::map<ParameterId, std::optional<std::vector<std::uint8_t>>> held;
  // Returns the reason when the device does not have the wanted value, otherwise an empty text.
  const auto find_problem = [&](const RequestValue& wanted, std::u16string_view otherwise) -> std::u16string_view {
    if (!held.contains(wanted.parameter) && !request.is_cancelled) {
      held[wanted.parameter] = std::nullopt;
      const auto answer =
          has_sent_all_ ? AskPatiently(wanted.parameter, online, request) : Ask(wanted.parameter, online);
      EndOn(answer, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
      for (const auto& [id, value] : answer.brought) held[id] = value;
    }
    const auto& value = held[wanted.parameter];
    if (!value) return kNotConfirmed;
    return settings.GetPrimitiveParameter(wanted.parameter).LooksAlike(*value, wanted.value) ? u"" : otherwise;
  };
  Reasons lacking;
  for (const auto id : ids) {
    const auto unit = GetUnit(settings, id);
    auto problem = unit ? find_problem(*unit, kOtherUnit) : u"";
    if (problem.empty()) problem = find_problem(GetRequestValue(settings.GetPrimitiveParameter(id)), kOtherValue);
    if (!problem.empty()) lacking[id] = problem;
  }
  return lacking;
}

}  // namespace dtm
