#include "dtm/functions/FunctionManager.h"

#include <gmock/gmock.h>

#include "dtm/state/FrameStandIn_test.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "platform/System.h"
#include "platform/TemporaryFolder.h"
#include "platform/com/ClassRegistry.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

using testing::ElementsAre;

// GetXML accepts this document. What the tests probe is its schema: a function call in its place
// raises 526.
constexpr std::u16string_view kPhase =
    u"<FDT xmlns=\"x-schema:FDTOperationPhaseSchema.xml\"><OperationPhase operationPhase=\"runtime\"/></FDT>";

// Pastes the attributes into the call element as they are, so Call("") makes a well-formed call
// that names no function.
std::u16string Call(std::string_view attributes) {
  return u"<FDT xmlns=\"x-schema:DTMFunctionCallSchema.xml\" xmlns:func=\"x-schema:DTMFunctionsSchema.xml\">"
         u"<FDTFunctionCall " +
         FromUtf8(attributes) + u"/></FDT>";
}

// Only its presence counts here: the tests register and unregister it but expect nothing of its
// methods.
class Control : public Unknown<IDtmActiveXControl> {
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT PrepareToRelease(VARIANT_BOOL*) override { return E_NOTIMPL; }
};

class FunctionManager : public testing::Test, protected IDTMStatus {
 protected:
  // The members are built before this body runs, so the manager exists before the About class is
  // registered and the language is loaded. It has to look both up when it is asked, not when it is
  // built.
  FunctionManager() {
    ClassRegistry::SetFile(folder_.Path() / "classes.txt");
    ClassRegistry::Add({kAboutControl, u"DTMAboutUI11.UICtrl.1", "about.so"});
    GetLanguageSupport().SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
  }
  // Tests change texts with SetText. Clearing them here keeps a changed text from reaching the
  // next test.
  ~FunctionManager() override { GetLanguageSupport().Clear(); }

  DtmState GetState() const override { return state_; }
  void SetState(DtmState state, std::u16string_view) override { state_ = state; }
  void VerifyCondition(DtmCondition) const override {}
  std::u16string GetLogTag() const override { return {}; }
  void SetIsModifiedInDevice(bool) override {}

  // The ids of the functions that are enabled now.
  std::vector<std::string> Enabled() const {
    std::vector<std::string> ids;
    const auto document = GetXMLLoader().LoadFromString(functions_.GetXML(kPhase));
    // The ids come in document order, because each enabled Status leads back to the function
    // element around it. A function that is listed without a Status is therefore not found.
    for (const auto& status : document.SelectAllWith(u"//Status", u"enabled", u"1")) {
      ids.push_back(ToUtf8(status.Parent().Select(u"@functionId").Text()));
    }
    return ids;
  }
  // Gives "none" when nothing is raised, otherwise the code, a blank and the details. With empty
  // details the blank stays, as in "523 ". Exceptions of other types pass through and fail the
  // test.
  template <typename Operation>
  static std::string ErrorOf(Operation operation) try {
    operation();
    return "none";
  } catch (const CBaseException& error) {
    return std::to_string(error.GetCode()) + " " + ToUtf8(error.GetDetails());
  }

  static constexpr Guid kAboutControl{0x5B1C5E20, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};
  const TemporaryFolder folder_;
  DtmState state_ = DtmState::kConfigured;
  const std::shared_ptr<FrameStandIn> frame_ = std::make_shared<FrameStandIn>();
  CUIManager ui_manager_{frame_};
  // Has to stay behind ui_manager_ and frame_, as it is built from both and must be destroyed
  // before them.
  CFunctionManager functions_{*this, ui_manager_, *frame_};
};

}  // namespace

// In the configured state the offline function and About are enabled, while the online function is
// listed with enabled="0". The name of About shows its bare key, but its label is translated.
TEST_F(FunctionManager, DescribesTheFunctionsInThePresentLanguage) {
  const std::string status = "<Status toggle=\"0\" checked=\"0\" hidden=\"0\" enabled=\"";
  EXPECT_EQ(ToUtf8(functions_.GetXML(kPhase)),
            "<FDT xmlns=\"x-schema:DTMFunctionsSchema.xml\" xmlns:fdt=\"x-schema:FDTDataTypesSchema.xml\" "
            "xmlns:appId=\"x-schema:FDTApplicationIdSchema.xml\">"
            "<Functions label=\"Device functions\" fdt:name=\"\" help=\"\">"
            "<StandardFunction fdt:name=\"Offline parameters\" help=\"\" printableStandardFunction=\"1\" "
            "functionId=\"2\">" +
                status +
                "1\" separator=\"0\"/><appId:ApplicationId applicationId=\"fdtOfflineParameterize\"/>"
                "</StandardFunction>"
                "<StandardFunction fdt:name=\"Online parameters\" help=\"\" printableStandardFunction=\"1\" "
                "functionId=\"3\">" +
                status +
                "0\" separator=\"0\"/><appId:ApplicationId applicationId=\"fdtOnlineParameterize\"/>"
                "</StandardFunction>"
                "<Function fdt:name=\"DTMCOREIMPL_ABOUTDTM_FUNCTION_LABEL\" help=\"\" printable=\"0\" label=\"About\" "
                "hasGUI=\"1\" resizable=\"1\" functionId=\"10\">" +
                status + "1\" separator=\"0\"/></Function></Functions></FDT>");

  // The application id serves as the key of the name. The new text shows in the very next
  // document, so names are not kept from an earlier call.
  GetLanguageSupport().SetText(u"fdtOnlineParameterize", u"Online-Parameter");
  EXPECT_THAT(ToUtf8(functions_.GetXML(kPhase)), testing::HasSubstr("fdt:name=\"Online-Parameter\""));
  // The details name the schema that was expected, not the one that came.
  EXPECT_EQ(ErrorOf([&] { functions_.GetXML(Call("")); }), "526 x-schema:FDTOperationPhaseSchema.xml");
  EXPECT_THAT(ErrorOf([&] { functions_.GetXML(u""); }), testing::StartsWith("526"));
}

TEST_F(FunctionManager, FollowsTheStateAndTheOpenControls) {
  EXPECT_THAT(Enabled(), ElementsAre("2", "10"));
  state_ = DtmState::kGoingOnline;
  EXPECT_THAT(Enabled(), ElementsAre("2", "3", "10"));
  // An open control takes its function out of the enabled ones: this one stands for 2, the next
  // for 10, which leaves 3.
  ui_manager_.RegisterControl(u"Velmor_Zemla_DTM_OfflineUI.UICtrl", u"a", MakeCom<Control>().Get());
  ui_manager_.RegisterControl(u"DTMAboutUI11.UICtrl.10=FunctionId", u"b", MakeCom<Control>().Get());
  EXPECT_THAT(Enabled(), ElementsAre("3"));
  // Controls are unregistered by their own id, not by name. Function 2 returns, while 10 stays
  // disabled because control b is still open.
  ui_manager_.UnregisterControl(u"a");
  EXPECT_THAT(Enabled(), ElementsAre("2", "3"));
}

TEST_F(FunctionManager, CanBeArrangedInGroups) {
  const std::string begin =
      R"(<FDT xmlns="x-schema:DTMFunctionsSchema.xml" xmlns:fdt="x-schema:FDTDataTypesSchema.xml"><Functions label=)";
  // The layout is a template. {MENU} stands for a language key, the empty label of 10 is filled
  // in, and its Status changes from 0 to 1. Function 3 has no Status here and gets none.
  functions_.SetLayout(FromUtf8(begin) +
                       uR"("{MENU}"><Functions><Function label="" functionId="10">)"
                       uR"(<Status enabled="0"/></Function></Functions>)"
                       uR"(<StandardFunction label="" functionId="3"/></Functions></FDT>)");
  // Set after the layout, which shows that the key is looked up when the document is made.
  GetLanguageSupport().SetText(u"MENU", u"Detector");
  // The layout does not mention 20, so it is appended behind the arranged functions.
  functions_.AddFunction({.id = 20});
  EXPECT_THAT(ToUtf8(functions_.GetXML(kPhase)),
              testing::StartsWith(begin + R"("Detector"><Functions><Function label="About" functionId="10">)"
                                          R"(<Status enabled="1"/></Function></Functions>)"
                                          R"(<StandardFunction label="" functionId="3"/><Function )"));
  // A refused layout leaves the earlier one in force. Function 2 is missing from the ids below
  // because that layout leaves it out, although this state would enable it.
  EXPECT_THAT(ErrorOf([&] { functions_.SetLayout(u"<FDT/>"); }), testing::StartsWith("526"));
  EXPECT_THAT(Enabled(), ElementsAre("10", "20"));
}

// Without its class About is still listed with its label, but it is no longer enabled.
TEST_F(FunctionManager, OffersAboutOnlyWhereItsControlIsInstalled) {
  ClassRegistry::Remove(kAboutControl);
  EXPECT_THAT(Enabled(), ElementsAre("2"));
  EXPECT_THAT(ToUtf8(functions_.GetXML(kPhase)), testing::HasSubstr("label=\"About\""));
}

TEST_F(FunctionManager, NamesTheControlOfAFunction) {
  const auto online = Call("func:functionId=\"3\"");
  EXPECT_EQ(functions_.FindActiveXProgId(online), u"Velmor_Zemla_DTM_OnlineUI.UICtrl");
  // The name of the control is known without any registration, but its class id is not: 535
  // carries the name that was looked for.
  EXPECT_EQ(ErrorOf([&] { functions_.FindActiveXClassId(online); }), "535 Velmor_Zemla_DTM_OnlineUI.UICtrl");
  // The id of the interface serves as class id here, and comes back below as text.
  ClassRegistry::Add({IDtmActiveXControl::kIid, u"Velmor_Zemla_DTM_OnlineUI.UICtrl", "control.so"});
  EXPECT_EQ(functions_.FindActiveXClassId(online), u"036D1486-387B-11D4-86E1-00E0987270B9");

  // When a call names no function, the details of 530 hold the whole call.
  EXPECT_EQ(ErrorOf([&] { functions_.FindActiveXProgId(Call("")); }), "530 " + ToUtf8(Call("")));
  EXPECT_EQ(ErrorOf([&] { functions_.FindActiveXProgId(kPhase); }), "526 x-schema:DTMFunctionCallSchema.xml");
  // An id with trailing characters must not pass as 3.
  EXPECT_THAT(ErrorOf([&] { functions_.FindActiveXProgId(Call("func:functionId=\"3x\"")); }), testing::Ne("none"));
}

TEST_F(FunctionManager, RunsFunctionsWithoutAControl) {
  // The result of opening the offline control becomes the result of the function, so the frame
  // first records the opening and then "finished a yes".
  functions_.AddFunction({.id = 20, .label = u"Self test", .run = [this](std::u16string_view invoke_id) {
                            frame_->SignalFunctionFinished(invoke_id, functions_.OpenFunctionControl(kOfflineFunction));
                          }});
  functions_.AddFunction({.id = 21, .needs = DtmFunction::Needs::kCommunication});
  functions_.AddFunction({.id = 22, .needs = DtmFunction::Needs::kNoCommunication});
  ui_manager_.RegisterControl(u"", u"b", MakeCom<Control>().Get());  // this control belongs to no function
  // Discards what was recorded so far, so that the list at the end holds only what the runs below
  // cause.
  frame_->Take();
  functions_.SetDefaultFunctionId(20);
  // An id can be added only once; the second 21 is refused.
  EXPECT_EQ(ErrorOf([&] { functions_.AddFunction({.id = 21}); }), "523 ");
  EXPECT_THAT(ToUtf8(functions_.GetXML(kPhase)),
              testing::HasSubstr("printable=\"0\" label=\"Self test\" hasGUI=\"0\" functionId=\"20\""));
  EXPECT_THAT(ToUtf8(functions_.GetXML(kPhase)), testing::HasSubstr(" defaultFunctionId=\"20\"><Functions"));
  EXPECT_THAT(Enabled(), ElementsAre("2", "10", "20", "22"));
  const auto run = [&](const std::string& id) {
    return ErrorOf([&] { functions_.ExecuteFunction(u"a", Call("func:functionId=\"" + id + "\"")); });
  };
  EXPECT_EQ(run("20"), "none");
  EXPECT_EQ(run("21"), "530 21");
  // Going online swaps the two: 21 needs communication and now runs, while 22 needs its absence
  // and is refused.
  state_ = DtmState::kOnline;
  EXPECT_EQ(run("21"), "none");
  EXPECT_EQ(run("22"), "530 22");
  // Run 20 gives the first two lines. Function 21 has no `run` and is reported as "finished a no".
  // The refused runs leave no line.
  EXPECT_THAT(
      frame_->Take(),
      ElementsAre("open <?xml version=\"1.0\"?><FDT xmlns=\"x-schema:DTMFunctionCallSchema.xml\" "
                  "xmlns:func=\"x-schema:DTMFunctionsSchema.xml\" "
                  "xmlns:appId=\"x-schema:FDTApplicationIdSchema.xml\" "
                  "xmlns:ops=\"xschema:FDTOperationPhaseSchema.xml\"><FDTFunctionCall func:functionId=\"2\"/></FDT>",
                  "finished a yes", "finished a no"));
  EXPECT_EQ(ErrorOf([&] { functions_.FindActiveXProgId(Call("func:functionId=\"20\"")); }).substr(0, 3), "530");
}

TEST_F(FunctionManager, RunsAndPrintsOnlyWhatItCan) {
  const auto run = [&](const char* attributes) {
    return ErrorOf([&] { functions_.ExecuteFunction(u"a", Call(attributes)); });
  };
  // A call without an id counts as function 0, which does not exist.
  EXPECT_EQ(run(""), "530 0");
  EXPECT_EQ(run("func:functionId=\"3\""), "530 3");
  // Function 2 is enabled, but it has a control and so can't be executed.
  EXPECT_EQ(run("func:functionId=\"2\""), "530 2 (is user interface!)");

  // Printing does not depend on the state: 3 is disabled here and still gets its call, while
  // GetFunctionCall refuses the same id below.
  EXPECT_EQ(ToUtf8(functions_.GetPrintFunctionCall(3)),
            "<?xml version=\"1.0\"?><FDT xmlns=\"x-schema:DTMFunctionCallSchema.xml\" "
            "xmlns:func=\"x-schema:DTMFunctionsSchema.xml\" xmlns:appId=\"x-schema:FDTApplicationIdSchema.xml\" "
            "xmlns:ops=\"x-schema:FDTOperationPhaseSchema.xml\">"
            "<FDTFunctionCall func:functionId=\"3\" ops:operationPhase=\"notSupported\"/></FDT>");
  // About is listed with printable="0".
  EXPECT_EQ(ErrorOf([&] { functions_.GetPrintFunctionCall(10); }), "530 10");
  EXPECT_THAT(ToUtf8(functions_.GetFunctionCall(10, OperationPhase::kService, ApplicationId::kManagement)),
              testing::HasSubstr("<FDTFunctionCall func:functionId=\"10\" ops:operationPhase=\"service\">"
                                 "<appId:ApplicationId applicationId=\"fdtManagement\"/></FDTFunctionCall>"));
  EXPECT_EQ(ErrorOf([&] { functions_.GetFunctionCall(3, OperationPhase::kService); }), "530 3");
  // The id is also found without the func prefix.
  EXPECT_EQ(functions_.GetPrintedFunction(Call("functionId=\"2\"")), kOfflineFunction);
  EXPECT_EQ(ErrorOf([&] { functions_.GetPrintedFunction(Call("func:functionId=\"4\"")); }), "530 4");
}

}  // namespace dtm
