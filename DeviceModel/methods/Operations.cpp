#include "DeviceModel/methods/Operations.h"

#include <algorithm>
#include <utility>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/Format.h"

namespace dtm {

namespace {

void TellControls(const CMethodEnvironment& environment, std::u16string_view name, std::u16string_view value) {
  XmlDocument info;
  info.AddElement(u"DTMInfo").SetAttribute(name, value);
  auto* controls = environment.interfaces.ui_manager;
  if (controls) controls->NotifyAllControls(NotificationCode::kDtmInfo, info.Xml());
}

}  // namespace

class COperations::Running {
 public:
  // Raises an error when another method runs than the earlier one.
  Running(COperations& operations, CMethodRun& run, CMethodRun* earlier) : operations_(operations), earlier_(earlier) {
    const std::lock_guard lock(operations.mutex_);
    if (!operations.are_allowed_) throw CBaseException(HERE, kErrorNotConnected);
    if (operations.run_ != earlier) {
      throw CBaseException(HERE,
                           u"There is a method call while another method is running. The Method is not executed!");
    }
    operations.run_ = &run;
    if (!earlier) TellControls(operations.environment_, u"isMethodRunning", u"1");
  }
  Running(const Running&) = delete;
  Running& operator=(const Running&) = delete;
  ~Running() {
    const std::lock_guard lock(operations_.mutex_);
    operations_.run_ = earlier_;
    if (!earlier_) TellControls(operations_.environment_, u"isMethodRunning", u"0");
  }

 private:
  COperations& operations_;
  CMethodRun* const earlier_;
};

bool COperations::StartMethod(MethodId method, std::u16string_view control, std::uint32_t cancels_before) {
  bool has_succeeded = false;
  try {
    UpdateWarnings();  // before the user calibrates another device than he believes
    has_succeeded = Run(method, control, cancels_before);
    UpdateWarnings();
  } catch (...) {
    LogCaught(HERE);
  }
  auto* controls = environment_.interfaces.ui_manager;
  if (controls && !control.empty()) controls->NotifyControl(control, NotificationCode::kMethodEnded, {});
  return has_succeeded;
}

bool COperations::Run(MethodId method, std::u16string_view control, std::uint32_t cancels_before) {
  CMethodRun run(environment_, FindMethod(method), control, CMethodRun::Role::kStarted, notes_);
  const Running running(*this, run, nullptr);
  if (CountCancels(control) != cancels_before) run.Cancel();  // a cancel that comes now finds the run
  if (run.Execute()) return true;
  for (const auto id : run.GetAbortMethods()) {
    CMethodRun abort(environment_, FindMethod(id), control, CMethodRun::Role::kAbortMethod, notes_);
    const Running aborting(*this, abort, &run);
    abort.Execute();
  }
  return false;
}

const MethodDefinition& COperations::FindMethod(MethodId id) const {
  const auto method = std::ranges::find(environment_.device.methods, id, &MethodDefinition::id);
  if (method != environment_.device.methods.end()) return *method;
  throw CBaseException(HERE, FormatText(u"Method with id %d does not exist", id));
}

MethodId COperations::GetMethodId(std::u16string_view name) const {
  const auto method = std::ranges::find(environment_.device.methods, name, &MethodDefinition::name);
  if (method != environment_.device.methods.end()) return method->id;
  throw CBaseException(HERE, FormatText(u"Method %s does not exist", name));
}

std::uint32_t COperations::CountCancels(std::u16string_view control) const {
  const std::lock_guard lock(mutex_);
  std::uint32_t count = 0;
  for (const auto& [of, cancels] : cancels_) {
    if (of.empty() || of == control) count += cancels;
  }
  return count;
}

bool COperations::IsMethodRunning() const {
  const std::lock_guard lock(mutex_);
  return run_ != nullptr;
}

bool COperations::IsMethodOfOtherRunning(std::u16string_view control) const {
  const std::lock_guard lock(mutex_);
  return run_ && !run_->IsStartedBy(control);
}

void COperations::CancelMethod(std::u16string_view control) {
  const std::lock_guard lock(mutex_);
  ++cancels_[std::u16string(control)];
  if (run_) run_->CancelFor(control);
}

bool COperations::SetMethodResponse(std::u16string_view page) {
  const MethodAnswer answer(page);
  const std::lock_guard lock(mutex_);
  if (run_) {
    run_->SetResponse(answer);
  } else {
    environment_.services.logger.Log(kLogError, u"There was a response for a method which is not running", page);
  }
  return run_ != nullptr;
}

bool COperations::EndMethods() {
  const std::lock_guard lock(mutex_);
  if (run_ && !run_->CanCancel()) return false;
  are_allowed_ = false;
  if (run_) run_->Cancel();
  return true;
}

void COperations::AllowMethods() {
  const std::lock_guard lock(mutex_);
  are_allowed_ = true;
}

void COperations::UpdateWarnings() {
  RunUnseen(environment_.device.notice);
  auto text = IntroduceDevice();
  const auto answering = environment_.commands.GetDeviceId();
  for (auto& [device, notes] : notes_) {
    for (auto& [number, sensor] : notes) {
      auto& calibration = sensor.calibration;
      const bool is_left = calibration.is_begun && device.IsKnown() && device != answering;
      const bool was_told = std::exchange(calibration.is_left_told, is_left);
      if (!is_left || was_told) continue;
      if (!text.empty()) text += u" ";
      text += FormatText(Translate(environment_.device.left_work), number + 1, device.number);
    }
  }
  if (!text.empty()) environment_.interfaces.SignalError(text);
  ShowWarning();
}

std::u16string COperations::GetWarning(bool of_switches) const {
  const std::lock_guard lock(mutex_);
  std::u16string warning;
  for (const auto& [number, sensor] : shown_) {
    for (const auto& line : {sensor.calibration.warning, of_switches ? sensor.power.warning : nullptr}) {
      if (line) warning += (warning.empty() ? u"" : u"\n") + line();
    }
  }
  return warning;
}

void COperations::ShowWarning() {
  const auto earlier = GetWarning();
  const auto notes = notes_.find(environment_.commands.GetDeviceId());
  {
    const std::lock_guard lock(mutex_);
    shown_ = notes != notes_.end() ? notes->second : DeviceNotes();
  }
  const auto warning = GetWarning();
  if (warning != earlier) TellControls(environment_, u"warning", warning);
}

std::u16string COperations::IntroduceDevice() {
  const auto* status = environment_.interfaces.status;
  if (!status || status->GetState() != DtmState::kOnline) return {};  // another kind of device answers
  const auto answering = environment_.commands.GetDeviceId();
  const auto earlier = std::exchange(known_device_, answering);
  if (!earlier.IsKnown() || earlier == answering) return {};
  return FormatText(Translate(u"OTHER_DEVICE_ANSWERS"), ReadTag(), answering.number);
}

// Reads the tag into an image of its own. The DTM's tag would follow the online image, and the data set would be saved:
// too much for a device that may be the wrong one.
std::u16string COperations::ReadTag() const {
  const auto& [interfaces, services, parameters, device, commands, show_warning] = environment_;
  CWorkingImage image(device.parameters, services, u"OtherDevice", false);
  try {
    commands.ExecuteCommand(device.selector.GetCommandIdentifierForParameterRead(kTag), parameters.Share(image),
                            {.shows_messages = false});
  } catch (...) {
    LogCaught(HERE);
  }
  return ShowValue(image, kTag);
}

bool COperations::RunUnseen(void (*body)(CMethodRun&)) {
  const MethodDefinition method{.id = 0, .name = {}, .label = {}, .body = body};
  CMethodRun run(environment_, method, {}, CMethodRun::Role::kAbortMethod, notes_);
  run.Execute();
  return run.IsDeviceThere();
}

void COperations::TellUnfinishedWork() {
  const CCancellableWork impatient([] { return true; });
  bool has_begun = false;
  for (auto& [device, notes] : notes_) {
    for (auto& [number, sensor] : notes) {
      has_begun |= sensor.calibration.is_begun;
      sensor.calibration.is_left_told = false;  // the user may have been told long ago
    }
  }
  auto& commands = environment_.commands;
  if (has_begun || commands.IsConnected()) commands.Identify();  // no window may have asked for hours
  do {
    UpdateWarnings();
  } while (!RunUnseen(environment_.device.leave));
  ShowWarning();
}

}  // namespace dtm
