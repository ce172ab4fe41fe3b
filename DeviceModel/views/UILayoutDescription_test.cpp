#include "DeviceModel/views/UILayoutDescription.h"

#include <gmock/gmock.h>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/views/SharedUITags.h"
#include "platform/Text.h"
#include "platform/com/ComError.h"

namespace dtm {

TEST(UILayoutDescription, FillsTheLayoutOfAPage) {
  const auto page = XmlDocument::FromText(u"<MethodPage><UILayoutDescription/><Response/></MethodPage>");
  CUILayoutDescription layout(page);
  EXPECT_THROW(layout.AddCaptionControl(1, u"Too early"), ComError);

  layout.AddGenericView(1);
  layout.AddCaptionControl(1, u"Calibrate");
  layout.SetOverwriteSize(layout.AddStaticTextControl(2, u"static_control", u""), 400, 0);
  const auto choice = layout.AddComboBoxControl(2, u"user_selection", u"Which sensor?");
  CSharedUITags::AddChoice(choice, u"Sensor 1", u"0");
  layout.SetOverwriteLabelLines(choice, 2);
  layout.SetGroupType(layout.AddButtonControl(3, u"ok", u"OK", 0), 1);
  layout.AddGenericView(7, {.is_free = true, .fits_labels = true, .help_context = 9});
  const auto text = layout.AddTextControl(4, u"text", u"Text", {.text_length = 8, .shows_dataset_icon = true});
  for (const auto* maximum : {u"9", u"20"}) CSharedUITags::AddNumericRangeValidator(text, true, u"0", maximum);

  const auto expected = XmlDocument::FromText(
      u"<MethodPage><UILayoutDescription><ApplicationArea><GenericView layoutManager='SingleColumnLayout' viewId='1'>"
      u"<FdtCaptionControl controlId='1' label='Calibrate'/>"
      u"<FdtStaticTextControl controlId='2' label='' tag='static_control'><OverwriteSize controlWidth='400'/>"
      u"</FdtStaticTextControl>"
      u"<FdtComboBoxControl controlId='2' label='Which sensor?' tag='user_selection' showInstanceDatasetIcon='0'>"
      u"<ChoiceCollection><Choice caption='Sensor 1' tag='0'/></ChoiceCollection>"
      u"<OverwriteLabelLines labelLines='2'/></FdtComboBoxControl>"
      u"<FdtButtonControl controlId='3' label='OK' tag='ok' actionId='0' groupType='1'/></GenericView>"
      u"<GenericView layoutManager='DummyLayout' autoSizeLables='1' helpContextId='9' viewId='7'>"
      u"<FdtTextControl controlId='4' label='Text' tag='text' stringLength='8' showInstanceDatasetIcon='1'>"
      u"<Validator type='numericRange_double' min='0' max='20'/></FdtTextControl></GenericView>"
      u"</ApplicationArea></UILayoutDescription><Response/></MethodPage>");
  EXPECT_EQ(ToUtf8(page.Xml()), ToUtf8(expected.Xml()));
}

TEST(UILayoutDescription, ChoosesTheControlByTheParametersType) {
  constexpr CPossibleEnumValue kFlags[] = {{4, u"high"}};
  const struct {
    DataType type;
    const char* control;
  } kCases[] = {
      {DataType::kInt16, "FdtNumericControl"},
      {DataType::kFloat, "FdtNumericControl"},
      {DataType::kIndex8, "FdtComboBoxControl"},
      {DataType::kEnum8, "FdtComboBoxControl"},
      {DataType::kBitEnum8, "FdtBitEnumeratedControl"},
      {DataType::kPackedAscii, "FdtPackedAsciiControl"},
      {DataType::kAscii, "FdtTextControl"},
      {DataType::kDate, "FdtDatePickerControl"},
      {DataType::kTime, ""},
      {DataType::kOctetString, ""},
  };
  CCommonServices services;
  for (const auto& [type, control] : kCases) {
    CVirtualMemory image(services, u"", false);
    const ParameterDefinition definition{5, u"name", type, 0, {.label = u"Own label", .possible_values = kFlags}};
    const auto& parameter = CParameterFactory(image, nullptr).Create(definition);
    CUILayoutDescription layout{XmlDocument()};
    layout.AddGenericView(1);
    const auto added = layout.AddParameterControl(3, parameter, u"");
    EXPECT_EQ(ToUtf8(added.Name()), control);
    EXPECT_EQ(added.Attribute(u"label").value_or(u"##Own label"), u"##Own label");
    EXPECT_EQ(added.SelectAll(u"BitEnumeratorList/BitEnumerator").size(), type == DataType::kBitEnum8 ? 1u : 0u);
  }
}

}  // namespace dtm
