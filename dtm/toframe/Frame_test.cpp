/*
 * Tests CFrame, through which a DTM talks to its frame, against a FrameApplication that records
 * each call as a line of text. A test signals something, then compares the recorded lines and the
 * captured log with what it expects. TakeLines and Take also empty their records, so each check
 * sees only what has happened since the one before. Set prepares the result and the answer of a
 * call by its name, which lets the tests play a frame that fails or says no.
 */
#include "dtm/toframe/Frame.h"

#include <gmock/gmock.h>

#include "foundation/errors/LogCapture_test.h"
#include "frame/FrameApplication.h"
#include "platform/fdt/SilentObject_test.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// A frame that takes scan responses in a protocol's own form.
class Scanner : public Unknown<IFdtContainer, IDtmScanEvents> {
 public:
  HRESULT GetXMLSchemaPath(BSTR*) override { return E_NOTIMPL; }
  HRESULT LockDataSet(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT SaveRequest(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT UnlockDataSet(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
  // Keeps the responses in the order of arrival, so that the test can see which ones came through
  // this interface and in what form.
  HRESULT OnScanResponse(BSTR, BSTR response) override {
    responses.emplace_back(ViewText(response));
    return S_OK;
  }

  std::vector<std::u16string> responses;
};

class Frame : public testing::Test {
 protected:
  // The schema path is prepared before Connect, so it is in place whenever CFrame asks for it. The
  // final TakeLines drops the lines that connecting has caused; otherwise they would turn up in
  // the first check of each test.
  Frame() {
    application_->Set("GetXMLSchemaPath", {S_OK, true, u".\\schemas"});
    frame_->Connect(u"GD-1", application_.Get());
    application_->TakeLines();
  }

  // Declared first, so it is destroyed last: the COM objects below are released while the thread
  // is still in its apartment.
  const Apartment::Scope apartment_;
  LogCapture log_;
  const ComPtr<FrameApplication> application_ = MakeCom<FrameApplication>();
  const std::shared_ptr<CFrame> frame_ = std::make_shared<CFrame>(std::make_shared<CStringObject>());
};

}  // namespace

// Events about a request, such as the end of an upload or a function, carry the id of that
// request; the others carry the system tag "GD-1".
TEST_F(Frame, HearsEachEventOfTheDtmWithItsArguments) {
  frame_->SignalParameterChanged();
  frame_->SignalApplicationClosed(u"7");
  frame_->SignalFunctionChanged();
  frame_->SignalOnlineStateChanged(false);
  frame_->SignalStateTransition(u"<a/>");
  frame_->SignalError(u"No device");
  frame_->SignalProgress(u"Reading", 10, true);
  frame_->SignalUploadFinished(u"8", true);
  frame_->SignalDownloadFinished(u"9", false);
  frame_->SignalPreparedToReleaseCommunication();
  frame_->SignalPrint(u"<b/>");
  frame_->SignalFunctionFinished(u"3", true);
  EXPECT_TRUE(frame_->OpenActiveXRequest(u"<c/>"));
  frame_->CloseActiveXRequest(u"7");
  EXPECT_THAT(
      application_->TakeLines(),
      ElementsAre("OnParameterChanged GD-1 ", "OnApplicationClosed 7", "OnFunctionChanged GD-1",
                  "OnOnlineStateChanged GD-1 no", "OnStateChanged GD-1 <a/>", "OnErrorMessage GD-1 No device",
                  "OnProgress GD-1 Reading 10 yes", "OnUploadFinished 8 yes", "OnDownloadFinished 9 no",
                  "OnPreparedToReleaseCommunication GD-1", "OnPrint GD-1 <b/>", "OnInvokedFunctionFinished 3 yes",
                  "OpenActiveXControlRequest GD-1 <c/>", "CloseActiveXControlRequest 7"));
  EXPECT_THAT(log_.Take(), IsEmpty());
}

TEST_F(Frame, HearsTheEndOfAScanInAFormThatItTakes) {
  constexpr auto* kFound = u"<TopologyScan xmlns='x-schema:DTMTopologyScanSchema.xml'/>";
  constexpr auto* kProtocolForm = u"<Devices/>";
  frame_->SignalScanResponse(u"1", kFound);
  EXPECT_THAT(application_->TakeLines(), ElementsAre("OnScanResponse 1 " + ToUtf8(kFound)));
  // This response is no DTMTopologyScanSchema document, so the frame receives it inside another
  // document, which starts with an XML declaration. The response above it arrived unchanged.
  frame_->SignalScanResponse(u"2", kProtocolForm);
  EXPECT_THAT(application_->TakeLines(), ElementsAre(testing::StartsWith("OnScanResponse 2 <?xml version='1.0'?>\t")));
  // Under the later version the protocol's own form no longer reaches a frame without
  // IDtmScanEvents, and the log stays empty.
  frame_->SetFdtVersion(1);
  frame_->SignalScanResponse(u"3", kProtocolForm);
  EXPECT_THAT(application_->TakeLines(), IsEmpty());

  const auto scanner = MakeCom<Scanner>();
  frame_->Connect(u"GD-1", scanner.Get());
  // This frame has IDtmScanEvents, but not IDtmEvents. The standard form doesn't arrive through
  // the scan interface, while the other two responses do, and unchanged: even a text that is no
  // XML is passed on.
  for (const auto* response : {kFound, kProtocolForm, u"no document"}) frame_->SignalScanResponse(u"4", response);
  EXPECT_THAT(scanner->responses, ElementsAre(kProtocolForm, u"no document"));
  EXPECT_THAT(log_.Take(), IsEmpty());
}

TEST_F(Frame, KeepsARecordOfChangesUnlessItRefuses) {
  EXPECT_TRUE(frame_->SignalAuditTrailTransaction(true));
  // Only the first event reaches the frame. The second is no XML, so it is dropped and leaves an
  // entry in the log.
  for (const auto* event : {u"<a/>", u"no document"}) frame_->SignalAuditTrailEvent(event);
  EXPECT_TRUE(frame_->SignalAuditTrailTransaction(false));
  EXPECT_THAT(application_->TakeLines(),
              ElementsAre("OnStartTransaction GD-1", "OnAuditTrailEvent GD-1 <a/>", "OnEndTransaction GD-1"));
  EXPECT_THAT(log_.Take().back(), testing::StartsWith("1 Invalid XML format"));

  // A refusal and a failure both give false. The number after the bar in the log is the HRESULT: 0
  // where the call succeeded but the frame said no, -2147467259 for E_FAIL.
  application_->Set("OnStartTransaction", {S_OK, false});
  application_->Set("OnEndTransaction", {E_FAIL});
  EXPECT_FALSE(frame_->SignalAuditTrailTransaction(true));
  EXPECT_FALSE(frame_->SignalAuditTrailTransaction(false));
  EXPECT_THAT(log_.Take(), ElementsAre("1 OnStartTransaction failed!|0", "1 OnEndTransaction failed!|-2147467259"));
}

TEST_F(Frame, HasTheRulesOfFdt12UnlessSomebodySetsOthers) {
  // FDT 1.2.1 doesn't allow LockDataSet in this state, so the result shows which rules apply: true
  // at first, false after SetFdtVersion(1).
  frame_->OnStateChanged({}, DtmState::kNewEnabled, {});
  EXPECT_TRUE(frame_->LockDataSet());
  frame_->SetFdtVersion(1);
  EXPECT_FALSE(frame_->LockDataSet());
  log_.Take();
  // The unknown version 7 is logged both times, not just the first time. Version 0 is known and
  // adds no entry, which leaves two.
  for (const int version : {7, 7, 0}) frame_->SetFdtVersion(version);
  EXPECT_EQ(frame_->GetFdtVersion(), FdtVersion::k1_2);
  EXPECT_THAT(log_.Take(),
              ElementsAre("2 Unknown Fdt Version, fall back to 1.2", "2 Unknown Fdt Version, fall back to 1.2"));
}

// The frame gave ".\schemas"; the leading ".\" is gone from the result.
TEST_F(Frame, TellsWhereItsSchemasAre) { EXPECT_EQ(frame_->GetSchemaPath(), "schemas"); }

TEST_F(Frame, IsToldFromTwoThreads) {
  Thread worker([this] {
    // Each thread that uses COM needs an apartment of its own; the one of the fixture counts only
    // for the test's thread.
    const Apartment::Scope apartment;
    frame_->SignalError(u"from the worker");
  });
  frame_->SignalError(u"from the frame's thread");
  EXPECT_TRUE(application_->WaitFor("OnErrorMessage GD-1 from the worker"));
  // Either thread may be first, so the order of the lines is left open.
  EXPECT_THAT(application_->TakeLines(), UnorderedElementsAre("OnErrorMessage GD-1 from the worker",
                                                              "OnErrorMessage GD-1 from the frame's thread"));
}

// A frame serves no calls while it loads a project, or all night. Each event that has begun keeps a thread.
TEST_F(Frame, HearsEventsInTheirOrderHoweverLateItListens) {
  Clock::SetSpeed(20);
  CFrameEvents events(frame_);
  std::vector<std::string> told;
  // Atomic because the events run on other threads while this one reads the count.
  std::atomic<int> begun = 0;
  for (const auto* id : {u"1", u"2", u"3", u"4"}) {
    // The id is captured by value because the loop variable is gone when the event runs. The rest
    // is captured by reference, so the test must not leave this scope before all events are done.
    events.Push([&, id] { ++begun, frame_->SignalUploadFinished(id, true); });
    events.Push([&, id] { ++begun, frame_->SignalStateTransition(id); });
    told.insert(told.end(), {"OnUploadFinished " + ToUtf8(id) + " yes", "OnStateChanged GD-1 " + ToUtf8(id)});
  }
  // The frame lives in this thread's apartment, and the thread serves no messages while it sleeps.
  // The first event therefore hangs in its call, and the seven behind it must wait without having
  // begun.
  Clock::Sleep(std::chrono::seconds(10));
  EXPECT_EQ(begun, 1);
  // Nobody sets this event. Each wait ends after its millisecond and serves messages meanwhile,
  // which lets the calls of the events in.
  Event never(Event::Reset::kManual);
  while (!events.IsIdle()) Wait::For(never, Clock::milliseconds(1), Pump::kMessages);
  EXPECT_EQ(application_->TakeLines(), told);
  // The speed belongs to the class Clock, not to this test, so later tests would inherit it.
  Clock::SetSpeed(1);
}

TEST_F(Frame, OnlyAClearYesLocksTheDataSet) {
  EXPECT_TRUE(frame_->LockDataSet());
  EXPECT_TRUE(frame_->UnlockDataSet());
  EXPECT_THAT(log_.Take(), IsEmpty());
  for (const HRESULT result : {S_OK, E_FAIL}) {
    for (const auto* operation : {"LockDataSet", "UnlockDataSet", "SaveRequest"}) {
      // With S_OK the answer is false, with E_FAIL it is true. The second round shows that a yes
      // doesn't count when the call itself has failed.
      application_->Set(operation, {result, Failed(result)});
    }
    EXPECT_FALSE(frame_->LockDataSet());
    EXPECT_FALSE(frame_->UnlockDataSet());
    frame_->SignalSaveRequest();
    EXPECT_THAT(log_.Take(),
                ElementsAre("2 Cannot lock DTM dataset", "2 UnlockDataSet failed!",
                            Failed(result) ? "1 SaveRequest failed!|-2147467259" : "1 SaveRequest was not accepted!"));
  }
}

TEST_F(Frame, MayFailAndMayLackItsServices) {
  application_->Set("OnErrorMessage", {E_FAIL});
  frame_->SignalError(u"");
  EXPECT_THAT(log_.Take(), ElementsAre("1 OnErrorMessage failed!|-2147467259"));

  // The first of these has no interface beyond IFdtContainer, the second is no frame at all.
  // Neither case is an error: the calls do nothing or return false, and the log stays empty. Only
  // a call that was made and failed, as above, is logged.
  for (const auto& poor : {MakeSilent<IFdtContainer>(), ComPtr<IFdtContainer>()}) {
    frame_->Connect(u"GD-1", poor.Get());
    frame_->SignalError(u"");
    frame_->CloseActiveXRequest(u"1");
    EXPECT_FALSE(frame_->OpenActiveXRequest(u""));
    EXPECT_FALSE(frame_->SignalAuditTrailTransaction(true));
    EXPECT_FALSE(frame_->SignalExplorerView(ExplorerView::k1, u"", u""));
    EXPECT_THAT(log_.Take(), IsEmpty());
  }
}

TEST_F(Frame, GetsABorrowedDtmBackFromWhoBorrowedItLast) {
  EXPECT_FALSE(frame_->BorrowDtm(u"GD-2"));
  EXPECT_THAT(log_.Take(), ElementsAre("2 SystemTag not found!"));
  application_->AddDtm(u"GD-2", MakeSilent<IDtm>().Get());
  auto dtm = frame_->BorrowDtm(u"GD-2");
  ASSERT_TRUE(dtm);
  // The copy shares the loan. Dropping the first pointer releases nothing; ReleaseDtmForSystemTag
  // comes when the last one goes. The two Get lines below include the failed attempt at the top,
  // whose line had not been taken yet.
  auto other = dtm;
  dtm.reset();
  EXPECT_THAT(application_->TakeLines(), ElementsAre("GetDtmForSystemTag GD-2", "GetDtmForSystemTag GD-2"));
  other.reset();
  EXPECT_THAT(application_->TakeLines(), ElementsAre("ReleaseDtmForSystemTag GD-2"));
}

}  // namespace dtm
