/*
 * Checks which layout CUIService finds for a control, and what CObserveService tells and lists as
 * parameters are added and removed. Both tests use one listener that writes down errors and
 * notification codes as text in order of arrival, so an expectation on `told` checks content,
 * order and number at once.
 */
#include "DeviceModel/views/UIService.h"

#include <gmock/gmock.h>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/views/ObserveService.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/TemporaryFolder.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Serves as the frame in the first test and as the controls in the second; both kinds of message
// end up in the same list.
class Listener : public IDTMNotification, public IUIManager {
 public:
  void SignalError(std::u16string_view text) override { told.push_back(ToUtf8(text)); }
  void SignalProgress(std::u16string_view, std::uint16_t, bool) override {}
  void NotifyControl(std::u16string_view, NotificationCode, std::u16string_view) override {}
  bool HasControl(std::u16string_view) const override { return true; }
  void NotifyAllControls(NotificationCode code, std::u16string_view) override {
    told.push_back(std::to_string(static_cast<int>(code)));
  }

  std::vector<std::string> told;
};

}  // namespace

TEST(UIService, GivesEachControlItsLayoutFromTheFile) {
  const TemporaryFolder folder;
  // Two layouts share the progId `Panel`, and the last has none, so the file covers both a
  // duplicate and the fallback.
  folder.Write("ui/layout.xml",
               "<Layouts><UILayoutDescription progId='Panel'><GenericView label='{hex}'/></UILayoutDescription>"
               "<UILayoutDescription progId='Panel'/><UILayoutDescription id='default'/></Layouts>");
  GetLanguageSupport().SetText(u"hex", u"Hexadecimal");
  CCommonServices services;
  const CParameters parameters;
  Listener frame;
  const CBaseLibraryInterfaces interfaces{.notification = &frame, .library_folder = folder.Path()};

  // The path has backslashes and a leading dot, and must still lead to the `ui/layout.xml` written
  // above.
  const CUIService ui(interfaces, services, parameters, {}, u".\\ui\\layout.xml");
  const auto get = [](const CUIService& service, std::u16string_view control) {
    return ToUtf8(service.GetLayoutDescription(kAllUsers, control, kOnlineImage));
  };
  // The first of the two `Panel` layouts wins, with `{hex}` replaced by its text.
  EXPECT_EQ(get(ui, u"Panel"),
            "<UILayoutDescription progId=\"Panel\"><GenericView label=\"Hexadecimal\"/></UILayoutDescription>");
  // Put into an XPath condition as it stands, this name would match every layout. It must be
  // compared as plain text, and so gets the default layout.
  EXPECT_EQ(get(ui, u"' or '1'='1"), "<UILayoutDescription id=\"default\"/>");
  EXPECT_THAT(frame.told, IsEmpty());

  const LogCapture log;
  // A missing file must not make the constructor raise: the frame is told once, and requests get
  // an empty layout.
  const CUIService broken(interfaces, services, parameters, {}, u"missing.xml");
  EXPECT_THAT(frame.told, ElementsAre("Error Loading UI Description! DTM's User Interfaces won't work!"));
  EXPECT_EQ(get(broken, u"Panel"), "<UILayoutDescription />");
  // The texts are shared by the whole process, and the next test expects labels that are not
  // translated.
  GetLanguageSupport().Clear();
}

TEST(ObserveService, TellsOfEveryChange) {
  CCommonServices services;
  CVirtualMemory online(services, u"", true);
  CParameters parameters;
  parameters.AddVirtualMemory(online, kOnlineImage);
  DefineStandardHartParameters(online, nullptr);

  const LogCapture log;
  Listener controls;
  CObserveService service(parameters, &controls);
  service.AddObservedParameter(kTag);
  service.AddObservedParameter(12345);
  service.AddObservedParameter(kPollingAddress);
  service.AddObservedParameter(kTag);
  service.RemoveObservedParameter(99);
  // Three of the five calls send a notice.
  EXPECT_THAT(controls.told, ElementsAre("1700", "1700", "1700"));
  // The tag was added twice but is listed once, the unknown 12345 is left out, and the order is
  // that of adding: id 2 stands before id 1.
  EXPECT_EQ(ToUtf8(service.GetObserveUIParams()),
            "<ObserveUIParams><Parameter parameterID=\"2\" name=\"tag\" label=\"##STANDARD_HART_TAG_LABEL\" unit=\"\"/>"
            "<Parameter parameterID=\"1\" name=\"polling_address\" label=\"##STANDARD_HART_ADDRESS_LABEL\" unit=\"\"/>"
            "</ObserveUIParams>");
  service.RemoveObservedParameter(kTag);
  // Removing an observed parameter sends one more notice, the fourth.
  EXPECT_THAT(controls.told, SizeIs(4));
}

}  // namespace dtm
