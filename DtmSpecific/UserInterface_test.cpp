/*
 * Checks what the detector's user interface service answers: layouts, view data, bit lamps,
 * navigation state, printed documentation and branding files. A fixture builds the device model on
 * the folder beside the library and loads one language, and the tests query the returned XML by
 * path. The views, lamps and states come from the fixture's own model, while the printing test
 * builds a second model on a simulated detector. Several tests write raw bytes into a parameter
 * image first and then ask the service what it shows.
 */
#include <atomic>
#include <fstream>
#include <gmock/gmock.h>
#include <thread>

#include "DeviceModel/HARTDeviceModel.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/views/BrandingManager.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/MenuTable.h"
#include "DtmSpecific/ParameterIds.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"
#include "platform/System.h"
#include "platform/com/Unknown.h"

namespace dtm {

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// Parses the text anew on each call and returns the matches as UTF-8. A query without a match
// gives an empty list, not an error, so callers that need a value use at(0), which then throws.
std::vector<std::string> Find(std::u16string_view xml, std::u16string_view query) {
  std::vector<std::string> found;
  for (const auto& node : XmlDocument::FromText(xml).SelectAll(query)) found.push_back(ToUtf8(node.Text()));
  return found;
}

// The detector's user interface, with the texts and pictures that stand beside the library.
class DetectorViews : public testing::Test {
 protected:
  // The body runs after the members are built, so folder_ is ready and the model already exists
  // when the language is loaded. The English labels expected below depend on this file.
  DetectorViews() { GetLanguageSupport().SetLanguageFromFile(folder_ / "NLS/Language.xml", u"1033", false); }
  // The language support is reached through a global function and outlives the fixture, so it is
  // emptied here to keep one test's texts out of the next.
  ~DetectorViews() override { GetLanguageSupport().Clear(); }

  // Takes the first state attribute of the offline navigation layout.
  std::string GetOfflineState() {
    return Find(ui_.GetNavigationLayoutDescription(kOperator, kOfflineControl, kOfflineImage), u"//@state").at(0);
  }

  // Members are built in the order of declaration: model_ reads folder_, and ui_ refers into
  // model_, so these lines must keep their order.
  const std::filesystem::path folder_ = GetModuleDirectory(&living_objects);
  // Stands before model_, so it exists while the model is built and until the model is gone.
  LogCapture log_;
  CHARTDeviceModel model_{GetDetectorDescription(), {.library_folder = folder_}, kOfflineControl, kOnlineControl};
  CUIServiceBase& ui_ = model_.GetUIService();
};

}  // namespace

TEST_F(DetectorViews, OpenFromTheTreeWithTheirFieldsInOrder) {
  // Without a view id the service returns the layout that holds the navigation entries. The same
  // call with an id, further down, returns a single view.
  const auto layout = ui_.GetLayoutDescription(kObserver, kOnlineControl, kOnlineImage);
  EXPECT_THAT(ToUtf8(layout), Not(HasSubstr("##")));
  const auto ids = Find(layout, u"//Entry/@assignedApplicationViewId");
  EXPECT_EQ(ids.size(), 21u);
  for (const auto& id : ids) {
    // The id comes as text from the XML; stoul throws if it is not a number.
    const auto view =
        ui_.GetLayoutDescription(kObserver, kOnlineControl, kOnlineImage, static_cast<std::uint32_t>(std::stoul(id)));
    // View 0 comes along with the requested view, and nothing else may.
    EXPECT_THAT(Find(view, u"//GenericView/@viewId"), ElementsAre("0", id));
    EXPECT_THAT(ToUtf8(view), Not(HasSubstr("##")));
  }
  // The path names exactly two levels of entries, so this list of 15 is shorter than the 21 ids
  // counted above. Order matters.
  EXPECT_THAT(Find(layout, u"/UILayoutDescription/NavigationArea/Entry/Entry/@label"),
              ElementsAre("Calibration", "Clock", "Event logs", "Sensor setup", "Sensor status", "System status",
                          "Sensor information", "Average readings", "Alarms and warnings", "Transmitter setup",
                          "Current output calibration", "Current output levels", "Temperatures", "Voltages",
                          "Transmitter information"));

  const auto calibration = ui_.GetLayoutDescription(kObserver, kOnlineControl, kOnlineImage, 1005003);
  // Fields are tagged with a parameter number and buttons with a method name. The seven labels
  // checked next follow the same order.
  EXPECT_THAT(Find(calibration, u"//GenericView[@viewId='1005003']/*/@tag"),
              ElementsAre("9", "146", "13", "90", "METHOD_Calibrate_Start2", "METHOD_Calibrate_Abort",
                          "METHOD_Calibrate_Step2"));
  const auto data = ui_.GetViewData(kObserver, kOnlineControl, kOnlineImage, 1005003);
  EXPECT_THAT(Find(data, u"//ControlData/@label"),
              ElementsAre("Sensor 2 reading", "Sensor 2 output current", "Sensor 2 type", "Sensor 2 operating mode",
                          "Start calibration of sensor 2", "Abort calibration", "Next calibration step of sensor 2"));
}

// F1 opens the help page at the view's id.
TEST_F(DetectorViews, AreExplainedInTheHelp) {
  // If the page cannot be opened the text is empty, and the searches below fail.
  std::ifstream file(GetModuleDirectory(&living_objects) / ToPath(Translate(u"DTM_ONLINE_HELP")));
  const std::string page{std::istreambuf_iterator<char>(file), {}};
  for (const auto& tree : kDetectorMenus) {
    for (const auto& menu : tree.menus) {
      // The label in the menu table has one extra character at each end, which is cut off to get
      // the key for the translation.
      const auto label = ToUtf8(Translate(menu.label.substr(1, menu.label.size() - 2)));
      EXPECT_THAT(page, HasSubstr("<h3 id=\"" + std::to_string(menu.id) + "\">" + label + "</h3>"));
    }
  }
}

// An accepted edit moves the state from 0 to 3, and committing the same image brings it back to 0.
TEST_F(DetectorViews, TellWhetherTheOfflineDataWasEdited) {
  EXPECT_EQ(GetOfflineState(), "0");
  EXPECT_EQ(ui_.SetEngineeringValue(kOfflineImage, ids::tag, u"GD-12"), u"");
  EXPECT_EQ(GetOfflineState(), "3");
  model_.GetParameters().GetVirtualMemory(kOfflineImage)->CommitEdit();
  EXPECT_EQ(GetOfflineState(), "0");
}

TEST_F(DetectorViews, ShowErrorsRedAndWarningsYellow) {
  const std::pair<ParameterId, std::string> kCases[] = {
      {ids::VAR_sensorErrorBitmap_1, "error"},    {ids::VAR_sensorErrorBitmap_2, "error"},
      {ids::VAR_sensorExtErrorBitmap_1, "error"}, {ids::VAR_sensorExtErrorBitmap_2, "error"},
      {ids::VAR_systemStatusCrit, "error"},       {ids::VAR_systemStatusNoncrit, "warning"},
  };
  const auto image = model_.GetParameters().GetVirtualMemory(kOnlineImage);
  for (const auto& [id, status] : kCases) {
    // The width is read from the parameter itself, so that 0xFF fills each of its bytes, whatever
    // its size.
    const auto size = image->GetPrimitiveParameter(id).GetValueWrapper().GetRawBytes().size();
    image->WriteRaw(id, std::vector<std::uint8_t>(size, 0xFF));  // sets also the flags without a name
    DescriptionType type;
    const auto lamps = Find(ui_.GetParameterDescription(kOnlineImage, id, type), u"//BitEnumerator/@status");
    // Each also holds for an empty list, hence the separate check that there are lamps at all.
    EXPECT_THAT(lamps, Each(status)) << id;
    EXPECT_FALSE(lamps.empty());
  }
}

// A lamp is lit for every bit that the detector sets, also for a bit without a name.
TEST_F(DetectorViews, ShowEachBitThatIsSet) {
  const auto image = model_.GetParameters().GetVirtualMemory(kOnlineImage);
  for (const auto id : image->GetRegisteredIds()) {
    // The cast gives null for a parameter that is not made of bits, and the loop skips it.
    const auto* flags = dynamic_cast<const CBitEnumParameter*>(image->FindParameter(id));
    if (!flags) continue;
    const auto size = flags->GetValueWrapper().GetRawBytes().size();
    for (std::size_t bit = 0; bit < 8 * size; ++bit) {
      std::vector<std::uint8_t> value(size);
      // Bit 10, for example, is bit 2 of byte 1, so the bytes become 0 and 4.
      value[bit / 8] = static_cast<std::uint8_t>(1 << bit % 8);
      image->WriteRaw(id, value);
      DescriptionType type;
      const auto data = ui_.GetParameterDescription(kOnlineImage, id, type);
      std::vector<std::u16string> lit;
      for (const auto& flag : XmlDocument::FromText(data).SelectAll(u"//BitEnumerator")) {
        // The shift binds before the mask. For bit 10 the lamp with value 1024 gives 1 and the
        // others give 0, which also shows that the low byte comes first.
        if (CConversions::ToULong(*flag.Attribute(u"value"), 10) >> bit & 1) lit.push_back(*flag.Attribute(u"label"));
      }
      const auto text = flags->GetDisplayText();
      // Exactly one lamp may be lit, and its label must equal the parameter's own display text.
      EXPECT_THAT(lit, ElementsAre(AllOf(text, Not(IsEmpty())))) << ToUtf8(flags->GetName()) << ", bit " << bit;
    }
  }
}

// Each thread asks for a view of its own, while another thread changes the images.
TEST_F(DetectorViews, GiveEachThreadItsOwnAnswer) {
  std::atomic<bool> is_over = false;
  std::thread upload([&] {
    for (std::uint8_t value = 0; !is_over; ++value) {
      const auto image = model_.GetParameters().GetVirtualMemory(kOnlineImage);
      // Both bytes are equal, so a reader can recognise a half-written value. The counter wraps
      // from 255 to 0.
      image->WriteRaw(ids::VAR_systemStatusCrit, std::vector<std::uint8_t>(2, value));
      image->WriteRaw(ids::VAR_analogType_isSource, std::vector<std::uint8_t>(1, value % 2));
    }
  });
  std::vector<std::thread> controls;
  for (std::uint32_t view = 1005002; view < 1005012; ++view) {
    // The view is captured by value because the loop changes it while the threads run.
    controls.emplace_back([&, view] {
      const auto id = ToUtf8(CConversions::ToString(view));
      for (int i = 0; i < 20; ++i) {
        const auto layout = ui_.GetLayoutDescription(kObserver, kOnlineControl, kOnlineImage, view);
        EXPECT_THAT(Find(layout, u"//GenericView/@viewId"), ElementsAre("0", id));
        const auto status = Find(ui_.GetViewData(kObserver, kOnlineControl, kOnlineImage, 1005013), u"//@value");
        const auto value = std::stoul(status.at(0));
        // A whole write of 7 reads as 1799, and 1799 / 256 and 1799 % 256 are both 7. A mix of 7
        // and 8 would differ.
        EXPECT_EQ(value / 256, value % 256) << "half of a change";
        // The answer is dropped; the call adds load with another user, 0 for odd views.
        ui_.GetLayoutDescription(view % 2 ? 0u : kAllUsers, kOnlineControl, kOnlineImage);
        EXPECT_THAT(Find(ui_.GetNavigationLayoutDescription(kObserver, kOfflineControl, kOfflineImage), u"//@viewID"),
                    ElementsAre("1010000"));
      }
    });
  }
  // The readers finish first, so the images keep changing until the last of them is done.
  for (auto& control : controls) control.join();
  is_over = true;
  upload.join();
}

TEST_F(DetectorViews, ArePrintedWithWhatTheDetectorTells) {
  SimulatedDetector detector;
  DtmStandIn dtm(detector);
  CHARTDeviceModel model(GetDetectorDescription(), dtm.Interfaces(), kOfflineControl, kOnlineControl);
  auto& service = model.GetDocumentationService();
  // Function 3 has to be registered before a document for it is requested.
  service.AddUIDocumentation(3, u"Detector", kOnlineControl, kOnlineImage);
  const auto text = service.GetDocumentation({.function_id = 3, .user = kAllUsers, .reads_device = true});
  EXPECT_GT(Find(text, u"//DocumentVariable").size(), 100);
  EXPECT_THAT(Find(text, u"//DocumentVariable/@fdt:statusFlag"), IsEmpty());
  EXPECT_THAT(Find(text, u"//DocumentVariable/@fdt:display"), Not(Contains("Unknown value")));
  const auto setpoint =
      XmlDocument::FromText(text).SelectAllWith(u"//DocumentVariable", u"fdt:name", u"Sensor 1 alarm setpoint");
  // Stops the test here, since the next lines index the first element.
  ASSERT_EQ(setpoint.size(), 1);
  EXPECT_EQ(setpoint[0].Attribute(u"fdt:display"), u"40.00");
  EXPECT_EQ(setpoint[0].Select(u"fdt:Unit//@name").Text(), u"% LEL");
}

TEST_F(DetectorViews, HaveTheirPicturesAndNamesBesideTheLibrary) {
  // Drops what the fixture logged, so the last check covers the branding alone.
  log_.Take();
  CBrandingManager branding(folder_);
  ASSERT_TRUE(branding.Initialize(u".\\XML\\DTMInfo.xml"));

  auto information = branding.GetDTMInformation();
  // The paths below use prefixes, which must be known to the document before the first query.
  information.SetSelectionNamespaces(kFdtPrefixes);
  EXPECT_EQ(information.SelectAll(u"//fdt:DtmDeviceType").size(), 1u);
  const auto type = information.Select(u"/dtmInfo:FDT/dtmInfo:DtmInfo/dtmInfo:DtmDeviceTypes/fdt:DtmDeviceType");
  const auto name = type.Select(u"fdt:VersionInformation/@name").Text();
  const auto protocol = type.Select(u".//fdt:BusCategory[fdt:CommunicationTypeEntry/@communicationType='required']")
                            .Attribute(u"busCategory");
  // A missing bus category becomes a name that should not be found, instead of reading an empty
  // optional.
  EXPECT_TRUE(branding.GetDeviceIdentInformation(name, protocol.value_or(u"none")));
  EXPECT_NE(branding.GetCompanyHomePageURL(), u"");
  for (const auto& file :
       {branding.GetCompanyLogoPath(), branding.GetAboutFilePath(), branding.GetDevicePicturePath(name),
        branding.GetLargeDevicePicturePath(name), branding.GetDeviceIconPath(name)}) {
    // Fails for a missing file and also for a folder.
    EXPECT_TRUE(std::filesystem::is_regular_file(file)) << ToUtf8(file);
  }
  EXPECT_THAT(log_.Take(), IsEmpty());
}

}  // namespace dtm
