#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/MethodRequest.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

// Methods of the device, and messages of a control.

HRESULT CDTMCore::RunMethod(BSTR control, BSTR method, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& core) {
    // It would wait behind a page of the other user, who may be away.
    if (core.GetUIManager().IsMethodOfOtherRunning(ViewText(control))) {
      core.GetFrame().SignalError(Translate(u"METHOD_OTHER_RUNS"));
      return false;
    }
    if (core.GetRequests().PushBack(std::make_unique<CMethodRequest>(core, ViewText(control), ViewText(method)))) {
      return true;
    }
    core.GetFrame().SignalError(Translate(u"CANNOT_CONNECT_TO_DEVICE"));
    return false;
  });
}

// Whoever waits for his method loses it, too: he may be the one who cancels.
HRESULT CDTMCore::CancelMethod(BSTR control, VARIANT_BOOL* accepted) {
  return Answer(
      HERE, {}, accepted,
      [&](CDTMCoreImpl& core) {
        CMethodRequest::CancelAll(core, ViewText(control));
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
