/*
 * Builds pages with a text, a choice and a parameter, and compares their XML with the expected
 * form. The first two tests compare the outline of the whole page, while the page with the
 * parameter is checked by single queries. The last test goes the other way and reads what a
 * control sends back.
 */
#include "DeviceModel/methods/MethodPage.h"

#include <gtest/gtest.h>

#include "DeviceModel/SmallDevice_test.h"
#include "foundation/documents/XmlOutline_test.h"

namespace dtm {

// The form is a contract with the user interface.

TEST(MethodPage, HasATextWithRoomForItsLines) {
  CMethodPage page(u"Calibrate", 1);
  // The leading line break is dropped, which leaves seven lines of 16. Their 112 is above the
  // least height of 100, so the test sees the field grow.
  page.AddText(u"\n1\n2\n3\n4\n5\n6\n7", 600, 16);
  page.AddOk(3);
  page.AddCancel(4);
  EXPECT_EQ(Outline(page.Xml()), Outline(uR"(
    <MethodPage page='1'>
      <UILayoutDescription><ApplicationArea><GenericView layoutManager='SingleColumnLayout' viewId='1'>
        <FdtCaptionControl controlId='1' label='Calibrate'/>
        <FdtStaticTextControl controlId='2' label='' tag='static_control'>
          <OverwriteSize controlWidth='600' controlHeight='112'/>
        </FdtStaticTextControl>
        <FdtButtonControl controlId='3' label='##METHOD_LABEL_OK' tag='ok' actionId='0' groupType='1'/>
        <FdtButtonControl controlId='4' label='##METHOD_LABEL_CANCEL' tag='cancel' actionId='0' groupType='1'/>
      </GenericView></ApplicationArea></UILayoutDescription>
      <ControlData tag='static_control' label='1&#10;2&#10;3&#10;4&#10;5&#10;6&#10;7'/>
      <Response clicked='ok'/>
    </MethodPage>)"));
}

TEST(MethodPage, HasOptionsToChooseFrom) {
  CMethodPage page(u"Calibrate", 2);
  // The empty options vanish without taking a position, so "b" has the tag 1. The label has two
  // lines, and each counts twice, hence the 4 label lines.
  page.AddChoice(u"Which\nsensor?", u"a;;b;");
  page.AddOk(3);
  EXPECT_EQ(Outline(page.Xml()), Outline(uR"(
    <MethodPage page='2'>
      <UILayoutDescription><ApplicationArea><GenericView layoutManager='SingleColumnLayout' viewId='1'>
        <FdtCaptionControl controlId='1' label='Calibrate'/>
        <FdtComboBoxControl controlId='2' label='Which&#10;sensor?' tag='user_selection' showInstanceDatasetIcon='0'>
          <ChoiceCollection><Choice caption='a' tag='0'/><Choice caption='b' tag='1'/></ChoiceCollection>
          <OverwriteLabelLines labelLines='4'/>
        </FdtComboBoxControl>
        <FdtButtonControl controlId='3' label='##METHOD_LABEL_OK' tag='ok' actionId='0' groupType='1'/>
      </GenericView></ApplicationArea></UILayoutDescription>
      <ControlData tag='user_selection' value='0'/>
      <Response clicked='ok'><Value tag='user_selection' value='0'/></Response>
    </MethodPage>)"));
}

TEST(MethodPage, HasAParameterToEnter) {
  SmallDeviceModel small;
  // The value has to stand in the image before the page is made, since the page takes both its
  // data and its prepared response from there.
  small.Online(SmallDevice::kLevelA).GetValueWrapper().SetUInt8(7);
  CMethodPage page(u"Set", 3);
  page.AddEntry(u"Level", *small.Model().GetParameters().GetVirtualMemory(kOnlineImage),
                small.Online(SmallDevice::kLevelA));
  const auto document = XmlDocument::FromText(page.Xml());
  // The prepared response names the parameter by its id, 12 here, and the control carries the same
  // tag.
  const std::pair<const char16_t*, const char16_t*> expected[] = {
      {u"//FdtNumericControl/@controlId", u"3"}, {u"//FdtNumericControl/@label", u"Level"},
      {u"//FdtNumericControl/@tag", u"12"},      {u"//OverwriteLabelLines/@labelLines", u"2"},
      {u"//ControlData/@label", u"Level"},       {u"//ControlData/@value", u"7"},
      {u"//ControlData/@modified", u"0"},        {u"//Response/Value/@tag", u"12"},
      {u"//Response/Value/@value", u"7"}};
  for (const auto& [query, value] : expected) EXPECT_EQ(document.Select(query).Text(), value) << ToUtf8(query);
}

TEST(MethodPage, TellsWhatTheUserDid) {
  // The position of a choice comes back as text; CMethodRun::Select turns it into a number.
  const MethodAnswer answer(
      u"<MethodPage page='7'><Response clicked='ok'><Value tag='user_selection' value='2'/></Response></MethodPage>");
  EXPECT_EQ(answer.page, 7u);
  EXPECT_EQ(answer.clicked, u"ok");
  EXPECT_EQ(answer.value, u"2");
  // A missing button gives an empty text, while a text that is no XML raises an error.
  EXPECT_EQ(MethodAnswer(u"<MethodPage/>").clicked, u"");
  EXPECT_THROW(MethodAnswer(u"ok"), CBaseException);
}

}  // namespace dtm
