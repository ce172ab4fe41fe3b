#include "DeviceModel/views/UILayoutDescription.h"

#include "DeviceModel/views/ParameterDescriptionBuilder.h"
#include "DeviceModel/views/SharedUITags.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"

namespace dtm {

CUILayoutDescription::CUILayoutDescription(const XmlNode& document) : root_(document.Select(u"//UILayoutDescription")) {
  if (!root_) root_ = XmlNode(document).AddElement(u"UILayoutDescription");
}

XmlNode CUILayoutDescription::AddGenericView(std::uint32_t id, const ViewOptions& options) {
  auto area = root_.Select(u"ApplicationArea");
  if (!area) area = root_.AddElement(u"ApplicationArea");
  view_ = area.AddElement(u"GenericView");
  view_.SetAttribute(u"layoutManager", options.is_free ? u"DummyLayout" : u"SingleColumnLayout");
  if (options.fits_labels) view_.SetAttribute(u"autoSizeLables", u"1");
  if (options.help_context != 0) {
    view_.SetAttribute(u"helpContextId", CConversions::ToString(options.help_context));
  }
  view_.SetAttribute(u"viewId", CConversions::ToString(id));
  return view_;
}

XmlNode CUILayoutDescription::AddControl(std::u16string_view name, std::uint32_t id, std::u16string_view label) {
  auto control = view_.AddElement(name);
  control.SetAttribute(u"controlId", CConversions::ToString(id));
  control.SetAttribute(u"label", label);
  return control;
}

XmlNode CUILayoutDescription::AddField(std::u16string_view name, std::uint32_t id, std::u16string_view tag,
                                       std::u16string_view label, const FieldOptions& options) {
  auto control = AddControl(name, id, label);
  control.SetAttribute(u"tag", tag);
  if (options.text_length > 0) control.SetAttribute(u"stringLength", CConversions::ToString(options.text_length));
  control.SetAttribute(u"showInstanceDatasetIcon", CConversions::ToString(options.shows_dataset_icon));
  return control;
}

XmlNode CUILayoutDescription::AddCaptionControl(std::uint32_t id, std::u16string_view label) {
  return AddControl(u"FdtCaptionControl", id, label);
}

XmlNode CUILayoutDescription::AddStaticTextControl(std::uint32_t id, std::u16string_view tag,
                                                   std::u16string_view label) {
  auto control = AddControl(u"FdtStaticTextControl", id, label);
  if (!tag.empty()) control.SetAttribute(u"tag", tag);
  return control;
}

XmlNode CUILayoutDescription::AddButtonControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label,
                                               MethodId action) {
  auto control = AddControl(u"FdtButtonControl", id, label);
  control.SetAttribute(u"tag", tag);
  control.SetAttribute(u"actionId", CConversions::ToString(action));
  return control;
}

XmlNode CUILayoutDescription::AddComboBoxControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label,
                                                 const FieldOptions& options) {
  auto control = AddField(u"FdtComboBoxControl", id, tag, label, options);
  control.AddElement(u"ChoiceCollection");
  return control;
}

XmlNode CUILayoutDescription::AddBitEnumeratedControl(std::uint32_t id, std::u16string_view tag,
                                                      std::u16string_view label, const FieldOptions& options) {
  auto control = AddField(u"FdtBitEnumeratedControl", id, tag, label, options);
  control.AddElement(u"BitEnumeratorList");
  return control;
}

XmlNode CUILayoutDescription::AddParameterControl(std::uint32_t id, const CPrimitiveParameter& parameter,
                                                  std::u16string_view label) {
  const auto tag = CConversions::ToString(parameter.GetId());
  const auto shown_label = label.empty() ? Translate(parameter.GetLabel()) : std::u16string(label);
  const auto type = parameter.GetDataType();
  const auto description = GetDescriptionType(type);
  if (description == DescriptionType::kChoice) return AddComboBoxControl(id, tag, shown_label);
  if (description == DescriptionType::kFlags) {
    auto control = AddBitEnumeratedControl(id, tag, shown_label);
    CSharedUITags::AddFlags(control, parameter.Attributes().possible_values);
    return control;
  }
  if (type == DataType::kBitString || type == DataType::kOctetString || type == DataType::kTime) return {};
  return AddField(CSharedUITags::GetEntryControl(type), id, tag, shown_label);
}

void CUILayoutDescription::SetOverwriteSize(XmlNode control, std::int32_t width, std::int32_t height) {
  auto size = control.AddElement(u"OverwriteSize");
  if (width > 0) size.SetAttribute(u"controlWidth", CConversions::ToString(width));
  if (height > 0) size.SetAttribute(u"controlHeight", CConversions::ToString(height));
}

void CUILayoutDescription::SetOverwriteLabelLines(XmlNode control, std::int32_t lines) {
  auto element = control.AddElement(u"OverwriteLabelLines");
  if (lines != 0) element.SetAttribute(u"labelLines", CConversions::ToString(lines));
}

void CUILayoutDescription::SetGroupType(XmlNode control, std::int32_t type) {
  control.SetAttribute(u"groupType", CConversions::ToString(type));
}

}  // namespace dtm
