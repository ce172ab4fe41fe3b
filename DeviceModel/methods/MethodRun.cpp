/*
 * Runs a method's body on its thread and gives it the steps to show pages and send commands. A
 * page gets a fresh number and goes to the controls; the method then waits on one event, which an
 * answer or a cancel from any thread sets. The mutex guards the latest page number, its answer and
 * the abort methods. An early end travels as an exception up to Execute, which tells the user of a
 * failure and of a doubt about what the device has done.
 */
#include "DeviceModel/methods/MethodRun.h"

#include <algorithm>

#include "DeviceModel/parameters/EnumParameter.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// A control may go without a word: a page that waits looks for its control at this interval.
constexpr Clock::milliseconds kLookout = std::chrono::seconds(1);

std::atomic<std::uint32_t> page_count = 0;  // of all methods: an answer never fits another method's page

constexpr std::size_t kMostAbortMethods = 20;

// The raw bytes come first, then the values that are up to date in the online image are taken
// over. The others are left out of that second step, so that an old value is not passed on as a
// current one.
std::unique_ptr<CWorkingImage> CopyOnlineImage(const CMethodEnvironment& environment, std::u16string_view caller) {
  auto copy = std::make_unique<CWorkingImage>(environment.device.parameters, environment.services, u"WorkingVM", true);
  const auto online = environment.parameters.GetVirtualMemory(kOnlineImage);
  copy->SetDeviceId(online->GetDeviceId());
  copy->RestoreBytes(online->SaveBytes());
  auto current = online->GetReadableIds();
  std::erase_if(current, [&](ParameterId id) { return !online->GetPrimitiveParameter(id).IsUpToDate(); });
  copy->TakeValues(*online, current);
  copy->SetEventSink(environment.interfaces.ui_manager);
  copy->AddListener(std::u16string(caller));
  return copy;
}

}  // namespace

// The own image has to exist before image_ can share it. The first page number is noted before any
// page is made: with a count of 41 it is 42, and SetResponse drops answers to pages 1 to 41.
CMethodRun::CMethodRun(const CMethodEnvironment& environment, const MethodDefinition& method,
                       std::u16string_view caller, Role role, NotesByDevice& notes)
    : environment_(environment),
      method_(method),
      caller_(caller),
      role_(role),
      own_image_(method.has_own_image ? CopyOnlineImage(environment, caller) : nullptr),
      image_(own_image_ ? environment.parameters.Share(*own_image_) : environment.parameters.GetImage(kOnlineImage)),
      notes_(notes),
      first_page_(page_count + 1),
      device_{.id = environment.commands.GetDeviceId()} {
  for (const auto& [name, initial] : environment.device.method_values) values_.emplace(name, initial);
}

bool CMethodRun::Execute() try {
  const CCancellableWork work([this] { return IsCancelled(); });
  CheckTexts();
  if (method_.has_start_page && role_ == Role::kStarted && !caller_.empty()) ShowStartPage();
  if (method_.body) method_.body(*this);
  return true;
} catch (const MethodEnd&) {
  // The user or a step has ended the method, so there is no error to show, but the device may have
  // been left halfway.
  TellDoubt();
  return false;
} catch (...) {
  LogCaught(HERE);
  TellDoubt();
  // After a cancel the error is only logged, since the user already expects the end.
  if (IsCancelled()) return false;
  TellUser(Translate(method_.label) + u": " + Caught(HERE).GetErrorText());
  return false;
}

void CMethodRun::CheckTexts() const {
  // Without a name the prefix would be a bare underscore, which stands for no method.
  if (method_.name.empty()) return;
  for (const auto& key : GetLanguageSupport().GetKeys(std::u16string(method_.name) + u"_")) {
    try {
      ExpandMessage(Translate(key), values_);
    } catch (...) {
      environment_.services.logger.Log(kLogError, u"A text of the method names an unknown value:", key);
      // A method that only ends work goes on despite the fault, because its work matters more than
      // a text. GetText then shows the text with its places unfilled.
      if (!method_.only_ends_work) Rethrow(HERE);
    }
  }
}

// A text that other methods use as well was not checked before the method began. A fault in it does not end the method.
std::u16string CMethodRun::GetText(std::u16string_view key) const {
  auto text = Translate(key);
  try {
    return ExpandMessage(text, values_);
  } catch (...) {
    LogCaught(HERE);
    return text;
  }
}

void CMethodRun::SetValue(std::u16string_view name, std::uint32_t number) {
  SetValue(name, CConversions::ToString(number));
}

void CMethodRun::ShowStartPage(std::u16string_view text) {
  const auto help = method_.help.empty() ? u"METHOD_START_NO_HELP_AVAILABLE" : method_.help;
  Acknowledge(std::u16string(text) + GetText(help) + u"\n\n" + GetText(u"METHOD_START_SCREEN_NOTE"));
}

void CMethodRun::Acknowledge(std::u16string_view text) {
  auto page = MakePage();
  page.AddText(text, 600, 16);
  page.AddOk(3);
  page.AddCancel(4);
  Show(page);
}

void CMethodRun::PutMessage(std::u16string_view text) {
  auto page = MakePage();
  page.AddText(text, 400, 0);
  page.AddOk(3);
  Show(page);
}

void CMethodRun::Conclude(std::u16string_view text) {
  auto page = MakePage();
  page.SetLast();
  page.AddText(text, 600, 16);
  page.AddOk(3);
  // Noted before the page shows: if the control was gone already, nobody has read the page and the
  // doubt must still be told. If it goes while the page shows, the user has seen the result. A
  // cancel with the window still open keeps the doubt.
  const bool has_reader = HasControl();
  try {
    Show(page);
  } catch (const MethodEnd&) {
    if (has_reader && !HasControl()) doubt_.clear();  // he has closed the window on this page
    throw;
  }
}

std::uint32_t CMethodRun::Select(std::u16string_view text, std::u16string_view options, std::uint32_t count) {
  auto page = MakePage();
  page.AddChoice(text, options);
  page.AddOk(3);
  page.AddCancel(4);
  // Show without a time limit returns only with an answer or raises, so the value is there. It
  // comes from the control, hence the check of its range.
  const auto position = CConversions::ToULong(*Show(page), 10);
  if (position >= count) throw CBaseException(HERE, kErrorInvalidIndex);
  return position;
}

// Reads the parameter before the page and again after a valid entry. If the page showed 7 and the
// device now has 9, the entry is dropped, the user is told, and the next page starts with 9. An
// entry with a problem also leads to a new page, but without a new reading.
std::vector<std::uint8_t> CMethodRun::Enter(std::u16string_view text, ParameterId id) {
  const auto get_value = [&] { return GetRequestValue(GetImage()->GetPrimitiveParameter(id)).value; };
  Read(id);
  for (;;) {
    const auto shown = get_value();
    auto page = MakePage();
    {
      // The image is locked only while the page is filled. Held longer, it would stay locked as
      // long as the user thinks.
      const auto image = GetImage();
      page.AddEntry(text, *image, image->GetPrimitiveParameter(id));
    }
    page.AddOk(4);
    page.AddCancel(5);
    const auto entered = *Show(page);
    const auto entry = GetImage()->GetPrimitiveParameter(id).ReadEntry(entered);
    if (entry.problem) {
      PutMessage(*entry.problem);
      continue;
    }
    Read(id);
    if (get_value() == shown) return entry.value;
    PutMessage(Translate(u"METHOD_VALUE_CHANGED"));
  }
}

void CMethodRun::Delay(std::chrono::seconds time, std::u16string_view text) {
  const auto end = Clock::Elapsed() + time;
  // What is left is measured against a fixed end, so the time spent on showing pages does not add
  // up. Rounding up keeps the last part of a second: 1.4 s left shows as 2. A time of 0 shows no
  // page.
  for (auto left = time; left.count() > 0; left = std::chrono::ceil<std::chrono::seconds>(end - Clock::Elapsed())) {
    auto page = MakePage();
    page.AddText(std::u16string(text) + u"\n" + FormatText(Translate(u"METHOD_DELAY"), left.count()), 400, 20);
    page.AddNoValue();
    page.AddCancel(5);
    Show(page, std::chrono::seconds(1));
  }
}

CCommandResult CMethodRun::Send(const CCommandIdentifier& command) {
  const auto is_over = [this] { return IsCancelled() && !runs_to_end_; };
  // Comes before the command, which may take long while the page still offers buttons that were
  // already used.
  if (has_answered_page_) ShowThatItGoesOn();
  CHARTCommunicationService::Pause pause;
  if (!sends_only_once_) {
    // Waits on the event instead of sleeping, so that a cancel cuts the pause short. The result
    // says whether the command may be repeated.
    pause = [&](Clock::milliseconds time) {
      Wait::For(changed_, time);
      return !is_over();
    };
  }
  if (is_over()) throw MethodEnd();
  const auto result = environment_.commands.ExecuteForMethod(command, image_, device_, pause);
  if (!result.IsSound()) throw CBaseException(HERE, kErrorCommunication);
  const auto restarts = environment_.commands.CountRestarts();
  // The first command has no earlier count and compares with the one in its own result; later ones
  // compare with the count after the command before. With 2 then and 3 now, the device has
  // restarted in between, and what the method has set up there may be lost.
  if (std::exchange(restarts_, restarts).value_or(result.restarts) != restarts) {
    throw CBaseException(HERE, Translate(u"METHOD_DEVICE_RESTARTED"));
  }
  return result;
}

void CMethodRun::EnsureRead(ParameterId id) {
  if (!GetImage()->GetPrimitiveParameter(id).IsUpToDate()) Read(id);
}

void CMethodRun::Read(ParameterId id) { Demand(environment_.device.selector.GetCommandIdentifierForParameterRead(id)); }

void CMethodRun::Demand(const CCommandIdentifier& command) {
  if (const auto result = Send(command); !result.IsAccepted()) AbortRefused(command.command, result.code);
}

// Takes the result of a command already sent, and sends nothing when that was accepted. The value
// "retry" is 1 meanwhile, for texts that name it, and 0 after success. The loop has no count of
// its own: a cancel ends it through Send.
void CMethodRun::RepeatWhileBusy(const CCommandIdentifier& command, CCommandResult result) {
  SetValue(u"retry", 1);
  while (!result.IsAccepted() && result.code == kDeviceBusy) result = Send(command);
  if (!result.IsAccepted()) AbortRefused(command.command, result.code);
  SetValue(u"retry", 0);
}

// Both pages may raise MethodEnd themselves when the user cancels or closes the window; the throw
// at the end covers the case that he does neither.
void CMethodRun::AbortRefused(std::int32_t command, std::uint8_t code) {
  PutMessage(Explain(command, code));
  Delay(std::chrono::seconds(2), GetText(u"abort_last_error"));
  throw MethodEnd();
}

std::u16string CMethodRun::Explain(std::int32_t command, std::uint8_t code) const {
  const auto* meaning = environment_.device.commands.FindResponseCode(command, code);
  return Translate(u"DISPLAY_RESPONSE_STATUS") + u": " +
         (meaning ? Translate(meaning->description) : CConversions::ToString(std::int32_t{code}));
}

DeviceNotes& CMethodRun::GetNotes() {
  // What was noted before the device was known belongs to this device.
  if (auto noted = notes_.extract(DeviceId()); !noted.empty()) {
    // A key in a map can change only while its node is taken out. If the device has notes already,
    // insert keeps those and the early ones are dropped.
    noted.key() = device_.id;
    notes_.insert(std::move(noted));
  }
  return notes_[device_.id];
}

bool CMethodRun::AddAbortMethod(MethodId method) {
  const std::lock_guard lock(mutex_);
  if (abort_methods_.size() == kMostAbortMethods) return false;
  abort_methods_.push_back(method);
  return true;
}

std::vector<MethodId> CMethodRun::GetAbortMethods() const {
  const std::lock_guard lock(mutex_);
  return abort_methods_;
}

void CMethodRun::SetDoubt(std::u16string_view text) {
  doubt_ = text;
  // Forgets what was sent before, so that the text is told only for commands after this call.
  device_.may_have_acted = false;
}

void CMethodRun::TellDoubt() const {
  if (!doubt_.empty() && device_.may_have_acted) TellUser(doubt_);
}

void CMethodRun::Cancel() {
  // The flag is set before the event, so that a wait that wakes up finds it.
  is_cancelled_ = true;
  changed_.Set();
}

void CMethodRun::CancelFor(std::u16string_view control) {
  // A method without a caller can be cancelled by any control, and an empty name cancels whichever
  // method was started.
  if (role_ == Role::kStarted && (control.empty() || caller_.empty() || control == caller_)) Cancel();
}

void CMethodRun::SetResponse(const MethodAnswer& answer) {
  // Stands before the check for cancel, so that a late click meant for an earlier method does not
  // stop this one. With first page 42 and latest page 44, a cancel from 43 still counts, an OK
  // from 43 is dropped below, and anything from 41 has no effect.
  if (answer.page != 0 && answer.page < first_page_) return;  // the second click on a button of an earlier method
  if (answer.clicked == u"cancel") return Cancel();
  {
    const std::lock_guard lock(mutex_);
    if (answer.page != 0 && answer.page != page_) return;
    answer_ = answer.value;
  }
  changed_.Set();
}

// Without a control nobody could read the pages of the abort methods, so they are no reason to
// refuse.
bool CMethodRun::CanCancel() const { return (role_ == Role::kStarted && GetAbortMethods().empty()) || !HasControl(); }

CMethodPage CMethodRun::MakePage() { return CMethodPage(Translate(method_.label), ++page_count); }

// Waits in slices of at most a second, because a control that vanishes sets no event. The event
// may also be left over from an earlier page: then there is no answer yet, and the loop waits on.
// A cancel is checked before the answer and wins when both have come.
std::optional<std::u16string> CMethodRun::Show(const CMethodPage& page, Clock::milliseconds time) {
  const auto check = [this] {
    if (IsCancelled() || !HasControl()) throw MethodEnd();
  };
  check();
  Present(page);
  const auto begin = Clock::Elapsed();
  auto watch_in = kLookout;
  for (auto left = time; left.count() > 0; left = time - (Clock::Elapsed() - begin)) {
    Wait::For(changed_, std::min({left, kLookout, watch_in}), Pump::kMessages);
    check();
    {
      const std::lock_guard lock(mutex_);
      has_answered_page_ = answer_.has_value();
      if (answer_) return answer_;
    }
    // The watch tells how soon it wants to be called again, which can shorten the next wait.
    if (const auto& watch_device = environment_.interfaces.watch_device) watch_in = watch_device();
  }
  return std::nullopt;
}

void CMethodRun::Present(const CMethodPage& page) {
  {
    // The number is set and the old answer removed before any control hears of the page. A control
    // may answer at once from another thread, and its answer would be refused or wiped out
    // otherwise.
    const std::lock_guard lock(mutex_);
    page_ = page.GetNumber();
    answer_.reset();
  }
  has_answered_page_ = false;
  environment_.show_warning();
  auto& controls = *environment_.interfaces.ui_manager;
  if (caller_.empty()) {
    controls.NotifyAllControls(NotificationCode::kMethodPage, page.Xml());
  } else {
    controls.NotifyControl(caller_, NotificationCode::kMethodPage, page.Xml());
  }
}

// Presents the page without waiting for it. Its new number makes a second click on the answered
// page's OK stale, while its cancel button still works.
void CMethodRun::ShowThatItGoesOn() {
  auto page = MakePage();
  page.AddText(Translate(u"DTMCOREIMPL_EDITACTION_RUN"), 400, 0);
  page.AddNoValue();
  page.AddCancel(4);
  Present(page);
}

bool CMethodRun::HasControl() const {
  return environment_.interfaces.ui_manager && environment_.interfaces.ui_manager->HasControl(caller_);
}

// A method that a control has started ends with that control. One without a caller may go on
// sending commands with no control open, but a page ends it, since Show asks for a control in
// either case.
bool CMethodRun::IsCancelled() const { return is_cancelled_ || (!caller_.empty() && !HasControl()); }

std::u16string ShowValue(const CVirtualMemory& image, ParameterId id) {
  const auto& parameter = image.GetPrimitiveParameter(id);
  return parameter.IsUpToDate() ? parameter.GetDisplayText() : Translate(u"METHOD_NOT_READ");
}

// The parameter has to be an enumeration; for any other kind the cast raises std::bad_cast.
std::u16string_view GetChoice(const CVirtualMemory& image, ParameterId id, std::uint32_t value) {
  return dynamic_cast<const CEnumParameter&>(image.GetPrimitiveParameter(id)).GetEnumDescription(value);
}

}  // namespace dtm
