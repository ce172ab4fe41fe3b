/*
 * Drives a DTM both through the entries that a frame calls and through the core behind them,
 * against a frame that records each call as a line of text. Work for the worker goes in with Push
 * and is waited for with an event; what the DTM told the frame is then read back with TakeLines or
 * WaitFor. Several tests let the frame drop the DTM in the middle of a call and use Watch and
 * WaitForEndOf to prove that the core really ends. Tests that change the clock's speed or the
 * class registry put them back, since later tests would otherwise run under the changed
 * conditions.
 */
#include <random>

#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "platform/com/Apartment_test.h"

namespace dtm {

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr std::u16string_view kPhase =
    u"<FDT xmlns='x-schema:FDTOperationPhaseSchema.xml'><OperationPhase operationPhase='runtime'/></FDT>";
using DTMCore = DtmTest;

}  // namespace

// Answer turns a failure into S_OK with an empty result and leaves the reason in the log, while
// AnswerOrExplain hands the failure to the caller. For 575, which is 0x23F, the caller gets
// 0x8004023F, with the general text of the error and not the detail "Other 1".
TEST_F(DTMCore, AnEntryThatFailsAnswersNothingAndTellsTheLogWhy) {
  const auto fail = [](CDTMCoreImpl&) -> std::u16string {
    throw CBaseException(HERE, kErrorDeviceTypeNotSupported, u"Other 1");
  };
  // Starts with a text so that the empty result proves that Answer has overwritten it.
  Bstr text(u"old");
  EXPECT_EQ(dtm_->Answer(HERE, {}, text.Out(), fail), S_OK);
  EXPECT_EQ(text.View(), u"");
  EXPECT_THAT(log_.Take(), ElementsAre(HasSubstr("|Other 1")));

  EXPECT_EQ(dtm_->AnswerOrExplain(HERE, text.Out(), fail), static_cast<HRESULT>(0x80040000u + 575));
  EXPECT_EQ(TakeErrorInfo().description, CBaseException(HERE, kErrorDeviceTypeNotSupported).GetErrorText());

  log_.Take();
  // A null result pointer is refused before the function runs: the first call showed that a
  // failure in it reaches the log, and here the log stays empty.
  EXPECT_EQ(dtm_->Answer(HERE, {}, static_cast<BSTR*>(nullptr), fail), E_POINTER);
  EXPECT_THAT(log_.Take(), IsEmpty());
}

TEST_F(DTMCore, AnEntryGoesOnWhenTheFrameLetsGoOfTheDtmMeanwhile) {
  const auto watched = Watch();
  // The plain pointer is needed because the handler below clears dtm_ while Answer still runs;
  // Answer itself has to keep the object alive until it returns.
  auto* dtm = dtm_.Get();
  frame_->Set("OnFunctionChanged", {S_OK, true, {}, [this] { dtm_.Reset(); }});
  VARIANT_BOOL accepted = VARIANT_FALSE;
  EXPECT_EQ(dtm->Answer(HERE, {}, &accepted,
                        [this](CDTMCoreImpl& running) {
                          running.GetFrame().SignalFunctionChanged();
                          EXPECT_FALSE(dtm_);
                          running.GetStatus().SetDataSetState(DataSetState::kAllDataLoaded);
                          return running.GetStatus().GetDataSetState() == DataSetState::kAllDataLoaded;
                        }),
            S_OK);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  // Checked without waiting: the last pointer must be gone by the time Answer returns.
  EXPECT_TRUE(watched.expired());
  EXPECT_THAT(log_.Take(), IsEmpty());
}

// Otherwise, the DTM would know no device type, and call its own data sets foreign.
TEST_F(DTMCore, StartsNotWithASlipInItsInformationAndTellsWhere) {
  // The first text is not well-formed, as "&c" is no complete entity. The second is well-formed
  // but lacks content, so it passes only if the content is checked as well.
  const std::pair<const char*, const char*> kSlips[] = {
      {"<DTMBrandingData><CompanyLogo homePage='http://a/?b&c'/></DTMBrandingData>", "Reason"},
      {"<DTMBrandingData/>", "unexpected"},
  };
  for (const auto& [text, reason] : kSlips) {
    folder_.Write("XML/DTMInfo.xml", text);
    try {
      CDTMCoreImpl::Create(folder_.Path());
      ADD_FAILURE() << text;
    } catch (const CBaseException& error) {
      EXPECT_THAT(ToUtf8(error.GetErrorText() + u" " + error.GetDetails()),
                  testing::AllOf(HasSubstr("DTMInfo.xml"), HasSubstr(reason)));
    }
  }
}

TEST_F(DTMCore, AfterItsEndEveryEntryFailsQuietly) {
  dtm_->Terminate();
  // The second call checks that ending twice does no harm.
  dtm_->Terminate();
  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(dtm_->UnregisterActiveXControl(nullptr, VARIANT_FALSE, &accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_FALSE);
  Bstr text(u"old");
  EXPECT_EQ(dtm_->GetFunctions(nullptr, text.Out()), S_OK);
  // A null BSTR also counts as an empty string, so the pointer is checked separately from the
  // text.
  EXPECT_TRUE(text.Get() && text.View().empty()) << "no null pointer";
  EXPECT_EQ(dtm_->Load(nullptr), E_FAIL);
  EXPECT_EQ(dtm_->PrepareToRelease(&accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_TRUE) << "there is nothing left to prepare";
  EXPECT_THAT(log_.Take(), IsEmpty());
}

TEST_F(DTMCore, GivesItsTextsWithoutFillingTheLogAndAsLongAsAnyDtmIsThere) {
  // Keeps the count of DTMs above zero, so that the shared texts outlive the end of dtm_.
  const auto other = MakeCom<TestDtm>();
  dtm_->Terminate();
  // Capturing starts after Terminate, so that just the calls of GetText can leave traces here.
  LogCapture trace(kLogLibraryTrace);
  const Bstr key(u"dtmFunctions");
  Bstr text;
  EXPECT_EQ(dtm_->GetText(key.Get(), text.Out()), S_OK);
  EXPECT_EQ(text.View(), u"Device functions");
  EXPECT_EQ(dtm_->GetText(key.Get(), nullptr), E_POINTER);
  EXPECT_THAT(trace.Take(), IsEmpty());
}

TEST_F(DTMCore, ServesRequestsInTheirOrderWhileItsQueueRuns) {
  const auto core = dtm_->GetCore();
  EXPECT_FALSE(Push([](auto&) {}));
  core->StartRequests();
  // Needs no lock: requests run one after another, and the test reads the string only after the
  // last one has set the event.
  std::string order;
  Event done(Event::Reset::kManual);
  for (const char name : {'a', 'b', 'c'}) {
    EXPECT_TRUE(Push([&order, name](auto&) { order += name; }));
  }
  // A request that raises must not stop the queue; the next one, which sets the event, proves that
  // the worker goes on.
  Push([](auto&) { throw CBaseException(HERE, kErrorTimeOut); });
  Push([&done](auto&) { done.Set(); });
  EXPECT_TRUE(Wait::For(done, kLongTime));
  EXPECT_EQ(order, "abc");
  core->GetRequests().Stop(Pump::kMessages);
  EXPECT_FALSE(Push([](auto&) {}));
}

TEST_F(DTMCore, EndsAlsoWhenTheFrameLetsGoWhileTheWorkerWaitsForIt) {
  const auto watched = Watch();
  frame_->Set("OnProgress", {S_OK, true, {}, [this] { dtm_.Reset(); }});
  dtm_->GetCore()->StartRequests();
  bool is_later_served = false;
  Push([](auto& running) {
    // The frame's handler lets the DTM go during this first call. The second call must then return
    // without reaching the frame, which is why a single line is expected at the end.
    running.GetFrame().SignalProgress(u"Reading", 10, true);
    running.GetFrame().SignalProgress(u"Reading", 20, true);  // the frame is gone
  });
  Push([&](auto&) { is_later_served = true; });
  EXPECT_TRUE(frame_->WaitFor("OnProgress GD-1 Reading 10 yes"));
  EXPECT_FALSE(dtm_);
  // Must come before the check of is_later_served: queued requests refer to that local variable,
  // and a request could still run until the core has ended.
  WaitForEndOf(watched);
  EXPECT_FALSE(is_later_served);
  EXPECT_THAT(frame_->TakeLines(), ElementsAre("OnProgress GD-1 Reading 10 yes"));
}

TEST_F(DTMCore, AControlHearsOfChangesInTheirOrderAndMayLetTheDtmGo) {
  const auto watched = Watch();
  const auto control = MakeCom<Control>();
  dtm_->GetCore()->GetUIManager().RegisterControl(u"Online", u"1", control.Get());
  frame_->AddControl(u"1", control.Get());
  // Holds the core weakly, because the control lives until the test ends: a shared pointer here
  // would keep the core alive, and the wait for its end would fail.
  control->on_close = [core = std::weak_ptr(dtm_->GetCore())] { core.lock()->GetUIManager().UnregisterControl(u"1"); };
  control->meanwhile = [&] {
    if (control->texts.size() == 3) dtm_.Reset();
  };
  TestApartment other;
  other->Call([core = dtm_->GetCore()] {
    auto& status = core->GetStatus();
    // The repeated state gives no message of its own, so these three calls and the changed flag
    // make three texts. The third one makes the control drop the DTM, and the empty text follows
    // on closing.
    for (const auto state :
         {DataSetState::kAllDataLoaded, DataSetState::kAllDataLoaded, DataSetState::kValidModified}) {
      status.SetDataSetState(state);
    }
    status.SetIsModifiedInDevice(true);
    return S_OK;
  });
  WaitForEndOf(watched);
  EXPECT_THAT(control->texts,
              ElementsAre("<DTMInfo dataSetState='allDataLoaded' />", "<DTMInfo dataSetState='validModified' />",
                          "<DTMInfo modifiedInDevice='1' />", ""))
      << "the last one tells the end";
}

TEST_F(DTMCore, OffersTheFunctionsThatItsStateAndItsOpenControlsAllow) {
  const auto core = dtm_->GetCore();
  const auto enabled = [&core] {
    std::string ids;
    const auto functions = GetXMLLoader().LoadFromString(core->GetFunctionManager().GetXML(kPhase));
    // The enabled mark sits on the Status element, while the id belongs to its parent, hence the
    // step upwards.
    for (const auto& status : functions.SelectAllWith(u"//Status", u"enabled", u"1")) {
      ids += ToUtf8(status.Parent().Select(u"@functionId").Text()) + " ";
    }
    return ids;
  };
  // Function 2 is offered from the start, 3 only once the DTM communicates, and 2 goes again while
  // the offline control is open.
  EXPECT_EQ(enabled(), "2 ");
  for (const auto state : kWayToCommunication) core->GetStatus().SetState(state);
  EXPECT_EQ(enabled(), "2 3 ");
  core->GetUIManager().RegisterControl(u"Velmor_Zemla_DTM_OfflineUI.UICtrl", u"1", MakeCom<Control>().Get());
  EXPECT_EQ(enabled(), "3 ");
}

TEST_F(DTMCore, AsksTheFrameToPrintWhatCanBePrinted) {
  constexpr std::int32_t kOnlineParameters = 3;
  constexpr std::int32_t kAbout = 10;
  dtm_->GetCore()->SignalPrint(kOnlineParameters);
  EXPECT_THAT(frame_->TakeLines(), ElementsAre(HasSubstr("functionId=\"3\"")));
  EXPECT_THROW(dtm_->GetCore()->SignalPrint(kAbout), CBaseException);
}

TEST_F(DTMCore, TellsTheFramesOwnViewAndTheControlThatShowsTheSame) {
  const auto control = MakeCom<Listener>();
  Core().GetUIManager().RegisterControl(u"DTMExplorerUI.ExplorerView", u"1", control.Get());
  frame_->TakeLines();
  for (const auto view : {ExplorerView::k1, ExplorerView::k2, ExplorerView::k3}) {
    // The control gets view 3 and the second text whichever view is meant, while the frame gets a
    // separate call for each: k2 arrives as Notify4. The text "last" marks the end, so that the
    // wait knows when all three have come.
    Core().SignalExplorerView(view, u"a", view == ExplorerView::k3 ? u"last" : u"b");
  }
  control->WaitFor("3 last");
  EXPECT_THAT(control->lines, ElementsAre("3 b", "3 b", "3 last"));
  EXPECT_THAT(frame_->TakeLines(), ElementsAre("Notify1 a b", "Notify4 a b", "Notify3 a last"));
}

// A frame of FDT 1.2.1 refuses what comes in the wrong state.
TEST_F(DTMCore, KeepsToTheRulesOfFdt121) {
  Core().GetFrame().SetFdtVersion(1);
  BringIntoService();
  VARIANT_BOOL accepted = VARIANT_FALSE;
  EXPECT_EQ(dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted), S_OK);
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished 1 yes"));
  DtmInstance(dtm_, frame_).Disconnect();
  Clock::SetSpeed(100);  // the frame has promised to save, and never does
  DtmInstance(dtm_, frame_).End();
  Clock::SetSpeed(1);
  EXPECT_THAT(log_.Take(), testing::Not(Contains(HasSubstr("not possible in the present state"))));
  const auto lines = frame_->TakeLines();
  // Each lock must be given back, even though the frame does not save what it was asked to.
  EXPECT_EQ(std::ranges::count(lines, "LockDataSet GD-1"), std::ranges::count(lines, "UnlockDataSet GD-1"));
}

TEST_F(DTMCore, TheLastDtmDropsTheTextsThatAllUse) {
  auto other = MakeCom<TestDtm>();
  // The count of DTMs falls from two to one here and the texts stay; the second Reset brings it to
  // zero, and the destructor of CDTMLanguage clears them.
  dtm_.Reset();
  EXPECT_EQ(GetLanguageSupport().GetLanguage(), u"1033");
  other.Reset();
  EXPECT_EQ(GetLanguageSupport().GetLanguage(), u"");
}

TEST_F(DTMCore, PublishesUnderTheFramesLockAndGivesItBackAtItsEnd) {
  dtm_->GetCore()->StartRequests();
  dtm_->GetCore()->QueuePublish();
  EXPECT_TRUE(frame_->WaitFor("SaveRequest GD-1"));
  EndDtm();
  const auto lines = frame_->TakeLines();
  EXPECT_EQ(lines.front(), "LockDataSet GD-1");
  EXPECT_EQ(lines.back(), "UnlockDataSet GD-1") << "the frame did not save";
}

TEST_F(DTMCore, ReadsTheDetectorOnItsWorkerOverTheFramesChannel) {
  BringIntoService();
  std::u16string tag;
  Event done(Event::Reset::kManual);
  Push([&](CDTMCoreImpl& core) {
    auto& model = core.GetDeviceModel();
    model.GetCommunicationService().ReadParameter(ids::tag);
    tag = model.GetParameters().GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(ids::tag).GetEngineeringValue();
    done.Set();
  });
  // Pumps messages so that calls from the worker to objects of this thread can come through;
  // without that, the reading could wait for this thread while this thread waits for it.
  EXPECT_TRUE(Wait::For(done, kLongTime, Pump::kMessages));
  EXPECT_NE(tag, u"");
  EXPECT_TRUE(frame_->WaitFor("OnOnlineStateChanged GD-1 yes"));
}

TEST_F(DTMCore, TakesNoChannelWhoseAnswersItCouldNotReceive) {
  const auto receiver = ClassRegistry::Find(ICommunicationEventsProxy2::kClassId);
  DtmInstance instance(dtm_, frame_);
  instance.SetUp();
  // Without this class the channel's answers have no receiver, so Connect raises. The second
  // attempt then shows that the failed one left nothing behind that blocks a new connection.
  ClassRegistry::Remove(receiver->class_id);
  EXPECT_THROW(instance.Connect(channel_.Get()), ComError);
  ClassRegistry::Add(*receiver);
  instance.Connect(channel_.Get());
  EXPECT_TRUE(dtm_->GetCore()->GetConnectedDevice().Reach());
}

TEST_F(DTMCore, EndsWhileTheWorkerWaitsForADeviceThatNeverAnswers) {
  BringIntoService();
  const auto watched = Watch();
  channel_->SetAnswers(CommunicationChannel::Answers::kNever);
  Push([](CDTMCoreImpl& core) { core.GetDeviceModel().GetCommunicationService().ReadParameter(ids::tag); });
  // Makes sure that the worker is already stuck in its request before the DTM goes.
  EXPECT_TRUE(Wait::For(channel_->Unanswered(), kLongTime, Pump::kMessages));
  dtm_.Reset();
  WaitForEndOf(watched);
}

TEST_F(DTMCore, StandsAFrameThatCallsInAnyOrderFromTwoThreadsAndLetsGoInAnyEvent) {
  const auto another = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  constexpr int kSpeed = 100;               // controls that stay open are given time to close
  Clock::SetSpeed(kSpeed);
  // A fixed seed repeats the same choices on each run, though not the same timing of the threads.
  std::mt19937 random(1);
  const auto choose = [&random](std::size_t count) { return random() % count; };
  const std::function<void(CDTMCoreImpl&)> actions[] = {
      [](auto& core) { core.StartRequests(); },
      [](auto& core) { core.QueuePublish(); },
      [](auto& core) {
        core.GetRequests().PushFront(
            std::make_unique<TestRequest>([](auto& running) { running.GetFrame().SignalProgress(u"", 1, true); }));
      },
      [](auto& core) { core.GetUIManager().RegisterControl(u"Online", u"1", MakeCom<Control>().Get()); },
      [](auto& core) { core.GetUIManager().UnregisterControl(u"1"); },
      [](auto& core) { core.GetStatus().SetIsModifiedInDevice(!core.GetStatus().IsModifiedInDevice()); },
      [](auto&) { Apartment::PumpMessages(); },
  };
  for (int round = 0; round < 1000; ++round) {
    if (!dtm_) dtm_ = MakeCom<TestDtm>();
    const auto watched = Watch();
    dtm_->GetCore()->GetFrame().Connect(u"GD-1", frame_.Get());
    for (const auto* event : {"LockDataSet", "SaveRequest", "OnProgress", "OnFunctionChanged", "OnApplicationClosed"}) {
      // The values are drawn here, once per event and round, and not when the event comes. One in
      // four fails; of the four actions, 0 drops the DTM, 1 pumps messages, and 2 and 3 do
      // nothing.
      frame_->Set(event, {choose(4) == 0 ? E_FAIL : S_OK, choose(4) != 0, {}, [this, action = choose(4)] {
                            if (action == 0) dtm_.Reset();
                            if (action == 1) Apartment::PumpMessages();
                          }});
    }
    // Pointer and seed are prepared on this thread: the interface must be passed on properly to
    // another apartment, and the generator may not be shared between threads.
    Thread other([shared = GlobalInterface<IDtm>(dtm_.Get()), seed = random()] {
      const Apartment::Scope apartment;
      std::mt19937 own_random(seed);
      const auto dtm = shared.Get();
      for (int call = 0; call < 5; ++call) {
        VARIANT_BOOL accepted = VARIANT_TRUE;
        Bstr text;
        EXPECT_EQ(own_random() % 2 == 0 ? dtm->PrepareToDelete(&accepted) : dtm->GetFunctions(nullptr, text.Out()),
                  S_OK);
      }
    });
    for (int call = 0; call < 10 && dtm_; ++call) {
      // The temporary result lives until the whole statement ends, so it outlasts the call, even
      // when an action drops dtm_.
      dtm_->Answer(HERE, {}, std::make_unique<VARIANT_BOOL>().get(), [&](CDTMCoreImpl& running) {
        actions[choose(std::size(actions))](running);
        return true;
      });
    }
    if (dtm_ && choose(2) == 0) dtm_->Terminate();
    // The limit grows with the clock's speed, so that the real waiting time stays the same. The
    // other thread must finish first, because it holds a pointer that would keep the DTM alive.
    EXPECT_TRUE(Wait::For(other, kLongTime * kSpeed, Pump::kMessages));
    dtm_.Reset();
    WaitForEndOf(watched);
  }
  Clock::SetSpeed(1);
}

}  // namespace dtm
