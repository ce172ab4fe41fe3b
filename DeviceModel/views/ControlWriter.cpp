/*
 * Translates menu entries into the XML elements that describe a view's controls. Add is called
 * once for each entry in menu order, because breaks produce no element but change the row and
 * column given to the entries after them. Parameter entries are first resolved to a parameter in
 * the image, whose data type and attributes, together with the entry's own settings, decide which
 * kind of control is written. Entries with nothing to show yield an empty node, and Add then
 * writes no position for them.
 */
#include "DeviceModel/views/ControlWriter.h"

#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/parameters/ImageParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/views/ParameterDescriptionBuilder.h"
#include "DeviceModel/views/SharedUITags.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "platform/System.h"

namespace dtm {

namespace {

using enum DisplayStyle;

constexpr std::u16string_view kAllInOneLine = u"4294967295";

void SetFlag(XmlNode control, std::u16string_view name, bool value) {
  control.SetAttribute(name, CConversions::ToString(value));
}

void SetNumber(XmlNode control, std::u16string_view name, std::uint32_t value) {
  control.SetAttribute(name, CConversions::ToString(value));
}

// Without a help context the attribute is left out altogether, not written with a special value.
void SetHelpContext(XmlNode control, const MenuEntry& entry) {
  if (entry.help_context == kNoHelpContext) return;
  control.SetAttribute(u"helpContextID", CConversions::ToString(entry.help_context));
}

// Writes the attribute only to switch a control off, so a control that can be edited has no
// "enabled" attribute. AddOptions differs: it writes the attribute in both cases.
void SetDisabled(XmlNode control, const MenuEntry& entry) {
  if (entry.is_read_only) SetFlag(control, u"enabled", false);
}

// Marks a language key, to be translated together with the whole document.
std::u16string InBraces(std::u16string_view key) {
  // An empty key stays empty, since "{}" would look like a key to translate; "abc" becomes
  // "{abc}".
  return key.empty() ? std::u16string() : u"{" + std::u16string(key) + u"}";
}

}  // namespace

// A column break holds for all later entries up to the next row break, while a row break marks
// just the entry after it. For A, column break, B, C, row break, D in a view with columns, newRow
// is true for A and D only, and column is true for B and C only.
void CControlWriter::Add(const MenuEntry& entry) {
  if (entry.kind == MenuEntryKind::kColumnBreak) {
    is_second_column_ = true;
    return;
  }
  if (entry.kind == MenuEntryKind::kRowBreak) {
    begins_row_ = true;
    is_second_column_ = false;
    return;
  }
  auto control = AddControl(entry);
  if (control && has_columns_ && entry.kind != MenuEntryKind::kCustomDialog) {
    auto location = control.AddElement(u"Location");
    SetFlag(location, u"newRow", begins_row_);
    SetFlag(location, u"column", is_second_column_);
  }
  begins_row_ = false;
}

XmlNode CControlWriter::AddControl(const MenuEntry& entry) {
  XmlNode control;
  switch (entry.kind) {
    case MenuEntryKind::kParameter:
      return AddParameter(entry);
    case MenuEntryKind::kMethod:
      return AddMethod(entry.text);
    case MenuEntryKind::kCaption:
      control = view_.AddElement(u"FdtCaptionControl");
      control.SetAttribute(u"label", entry.text);
      break;
    case MenuEntryKind::kStaticText:
      control = view_.AddElement(u"FdtStaticTextControl");
      control.SetAttribute(u"staticText", entry.text);
      control.SetAttribute(u"label", entry.text);
      break;
    case MenuEntryKind::kImage:
      // The tag is empty because a fixed picture belongs to no parameter; AddParameter passes the
      // parameter's id instead.
      return AddImage({}, entry.text);
    case MenuEntryKind::kFloatBar:
      // Only numeric parameters can be drawn as a bar. For others the node stays empty, so the
      // entry leaves no trace in the view.
      if (!dynamic_cast<const CNumericParameter*>(image_.GetParameter(entry.id))) break;
      control = view_.AddElement(u"FdtFloatBarControl");
      SetNumber(control, u"tag", entry.id);
      SetFlag(control, u"horizontalBar", entry.is_horizontal);
      SetFlag(control, u"showInstanceDatasetIcon", entry.shows_dataset_icon);
      break;
    case MenuEntryKind::kCustomDialog:
      control = view_.AddElement(u"FdtCustomDialogControl");
      SetNumber(control, u"tag", entry.id);
      break;
    // Add has already handled both breaks and returned; the cases are here to keep the switch
    // complete.
    case MenuEntryKind::kColumnBreak:
    case MenuEntryKind::kRowBreak:
      break;
  }
  return control;
}

XmlNode CControlWriter::AddImage(std::u16string_view tag, std::u16string_view path) {
  auto control = view_.AddElement(u"FdtImageControl");
  control.SetAttribute(u"tag", tag);
  control.SetAttribute(u"imagePath", path);
  return control;
}

XmlNode CControlWriter::AddMethod(std::u16string_view name) {
  const auto* method = methods_.GetMethodByName(name);
  if (!method || !method->has_button) return {};
  // The plain button is used only if there is neither an icon nor a text; either of them alone
  // calls for the label button.
  const bool is_plain = method->icon.empty() && method->button_text.empty();
  auto control = view_.AddElement(is_plain ? u"FdtButtonControl" : u"FdtLabelButtonControl");
  control.SetAttribute(u"tag", name);
  if (!method->icon.empty()) {
    // The icon's name is translated before it becomes a path, so each language can have its own
    // file. Icon and button text are translated right here, unlike the keys in braces that
    // AddFlags leaves for later.
    control.SetAttribute(u"icon", (library_folder_ / ToPath(Translate(method->icon))).u16string());
  }
  if (!method->button_text.empty()) control.SetAttribute(u"buttonText", Translate(method->button_text));
  SetNumber(control, u"actionId", method->id);
  return control;
}

XmlNode CControlWriter::AddParameter(const MenuEntry& entry) {
  // The entry's id and path together lead to the parameter that is shown. The controls are tagged
  // with the id of that parameter, which can differ from entry.id.
  const auto* shown = ResolveParameterPath(image_, entry.id, entry.path);
  if (const auto* picture = dynamic_cast<const CImageParameter*>(shown)) {
    return AddImage(CConversions::ToString(picture->GetId()), picture->GetImagePath(library_folder_));
  }
  // The cast gives null both when nothing was found and when the parameter is not a primitive one,
  // so one test covers both cases.
  const auto* parameter = dynamic_cast<const CPrimitiveParameter*>(shown);
  if (!parameter || !parameter->IsVisible()) return {};
  switch (GetDescriptionType(parameter->GetDataType())) {
    case DescriptionType::kNumber:
      return AddNumber(entry, *parameter);
    case DescriptionType::kChoice:
      return AddChoice(entry, *parameter);
    case DescriptionType::kFlags:
      return AddFlags(entry, *parameter);
    default:
      return AddField(CSharedUITags::GetEntryControl(parameter->GetDataType()), entry, *parameter);
  }
}

XmlNode CControlWriter::AddNumber(const MenuEntry& entry, const CPrimitiveParameter& parameter) {
  const auto& attributes = parameter.Attributes();
  // A dynamic value that cannot be edited here gets a display. A dynamic value that can be written
  // keeps its entry control, and so does a static read-only one, which is then disabled if the
  // entry is read-only.
  const bool is_display = attributes.is_dynamic && (attributes.handling == Handling::kRead || entry.is_read_only);
  auto control = view_.AddElement(is_display ? u"FdtAnalogDisplayControl"
                                             : CSharedUITags::GetEntryControl(parameter.GetDataType()));
  SetNumber(control, u"tag", parameter.GetId());
  SetDisabled(control, entry);
  SetHelpContext(control, entry);
  SetFlag(control, u"showInstanceDatasetIcon", entry.shows_dataset_icon);
  if (!attributes.edit_format.empty()) control.SetAttribute(u"editFormat", attributes.edit_format);
  return control;
}

XmlNode CControlWriter::AddChoice(const MenuEntry& entry, const CPrimitiveParameter& parameter) {
  const auto& attributes = parameter.Attributes();
  // An index becomes a combo box whatever its style or access. For other choices the radio style
  // is tested first, so such a parameter stays a group of options even in a read-only entry. Of
  // the rest, those that cannot be changed become plain text and the others a combo box.
  const bool is_index = GetForm(parameter.GetDataType()).kind == ValueKind::kIndex;
  if (!is_index && attributes.display_style == kRadioButtons) return AddOptions(entry, parameter);
  const bool is_fixed =
      attributes.handling == Handling::kRead || entry.is_read_only || attributes.display_style == kReadOnlyText;
  return AddField(!is_index && is_fixed ? u"FdtEnumTextControl" : u"FdtCustomComboBoxControl", entry, parameter);
}

XmlNode CControlWriter::AddOptions(const MenuEntry& entry, const CPrimitiveParameter& parameter) {
  auto control = view_.AddElement(u"FdtOptionControl");
  SetNumber(control, u"tag", parameter.GetId());
  SetHelpContext(control, entry);
  SetFlag(control, u"enabled", !entry.is_read_only);
  SetFlag(control, u"showInstanceDatasetIcon", entry.shows_dataset_icon);
  SetFlag(control, u"horizontal", false);
  control.SetAttribute(u"itemsEachLine", kAllInOneLine);
  CSharedUITags::AddChoices(control, parameter.Attributes().possible_values);
  return control;
}

XmlNode CControlWriter::AddFlags(const MenuEntry& entry, const CPrimitiveParameter& parameter) {
  const auto style = parameter.Attributes().display_style;
  // A bit in the entry takes precedence over the parameter's display style: the entry then stands
  // for one flag, not for the whole set.
  auto control =
      view_.AddElement(entry.bit != 0                ? u"FdtBitControl"
                       : style == kLamps             ? u"FdtLEDControl"
                       : style == kLampsBelowCaption ? u"FdtLEDControl2"
                                                     : CSharedUITags::GetEntryControl(parameter.GetDataType()));
  if (entry.bit != 0) SetNumber(control, u"bitMask", entry.bit);
  SetNumber(control, u"tag", parameter.GetId());
  SetHelpContext(control, entry);
  SetDisabled(control, entry);
  SetFlag(control, u"showInstanceDatasetIcon", entry.shows_dataset_icon);
  // Created before the loop, so that the list is present, though empty, when no flag matches.
  control.AddElement(u"BitEnumeratorList");
  for (const auto& flag : parameter.Attributes().possible_values) {
    // The values must be equal, not just overlap. With flags 1, 2 and 4, an entry with bit 2 lists
    // only flag 2, and an entry with bit 0 lists all three.
    if (entry.bit != 0 && entry.bit != flag.value) continue;
    CSharedUITags::AddBitEnumerator(control, InBraces(flag.description), flag.value, InBraces(flag.help), flag.status);
  }
  return control;
}

XmlNode CControlWriter::AddField(std::u16string_view control_name, const MenuEntry& entry,
                                 const CPrimitiveParameter& parameter) {
  auto control = view_.AddElement(control_name);
  SetNumber(control, u"tag", parameter.GetId());
  // Without a width of its own the entry writes no OverwriteSize, which leaves the size to the
  // control.
  if (entry.width != kOwnWidth) {
    control.AddElement(u"OverwriteSize").SetAttribute(u"controlWidth", CConversions::ToString(entry.width));
  }
  SetHelpContext(control, entry);
  // Choices also pass through here from AddChoice; the test of the type keeps fits_text without
  // effect for them, as only a text has a length to fit.
  if (entry.fits_text && GetDescriptionType(parameter.GetDataType()) == DescriptionType::kText) {
    SetFlag(control, u"autoSize", true);
    SetNumber(control, u"stringLength", parameter.GetExtent());
  }
  SetDisabled(control, entry);
  SetFlag(control, u"showInstanceDatasetIcon", entry.shows_dataset_icon);
  return control;
}

}  // namespace dtm
