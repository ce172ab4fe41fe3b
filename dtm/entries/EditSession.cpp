/*
 * Carries out what a control of the user interface asks for in its edit session. ManageEditSession
 * looks the number up in kActions, checks that the action fits the type of control and, for some
 * actions, that the request queue has room, and then calls the action's function with a Call.
 * Edits of the data set go through COfflineEdits at once, while work for the device is mostly put
 * into the queue and runs later. The bool that a function returns becomes the answer to the
 * control, and false does not always mean failure.
 */
#include <algorithm>

#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/entries/OfflineEdits.h"
#include "dtm/entries/UIType.h"
#include "dtm/requests/DeviceCommandRequest.h"
#include "dtm/requests/EditActionRequest.h"
#include "dtm/requests/ParameterRequests.h"
#include "dtm/requests/RefreshRequest.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// Must not outlive ManageEditSession, since text is a view of the caller's string. What a queued
// request needs has to be copied out of it.
struct Call {
  CDTMCoreImpl& core;
  std::int32_t image;  // of the control
  std::u16string_view text;

  std::uint32_t Number() const { return CConversions::ToULong(text, 10); }
};

// A plain end is accepted. With the text CancelConsistencyUpload the answer is false in any case,
// and the refresh is cancelled only if no second online control is open: with two, 2 <= 1 fails
// and nothing happens. The connected device is reset only after Cancel has returned true.
bool CancelRefresh(const Call& call) {
  if (call.text != u"CancelConsistencyUpload") return true;
  const bool is_last = call.core.GetUIManager().CountControls(kOnlineControl) <= 1;  // another control may still wait
  if (is_last && CRefreshRequest::Cancel(call.core)) call.core.GetConnectedDevice().Reset();
  return false;
}

bool Discard(const Call& call) {
  if (call.image == kOnlineImage) DropEntries(call.core);
  if (call.image == kOfflineImage) COfflineEdits(call.core).Discard();
  return false;
}

bool Print(const Call& call) {
  try {
    call.core.SignalPrint(CConversions::ToLong(call.text, 10));
  } catch (...) {
    // A failure ends here in the log; the control still gets true.
    LogCaught(HERE, call.core.GetTag().GetValue());
  }
  return true;
}

bool QueuePreEditActions(const Call& call) {
  const auto view = call.core.GetDeviceModel().GetUIService().GetViewData(call.image, call.text);
  if (GetXMLLoader().LoadFromString(view).Root().Attribute(u"preEditActionFlag") != u"1") return false;
  // Runs after this call has returned, so it takes its own copy of the text.
  const auto act = [image = call.image, controls = std::u16string(call.text)](CUIServiceBase& user_interface) {
    user_interface.ExecutePreEditActions(image, controls);
  };
  return call.core.GetRequests().PushBack(
      std::make_unique<CEditActionRequest>(call.core, act, u"PREEDIT_ACTION_DEVICE_DISCONNECT"));
}

bool QueuePostEditActions(const Call& call) {
  const auto parameter = call.Number();
  {
    // The braces give up the image before the request is queued. The request keeps only the key of
    // the image and the number of the parameter, not the pointer value, which may no longer hold
    // when it runs.
    const auto image = call.core.GetDeviceModel().GetParameters().GetVirtualMemory(call.image);
    const auto* value = image->FindValue(parameter);
    if (!value || value->GetActions().post_edit.empty()) return false;
  }
  const auto act = [image = call.image, parameter](CUIServiceBase& user_interface) {
    user_interface.ExecutePostEditActions(image, parameter);
  };
  return call.core.GetRequests().PushBack(
      std::make_unique<CEditActionRequest>(call.core, act, u"POSTEDIT_ACTION_DEVICE_DISCONNECT"));
}

bool QueueDeviceCommand(const Call& call) {
  return call.core.GetRequests().PushBack(std::make_unique<CDeviceCommandRequest>(std::u16string(call.text)));
}

// <ApplyData parameterId="54" newValue="12.5"/>
bool Apply(const Call& call) {
  try {
    const auto data = GetXMLLoader().LoadFromString(call.text, Validation::kSchemas).Select(u"//ApplyData");
    if (!data) return false;
    // In the example above, 54 becomes the number, and 12.5 is passed on as text. The answer is
    // false whether the value was applied or not.
    const auto id = CConversions::ToULong(CXMLUtilities::GetAttributeValueChecked(data, u".", u"parameterId"), 10);
    COfflineEdits(call.core).Apply(id, CXMLUtilities::GetAttributeValueChecked(data, u".", u"newValue"));
  } catch (...) {
    LogCaught(HERE, call.core.GetTag().GetValue());
  }
  return false;
}

// <UserDocumentation functionId="2"><DocumentationData>the whole printout</DocumentationData></UserDocumentation>
bool RegisterPrintout(const Call& call) {
  try {
    const auto document = GetXMLLoader().LoadFromString(call.text, Validation::kSchemas);
    const auto id = CXMLUtilities::GetAttributeValueChecked(document, u"//UserDocumentation", u"functionId");
    call.core.GetDeviceModel().GetDocumentationService().RegisterFunctionDocumentation(
        CConversions::ToLong(id, 10), CXMLUtilities::GetNodeValue(document, u"//UserDocumentation/DocumentationData"));
  } catch (...) {
    LogCaught(HERE, call.core.GetTag().GetValue());
  }
  return true;
}

// Makes a plain function from a method of COfflineEdits, so that it fits into Action::run. These
// methods return nothing, hence the table fixes the answer.
template <void (COfflineEdits::*operation)(), bool answer>
bool Edit(const Call& call) {
  (COfflineEdits(call.core).*operation)();
  return answer;
}

enum class For : std::uint8_t { kAll, kOfflineControl, kOnlineControl };
// Whether the action is refused while too much waits for the device.
enum class Limit : std::uint8_t { kNone, kQueue };

struct Action {
  EditAction number;
  For for_whom;
  Limit limit;
  bool answer_to_others;
  bool (*run)(const Call& call);
};
// FindAction searches by number, so the order is free, but of two entries with the same number
// only the first would count. kWrite passes on the result of QueueWrite, while kRead answers true
// whatever QueueRead returns.
constexpr Action kActions[] = {
    {EditAction::kCheckDevice, For::kOnlineControl, Limit::kQueue, true,
     [](auto& call) { return CRefreshRequest::Push(call.core, true), true; }},
    {EditAction::kEnd, For::kAll, Limit::kNone, true, CancelRefresh},
    {EditAction::kApply, For::kOfflineControl, Limit::kNone, false, Edit<&COfflineEdits::Commit, false>},
    {EditAction::kDiscard, For::kAll, Limit::kNone, false, Discard},
    {EditAction::kRead, For::kOnlineControl, Limit::kQueue, true,
     [](auto& call) { return QueueRead(call.core, {}, call.Number(), false), true; }},
    {EditAction::kWrite, For::kOnlineControl, Limit::kQueue, true,
     [](auto& call) { return QueueWrite(call.core, {}, call.Number(), true); }},
    {EditAction::kDropReads, For::kOnlineControl, Limit::kQueue, true,
     [](auto& call) { return DropReads(call.core, {}, true), true; }},
    {EditAction::kDropWrites, For::kOnlineControl, Limit::kQueue, true,
     [](auto& call) { return DropWrites(call.core, {}, true), true; }},
    {EditAction::kPrint, For::kAll, Limit::kQueue, true, Print},
    {EditAction::kRegisterPrintout, For::kOfflineControl, Limit::kQueue, true, RegisterPrintout},
    {EditAction::kNothing, For::kAll, Limit::kNone, true, [](auto&) { return true; }},
    {EditAction::kBeforeEdits, For::kOnlineControl, Limit::kQueue, false, QueuePreEditActions},
    {EditAction::kAfterEdit, For::kOnlineControl, Limit::kQueue, false, QueuePostEditActions},
    {EditAction::kAskWhatToKeep, For::kOfflineControl, Limit::kNone, true, Edit<&COfflineEdits::AskWhatToKeep, true>},
    {EditAction::kApplyToDataSet, For::kAll, Limit::kNone, false, Apply},
    {EditAction::kRefreshMenu, For::kOfflineControl, Limit::kNone, false, Edit<&COfflineEdits::RefreshMenu, false>},
    {EditAction::kExecuteCommand, For::kOnlineControl, Limit::kQueue, true, QueueDeviceCommand},
};

// Any other number.
constexpr Action kOther = {{}, For::kOnlineControl, Limit::kQueue, true, [](auto& call) {
                             // Without communication no refresh is queued, yet the answer is true
                             // as well.
                             if (IsCommunicationSet(call.core.GetStatus().GetState())) {
                               CRefreshRequest::Push(call.core, true);
                             }
                             return true;
                           }};

const Action& FindAction(std::int32_t number, std::int32_t ui_type) {
  const auto found = std::ranges::find(kActions, static_cast<EditAction>(number), &Action::number);
  if (found == std::end(kActions)) return kOther;
  // From a control that works with the device, this number is treated like an unknown one and may
  // thus lead to a refresh.
  return found->number == EditAction::kRegisterPrintout && WorksWithDevice(ui_type) ? kOther : *found;
}

bool IsFor(const Action& action, std::int32_t ui_type) {
  if (action.for_whom == For::kAll) return true;
  return action.for_whom == For::kOfflineControl ? GetImageKey(ui_type) == kOfflineImage : WorksWithDevice(ui_type);
}

}  // namespace

HRESULT CDTMCore::ManageEditSession(std::int32_t ui_type, std::int32_t action, BSTR text, VARIANT_BOOL* accepted) {
  const auto run = [&](CDTMCoreImpl& core) {
    const auto& wanted = FindAction(action, ui_type);
    // Comes before the look at the queue: a control for which the action is not meant gets its
    // fixed answer even if the queue is full.
    if (!IsFor(wanted, ui_type)) return wanted.answer_to_others;
    // Refuses as soon as the limit is reached: with a limit of 5, an action still runs while 4
    // requests wait, but not with 5.
    if (wanted.limit == Limit::kQueue && core.GetRequests().GetCount() >= core.GetRequestLimit()) return false;
    return wanted.run({core, GetImageKey(ui_type), ViewText(text)});
  };
  return Answer(HERE, {}, accepted, run, E_FAIL);
}

}  // namespace dtm
