/*
 * Checks the printouts of the service against a small simulated device. A stub of the views hands
 * out a fixed layout, which the fixture registers for the offline and the online image, and a
 * helper boils the XML down to nested braces. The fixture also receives the notifications to the
 * frame, so the tests can compare the document, the requests to the device and the errors told to
 * the user.
 */
#include "DeviceModel/printing/DocumentationService.h"

#include <gtest/gtest.h>

#include "DeviceModel/SmallDevice_test.h"
#include "foundation/errors/LogCapture_test.h"

namespace dtm {

namespace {

// Entry A shows a view of its own and has an entry below it; entry B has tabs.
constexpr std::u16string_view kLayout =
    uR"(
  <UILayoutDescription>
    <NavigationArea>
      <Entry label='A' viewId='1'><Entry label='A1' assignedApplicationViewId='2' viewId='9'/></Entry>
      <Entry label='B' assignedApplicationViewId='3'><Entry label='B1' assignedApplicationViewId='4'/></Entry>
    </NavigationArea>
    <ApplicationArea><GenericView viewId='1'><X tag='12'/><X tag='button'/><X/><X tag='99'/></GenericView></ApplicationArea>
  </UILayoutDescription>)";

// The overload without a view gives the navigation, the one with a view gives that view's fields.
// Views 1, 5 and 6 get no fields from the latter: 1 is found in the layout of the navigation, 5
// and 6 in the layout of view 3, whose tabs they are.
class Views : public CUIServiceBase {
 public:
  using CUIServiceBase::CUIServiceBase;
  std::u16string GetLayoutDescription(UserRoles, std::u16string_view control, std::int32_t) const override {
    // There are no fields for view 7, so visiting this entry raises an error.
    if (control == u"broken") return u"<X><NavigationArea><Entry assignedApplicationViewId='7'/></NavigationArea></X>";
    return std::u16string(kLayout);
  }
  std::u16string GetLayoutDescription(UserRoles, std::u16string_view, std::int32_t, std::uint32_t view) const override {
    std::u16string fields;
    if (view == 2) fields = u"<GenericView viewId='2'><X tag='15'/><X tag='13'/></GenericView>";
    // B also has the entry B1 with view 4, which gets no fields here. It is not reached, as
    // entries below an entry with tabs are not visited.
    if (view == 3) {
      fields =
          u"<TabbedContainer viewId='3'><GenericView label='T1' viewId='5'><X tag='11'/></GenericView>"
          u"<GenericView label='T2' viewId='6'><X tag='16'/></GenericView></TabbedContainer>";
    }
    return u"<UILayoutDescription><ApplicationArea>" + fields + u"</ApplicationArea></UILayoutDescription>";
  }
};

class DocumentationService : public testing::Test, private IDTMNotification {
 protected:
  static constexpr std::int32_t kOffline = 2, kOnline = 3;

  DocumentationService() {
    service_.AddUIDocumentation(kOffline, u"offline", u"control", kOfflineImage);
    service_.AddUIDocumentation(kOnline, u"", u"control", kOnlineImage);
  }
  // Returns the document's lists with their names, and the values in the lists.
  std::string Print(std::int32_t function, bool reads_device = false) {
    const auto text =
        service_.GetDocumentation({function, kAllUsers, {u"GD", u"", u"2"}, [] { return u"TAG"; }, reads_device});
    if (text.empty()) return "";
    const auto document = XmlDocument::FromText(text);
    return ToUtf8(*document.Root().Attribute(u"title")) + ": " + Show(document.Select(u"/FDT/DocumentVariables"));
  }
  // Calls itself for nested lists, so the braces follow the nesting. A value with any status is
  // shown as a question mark, whatever its text.
  static std::string Show(const XmlNode& list) {
    auto text = ToUtf8(*list.Attribute(u"fdt:name")) + "{";
    for (const auto& child : list.Children()) {
      if (child.Name() == u"DocumentVariables") {
        text += Show(child);
      } else {
        text += ToUtf8(child.Attribute(u"fdt:statusFlag") ? u"?" : *child.Attribute(u"fdt:display")) + " ";
      }
    }
    return text + "}";
  }
  void SignalError(std::u16string_view text) override { errors_ += ToUtf8(text) + " "; }
  void SignalProgress(std::u16string_view, std::uint16_t, bool) override {}

  const LogCapture log_;
  SmallDeviceModel small_;
  const CBaseLibraryInterfaces interfaces_{this};
  CCommonServices services_;
  Views views_{interfaces_, services_, small_.Model().GetParameters(), {}};
  CDocumentationService service_{
      {interfaces_, services_, small_.Model().GetParameters(), SmallDevice::Description(), small_.Service(),
       small_.Model().GetMethods(), small_.Commands().GetAssembler(), nullptr},
      views_};
  std::string errors_;
};

}  // namespace

TEST_F(DocumentationService, PrintsTheViewsOfAControl) {
  // Reading is asked for, but applies to the online image alone, so the offline values are printed
  // as they stand.
  EXPECT_EQ(Print(kOffline, true), "offline: TAG{A{A1{0 0 }0 }B{T1{0 }T2{0 }}}");
  EXPECT_EQ(Print(kOnline), "GD 2: TAG{A{A1{? ? }? }B{T1{? }T2{? }}}");
  EXPECT_EQ(small_.device.TakeRequests(), "");
  EXPECT_EQ(Print(kOnline, true), "GD 2: TAG{A{A1{20 2 }3 }B{T1{10 }T2{40 }}}");
  // The last request comes from the end of the first round, which reads the units once more. The
  // second round finds the values fresh and asks for nothing, which ends the reading.
  EXPECT_EQ(small_.device.TakeRequests(), "2: 1: 4:00 4:01 1: ") << "each command once, and the unit again";
  EXPECT_EQ(errors_, "");
}

TEST_F(DocumentationService, PrintsAllAlsoWhenTheDeviceDoesNot) {
  // Command 2 brings the values of tags 12 and 13, so just these two turn into question marks.
  small_.device.change = [](std::uint8_t command, CDataExchangeStatus& status, std::vector<std::uint8_t>&) {
    if (command == 2) status.code = 7;
  };
  EXPECT_EQ(Print(kOnline, true), "GD 2: TAG{A{A1{20 ? }? }B{T1{10 }T2{40 }}}");
  EXPECT_EQ(std::exchange(errors_, {}), "##ERROR_UPLOAD_PRINT ");
  small_.device.TakeRequests();
  small_.device.is_gone = true;
  // The first failed request ends the reading. The values 20, 10 and 40 are still in the image
  // from the first printout and are printed from there.
  EXPECT_EQ(Print(kOnline, true), "GD 2: TAG{A{A1{20 ? }? }B{T1{10 }T2{40 }}}");
  EXPECT_EQ(errors_, "##ERROR_UPLOAD_PRINT ");
  EXPECT_EQ(small_.device.TakeRequests(), "2: ");
}

TEST_F(DocumentationService, PrintsChosenParameters) {
  auto* documentation = service_.AddDocumentation(7, u"title", u"general");
  documentation->FindSection(CDMDocumentation::kGeneralSection)->entries = {SmallDevice::kLevelA, SmallDevice::kLevelB};
  // The only section has a title, which takes the place of the tag as the name of the outermost
  // list.
  EXPECT_EQ(Print(7), "title: general{0 0 }");
  documentation->FindSection(CDMDocumentation::kGeneralSection)->title.clear();
  documentation->AddSection(5, u"B");
  // With two sections, each gets its own list under the tag. The general one, now without a title,
  // is called General, and the empty section B still gets its list.
  EXPECT_EQ(Print(7), "title: TAG{General{0 0 }B{}}");
  EXPECT_EQ(service_.AddDocumentation(7, u"other", u""), nullptr);
}

TEST_F(DocumentationService, HandsOutADocumentThatWasRegistered) {
  EXPECT_TRUE(service_.RegisterFunctionDocumentation(kOnline, u"<no XML"));
  EXPECT_FALSE(service_.RegisterFunctionDocumentation(kOnline, u"other"));
  // A failed validation is only logged; the text is handed out unchanged.
  EXPECT_EQ(service_.GetDocumentation({kOnline}), u"<no XML");
  EXPECT_TRUE(service_.UnregisterFunctionDocumentation(kOnline));
  EXPECT_FALSE(service_.UnregisterFunctionDocumentation(kOnline));
  EXPECT_NE(Print(kOnline), "");
}

TEST_F(DocumentationService, GivesNothingWithoutAPrintout) {
  EXPECT_EQ(Print(8), "");
  EXPECT_EQ(errors_, "");
  service_.AddUIDocumentation(8, u"", u"broken", kOnlineImage);
  EXPECT_EQ(Print(8), "") << "an entry has no view";
  EXPECT_EQ(errors_, "##DOCUMENTATION_SERVICE_CONSTRUCTING_ERROR ");
}

}  // namespace dtm
