/*
 * Tests the descriptions of the user interface and the handling of entries against one small
 * made-up device. The constant tables define its parameters, methods and menus, and the fixture
 * loads the parameters into an online and an offline image that share one parameter container. The
 * tests call the builder as a user interface would, then search the XML it returns or compare its
 * text. Online values count as available only once Receive() has written them, so many tests call
 * it first. The fixture also plays the part of the operations interface, and so records which edit
 * actions were started.
 */
#include "DeviceModel/views/MenuBuilder.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <gmock/gmock.h>
#include <thread>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/ParameterTable.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/Clock.h"

namespace dtm {

using testing::_;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

// The expected XML spells these ids out as tags, so a new id belongs at the end. Counting from 10,
// kUnit is 12, kPassword is 21 and kPicture is 25.
enum : ParameterId {
  kLevel = 10,
  kReading,
  kUnit,
  kLamps,
  kOptions,
  kIndex,
  kName,
  kCode,
  kBytes,
  kDay,
  kTime,
  kPassword,
  kHidden,
  kArray,
  kGroup,
  kPicture,
};

constexpr CNumericRange kUpTo20[] = {{0, 20}};
// The values have a gap and don't start at 0, which keeps a value apart from its position: 9 has
// the index 1, and 8 is refused as undefined.
constexpr CPossibleEnumValue kUnits[] = {{7, u"ppm"}, {9, u"percent"}};
// The second flag has no help text, so its description must lack the tooltip attribute instead of
// carrying an empty one.
constexpr CPossibleEnumValue kFlags[] = {{1, u"low", u"low_help"}, {2, u"high", u"", FlagStatus::kError}};
// The indexes 0 and 3 aren't consecutive, so a lookup that took 3 for a position would fail to
// find the second element.
constexpr MemberDefinition kElements[] = {{0, kLevel, u"first"}, {3, kReading, u"second"}};

// clang-format off
constexpr ParameterDefinition kParameters[] = {
    {kLevel, u"level", DataType::kUInt8, 0, {.label = u"Level", .help = u"level_help", .ranges = kUpTo20}},
    {kReading, u"reading", DataType::kFloat, 0, {.label = u"Reading", .handling = Handling::kRead, .is_dynamic = true, .unit_parameter = kUnit, .display_format = u"%.1f"}},
    {kUnit, u"unit", DataType::kEnum8, 0, {.label = u"Unit", .possible_values = kUnits}},
    {kLamps, u"lamps", DataType::kBitEnum8, 0, {.label = u"Lamps", .display_style = DisplayStyle::kLamps, .possible_values = kFlags}},
    {kOptions, u"options", DataType::kEnum8, 0, {.label = u"Options", .display_style = DisplayStyle::kRadioButtons, .possible_values = kUnits}},
    {kIndex, u"index", DataType::kIndex8, kArray, {.label = u"Index"}},
    {kName, u"name", DataType::kPackedAscii, 8, {.label = u"Name"}},
    {kCode, u"code", DataType::kAscii, 5, {.label = u"Code", .constant_unit = u"pcs"}},
    {kBytes, u"bytes", DataType::kOctetString, 2, {.label = u"Bytes"}},
    {kDay, u"day", DataType::kDate, 0, {.label = u"Day"}},
    {kTime, u"time", DataType::kTime, 1, {.label = u"Time"}},
    {kPassword, u"password", DataType::kUInt8, 0, {.label = u"Password", .handling = Handling::kWrite}},
    {kHidden, u"hidden", DataType::kUInt8, 0, {.label = u"Hidden"}, false},
};
// clang-format on
constexpr GroupDefinition kGroups[] = {{kArray, u"array", GroupKind::kIndexArray, kElements},
                                       {kGroup, u"group", GroupKind::kCollection, kElements}};

// The backslash is deliberate input: the description must give the path with forward slashes and
// below the library folder, as /lib/icons/sensor.png.
constexpr PictureDefinition kPictures[] = {{kPicture, u"picture", u"icons\\sensor.png"}};

// Each method leads to a different result in a view: a plain button, a labelled button because of
// the icon and button text, and no control at all because has_button is false.
constexpr MethodDefinition kMethods[] = {
    {500, u"Calibrate", u"Calibrate sensor", u"calibrate_help"},
    {.id = 501, .name = u"Reset", .label = u"Reset", .icon = u"icons\\reset.png", .button_text = u"Go"},
    {.id = 502, .name = u"Internal", .label = u"Internal", .has_button = false},
};

constexpr MenuEntry Show(ParameterId id) { return {.kind = MenuEntryKind::kParameter, .id = id}; }
constexpr MenuEntry Locked(ParameterId id) {
  return {.kind = MenuEntryKind::kParameter, .id = id, .is_read_only = true};
}
constexpr MenuEntry Run(std::u16string_view method) { return {.kind = MenuEntryKind::kMethod, .text = method}; }

// Leads from kArray to its element with index 3, which is kReading, so the control carries the tag
// 11 and not the array's 23.
constexpr PathStep kSecondElement[] = {{3}};
// Five of these entries yield no control: the float bar on the text parameter kName, the method
// without a button, the hidden parameter, the array without a path, and the unknown id 12345. The
// others must appear in this order.
constexpr MenuEntry kAllKinds[] = {
    {.kind = MenuEntryKind::kCaption, .text = u"{Title}"},
    {.kind = MenuEntryKind::kStaticText, .text = u"Text"},
    {.kind = MenuEntryKind::kImage, .text = u"/a.png"},
    {.kind = MenuEntryKind::kFloatBar, .id = kLevel, .is_horizontal = false},
    {.kind = MenuEntryKind::kFloatBar, .id = kName},
    {.kind = MenuEntryKind::kCustomDialog, .id = 99},
    Run(u"Calibrate"),
    Run(u"Reset"),
    Run(u"Internal"),
    Show(kLevel),
    {.kind = MenuEntryKind::kParameter, .id = kLevel, .is_read_only = true, .help_context = 5},
    Show(kReading),
    {.kind = MenuEntryKind::kParameter, .id = kArray, .path = kSecondElement},
    Show(kUnit),
    Locked(kUnit),
    Show(kOptions),
    Show(kIndex),
    Show(kLamps),
    {.kind = MenuEntryKind::kParameter, .id = kLamps, .bit = 2},
    {.kind = MenuEntryKind::kParameter, .id = kName, .fits_text = true, .width = 120},
    Show(kCode),
    Show(kDay),
    Show(kTime),
    Show(kHidden),
    Show(kArray),
    Show(kPicture),
    Show(12345),
};
// The hidden parameter must not take up a place in the layout, and each break affects only the
// controls after it.
constexpr MenuEntry kTwoColumns[] = {
    Show(kLevel), Show(kHidden),
    Show(kUnit),  {.kind = MenuEntryKind::kColumnBreak},
    Show(kDay),   {.kind = MenuEntryKind::kRowBreak},
    Show(kTime),
};
constexpr MenuEntry kLevelOnly[] = {Show(kLevel)};
constexpr MenuEntry kUnitOnly[] = {Show(kUnit)};
// The valid entry comes first, so that a control has already been described when the unknown
// method name makes the view fail.
constexpr MenuEntry kBroken[] = {Show(kLevel), Run(u"Missing")};

// Menu 4 is open to all roles itself but stands below menu 3, which isn't. Menus 9 and 10 are both
// hidden, one as a view and one as a tab, because the two are treated differently.
constexpr MenuDefinition kMenus[] = {
    {1, kNoMenu, u"{All}", kAllKinds},
    {2, 1, u"Columns", kTwoColumns, kAllUsers, MenuKind::kView, MenuColumns::kTwoDivided, 4},
    {3, kNoMenu, u"Service", {}, kAdministrator | kMaintenance},
    {4, 3, u"Below service", kLevelOnly},
    {5, kNoMenu, u"Tabs", {}, kAllUsers, MenuKind::kTabContainer},
    {6, 5, u"Level", kLevelOnly, kAllUsers, MenuKind::kTab},
    {7, 5, u"Unit", kUnitOnly, kAllUsers, MenuKind::kTab},
    {8, kNoMenu, u"Broken", kBroken},
    {.id = 9, .parent = 1, .label = u"Hidden", .entries = kLevelOnly, .is_hidden = true},
    {.id = 10, .parent = 5, .label = u"Hidden", .entries = kLevelOnly, .kind = MenuKind::kTab, .is_hidden = true},
};
constexpr MenuTree kTrees[] = {{u"Panel", kMenus, true}};

// Returns the document with single quotation marks, which need no escape in a test.
std::string Quoted(std::u16string_view xml) {
  auto text = ToUtf8(xml);
  std::ranges::replace(text, '"', '\'');
  return text;
}

// Returns the elements that the query finds, or the texts of the attributes.
std::vector<std::string> Find(std::u16string_view xml, std::u16string_view query) {
  std::vector<std::string> found;
  for (const auto& node : XmlDocument::FromText(xml).SelectAll(query)) {
    found.push_back(Quoted(node.IsElement() ? node.Xml() : node.Text()));
  }
  return found;
}

// Stands for a validator that fails unexpectedly, as opposed to one that returns false for a bad
// value.
class BrokenValidator : public IParameterValidator {
  bool Validate(const CPrimitiveParameter&, std::u16string&) const override { throw std::runtime_error("broken"); }
};

// A device with a parameter of each kind. Language keys stand for their own texts.
class UserInterface : public testing::Test, protected IOperations {
 protected:
  UserInterface() {
    GetLanguageSupport().SetMissingTextPrefix(u"");
    // A menu entry refers to a method by name, and the builder finds the id through this table. A
    // name that isn't registered here, such as Missing, ends in an error.
    for (const auto& method : kMethods) services_.names.AddName(method.id, method.name);
    for (auto* image : {&online_, &offline_}) {
      parameters_.AddVirtualMemory(*image, image->IsOnline() ? kOnlineImage : kOfflineImage);
      DefineParameters({kParameters, kGroups, {}, kPictures}, *image, image->IsOnline() ? &services_ : nullptr);
    }
    offline_.BeginEdit();
    ui_.SetOperations(this);
  }
  // The prefix belongs to the language support, which outlives the fixture, so it must not stay
  // empty for whatever runs next in the process.
  ~UserInterface() override { GetLanguageSupport().SetMissingTextPrefix(u"##"); }

  // Behaves like a method that needs the images from another thread.
  bool StartMethod(MethodId method, std::u16string_view) override {
    // The call runs on a second thread and is waited for. If the service kept the images locked
    // while it starts a method, this would hang, so each test that runs an action also checks that
    // the lock is released.
    std::async(std::launch::async, [this] { ui_.GetViewData(kOnlineImage, u"<ListOfControls/>"); }).get();
    methods_.push_back(method);
    // Method 9 is the one that fails. A test assigns it as an action to see the failure passed on.
    return method != 9;
  }

  // Takes all values from the device.
  void Receive() {
    // Writes each parameter's own bytes back, so the values stay as they are and only the fact of
    // their reception is new. The bytes are copied first, because the write goes to the same
    // parameter that they were read from.
    for (const auto& definition : kParameters) {
      const auto bytes = online_.GetPrimitiveParameter(definition.id).GetRawValue();
      online_.WriteRaw(definition.id, std::vector<std::uint8_t>(bytes.begin(), bytes.end()));
    }
  }
  std::string Describe(ParameterId id, std::int32_t image_key = kOfflineImage) {
    DescriptionType type;
    return Quoted(ui_.GetParameterDescription(image_key, id, type));
  }
  std::vector<std::string> States(UserRoles user = kAllUsers) {
    return Find(ui_.GetNavigationLayoutDescription(user, u"Panel", kOfflineImage), u"//ApplicationView");
  }

  // The order of these members matters: the images take the services, and the builder takes the
  // services and the parameters, so each must be constructed before its user and destroyed after
  // it. The log capture encloses them all.
  LogCapture log_;
  CBaseLibraryInterfaces interfaces_{.library_folder = "/lib", .device_picture = u"/device.png"};
  CCommonServices services_;
  CVirtualMemory online_{services_, u"Online", true};
  CVirtualMemory offline_{services_, u"Offline", false};
  CParameters parameters_;
  CMenuBuilder ui_{interfaces_, services_, parameters_, kMethods, kTrees};
  std::vector<MethodId> methods_;
};

}  // namespace

TEST_F(UserInterface, HasAControlForEachEntry) {
  const auto view = ui_.GetLayoutDescription(kObserver, u"Panel", kOnlineImage, 1);
  // The same parameter can give different controls. Locked, kUnit turns from a combo box into a
  // text, while kLevel keeps its numeric control with enabled='0'. With bit = 2, kLamps becomes a
  // bit control that lists only the flag with the value 2.
  EXPECT_THAT(
      Find(view, u"//GenericView[@viewId='1']/*"),
      ElementsAre("<FdtCaptionControl label='Title'/>", "<FdtStaticTextControl staticText='Text' label='Text'/>",
                  "<FdtImageControl tag='' imagePath='/a.png'/>",
                  "<FdtFloatBarControl tag='10' horizontalBar='0' showInstanceDatasetIcon='0'/>",
                  "<FdtCustomDialogControl tag='99'/>", "<FdtButtonControl tag='Calibrate' actionId='500'/>",
                  "<FdtLabelButtonControl tag='Reset' icon='/lib/icons/reset.png' buttonText='Go' actionId='501'/>",
                  "<FdtNumericControl tag='10' showInstanceDatasetIcon='0'/>",
                  "<FdtNumericControl tag='10' enabled='0' helpContextID='5' showInstanceDatasetIcon='0'/>",
                  "<FdtAnalogDisplayControl tag='11' showInstanceDatasetIcon='0'/>",
                  "<FdtAnalogDisplayControl tag='11' showInstanceDatasetIcon='0'/>",
                  "<FdtCustomComboBoxControl tag='12' showInstanceDatasetIcon='0'/>",
                  "<FdtEnumTextControl tag='12' enabled='0' showInstanceDatasetIcon='0'/>",
                  "<FdtOptionControl tag='14' enabled='1' showInstanceDatasetIcon='0' horizontal='0' "
                  "itemsEachLine='4294967295'><ChoiceCollection><Choice caption='ppm' tag='7'/>"
                  "<Choice caption='percent' tag='9'/></ChoiceCollection></FdtOptionControl>",
                  "<FdtCustomComboBoxControl tag='15' showInstanceDatasetIcon='0'/>",
                  "<FdtLEDControl tag='13' showInstanceDatasetIcon='0'><BitEnumeratorList>"
                  "<BitEnumerator label='low' value='1' tooltip='low_help' status='ok'/>"
                  "<BitEnumerator label='high' value='2' status='error'/></BitEnumeratorList></FdtLEDControl>",
                  "<FdtBitControl bitMask='2' tag='13' showInstanceDatasetIcon='0'><BitEnumeratorList>"
                  "<BitEnumerator label='high' value='2' status='error'/></BitEnumeratorList></FdtBitControl>",
                  "<FdtPackedAsciiControl tag='16' autoSize='1' stringLength='8' showInstanceDatasetIcon='0'>"
                  "<OverwriteSize controlWidth='120'/></FdtPackedAsciiControl>",
                  "<FdtTextControl tag='17' showInstanceDatasetIcon='0'/>",
                  "<FdtDatePickerControl tag='19' showInstanceDatasetIcon='0'/>",
                  "<FdtTextControl tag='20' showInstanceDatasetIcon='0'/>",
                  "<FdtImageControl tag='25' imagePath='/lib/icons/sensor.png'/>"));
}

TEST_F(UserInterface, PlacesControlsInColumnsAndTabs) {
  const auto columns = ui_.GetLayoutDescription(kObserver, u"Panel", kOnlineImage, 2);
  // The attributes come in document order. The first is the id of the view and the last, 4, is its
  // help context.
  EXPECT_THAT(Find(columns, u"//GenericView[@viewId='2']/@*"),
              ElementsAre("2", "Columns", "DoubleColumnLayout", "1", "4"));
  // In order these are kLevel, kUnit, kDay and kTime. The column break moves kDay to column 1 of
  // the same row, and the row break takes kTime back to column 0 of a new one.
  EXPECT_THAT(Find(columns, u"//Location"),
              ElementsAre("<Location newRow='1' column='0'/>", "<Location newRow='0' column='0'/>",
                          "<Location newRow='0' column='1'/>", "<Location newRow='1' column='0'/>"));

  const auto tabs = ui_.GetLayoutDescription(kObserver, u"Panel", kOnlineImage, 5);
  // The container's third tab is hidden and must be missing here.
  EXPECT_THAT(Find(tabs, u"//TabbedContainer[@viewId='5']/GenericView/@label"), ElementsAre("Level", "Unit"));
}

TEST_F(UserInterface, ShowsOnlyWhatTheUserMaySee) {
  const auto entries = [&](UserRoles user) {
    return Find(ui_.GetLayoutDescription(user, u"Panel", kOfflineImage), u"//Entry/@label");
  };
  // One matching role is enough: the observer role doesn't open Service, but the administrator
  // role does. Tabs and hidden menus have no entry for anyone.
  EXPECT_THAT(entries(kAdministrator | kObserver),
              ElementsAre("All", "Columns", "Service", "Below service", "Tabs", "Broken"));
  EXPECT_THAT(entries(kObserver), ElementsAre("All", "Columns", "Tabs", "Broken"));
  // The navigation description must apply the same rules as the entries above, which also number
  // four for an observer.
  EXPECT_EQ(States(kObserver).size(), 4u);

  const auto views = [&](UserRoles user, std::uint32_t view) {
    return Find(ui_.GetLayoutDescription(user, u"Panel", kOfflineImage, view), u"//GenericView/@viewId");
  };
  // The view 0 is present whatever is asked for, so a refused or unknown view shows as a list that
  // holds only "0", not as an error.
  EXPECT_THAT(views(kMaintenance, 3), ElementsAre("0", "3"));
  EXPECT_THAT(views(kObserver, 3), ElementsAre("0"));
  EXPECT_THAT(views(kObserver, 4), ElementsAre("0")) << "its entry stands below a hidden one";
  EXPECT_THAT(views(kObserver, 9), ElementsAre("0", "9")) << "it has no entry";
  EXPECT_THAT(views(kObserver, 99), ElementsAre("0"));
  // An unknown control still gets a document that can be parsed, only without entries.
  EXPECT_THAT(Find(ui_.GetLayoutDescription(kObserver, u"Other", kOfflineImage), u"//Entry"), IsEmpty());
}

TEST_F(UserInterface, ShowsThePictureWhereAViewHasNoFields) {
  const auto view = ui_.GetLayoutDescription(kAllUsers, u"Panel", kOnlineImage, 3);
  EXPECT_THAT(Find(view, u"//GenericView[@viewId='3']/*"),
              ElementsAre("<FdtImageControl tag='' imagePath='/device.png'/>"));
  // The picture is no field, so there are no values to deliver and the answer is an empty element.
  EXPECT_EQ(Quoted(ui_.GetViewData(kAllUsers, u"Panel", kOnlineImage, 3)), "<ViewData/>");
}

TEST_F(UserInterface, LogsAViewThatCantBeWritten) {
  // Empties the log, so that the check below sees only what the view itself causes.
  log_.Take();
  // The view is dropped as a whole: the control for kLevel, which could be described, doesn't
  // appear either.
  EXPECT_THAT(Find(ui_.GetLayoutDescription(kObserver, u"Panel", kOnlineImage, 8), u"//GenericView/@viewId"),
              ElementsAre("0"));
  EXPECT_THAT(log_.Take(), ElementsAre("1 no id for name Missing found"));
}

TEST_F(UserInterface, DescribesEachKindOfValue) {
  Receive();
  // Only some cases spell out the whole element; the others give the part that is special to their
  // type. Where no range is defined, as for kReading, the limits are those of a float. The two
  // bytes of kBytes need four characters, whereas kName counts its eight characters directly. The
  // value of kPassword stays empty because it can only be written.
  const std::pair<ParameterId, std::string> kCases[] = {
      {kLevel,
       "<ControlData tag='10' name='level' label='Level' value='0' unit='' dynamic='0' available='1' "
       "enabled='1' modified='0' parameterID='10' tooltip='level_help' device='0.0' handling='ParameterHandlingBoth' "
       "visible='1' valueType='EUInt8' min='0' max='20' editFormat='%u'/>"},
      {kReading,
       "<ControlData tag='11' name='reading' label='Reading' value='0.0' unit='ppm' dynamic='0' "
       "available='1' enabled='0' modified='0' parameterID='11' refreshing='1' device='0.0' "
       "handling='ParameterHandlingRead' visible='1' valueType='EFloat' min='-3.4028234663852886e+38' "
       "max='3.4028234663852886e+38' editFormat='%.1f'/>"},
      {kUnit,
       " valueType='EEnum8' selectedIndex='0'><ChoiceCollection><Choice caption='ppm' tag='7'/>"
       "<Choice caption='percent' tag='9'/></ChoiceCollection></ControlData>"},
      {kIndex,
       " valueType='EIndex8' selectedIndex='0'><ChoiceCollection><Choice caption='first' tag='0'/>"
       "<Choice caption='second' tag='3'/></ChoiceCollection></ControlData>"},
      {kLamps,
       " valueType='EBitEnum8'><BitEnumeratorList>"
       "<BitEnumerator label='low' value='1' tooltip='low_help' status='ok'/>"
       "<BitEnumerator label='high' value='2' status='error'/></BitEnumeratorList></ControlData>"},
      {kName, " valueType='EPackedAscii' stringLength='8'/>"},
      {kBytes, " valueType='EOctetString' stringLength='4'/>"},
      {kDay, " valueType='EDate'/>"},
      {kPassword,
       " value='' unit='' dynamic='0' available='1' enabled='1' modified='0' parameterID='21' device='0.0' "
       "handling='ParameterHandlingWrite' "},
      {kHidden, " visible='0' "},
      {kPicture, "<ControlData tag='25' "},
      {kPicture, " imagePath='/lib/icons/sensor.png'/>"},
      {12345, "<ControlData/>"},
  };
  for (const auto& [id, expected] : kCases) EXPECT_THAT(Describe(id, kOnlineImage), HasSubstr(expected));
  // Only the online image refreshes a dynamic value, so the same parameter must lack the attribute
  // offline.
  EXPECT_THAT(Describe(kReading, kOfflineImage), Not(HasSubstr("refreshing")));
  online_.GetPrimitiveParameter(kLevel).SetFixed();
  EXPECT_THAT(Describe(kLevel, kOnlineImage),
              AllOf(HasSubstr(" enabled='0' "), HasSubstr(" handling='ParameterHandlingRead' ")))
      << "it is changed in the data set alone";

  // Only a collection is reported as a group. An index array also has elements, but counts as
  // something else.
  for (const auto& [id, expected] : {std::pair{kGroup, DescriptionType::kGroup}, {kArray, DescriptionType::kOther}}) {
    DescriptionType type;
    ui_.GetParameterDescription(kOnlineImage, id, type);
    EXPECT_EQ(type, expected);
  }
}

TEST_F(UserInterface, TellsALostValueFromAFreshOne) {
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr("available='0'")) << "never received";
  Receive();
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr("available='1'"));
  // The 60 seconds exceed the age that is allowed by default. They are below the 240 set further
  // down, which makes the same old value available again without a new reception.
  Clock::Suspend(std::chrono::seconds(60));
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr("available='0'"));
  // Setting the time of day back by the same 60 seconds must not make the value young again, so
  // its age can't be taken from the wall clock.
  Clock::ShiftTimeOfDay(std::chrono::seconds(-60));
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr("available='0'")) << "also when the clock is set back";
  EXPECT_THAT(Describe(kPassword, kOnlineImage), HasSubstr("available='1'")) << "it can't be read";
  ui_.SetMaxValueAge(std::chrono::seconds(240));
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr("available='1'"));
  // kReading is dynamic, and the longer age doesn't help it: a value that changes by itself is
  // outdated sooner than a setting.
  EXPECT_THAT(Describe(kReading, kOnlineImage), HasSubstr("available='0'")) << "it has moved since";

  Receive();
  // The reverse case: a clock set forward by an hour, far beyond the 240 seconds, must not make a
  // value just received look old.
  Clock::ShiftTimeOfDay(std::chrono::hours(1));
  EXPECT_THAT(Describe(kReading, kOnlineImage), HasSubstr("available='1'"));
  // An exception while a value is checked must end in a description that marks the value as
  // unavailable, and must not reach the caller.
  online_.GetPrimitiveParameter(kLevel).SetValidator(std::make_unique<BrokenValidator>());
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr("available='0'")) << "the old value may not stay on the screen";
}

TEST_F(UserInterface, AnswersAListOfControls) {
  Receive();
  // Gives the two images different values, 7 online and 9 offline, so that the answer reveals
  // which one it was read from.
  offline_.GetPrimitiveParameter(kUnit).GetValueWrapper().SetUInt32(9);
  const auto ask = [&](const char16_t* tag, const char16_t* shows_stored_value) {
    return Quoted(ui_.GetViewData(kOnlineImage, u"<ListOfControls><Control tag='" + std::u16string(tag) +
                                                    u"' showInstanceDatasetIcon='" + shows_stored_value +
                                                    u"'/></ListOfControls>"));
  };
  EXPECT_THAT(ask(u"12", u"0"), HasSubstr(" value='7' "));
  // A control that shows the stored value gets it from the offline image, even though the request
  // names the online one.
  EXPECT_THAT(ask(u"12", u"true"), HasSubstr(" value='9' "));
  EXPECT_EQ(ask(u"Calibrate", u"0"),
            "<ViewData preEditActionFlag='0'><ControlData tag='Calibrate' label='Calibrate sensor' name='' "
            "tooltip='calibrate_help' onlineMethod='1'/></ViewData>");
  EXPECT_EQ(ask(u"", u"0"), "<ViewData preEditActionFlag='0'/>");
  // The name is known, but as a parameter's, so the control is skipped. A name that nobody knows,
  // as below, makes the whole request fail.
  EXPECT_EQ(ask(u"unit", u"0"), "<ViewData preEditActionFlag='0'/>") << "a parameter's name is no method";

  log_.Take();
  // One bad control spoils the whole answer. The failed answer differs from an empty one: it has a
  // space before the slash and no preEditActionFlag.
  EXPECT_EQ(ask(u"Missing", u"0"), "<ViewData />");
  EXPECT_EQ(ask(u"12", u"maybe"), "<ViewData />");
  EXPECT_EQ(Quoted(ui_.GetViewData(kOnlineImage, u"<broken")), "<ViewData />");
  EXPECT_THAT(log_.Take(), ElementsAre(StartsWith("1 Error in GetViewData()|no id for name Missing found"),
                                       StartsWith("1 Error in GetViewData()"), StartsWith("1 Error in GetViewData()")));
  // A wrong image key is not turned into an empty answer but thrown to the caller.
  EXPECT_THROW(ui_.GetViewData(7, u"<ListOfControls/>"), std::runtime_error);
}

TEST_F(UserInterface, GivesTheReasonWhenAnEntryIsRefused) {
  EXPECT_EQ(ui_.SetEngineeringValue(kOfflineImage, kLevel, u"12"), u"");
  EXPECT_EQ(ui_.SetEngineeringValue(kOfflineImage, kLevel, u"abc"), u"EDMERROR_INVALID_NUMBER_FORMAT");
  // 8 lies between the defined values 7 and 9, so it is a valid number but no valid choice.
  EXPECT_EQ(ui_.SetEngineeringValue(kOfflineImage, kUnit, u"8"), u"ENUMPARAMETER_VALUE_NOT_DEFINED");
  log_.Take();
  // Unlike GetViewData(), this method reports even a wrong image key through its returned text,
  // and logs both the exception and that text.
  EXPECT_EQ(ui_.SetEngineeringValue(7, kLevel, u"1"), u"UISERVICE_UNKNOWN_ERROR");
  EXPECT_THAT(log_.Take(), ElementsAre(StartsWith("1 C++ Exception|"), HasSubstr("UISERVICE_UNKNOWN_ERROR")));
  EXPECT_EQ(ui_.SetEngineeringValue(kOfflineImage, 12345, u"1"), u"UISERVICE_NONEXISTENT_PARAM");
  EXPECT_THAT(log_.Take(), ElementsAre(_, "1 UISERVICE_NONEXISTENT_PARAM|ParameterID: 12345"));
}

TEST_F(UserInterface, ShowsAnEntryForTheDeviceUntilItEnds) {
  Receive();
  EXPECT_EQ(ui_.SetEngineeringValue(kOnlineImage, kLevel, u"12"), u"");
  EXPECT_EQ(ui_.SetEngineeringValue(kOnlineImage, kUnit, u"9"), u"");
  // The device reports its old values while the entries still wait. This must not wipe them out.
  Receive();
  auto& level = online_.GetPrimitiveParameter(kLevel);
  // The entry is kept beside the value: the parameter still holds 0, and only the description
  // shows 12 and marks it as modified.
  EXPECT_EQ(level.GetEngineeringValue(), u"0") << "the device's own";
  EXPECT_THAT(Describe(kLevel, kOnlineImage),
              HasSubstr(" value='12' unit='' dynamic='0' available='1' enabled='1' modified='1'"));
  EXPECT_THAT(Describe(kUnit, kOnlineImage), HasSubstr(" selectedIndex='1'"));
  // kReading takes its unit from kUnit, where 9 is waiting. The unit must follow the device's 7
  // until the change has arrived.
  EXPECT_THAT(Describe(kReading, kOnlineImage), HasSubstr(" unit='ppm'")) << "the device still counts so";

  // Must be fetched before the next entry replaces it. It stands for a transfer of 12 that ends
  // only after the user has typed 13, and ending it must leave the newer entry in place.
  const auto older = level.GetWaitingEntry();
  EXPECT_EQ(ui_.SetEngineeringValue(kOnlineImage, kLevel, u"13"), u"");
  level.EndWaitingEntry(*older);
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr(" value='13' "));
  level.EndWaitingEntry(*level.GetWaitingEntry());
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr(" value='0' "));

  for (const auto image : {kOnlineImage, kOfflineImage}) {
    EXPECT_EQ(ui_.SetEngineeringValue(image, kReading, u"12"), u"UISERVICE_READ_ONLY");
  }
}

TEST_F(UserInterface, TellsWhatTheDeviceHasRefused) {
  Receive();
  online_.Invalidate(kUnit, u"No access");
  // kReading was not refused itself, but its unit comes from kUnit, so it can't be shown properly
  // and gives the same reason.
  for (const auto id : {kUnit, kReading}) {
    EXPECT_THAT(Describe(id, kOnlineImage),
                AllOf(HasSubstr(" available='0'"), HasSubstr(" semanticError='No access'")));
  }
  // This refusal concerns an entry, not the value. It is set before the reception to show that a
  // fresh value clears the refusal of kUnit but not this one, which lasts until the next entry.
  online_.GetPrimitiveParameter(kLevel).SetRefusal(CPrimitiveParameter::Refused::kEntry, u"Protected");
  Receive();
  EXPECT_THAT(Describe(kReading, kOnlineImage), Not(HasSubstr("semanticError")));
  EXPECT_THAT(Describe(kLevel, kOnlineImage),
              AllOf(HasSubstr(" available='1'"), HasSubstr(" semanticError='Protected'")));
  ui_.SetEngineeringValue(kOnlineImage, kLevel, u"12");
  EXPECT_THAT(Describe(kLevel, kOnlineImage), Not(HasSubstr("semanticError")));
}

TEST_F(UserInterface, MarksViewsByTheStateOfTheirValues) {
  // Joins state and error with a space, so a view without an error gives "0 " with the space at
  // the end. If the view is missing, at(0) throws and the test fails.
  const auto state_of = [&](const char16_t* view) {
    const auto states = XmlDocument::FromText(ui_.GetNavigationLayoutDescription(kAllUsers, u"Panel", kOfflineImage));
    const auto found = states.SelectAllWith(u"//ApplicationView", u"viewID", view).at(0);
    return ToUtf8(*found.Attribute(u"state") + u" " + *found.Attribute(u"semanticError"));
  };
  EXPECT_EQ(state_of(u"4"), "0 ");
  // Each entry changes the state of view 4, which shows only kLevel: text that is no number gives
  // 4, a valid change 3, and a number above the limit of 20 gives 7.
  ui_.SetEngineeringValue(kOfflineImage, kLevel, u"abc");
  EXPECT_EQ(state_of(u"4"), "4 EDMERROR_INVALID_NUMBER_FORMAT");
  ui_.SetEngineeringValue(kOfflineImage, kLevel, u"12");
  EXPECT_EQ(state_of(u"4"), "3 ");
  // Menu 3 has no entries of its own, so its state can only come from menu 4 below it.
  EXPECT_EQ(state_of(u"3"), "3 ") << "as grave as what is below it";
  ui_.SetEngineeringValue(kOfflineImage, kLevel, u"21");
  EXPECT_EQ(state_of(u"4"), "7 EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE_FORMATTED");
  // Offline, a number out of range is kept and shown along with its error, so that the user can
  // correct it.
  EXPECT_THAT(Describe(kLevel), HasSubstr(" value='21' "));

  const auto online = [&] {
    return Find(ui_.GetLayoutDescription(kAllUsers, u"Panel", kOnlineImage), u"//Entry[@label='Below service']").at(0);
  };
  EXPECT_THAT(online(), HasSubstr("dataStatus='5'"));
  Receive();
  EXPECT_THAT(online(), HasSubstr("dataStatus='0'"));
  // Online, the same number is refused outright and doesn't become a waiting entry.
  EXPECT_NE(ui_.SetEngineeringValue(kOnlineImage, kLevel, u"21"), u"");
  EXPECT_THAT(Describe(kLevel, kOnlineImage), HasSubstr(" value='0' ")) << "the device's value";
}

TEST_F(UserInterface, RunsEditActionsWithoutKeepingOthersFromTheImages) {
  online_.GetPrimitiveParameter(kLevel).SetActions({.pre_edit = 3, .post_edit = {4, 5}});
  online_.GetPrimitiveParameter(kUnit).SetActions({.post_edit = {9}});
  // The list mixes a method with a parameter. The method's control has no edit action and must not
  // disturb the search for those of kLevel.
  const auto controls =
      u"<ListOfControls><Control tag='Calibrate' showInstanceDatasetIcon='0'/>"
      u"<Control tag='10' showInstanceDatasetIcon='0'/></ListOfControls>";
  EXPECT_THAT(Quoted(ui_.GetViewData(kOnlineImage, controls)), StartsWith("<ViewData preEditActionFlag='1'>"));
  ui_.ExecutePreEditActions(kOnlineImage, controls);
  EXPECT_TRUE(ui_.ExecutePostEditActions(kOnlineImage, kLevel));
  // Pre-edit and post-edit actions run in the order of their definition. The exchange empties the
  // record for the next check.
  EXPECT_THAT(std::exchange(methods_, {}), ElementsAre(3, 4, 5));
  const auto layout = ui_.GetLayoutDescription(kAllUsers, u"Panel", kOnlineImage, 4);
  // View 4 contains kLevel and starts its action 3. The layout has no view 99, so that call must
  // start nothing, which leaves a single 3.
  for (const auto view : {4u, 99u}) ui_.ExecutePreEditActions(kOnlineImage, layout, view);
  EXPECT_THAT(std::exchange(methods_, {}), ElementsAre(3));
  // False can mean that an action failed, as method 9 does here, or that the id names no single
  // value, as with the array.
  EXPECT_FALSE(ui_.ExecutePostEditActions(kOnlineImage, kUnit));
  EXPECT_FALSE(ui_.ExecutePostEditActions(kOnlineImage, kArray));

  // The user types while the actions run. The flag is relaxed: a stricter order would hide a race from the thread
  // sanitizer.
  std::atomic_flag has_run;
  // The future waits for its thread when it is destroyed. The flag is declared before it and so
  // outlives the thread that sets it.
  const auto worker = std::async(std::launch::async, [&] {
    ui_.ExecutePostEditActions(kOnlineImage, kPassword);
    has_run.test_and_set(std::memory_order_relaxed);
  });
  while (!has_run.test(std::memory_order_relaxed)) std::this_thread::yield();
  EXPECT_EQ(ui_.SetEngineeringValue(kOnlineImage, kPassword, u"7"), u"");
}

}  // namespace dtm
