#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/MethodRequest.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

// Methods of the device, and messages of a control.

HRESULT CDTMCore::RunMethod(BSTR control, BSTR method, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& core) {
    const auto refuse = [&](std::u16string_view reason) {
      core.GetFrame().SignalError(Translate(reason));
      return false;
    };
    const auto id = core.GetUIManager().GetControlId(ViewText(control));
    // The method would wait behind a page of the other user, who may be away.
    if (core.GetUIManager().IsMethodOfOtherRunning(id)) return refuse(u"METHOD_OTHER_RUNS");
    if (core.GetDeviceModel().GetMethods().IsMethodOfOtherRunning(id)) return refuse(u"METHOD_EARLIER_RUNS");
    const bool is_queued = core.GetRequests().PushBack(std::make_unique<CMethodRequest>(core, id, ViewText(method)));
    return is_queued || refuse(u"CANNOT_CONNECT_TO_DEVICE");
  });
}

// Also drops the control's methods that still wait: the user may mean one of these. Without a name, all methods are
// cancelled; for a control that is gone, none.
HRESULT CDTMCore::CancelMethod(BSTR control, VARIANT_BOOL* accepted) {
  return Answer(
      HERE, {}, accepted,
      [&](CDTMCoreImpl& core) {
        const auto name = ViewText(control);
        const auto id = core.GetUIManager().GetControlId(name);
        if (name.empty() || !id.empty()) CMethodRequest::CancelAll(core, id);
        return true;
      },
      E_FAIL);
}

HRESULT CDTMCore::SetMethodResponse(BSTR page, VARIANT_BOOL* accepted) {
  return Answer(
      HERE, {}, accepted,
      [&](CDTMCoreImpl& core) {
        core.GetDeviceModel().GetMethods().SetMethodResponse(ViewText(page));
        return true;
      },
      E_FAIL);
}

HRESULT CDTMCore::ShowMessage(std::int32_t type, BSTR title, BSTR text) {
  const auto show = [&](CDTMCoreImpl& core) {
    core.GetUserDialog().ShowDialog(static_cast<MessageType>(type), ViewText(title), ViewText(text));
  };
  return Do(HERE, {}, show, E_FAIL);
}

HRESULT CDTMCore::ShowMessageWithResult(std::int32_t type, BSTR title, BSTR text, std::int32_t buttons,
                                        std::int32_t default_button, std::int32_t* answer) {
  const auto ask = [&](CDTMCoreImpl& core) {
    return static_cast<std::int32_t>(core.GetUserDialog().ShowDialog(
        static_cast<MessageType>(type), ViewText(title), ViewText(text), static_cast<MessageButtons>(buttons),
        static_cast<MessageButton>(default_button)));
  };
  return Answer(HERE, {}, answer, ask, E_FAIL);
}

}  // namespace dtm
