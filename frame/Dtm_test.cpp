/*
 * Tests the installed DTM from outside, through creation by its class and calls on its COM
 * interfaces. The fixture provides an apartment, an installation and a frame, and most tests wrap
 * the created DTM in a DtmInstance to lead it through its steps. They compare return values, log
 * entries, saved bytes and printed pages. The last two tests also check that the library leaves
 * the process once its objects are gone.
 */
#include <gmock/gmock.h>

#include "frame/CommunicationChannel.h"
#include "frame/DtmInstance.h"
#include "frame/InstalledDtm.h"
#include "frame/PrintedPage.h"
#include "frame/SimulatedDetector.h"
#include "platform/Text.h"
#include "platform/com/Apartment.h"
#include "platform/com/Library_test.h"
#include "platform/com/Stream.h"
#include "platform/fdt/SatelliteInterfaces.h"

// The DTM as a frame application meets it: a library on the machine, found by its ProgID.

namespace dtm {

namespace {

class Dtm : public testing::Test {
 protected:
  ComPtr<IDtm> Create() {
    ComPtr<IDtm> dtm;
    EXPECT_EQ(InstalledDtm::CreateDtm(dtm), S_OK) << ToUtf8(TakeErrorInfo().description);
    return dtm;
  }
  // A thread of the DTM may still be ending itself.
  void WaitForUnload() const {
    // Nothing sets this event, so each wait below is a pause of a millisecond that still handles
    // messages. The loop ends when the library is unloaded and has no limit of its own.
    Event never(Event::Reset::kManual);
    for (FreeUnusedLibraries(); IsLoaded(installation_.Library()); FreeUnusedLibraries()) {
      Wait::For(never, Clock::milliseconds(1), Pump::kMessages);
    }
  }

  // Members are destroyed in reverse order, so the frame is released while the apartment still
  // exists.
  const Apartment::Scope apartment_;
  InstalledDtm installation_;
  const ComPtr<FrameApplication> frame_ = MakeCom<FrameApplication>();
};

std::size_t Count(std::string_view text, std::string_view part) {
  std::size_t count = 0;
  // Moves on by one character, so overlapping matches count too: "aa" occurs twice in "aaa".
  for (auto at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
  return count;
}

}  // namespace

TEST_F(Dtm, OffersAllInterfacesOfADtmAndOfItsControls) {
  const auto dtm = Create();
  for (const auto& iid :
       {IDTMCore::kIid, IDispatch::kIid, IDtm::kIid, IDtmActiveXInformation::kIid, IDTMBaseServices::kIid,
        IDtmInformation::kIid, IDtmParameter::kIid, IFdtEvents::kIid, IPersistStreamInit::kIid, IDtmChannel::kIid,
        IDtmOnlineParameter::kIid, IDtmDocumentation::kIid, IFdtCommunicationEvents::kIid, IParameterAccess::kIid,
        IUserInteraction::kIid, IMethodInteraction::kIid, IDtmInformation2::kIid, IObserveUIAccess::kIid}) {
    ComPtr<IUnknown> found;
    EXPECT_EQ(dtm->QueryInterface(iid, reinterpret_cast<void**>(found.Out())), S_OK) << ToUtf8(ToString(iid));
  }
  // The container belongs to the frame's side, so the DTM must not claim it.
  EXPECT_FALSE(dtm.As<IFdtContainer>());
}

TEST_F(Dtm, IsFoundAmongTheInstalledDtms) {
  constexpr Guid kDtms{0x036D1490, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};
  const auto found = ClassRegistry::FindCategory(kDtms);
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found.front().prog_id, u"Velmor_Zemla.DTMCore.1");
}

TEST_F(Dtm, AnswersNoToACallThatItsStateForbidsAndTellsTheStateInOneLogEntry) {
  const auto dtm = Create();
  // Starts as true so that the test notices when the DTM leaves the answer unwritten. The text
  // "old" below serves the same purpose.
  VARIANT_BOOL accepted = VARIANT_TRUE;
  // The DTM has not been given its environment yet, so it is too early for Config. The call itself
  // succeeds and the refusal is in the flag.
  EXPECT_EQ(dtm->Config(nullptr, &accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_FALSE);
  EXPECT_EQ(Count(installation_.ReadLog(), "IDtm::Config [State:Up]"), 1u) << installation_.ReadLog();

  Bstr text(u"old");
  EXPECT_EQ(dtm->GetFunctions(nullptr, text.Out()), S_OK);
  EXPECT_EQ(text.View(), u"");
  // Save has no flag or text to answer with, so here the refusal is the HRESULT.
  EXPECT_EQ(dtm.As<IPersistStreamInit>()->Save(nullptr, true), E_FAIL);
  // Config, GetFunctions and Save have left one entry each.
  EXPECT_EQ(Count(installation_.ReadLog(), "[State:Up]"), 3u) << installation_.ReadLog();
}

TEST_F(Dtm, IsTheSameTomorrow) {
  DataSet saved;
  // These outlive the block, while the first DTM is released at its end. The second one can thus
  // know the data just from the saved bytes.
  std::u16string parameters;
  {
    DtmInstance today(Create(), frame_);
    today.SetUp();
    EXPECT_TRUE(today.SetParameters(u"PUMP 7", u"5"));
    saved = today.Save();
    parameters = today.GetParameters();
    EXPECT_THAT(ToUtf8(parameters), testing::HasSubstr("fdt:storageState=\"persistent\""));
    EXPECT_THAT(ToUtf8(parameters), testing::HasSubstr("fdt:tag=\"PUMP 7\""));
    EXPECT_THAT(ToUtf8(parameters), testing::HasSubstr("slaveAddress=\"5\""));
  }
  DtmInstance tomorrow(Create(), frame_);
  tomorrow.Load(saved);
  EXPECT_EQ(ToUtf8(tomorrow.GetParameters()), ToUtf8(parameters));
  // Saving again without a change must give the same bytes, so the format may not depend on the
  // time or on the instance.
  EXPECT_EQ(tomorrow.Save(), saved);
}

TEST_F(Dtm, GivesItsFrameAPageToPrint) {
  const auto dtm = Create();
  DtmInstance instance(dtm, frame_);
  instance.SetUp();
  EXPECT_TRUE(instance.SetParameters(u"A & B", u"5"));
  const auto page = PrintPage(dtm, MakeFunctionCall(kOfflineFunction));
  // The heading shows the system tag GD-1, not the tag "A & B" that was just set. The check stops
  // after "20" because the rest of the print time varies.
  EXPECT_THAT(ToUtf8(page), testing::AllOf(testing::HasSubstr("<h1>Data set GD-1</h1><p>printed 20"),
                                           testing::HasSubstr("<td>Date</td><td>2000-01-01</td>"),
                                           testing::HasSubstr("<td>Long tag</td><td>(none)</td>")));
  // No channel was connected, so the online page has to report the missing answer and still be
  // complete.
  EXPECT_THAT(ToUtf8(PrintPage(dtm, MakeFunctionCall(kOnlineFunction))),
              testing::AllOf(testing::HasSubstr("<title>No answer from the detector of data set GD-1, printed 20"),
                             testing::HasSubstr("<td>Sensor 1 reading</td><td>(not known)</td>")));
  EXPECT_EQ(PrintPage(dtm, MakeFunctionCall(kAboutFunction)), u"");
}

TEST_F(Dtm, LeavesNothingBehind) {
  // The returned pointer is dropped at once, which covers a DTM that was never set up.
  Create();
  WaitForUnload();

  Check(RegisterLibrary(installation_.Library().parent_path() / "libCommunicationEvents_library.so"));
  // Declared before the block so that the detector outlives the channels made for it.
  SimulatedDetector detector;
  {
    DtmInstance instance(Create(), frame_);
    instance.SetUp();
    // The second visit shows that the DTM takes a new channel after giving one back.
    for (int visit = 0; visit < 2; ++visit) {
      instance.Connect(MakeCom<CommunicationChannel>(detector).Get());
      instance.Disconnect();
    }
    instance.End();
  }
  WaitForUnload();
}

TEST_F(Dtm, LeavesNothingBehindWhenItCanNotBeCreated) {
  // Creation now fails inside the library, after it has been loaded. The failure must leave no
  // reference that would keep it in memory.
  installation_.MoveAway();
  ComPtr<IDtm> dtm;
  EXPECT_EQ(InstalledDtm::CreateDtm(dtm), E_FAIL);
  EXPECT_THAT(ToUtf8(TakeErrorInfo().description), testing::HasSubstr("CChannelDictionary"));
  WaitForUnload();
}

}  // namespace dtm
