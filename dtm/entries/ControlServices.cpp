/*
 * Answers the calls that a DTM's controls make to it: named items, the state as XML, texts, the
 * lock of the data set and the registration of the controls. The entries hand a lambda to Do,
 * Answer or AnswerOrExplain, which give it the core; GetText alone goes without. GetItem handles
 * two names itself and looks up the others in a table of readers, while SetItem compares name by
 * name. RegisterActiveXControl and UnregisterActiveXControl belong together, as the second cancels
 * what still waits for the control and can give back the lock that the first took.
 */
#include <algorithm>
#include <new>
#include <utility>

#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/MethodRequest.h"
#include "dtm/requests/Transfers.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"
#include "platform/System.h"
#include "platform/com/Proxy.h"

namespace dtm {

// What every control needs of its DTM, whatever the DTM's state is.

namespace {

std::u16string ReadVersion(XmlDocument information) {
  // The query below uses the dtmInfo and fdt prefixes, so they must be known first.
  information.SetSelectionNamespaces(kFdtPrefixes);
  return information.Select(u"/dtmInfo:FDT/dtmInfo:DtmInfo/fdt:VersionInformation/@version").Text();
}

VersionInformation GetDeviceTypeInfo(CDTMCoreImpl& core) {
  return CDeviceType(core.GetStatus().GetDeviceType()).GetVersionInfo();
}

// Whether a control that opens has to wait while the DTM asks the device who it is. If so, the DTM asks without delay.
bool IsIdentityCheckNeeded(CDTMCoreImpl& core) {
  if (core.GetConnectedDevice().IsExpected()) return false;
  // Reading the item has this effect: whenever the answer is yes, the connected device has been
  // reset.
  core.GetConnectedDevice().Reset();
  return true;
}

// Whether the data set holds values that somebody has entered, and that no detector has got.
bool HasOwnValues(CDTMCoreImpl& core) {
  return core.GetStatus().GetDataSetState() == DataSetState::kValidModified &&
         !core.GetDeviceModel().GetDownloadService().HasDelivered();
}

// A named text for GetItem. The reader is a plain function pointer, so the lambdas in the table
// cannot capture and get what they need from the core.
struct TextItem {
  std::u16string_view name;
  std::u16string (*read)(CDTMCoreImpl& core);
};
// Yes-or-no items go through CConversions::ToString, so each entry here answers with text. GetItem
// compares the names exactly and takes the first match.
constexpr TextItem kTextItems[] = {
    {u"CompanyLogoPath", [](auto& core) { return core.LoadBranding().GetCompanyLogoPath(); }},
    {u"OfflineUIIcons",
     [](auto& core) {
       return core.GetDeviceModel().GetUIService().GetNavigationLayoutDescription(core.GetUserInfo().GetRoles(),
                                                                                  kOfflineControl, kOfflineImage);
     }},
    {u"CompanyHomePageURL", [](auto& core) { return core.LoadBranding().GetCompanyHomePageURL(); }},
    {u"DeviceImagePath",
     [](auto& core) { return core.LoadBranding().GetDevicePicturePath(GetDeviceTypeInfo(core).name); }},
    {u"ABOUT_VIEW_URL", [](auto& core) { return core.LoadBranding().GetAboutFilePath(); }},
    {u"DeviceCategory", [](auto&) { return Translate(u"ID_CATEGORY_OF_DEVICE"); }},
    {u"Manufacturer", [](auto& core) { return GetDeviceTypeInfo(core).vendor; }},
    {u"DTMVersion", [](auto& core) { return ReadVersion(core.LoadBranding().GetDTMInformation()); }},
    {u"IsIdentityCheckNeeded", [](auto& core) { return CConversions::ToString(IsIdentityCheckNeeded(core)); }},
    {u"IsConsistencyUploadNeeded",
     [](auto& core) { return CConversions::ToString(!core.GetDeviceModel().GetConsistencyService().IsConsistent()); }},
    {u"IsTransferring", [](auto& core) { return CConversions::ToString(IsTransferring(core)); }},
    {u"HasOfflineChanges", [](auto& core) { return CConversions::ToString(core.HasOfflineChanges()); }},
    {u"HasValues",
     [](auto& core) { return CConversions::ToString(core.GetDeviceModel().GetDownloadService().HasValues()); }},
    {u"IsModifiedInDevice", [](auto& core) { return CConversions::ToString(core.GetStatus().IsModifiedInDevice()); }},
    {u"HasOwnValues", [](auto& core) { return CConversions::ToString(HasOwnValues(core)); }},
    {u"LanguageCode", [](auto&) { return GetLanguageSupport().GetLanguage(); }},
};

// Raises an error for a value that is empty or negative.
std::uint32_t ReadNumber(const Variant& value) {
  // Taking the low 32 bits as signed turns 0xFFFFFFFF into the text -1, which ToULong refuses
  // instead of reading it as 4294967295.
  const auto number = static_cast<std::int32_t>(value.bits);
  const bool has_number = value.type != VarType::kText && value.type != VarType::kEmpty && value.type != VarType::kNull;
  // Text is parsed as a decimal number. A value with neither number nor text becomes an empty
  // text, which raises the error.
  return CConversions::ToULong(has_number ? CConversions::ToString(number) : value.text.value_or(u""), 10);
}

// The attributes isDeviceLost, diagnosis, alarm, warning and isMethodRunning are written only when
// they apply, so a reader must take a missing one as no. The others are always there,
// deviceDescription with an empty value.
void AddState(XmlNode root, CDTMCoreImpl& core) {
  const auto& status = core.GetStatus();
  root.SetAttribute(u"state", GetStateName(status.GetState()));
  if (core.IsDeviceLost()) root.SetAttribute(u"isDeviceLost", u"1");
  root.SetAttribute(u"dataSetState", DataSetStateToString(status.GetDataSetState()));
  root.SetAttribute(u"tag", core.GetTag().GetValue());
  root.SetAttribute(u"deviceDescription", {});
  root.SetAttribute(u"name", GetDeviceTypeInfo(core).name);
  const auto diagnosis = core.GetDeviceModel().GetCommandService().GetDiagnosis();
  if (diagnosis != Diagnosis::kNone) {
    root.SetAttribute(u"diagnosis", CConversions::ToString(static_cast<std::uint32_t>(diagnosis)));
  }
  const auto& identification = *core.GetDeviceModel().GetIdentificationService();
  if (identification.HasAlarm()) root.SetAttribute(u"alarm", Translate(u"DEVICE_REPORTS_ALARM"));
  const auto warning = core.GetDeviceModel().GetMethods().GetWarning();
  if (!warning.empty()) root.SetAttribute(u"warning", warning);
  if (core.GetDeviceModel().GetMethods().IsMethodRunning()) root.SetAttribute(u"isMethodRunning", u"1");
  root.SetAttribute(u"userLevel", UserLevelToString(core.GetUserInfo().GetUserLevel()));
  root.SetAttribute(u"isPrivateDialogEnabled", CConversions::ToString(status.IsPrivateDialogEnabled()));
  root.SetAttribute(u"modifiedInDevice", CConversions::ToString(status.IsModifiedInDevice()));
}

// All DTMs share the texts. The calls are not traced in the log, as a window asks for hundreds of texts.
class LanguageTexts : public Unknown<ILanguageTexts, IAgileObject> {
 public:
  HRESULT GetText(BSTR key, BSTR* text) override try {
    if (!text) return E_POINTER;
    *text = AllocateText(Translate(ViewText(key)));
    return S_OK;
  } catch (const std::bad_alloc&) {
    // An exception must not cross a COM call, so a lack of memory becomes a result code.
    return E_OUTOFMEMORY;
  }
};

// Opens the help page at the element of this view.
bool ShowHelp(CDTMCoreImpl& core, std::uint32_t view_id) {
  const auto page = GetModuleDirectory(&living_objects) / ToPath(Translate(u"DTM_ONLINE_HELP"));
  bool is_shown = false;
  // The thread writes is_shown by reference, so it must be joined before the value is read and
  // before this function returns.
  Thread desktop([&] { is_shown = ShowPage(page, std::to_string(view_id)); });
  desktop.Join(Pump::kMessages);
  if (is_shown) return true;
  core.GetFrame().SignalError(FormatText(Translate(u"HELP_NOT_SHOWN"), page.u16string()));
  return false;
}

}  // namespace

HRESULT CDTMCore::CloseRequest(BSTR invoke_id) {
  return Do(HERE, {}, [&](CDTMCoreImpl& core) { core.GetUIManager().CloseActiveXRequest(ViewText(invoke_id)); });
}

// A new object is made for the one call. No core is involved, so the texts do not depend on the
// state of the DTM.
HRESULT CDTMCore::GetText(BSTR key, BSTR* text) { return MakeCom<LanguageTexts>()->GetText(key, text); }

HRESULT CDTMCore::LockDataSet(VARIANT_BOOL* locked) {
  return Answer(HERE, {}, locked, [](CDTMCoreImpl& core) { return core.GetPersistenceManager().TryLockDataSet(); });
}

HRESULT CDTMCore::UnlockDataSet(VARIANT_BOOL* unlocked) {
  return Answer(HERE, {}, unlocked, [](CDTMCoreImpl& core) {
    // Unlocking gives no result, so the answer is yes unless an exception is raised.
    core.GetPersistenceManager().UnlockDataSet();
    return true;
  });
}

// There is nothing to tell beyond the DTM's information.
HRESULT CDTMCore::GetVersionInfo(BSTR* version) {
  return Answer(HERE, {}, version, [](CDTMCoreImpl&) { return u""; });
}

HRESULT CDTMCore::GetDTMInfo(BSTR* state) {
  const HRESULT result = AnswerOrExplain(HERE, state, [](CDTMCoreImpl& core) {
    XmlDocument document;
    AddState(document.AddElement(u"DTMInfo"), core);
    return document.Xml();
  });
  // A caller can parse the state even after a failure, as it then gets an empty DTMInfo element
  // along with the failed result. The exchange stores the new text first, and then the text that
  // was there is freed.
  if (state && Failed(result)) FreeText(std::exchange(*state, AllocateText(u"<DTMInfo/>")));
  return result;
}

HRESULT CDTMCore::GetItem(BSTR name, Variant* value) {
  return AnswerOrExplain(HERE, value, [&](CDTMCoreImpl& core) -> Variant {
    if (ViewText(name) == u"CyclicTimeInterval") {
      return {.type = VarType::kUI4, .bits = core.GetSettings().cyclic_reading_ms};
    }
    if (ViewText(name) == u"Texts") {
      return {.type = VarType::kUnknown, .object = static_cast<ILanguageTexts*>(MakeCom<LanguageTexts>().Get())};
    }
    const auto item = std::ranges::find(kTextItems, ViewText(name), &TextItem::name);
    // An unknown name gives an empty value and no error, unlike in SetItem.
    return item == std::end(kTextItems) ? Variant() : Variant::Of(item->read(core));
  });
}

HRESULT CDTMCore::SetItem(BSTR name, const Variant& value, VARIANT_BOOL* accepted) {
  return AnswerOrExplain(HERE, accepted, [&](CDTMCoreImpl& core) {
    if (ViewText(name) == u"MaxNumberOfWorkerQueueItems") {
      core.SetRequestLimit(ReadNumber(value));
    } else if (ViewText(name) == u"HasOfflineChanges") {
      // Each number but zero counts as yes; an empty or negative value raises an error.
      core.SetHasOfflineChanges(ReadNumber(value) != 0);
    } else if (ViewText(name) == u"DownloadQuestion") {
      core.SetDownloadQuestion(value.text.value_or(u""));
    } else if (ViewText(name) == u"PrintRequest") {
      core.SignalPrint(static_cast<std::int32_t>(ReadNumber(value)));
    } else if (ViewText(name) == u"ShowHelp") {
      // While private dialogs are disabled, no help opens and the item still counts as accepted.
      // Otherwise the answer tells whether the page was shown.
      return !core.GetStatus().IsPrivateDialogEnabled() || ShowHelp(core, static_cast<std::uint32_t>(value.bits));
    } else {
      throw CBaseException(HERE, kErrorItemNotFound);
    }
    return true;
  });
}

HRESULT CDTMCore::RegisterActiveXControl(BSTR name, BSTR invoke_id, IDtmActiveXControl* control,
                                         VARIANT_BOOL lock_data_set, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& core) {
    core.GetUIManager().RegisterControl(ViewText(name), ViewText(invoke_id), control);
    // Without a wish to lock, the answer is yes. Otherwise it is the outcome of the lock, and the
    // control stays registered even when the lock is refused. Only VARIANT_TRUE, which is -1, asks
    // for the lock; 1 does not.
    return lock_data_set != VARIANT_TRUE || core.GetPersistenceManager().TryLockDataSet();
  });
}

HRESULT CDTMCore::UnregisterActiveXControl(BSTR invoke_id, VARIANT_BOOL unlock_data_set, VARIANT_BOOL* accepted) {
  return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& core) {
    // The next page of the control's method would wait for a user, who may soon open another control.
    const auto waiting = core.GetUIManager().UnregisterControl(ViewText(invoke_id));
    // Requests are cancelled only if the control left something waiting; the leave request below
    // is queued in either case.
    if (waiting) CMethodRequest::CancelAll(core, *waiting);
    CLeaveRequest::Queue(core);
    if (unlock_data_set == VARIANT_TRUE) core.GetPersistenceManager().UnlockDataSet();
    return true;
  });
}

}  // namespace dtm
