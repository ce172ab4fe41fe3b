/*
 * Lets a control fetch layouts, view data and descriptions, enter values, and ask for single reads
 * and writes. The entries wrap their work in a function for Do or Answer and pass E_FAIL as the
 * result for a failure. Most translate the control's ui_type into an image key and let the UI
 * service work on that image. Typed values pass through Enter, which changes the image only;
 * bringing a value to or from the device is a separate request that joins a queue.
 */
#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/entries/OfflineEdits.h"
#include "dtm/entries/UIType.h"
#include "dtm/requests/ParameterRequests.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/text/Conversions.h"

namespace dtm {

// Parameters as a control shows and edits them. These entries tell a failure with their HRESULT.

namespace {

// Returns the reason when the entry is refused. A reading that was asked for before does not count as one after it.
std::u16string Enter(CDTMCoreImpl& core, std::int32_t image, ParameterId parameter, std::u16string_view text,
                     const std::optional<SeenValue>& seen = {}) {
  auto& model = core.GetDeviceModel();
  auto reason = model.GetUIService().SetEngineeringValue(image, parameter, text, seen);
  // Done whether or not the value was refused, because the reason is not looked at here. Offline
  // entries skip it, as they have nothing to do with the commands sent to a device.
  if (image == kOnlineImage) model.GetCommandService().GetOptimizer().InvalidateCommandParameters(parameter);
  return reason;
}

}  // namespace

HRESULT CDTMCore::GetLayoutDescription(BSTR prog_id, std::int32_t ui_type, BSTR* layout) {
  return Answer(
      HERE, {}, layout,
      [&](CDTMCoreImpl& core) {
        return core.GetDeviceModel().GetUIService().GetLayoutDescription(core.GetUserInfo().GetRoles(),
                                                                         ViewText(prog_id), GetImageKey(ui_type));
      },
      E_FAIL);
}

HRESULT CDTMCore::GetViewLayoutDescription(BSTR prog_id, std::int32_t ui_type, std::int32_t view_id, BSTR* layout) {
  return Answer(
      HERE, {}, layout,
      [&](CDTMCoreImpl& core) {
        return core.GetDeviceModel().GetUIService().GetLayoutDescription(core.GetUserInfo().GetRoles(),
                                                                         ViewText(prog_id), GetImageKey(ui_type),
                                                                         static_cast<std::uint32_t>(view_id));
      },
      E_FAIL);
}

HRESULT CDTMCore::GetViewDataForControls(BSTR prog_id, std::int32_t ui_type, std::int32_t view_id, BSTR* data) {
  return Answer(
      HERE, {}, data,
      [&](CDTMCoreImpl& core) {
        return core.GetDeviceModel().GetUIService().GetViewData(core.GetUserInfo().GetRoles(), ViewText(prog_id),
                                                                GetImageKey(ui_type),
                                                                static_cast<std::uint32_t>(view_id));
      },
      E_FAIL);
}

HRESULT CDTMCore::GetViewData(std::int32_t ui_type, BSTR controls, BSTR* data) {
  return Answer(
      HERE, {}, data,
      [&](CDTMCoreImpl& core) {
        return core.GetDeviceModel().GetUIService().GetViewData(GetImageKey(ui_type), ViewText(controls));
      },
      E_FAIL);
}

HRESULT CDTMCore::GetParameterDescription(std::int32_t ui_type, std::uint32_t parameter_id,
                                          std::int32_t* parameter_type, BSTR* data) {
  // Answer is given only `data` as its output, so this second output has to be checked here,
  // before the function below writes through it.
  if (!parameter_type) return E_POINTER;
  return Answer(
      HERE, {}, data,
      [&](CDTMCoreImpl& core) {
        // Filled in by the call that makes the text. The text is therefore kept in a variable
        // until the type has been copied out, and returned last.
        DescriptionType type = {};
        auto text =
            core.GetDeviceModel().GetUIService().GetParameterDescription(GetImageKey(ui_type), parameter_id, type);
        *parameter_type = static_cast<std::int32_t>(type);
        return text;
      },
      E_FAIL);
}

HRESULT CDTMCore::SetParameterValue(std::int32_t ui_type, std::uint32_t parameter_id, BSTR value, BSTR* error) {
  return Do(
      HERE, {},
      [&](CDTMCoreImpl& core) {
        const auto image = GetImageKey(ui_type);
        // A refused value is no failure of the call: the reason goes into `error` as text, and the
        // result still tells success. A caller that passes no `error` can't tell the two apart.
        const auto reason = Enter(core, image, parameter_id, ViewText(value));
        if (error) *error = AllocateText(reason);
        // Runs after a refusal too, since Enter may have changed which views hold edits. Nothing
        // is applied here; the edit waits for COfflineEdits to commit or discard it.
        if (image == kOfflineImage) COfflineEdits(core).RefreshMenu();
      },
      E_FAIL);
}

HRESULT CDTMCore::EnterSeenValue(std::uint32_t parameter_id, BSTR value, BSTR unit, BSTR device, BSTR* error) {
  // Here the reason for a refusal is the answer itself, so `error` is the output that Answer
  // fills, unlike in SetParameterValue, where it may be left out.
  return Answer(
      HERE, {}, error,
      [&](CDTMCoreImpl& core) {
        const bool is_online = core.GetStatus().GetState() == DtmState::kOnline;  // as the controls know it
        // Both conditions are needed. A DTM that is not online but whose connection has not failed
        // still takes the entry, and one that is online takes it whatever HasFailed says.
        if (!is_online && core.GetConnectedDevice().HasFailed()) return Translate(u"ENTRY_WITHOUT_CONNECTION");
        // The unit and device that the user saw go along with the value, so the UI service can
        // compare them with what the image holds now. SetParameterValue passes none.
        return Enter(core, kOnlineImage, parameter_id, ViewText(value), SeenValue{ViewText(unit), ViewText(device)});
      },
      E_FAIL);
}

HRESULT CDTMCore::ConfirmSeenValue(std::uint32_t parameter_id, BSTR value, BSTR unit, BSTR device,
                                   VARIANT_BOOL* queued) {
  return Answer(
      HERE, {}, queued,
      [&](CDTMCoreImpl& core) {
        return QueueConfirmation(core, parameter_id, ViewText(value), {ViewText(unit), ViewText(device)});
      },
      E_FAIL);
}

HRESULT CDTMCore::ReadParameterFromDevice(std::int32_t ui_type, BSTR prog_id, std::uint32_t parameter_id,
                                          VARIANT_BOOL at_front, VARIANT_BOOL* queued) {
  return Answer(
      HERE, {}, queued,
      [&](CDTMCoreImpl& core) {
        // For a ui_type that does not work with the device, QueueRead is not called and the
        // control gets false with a successful result. Only VARIANT_TRUE, which is -1, puts the
        // read at the front; a plain 1 counts as no.
        return WorksWithDevice(ui_type) && QueueRead(core, ViewText(prog_id), parameter_id, at_front == VARIANT_TRUE);
      },
      E_FAIL);
}

HRESULT CDTMCore::WriteParameterToDevice(std::int32_t ui_type, BSTR prog_id, std::uint32_t parameter_id,
                                         VARIANT_BOOL at_front, VARIANT_BOOL* queued) {
  return Answer(
      HERE, {}, queued,
      [&](CDTMCoreImpl& core) {
        // The same order as for a read: the kind of user interface is checked first, and only then
        // is anything queued. The value written is not passed here, so it has to be entered
        // beforehand.
        return WorksWithDevice(ui_type) && QueueWrite(core, ViewText(prog_id), parameter_id, at_front == VARIANT_TRUE);
      },
      E_FAIL);
}

HRESULT CDTMCore::CancelParameterReads(BSTR prog_id, VARIANT_BOOL all, VARIANT_BOOL* accepted) {
  return Answer(
      HERE, {}, accepted,
      [&](CDTMCoreImpl& core) {
        DropReads(core, ViewText(prog_id), all == VARIANT_TRUE);
        // Tells that the request was taken, not that a read was dropped: the answer is the same
        // when none was waiting.
        return true;
      },
      E_FAIL);
}

HRESULT CDTMCore::CancelParameterWrites(BSTR prog_id, VARIANT_BOOL all, VARIANT_BOOL* accepted) {
  return Answer(
      HERE, {}, accepted,
      [&](CDTMCoreImpl& core) {
        DropWrites(core, ViewText(prog_id), all == VARIANT_TRUE);
        return true;
      },
      E_FAIL);
}

HRESULT CDTMCore::GetUIKindOfFunctionCall(BSTR function_call, std::int32_t* ui_type) {
  if (!ui_type) return E_POINTER;
  return Do(
      HERE, {},
      [&](CDTMCoreImpl&) {
        // Loaded without validation, with the prefixes given along so that `func:` can be used in
        // the path below.
        const auto document = GetXMLLoader().LoadFromString(ViewText(function_call), Validation::kNone, kFdtPrefixes);
        const auto function = CConversions::ToLong(document.Select(u"//@func:functionId").Text(), 10);
        // A function id that is neither of the two leaves *ui_type as the caller has set it, so
        // the caller should give it a start value.
        if (function == kOfflineFunction) *ui_type = static_cast<std::int32_t>(UIKind::kOffline);
        if (function == kOnlineFunction) *ui_type = static_cast<std::int32_t>(UIKind::kOnline);
      },
      E_FAIL);
}

HRESULT CDTMCore::GetObserveUIParams(BSTR* parameters) {
  return Answer(
      HERE, {}, parameters,
      [](CDTMCoreImpl& core) { return core.GetDeviceModel().GetObserveService().GetObserveUIParams(); }, E_FAIL);
}

}  // namespace dtm
