/*
 * Turns requests from the controls into small XML documents and passes what users type on to the
 * parameters of an image. A tag in a request or a layout is either a parameter id or a method
 * name, and AddControl() tells the two apart for both ways of asking for view data. Methods that
 * describe or change values hold their image while they work; the edit actions run after the image
 * has been let go. Around an edit, the pre-edit actions come first, then SetEngineeringValue(),
 * then the post-edit actions.
 */
#include "DeviceModel/views/UIServiceBase.h"

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// Reads the parameter id from a control's tag. Returns nothing for the tag of a method, which is the method's name.
std::optional<ParameterId> ReadId(std::u16string_view tag) try {
  return CConversions::ToULong(tag, 10);
} catch (const std::exception&) {
  // A method's name as a tag is a normal case, so the failed conversion is not logged.
  return std::nullopt;
}

// Returns an empty node when the layout has no view with this id.
XmlNode FindView(std::u16string_view layout, std::uint32_t id) {
  const auto views = GetXMLLoader().LoadFromString(layout).SelectAllWith(
      u"//UILayoutDescription/ApplicationArea/GenericView", u"viewId", CConversions::ToString(id));
  // When several views have the id, the first match counts.
  return views.empty() ? XmlNode() : views.front();
}

// For use inside `catch (...)`.
void LogFailure(const Place& place, std::u16string_view message) {
  const auto error = Caught(place);
  GetLogger().Log(kLogError, {}, error.GetLocation(), message, error.GetErrorText() + u" " + error.GetDetails());
}

// Returns a document with what `fill` adds below the root. After an error the document is empty: half a view could pass
// for a whole one.
template <typename Fill>
std::u16string WriteViewData(Fill fill) try {
  XmlDocument document;
  fill(document.AddElement(u"ViewData"));
  return document.Xml();
} catch (...) {
  LogFailure(HERE, u"Error in GetViewData()");
  return u"<ViewData />";
}

// Why an entry may mean something else than its user thinks; empty when it does not. While the unit is read again, the
// last one counts: the device is asked for its unit before it gets the entry.
std::u16string FindChange(const CVirtualMemory& image, const CPrimitiveParameter& value, const SeenValue& seen) {
  // The device is compared first, because a unit seen at another device says nothing about this
  // one.
  if (seen.device != ToString(image.GetDeviceId())) return Translate(u"METHOD_OTHER_DEVICE");
  const auto* unit = image.FindValue(value.Attributes().unit_parameter);
  if (unit && !unit->WasTold()) return Translate(u"PARAMETER_NOT_READ_YET");
  if (seen.unit == value.GetLastUnitText()) return {};
  // A user who saw no unit is told that the value was not read yet, not that its unit changed.
  // With "ppm" as the last unit, a seen "" gives PARAMETER_NOT_READ_YET, and a seen "%" gives
  // ERROR_WRITING_OTHER_UNIT.
  if (unit && seen.unit.empty()) return Translate(u"PARAMETER_NOT_READ_YET");
  return FormatText(Translate(u"ERROR_WRITING_OTHER_UNIT"), Translate(value.GetLabel()));
}

}  // namespace

std::u16string CUIServiceBase::GetViewData(std::int32_t image_key, std::u16string_view controls) const {
  // Both images are fetched outside WriteViewData(), so an unknown image key reaches the caller as
  // an exception and does not become an empty document.
  const auto image = parameters_.GetVirtualMemory(image_key);
  const auto offline = parameters_.GetVirtualMemory(kOfflineImage);
  return WriteViewData([&](XmlNode view) {
    const auto values = Describe(*image);
    const auto stored_values = Describe(*offline);
    bool has_pre_edit_action = false;
    const auto request = GetXMLLoader().LoadFromString(controls);
    for (const auto& control : request.SelectAll(u"/ListOfControls/Control")) {
      const auto tag = CXMLUtilities::GetAttributeValueChecked(control, u".", u"tag");
      // Such a control shows the value of the offline image, whatever image the request names.
      const bool shows_stored_value =
          CConversions::ToBool(CXMLUtilities::GetAttributeValueChecked(control, u".", u"showInstanceDatasetIcon"));
      AddControl(view, tag, shows_stored_value ? stored_values : values);

      const auto id = ReadId(tag);
      // The action is looked up in the requested image, even for a control that shows a stored
      // value. A method or an unknown id gives null here and leaves the flag as it is.
      const auto* value = id ? image->FindValue(*id) : nullptr;
      has_pre_edit_action = has_pre_edit_action || (value && value->GetActions().pre_edit != 0);
    }
    // One flag stands for the whole request: if the `pre_edit` numbers of three values are 0, 7
    // and 0, it is true.
    view.SetAttribute(u"preEditActionFlag", CConversions::ToString(has_pre_edit_action));
  });
}

std::u16string CUIServiceBase::GetViewData(UserRoles user, std::u16string_view control, std::int32_t image_key,
                                           std::uint32_t view) const {
  const auto image = parameters_.GetVirtualMemory(image_key);
  const auto values = Describe(*image);
  const auto layout = GetLayoutDescription(user, control, image_key, view);
  return WriteViewData([&](XmlNode data) {
    for (const auto& shown : FindView(layout, view).Children()) {
      const auto enabled = shown.Attribute(u"enabled");
      // A view element without `enabled` counts as enabled. One without a tag passes an empty
      // text, which AddControl() skips.
      AddControl(data, shown.Attribute(u"tag").value_or(u""), values, !enabled || CConversions::ToBool(*enabled));
    }
  });
}

void CUIServiceBase::AddControl(XmlNode view, std::u16string_view tag, const CParameterDescriptionBuilder& values,
                                bool is_enabled) const {
  if (tag.empty()) return;  // a caption or a picture
  // The number is tried first, so a method can't be reached by a name that reads as a number.
  // `is_enabled` only matters for parameters; the data of a method does not carry it.
  if (const auto id = ReadId(tag)) return values.AddControlData(view, *id, is_enabled);
  const auto* method = methods_.GetMethodByName(tag);
  // An unknown name adds nothing, and the other controls of the view still get their data.
  if (!method) return;
  auto data = view.AddElement(u"ControlData");
  data.SetAttribute(u"tag", tag);
  data.SetAttribute(u"label", Translate(method->label));
  data.SetAttribute(u"name", u"");
  data.SetAttribute(u"tooltip", method->help.empty() ? std::u16string() : Translate(method->help));
  data.SetAttribute(u"onlineMethod", u"1");
  // For all other methods the attribute is absent, not "1".
  if (method->only_ends_work) data.SetAttribute(u"needsLock", u"0");
}

std::u16string CUIServiceBase::GetParameterDescription(std::int32_t image_key, ParameterId id,
                                                       DescriptionType& type) const {
  const auto image = parameters_.GetVirtualMemory(image_key);
  const auto values = Describe(*image);
  // There is no handler here, unlike in GetViewData(): errors go to the caller, and `type` may
  // already be set by then.
  type = values.GetDescriptionType(id);
  XmlDocument document;
  // The document itself takes the place of the view node, so the data has no `ViewData` around it.
  values.AddControlData(document, id);
  return document.Xml();
}

std::u16string CUIServiceBase::SetEngineeringValue(std::int32_t image_key, ParameterId id, std::u16string_view text,
                                                   const std::optional<SeenValue>& seen) try {
  const auto image = parameters_.GetVirtualMemory(image_key);
  // The cast gives null for a null pointer and for a parameter of another kind, so both end in the
  // same refusal.
  auto* value = dynamic_cast<CPrimitiveParameter*>(image->GetParameter(id));
  if (!value) {
    const auto reason = Translate(u"UISERVICE_NONEXISTENT_PARAM");
    services_.logger.Log(kLogError, reason, FormatText(u"ParameterID: %d", id));
    return reason;
  }
  if (!value->IsEditable()) return Translate(u"UISERVICE_READ_ONLY");
  // The check and the entry happen while the same handle to the image is held. Without `seen`,
  // nothing is compared.
  auto reason = seen ? FindChange(*image, *value, *seen) : std::u16string();
  if (!reason.empty()) return reason;
  const bool is_taken =
      image->IsOnline() ? value->EnterForDevice(text, reason) : value->SetFromEngineeringValue(text, reason);
  // An empty result means that the entry was taken, so a refusal without a reason needs a text of
  // its own: false with an empty reason gives UISERVICE_UNKNOWN_FAIL, false with a reason gives
  // that reason.
  return is_taken || !reason.empty() ? reason : Translate(u"UISERVICE_UNKNOWN_FAIL");
} catch (...) {
  LogCaught(HERE);
  const auto reason = Translate(u"UISERVICE_UNKNOWN_ERROR");
  services_.logger.Log(
      kLogError, u"Error in CUIServiceBase::SetEngineeringValue - there is no parameter description builder available",
      reason);
  return reason;
}

std::u16string CUIServiceBase::FindDifference(ParameterId id, std::u16string_view text, const SeenValue& seen) const {
  const auto image = parameters_.GetVirtualMemory(kOnlineImage);
  const auto& value = image->GetPrimitiveParameter(id);
  auto change = FindChange(*image, value, seen);
  const auto entry = value.ReadEntry(text).value;
  // Another device or unit is reported before another value, since the numbers can't be compared
  // then.
  if (!change.empty() || value.LooksAlike(value.GetValueWrapper().GetBytes(), entry)) return change;
  return FormatText(Translate(u"DEVICE_HAS_OTHER_VALUE"), Translate(value.GetLabel()), value.Describe(entry));
}

// Parameters are never removed, and get their actions while the model starts: the result can be used without the
// image's lock.
const CPrimitiveParameter* CUIServiceBase::FindValue(std::int32_t image_key, ParameterId id) const {
  // The handle is a temporary that ends with this statement, so the image is free again before the
  // caller runs an action.
  return parameters_.GetVirtualMemory(image_key)->FindValue(id);
}

void CUIServiceBase::ExecutePreEditActions(std::int32_t image_key, std::u16string_view controls) try {
  // An exception from one action skips the actions of the remaining tags; it is logged and does
  // not reach the caller.
  RunPreEditActions(image_key, GetXMLLoader().LoadFromString(controls).SelectAll(u"/ListOfControls/Control/@tag"));
} catch (...) {
  LogFailure(HERE, u"Error in ExecutePreEditActions()");
}

void CUIServiceBase::ExecutePreEditActions(std::int32_t image_key, std::u16string_view layout, std::uint32_t view) try {
  // This takes tags at any depth below the view, while GetViewData() goes through the view's
  // children.
  RunPreEditActions(image_key, FindView(layout, view).SelectAll(u".//@tag"));
} catch (...) {
  LogFailure(HERE, u"Error in ExecutePreEditActions()");
}

void CUIServiceBase::RunPreEditActions(std::int32_t image_key, const std::vector<XmlNode>& tags) const {
  for (const auto& tag : tags) {
    const auto id = ReadId(tag.Text());
    const auto* value = id ? FindValue(image_key, *id) : nullptr;
    if (value) value->ExecutePreEditAction(operations_);
  }
}

bool CUIServiceBase::ExecutePostEditActions(std::int32_t image_key, ParameterId id) {
  const auto* value = FindValue(image_key, id);
  // A null value gives false before any action is tried. Exceptions are not caught here, unlike in
  // the pre-edit methods.
  return value && value->ExecutePostEditAction(operations_);
}

}  // namespace dtm
