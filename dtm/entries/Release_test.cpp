/*
 * Tests that the DTM can be taken out of service at any moment without hanging, losing changes or
 * leaving something behind. The fixture asks for the steps, keeps the worker busy and filters what
 * the frame heard. Handlers set on the frame run inside its calls, which lets a test save, change
 * or release the DTM in the middle of an event. Many tests speed up the clock so that long waits
 * pass quickly, and set it back to 1 at their end because the speed outlasts the test.
 */
#include <random>

#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "platform/fdt/SilentObject_test.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr MethodId kCalibration = 20000;

class Release : public DtmTest {
 protected:
  // A refusal also returns S_OK, so only the flag tells it. The flag starts as false, so a true
  // answer must come from the DTM.
  bool Ask(HRESULT (IDtm::*operation)(VARIANT_BOOL*)) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ((dtm_.Get()->*operation)(&accepted), S_OK);
    return accepted == VARIANT_TRUE;
  }
  // Lets the worker talk to the detector until `count` values are read, and tells when it has begun.
  void KeepBusy(int count) {
    Event begun(Event::Reset::kManual);
    // `count` is copied because KeepBusy returns as soon as the work has begun, while the loop
    // still needs it. `begun` may be a reference, since it is not touched after it is set.
    Push([&, count](CDTMCoreImpl& core) {
      begun.Set();
      for (int i = 0; i < count; ++i) {
        core.GetDeviceModel().GetCommunicationService().ReadParameter(ids::tag);
        ++values_read_;
      }
    });
    Wait::For(begun, Clock::kForever, Pump::kMessages);
  }
  // Returns what the frame heard, without what is told of the work, and of the data set, which the frame is asked to
  // save when it suits both.
  std::vector<std::string> TakeEvents() {
    // Lines are matched by their beginning, so the names are filtered whatever arguments follow
    // them.
    auto lines = frame_->TakeLines();
    std::erase_if(lines, [](const auto& line) {
      constexpr const char* kOthers[] = {"OnProgress",  "OnFunctionChanged", "OnParameterChanged",
                                         "LockDataSet", "SaveRequest",       "UnlockDataSet"};
      return std::ranges::any_of(kOthers, [&](const char* other) { return line.starts_with(other); });
    });
    return lines;
  }

  // Counted on the worker and read by the test's thread.
  std::atomic<int> values_read_ = 0;
};

}  // namespace

TEST_F(Release, TakesADtmOutOfServiceStepByStepWithOneEventEach) {
  BringIntoService();
  frame_->TakeLines();
  // Fifty reads are meant to last beyond the calls below, so the release meets a transfer that is
  // running.
  KeepBusy(50);
  EXPECT_TRUE(Ask(&IDtm::PrepareToReleaseCommunication));
  EXPECT_TRUE(Ask(&IDtm::PrepareToReleaseCommunication)) << "while the first one runs";
  // One refusal is enough: either the worker takes no more work, or the DTM does not give up the
  // channel yet.
  EXPECT_FALSE(Push([](auto&) {}) && Ask(&IDtm::ReleaseCommunication)) << "the worker still uses the channel";
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
  EXPECT_EQ(values_read_, 50) << "a transfer that gets its answers comes to its end";
  // The reads bring the DTM online and the release takes it offline. Each event comes once,
  // although the release was asked for twice.
  EXPECT_THAT(TakeEvents(), ElementsAre("OnOnlineStateChanged GD-1 yes", "OnOnlineStateChanged GD-1 no",
                                        "OnPreparedToReleaseCommunication GD-1"));
  EXPECT_TRUE(Ask(&IDtm::ReleaseCommunication));
  EXPECT_FALSE(Ask(&IDtm::ReleaseCommunication));

  frame_->Set("SaveRequest", {S_OK, false});
  EXPECT_TRUE(Ask(&IDtm::PrepareToRelease));
  // Answered by the early return of CDTMCore::PrepareToRelease, which is why just one event is
  // found below.
  EXPECT_TRUE(Ask(&IDtm::PrepareToRelease));
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToRelease GD-1"));
  EXPECT_THAT(TakeEvents(), ElementsAre("OnPreparedToRelease GD-1"));
  EXPECT_EQ(dtm_->InitNew(), E_FAIL) << "it does not start over";
}

// In a plant, a frame closes hundreds of DTMs, one after another.
TEST_F(Release, WaitsForNoSaveOfANewDataSetWithoutAnEntry) {
  // `waits` tells whether the end of the DTM must take more than 4 seconds of the test's clock, in
  // which the frame would have time to save.
  const struct {
    const char* name;
    std::function<void()> happen;
    bool waits;
  } cases[] = {{"nothing", [] {}, false},
               {"the user has only looked at the detector",
                [this] {
                  DtmInstance instance(dtm_, frame_);
                  instance.Connect(channel_.Get());
                  KeepBusy(1);
                  instance.Disconnect();
                },
                false},
               {"an upload",
                [this] {
                  DtmInstance instance(dtm_, frame_);
                  instance.Connect(channel_.Get());
                  VARIANT_BOOL accepted = VARIANT_FALSE;
                  dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted);
                  FinishTransfers();
                  instance.Disconnect();
                },
                true},
               {"a name", [this] { DtmInstance(dtm_, frame_).SetParameters(u"PUMP 7", u"0"); }, true},
               {"an address", [this] { DtmInstance(dtm_, frame_).SetParameters(u"HART gas detector", u"5"); }, true}};
  for (const auto& [name, happen, waits] : cases) {
    SCOPED_TRACE(name);
    EndDtm();
    // Each case gets a DTM of its own, so a change made in the case before can't be why this one
    // waits.
    dtm_ = MakeCom<TestDtm>();
    DtmInstance instance(dtm_, frame_);
    instance.SetUp();
    happen();
    // Fast only where a wait is expected: at speed 100, 4 seconds pass in about 40 ms. Where none
    // is expected, the same speed would make 40 ms of plain work look like a wait.
    Clock::SetSpeed(waits ? 100 : 1);
    const auto begin = Clock::Elapsed();
    instance.End();
    EXPECT_EQ(Clock::Elapsed() - begin > std::chrono::seconds(4), waits);
  }
  Clock::SetSpeed(1);
}

TEST_F(Release, IsRefusedForAsLongAsTheDtmIsBusy) {
  BringIntoService();
  Core().GetStatus().SetBusy(true);
  EXPECT_FALSE(Ask(&IDtm::PrepareToReleaseCommunication));
  Core().GetStatus().SetBusy(false);
  // Takes the DTM out of communication first, so that being busy is the only thing that stands
  // against the next two steps.
  DtmInstance(dtm_, frame_).Disconnect();
  Core().GetStatus().SetBusy(true);
  EXPECT_FALSE(Ask(&IDtm::PrepareToDelete));
  EXPECT_FALSE(Ask(&IDtm::PrepareToRelease));
  Core().GetStatus().SetBusy(false);
  // The step refused above is now accepted, with nothing changed but the busy state.
  EXPECT_TRUE(Ask(&IDtm::PrepareToDelete));
}

// Each way to be busy, and what the frame hears when it wants the DTM to let go of the channel.
TEST_F(Release, WaitsForNoSilentChannelAndForNoUser) {
  const auto control = MakeCom<Control>();
  // The channel is silenced before the read starts, and the wait ends only when a request stands
  // unanswered. The release thus meets a worker that is really stuck.
  const auto be_silent = [&] {
    channel_->SetAnswers(CommunicationChannel::Answers::kNever);
    KeepBusy(1);
    Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
  };
  const struct {
    const char* name;
    std::function<void()> begin;
  } cases[] = {
      {"a channel that never connects", be_silent},
      {"a channel that falls silent", be_silent},
      {"a method that waits for its user",
       [&] {
         // Runs on the worker. The loop below looks every millisecond whether the method has shown
         // a text to the control, which means that it now waits for its user.
         Push([](CDTMCoreImpl& core) { core.GetDeviceModel().GetMethods().StartMethod(kCalibration, u"Online"); });
         while (control->texts.empty()) Wait::For(channel_->Unanswered(), Clock::milliseconds(1), Pump::kMessages);
       }},
  };
  // Counts the rounds. The read that a release breaks off is not counted in values_read_, so each
  // round adds exactly one.
  int works_again = 0;
  BringIntoService();
  dtm_->GetCore()->GetUIManager().RegisterControl(u"Online", u"1", control.Get());
  Clock::SetSpeed(1000);
  for (const auto& [name, begin] : cases) {
    SCOPED_TRACE(name);
    begin();
    EXPECT_TRUE(Ask(&IDtm::PrepareToReleaseCommunication));
    EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
    // Removes the event just seen, or the next round would find it and not wait for its own.
    frame_->TakeLines();
    EXPECT_TRUE(Ask(&IDtm::ReleaseCommunication));

    channel_->SetAnswers(CommunicationChannel::Answers::kLater);
    DtmInstance(dtm_, frame_).Connect(channel_.Get());
    KeepBusy(1);
    // Has nothing to read, but begins only when the work before it is done. After it, values_read_
    // holds the last read.
    KeepBusy(0);
    EXPECT_EQ(values_read_, ++works_again) << "the next connection works";
  }
  Clock::SetSpeed(1);
}

TEST_F(Release, LosesNoChangeWheneverTheFrameSaves) {
  // What the frame has in its storage. Each way may overwrite it several times, and at the end it
  // must hold PUMP 7.
  DataSet saved;
  // The save is only posted, so it happens after SaveRequest has returned to the DTM, when this
  // thread next serves its messages.
  const auto save_in_message = [&](Clock::milliseconds delay) {
    Apartment::Current()->Post([&] { saved = DtmInstance(dtm_, frame_).Save(); }, delay);
  };
  const std::function<void()> ways[] = {
      [&] { save_in_message({}); },
      [&] { save_in_message(Clock::milliseconds(200)); },
      [&] {
        save_in_message({});
        Apartment::PumpMessages();  // as behind a progress window
      },
      // The tag changes while the frame hears of its save, and the frame's save of that change is overwritten.
      [&] {
        const auto save = [&] { saved = DtmInstance(dtm_, frame_).Save(); };
        frame_->Set("SaveRequest", {S_OK, true, {}, save});
        frame_->Set("OnParameterChanged", {S_OK, true, {}, [&] {
                                             // Taken off first, because the update below may raise
                                             // the same event again and the handler is to run only
                                             // once.
                                             frame_->Set("OnParameterChanged", {});
                                             dtm_->GetCore()->GetTag().Update(u"PUMP 7");
                                             save();
                                           }});
        // Runs inside the request caused by the update to PUMP 7 further down. The tag goes to
        // PUMP 6 here, and the handler above sets it back to PUMP 7.
        dtm_->GetCore()->GetTag().Update(u"PUMP 6");
        save();
      },
  };
  for (const auto& way : ways) {
    SCOPED_TRACE(&way - ways);
    {
      DtmInstance instance(dtm_, frame_);
      const auto watched = Watch();
      instance.SetUp();
      // Clears the first state of a new DTM, so the update below is the only change still to be
      // stored.
      instance.Save();
      frame_->Set("SaveRequest", {S_OK, true, {}, way});
      dtm_->GetCore()->GetTag().Update(u"PUMP 7");
      instance.End();
      // `saved` may still change until the old DTM has ended. Only then does a new one load it.
      WaitForEndOf(watched);
    }
    dtm_ = MakeCom<TestDtm>();
    DtmInstance(dtm_, frame_).Load(saved);
    EXPECT_EQ(dtm_->GetCore()->GetTag().GetValue(), u"PUMP 7");
    dtm_ = MakeCom<TestDtm>();
    frame_->TakeLines();
  }
}

TEST_F(Release, TellsUntilItsEndWhetherTheFrameHasStoredTheLastChanges) {
  DtmInstance instance(dtm_, frame_);
  instance.SetUp();
  instance.Save();
  instance.SetParameters(u"PUMP 7", u"5");
  Clock::SetSpeed(100);  // the frame has agreed to save, and does so late
  // No save is made in this time, so the DTM ends with changes that the frame has not stored.
  instance.End();
  Clock::SetSpeed(1);
  Guid class_id;
  EXPECT_EQ(dtm_->GetClassID(&class_id), S_OK);
  EXPECT_EQ(class_id, CDTMCore::kClassId);
  // For IsDirty, S_OK means that there are changes to store and S_FALSE that there are none.
  EXPECT_EQ(dtm_->IsDirty(), S_OK);
  instance.Save(false);
  EXPECT_EQ(dtm_->IsDirty(), S_OK) << "that was a copy for somebody else";
  const auto saved = instance.Save();
  EXPECT_EQ(dtm_->IsDirty(), S_FALSE);
  // A save that fails makes the data set count as not stored again, even though the save before it
  // had succeeded.
  EXPECT_EQ(dtm_->Save(nullptr, true), E_FAIL);
  EXPECT_EQ(dtm_->IsDirty(), S_OK);
  dtm_ = MakeCom<TestDtm>();
  DtmInstance(dtm_, frame_).Load(saved);
  EXPECT_EQ(Core().GetTag().GetValue(), u"PUMP 7");
}

// A project may have many detectors, and the frame saves when all have ended.
TEST_F(Release, WaitsForNoSaveWhenOnlyTheDetectorHasChanged) {
  BringIntoService();
  DtmInstance instance(dtm_, frame_);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted);
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished 1 yes"));
  // Stores what the upload brought, so from here on only the write to the detector can make a
  // difference.
  instance.Save();
  dtm_->SetParameterValue(2, ids::VAR_alarmSetpoint_1, Bstr(u"30").Get(), nullptr);
  dtm_->WriteParameterToDevice(2, Bstr(u"Online").Get(), ids::VAR_alarmSetpoint_1, VARIANT_FALSE, &accepted);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  instance.Disconnect();
  // A value written to the detector alone does not make the frame's data set dirty.
  EXPECT_EQ(dtm_->IsDirty(), S_FALSE);
  frame_->TakeLines();
  const auto begin = Clock::Elapsed();
  instance.End();
  EXPECT_LT(Clock::Elapsed() - begin, std::chrono::seconds(3));
  // The frame is still asked to save, once, but the DTM does not wait until it does.
  EXPECT_EQ(std::ranges::count(frame_->TakeLines(), "SaveRequest GD-1"), 1);

  const auto saved = instance.Save();
  std::uint64_t size = 0;
  EXPECT_EQ(dtm_->GetSizeMax(&size), S_OK);
  // The ended DTM has to announce exactly the size that it then writes.
  EXPECT_EQ(size, saved.size());
  dtm_ = MakeCom<TestDtm>();
  DtmInstance(dtm_, frame_).Load(saved);
  EXPECT_TRUE(Core().GetStatus().IsModifiedInDevice()) << "as the ended DTM has left it";
}

// Somebody closes the project in a message that the frame serves while the DTM tells it something.
TEST_F(Release, GivesTheDataSetBackAlsoInsideACallToTheFrame) {
  for (const auto* call : {"LockDataSet", "SaveRequest", "OnParameterChanged", "UnlockDataSet"}) {
    SCOPED_TRACE(call);
    DtmInstance instance(dtm_, frame_);
    const auto watched = Watch();
    instance.SetUp();
    instance.Save();
    frame_->TakeLines();
    frame_->Set("SaveRequest", {S_OK, true, {}, [&] { instance.Save(); }});
    // Set after the handler for SaveRequest above, so it takes that one's place when the call
    // under test is SaveRequest itself.
    frame_->Set(call, {S_OK, true, {}, [&] {
                         // Lets the handler run only once. From then on the frame declines to save
                         // but accepts the other calls.
                         frame_->Set(call, {S_OK, call != std::string("SaveRequest")});
                         Apartment::Current()->Post([&] { EXPECT_TRUE(Ask(&IDtm::PrepareToRelease)); });
                         // Serves the posted message now, so PrepareToRelease arrives while the
                         // DTM is still inside its call to the frame.
                         Apartment::PumpMessages();
                       }});
    instance.SetParameters(u"PUMP 7", u"5");
    EXPECT_TRUE(frame_->WaitFor("OnPreparedToRelease GD-1"));
    WaitForEndOf(watched);
    const auto lines = frame_->TakeLines();
    // The lock taken for SetParameters is given back although the DTM ends in between, and it is
    // given back only once.
    EXPECT_EQ(std::ranges::count(lines, "LockDataSet GD-1"), 1);
    EXPECT_EQ(std::ranges::count(lines, "UnlockDataSet GD-1"), 1);
    dtm_ = MakeCom<TestDtm>();
  }
}

TEST_F(Release, IsRefusedToAFrameThatWouldNotLearnOfItsEnd) {
  DtmInstance(dtm_, frame_).SetUp();
  dtm_->GetCore()->GetFrame().Connect(u"GD-1", MakeSilent<IFdtContainer>().Get());
  // Terminate has run before the event can't be delivered. The answer is therefore false, yet the
  // DTM has ended, and the next call gets its true from the early return.
  EXPECT_FALSE(Ask(&IDtm::PrepareToRelease));
  EXPECT_THAT(log_.Take(), testing::Contains(HasSubstr("Another software component")));
  EXPECT_TRUE(Ask(&IDtm::PrepareToRelease)) << "it has ended all the same";
}

// The frame goes on with the next step inside the event that ends the step before, or inside any other event.
TEST_F(Release, TellsAFrameThatWaitsInsideAnEvent) {
  const struct {
    const char* event;
    std::function<void()> cause;
  } cases[] = {{"OnFunctionChanged",
                [this] {
                  // Puts the event straight into the queue of frame events, so it comes without
                  // any step of a release before it. In the second case, the release itself causes
                  // the event.
                  Core().GetFrameEvents().Push([frame = Core().GetFrame().Keep()] { frame->SignalFunctionChanged(); });
                }},
               {"OnProgress", [this] { EXPECT_TRUE(Ask(&IDtm::PrepareToReleaseCommunication)); }}};
  frame_->Set("SaveRequest", {S_OK, false});
  for (const auto& [event, cause] : cases) {
    SCOPED_TRACE(event);
    if (!dtm_) dtm_ = MakeCom<TestDtm>();
    const auto watched = Watch();
    BringIntoService();
    Clock::SetSpeed(100);
    Event done(Event::Reset::kManual);
    // The frame does everything that is left inside this event: it releases the channel, ends the
    // DTM and only then lets the outer handler go on.
    frame_->Set("OnPreparedToReleaseCommunication", {S_OK, true, {}, [&] {
                                                       EXPECT_TRUE(Ask(&IDtm::ReleaseCommunication));
                                                       DtmInstance(dtm_, frame_).End();
                                                       done.Set();
                                                     }});
    frame_->Set(event, {S_OK, true, {}, [&, event = event] {
                          frame_->Set(event, {});
                          EXPECT_TRUE(Ask(&IDtm::PrepareToReleaseCommunication));
                          // The outer event does not return before the whole release is over. A
                          // DTM that held back its next event until this one returned would wait
                          // forever.
                          Wait::For(done, Clock::kForever, Pump::kMessages);
                        }});
    cause();
    // The limit grows by the same factor as the clock's speed, so the real time allowed stays the
    // same.
    EXPECT_TRUE(Wait::For(done, kLongTime * 100, Pump::kMessages));
    Clock::SetSpeed(1);
    dtm_.Reset();
    WaitForEndOf(watched);
  }
}

TEST_F(Release, MayComeInsideTheFramesSaveWhileAnotherThreadNeedsTheDataSet) {
  DtmInstance instance(dtm_, frame_);
  const auto watched = Watch();
  instance.SetUp();
  dtm_->GetCore()->StartRequests();
  // Runs inside SaveRequest, while SetParameters holds the lock on the data set. QueuePublish
  // gives the worker a reason to want the data set too, and the release must not wait for the
  // worker in a way that blocks both.
  const auto release = [&] {
    frame_->Set("SaveRequest", {S_OK, false});
    Core().QueuePublish();
    EXPECT_TRUE(Ask(&IDtm::PrepareToRelease));
  };
  frame_->Set("SaveRequest", {S_OK, true, {}, release});
  EXPECT_TRUE(instance.SetParameters(u"PUMP 7", u"5"));
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToRelease GD-1"));
  WaitForEndOf(watched);
}

// A frame that does anything at any time, also inside an event, and a channel that answers or not.
TEST_F(Release, LeavesNothingBehindInWhateverOrderItComes) {
  // LockDataSet has to stay the first, because the loop below finds it by its place.
  constexpr const char* kEvents[] = {"LockDataSet",          "SaveRequest",
                                     "UnlockDataSet",        "OnProgress",
                                     "OnOnlineStateChanged", "OnPreparedToReleaseCommunication",
                                     "OnParameterChanged",   "OnErrorMessage",
                                     "OnFunctionChanged",    "CloseActiveXControlRequest"};
  const auto another = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  Clock::SetSpeed(20000);
  // A fixed seed makes this thread draw the same numbers for the same course of events. How the
  // threads meet still differs from run to run.
  std::mt19937 random(1);
  const auto choose = [&random](std::size_t count) { return random() % count; };
  // Counts the accepted calls of PrepareToRelease from both threads, hence atomic.
  std::atomic<int> prepared = 0;
  void (*const work[])(CDTMCoreImpl&) = {
      [](auto& core) { core.GetDeviceModel().GetCommunicationService().ReadParameter(ids::tag); },
      [](auto& core) { core.GetDeviceModel().GetMethods().StartMethod(kCalibration, u"Online"); },
      [](auto& core) {
        auto& uploads = core.GetDeviceModel().GetUploadService();
        uploads.PerformUploadFromDevice(*uploads.PrepareUpload(u"1"));
      },
  };
  const std::function<void(TestDtm&)> actions[] = {
      [&](auto&) { Ask(&IDtm::PrepareToReleaseCommunication); },
      [&](auto&) { Ask(&IDtm::ReleaseCommunication); },
      [&](auto&) { prepared += Ask(&IDtm::PrepareToRelease); },
      [&](auto&) { Ask(&IDtm::PrepareToDelete); },
      [&](auto& dtm) {
        VARIANT_BOOL accepted = VARIANT_FALSE;
        dtm.SetCommunication(channel_.Get(), &accepted);
      },
      [&](auto& dtm) { dtm.Save(CreateMemoryStream().Get(), true); },
      [&](auto& dtm) {
        try {
          DtmInstance(&dtm, frame_).SetParameters(u"PUMP", choose(2) ? u"1" : u"2");
        } catch (const CBaseException&) {  // the DTM has no parameters any more
        }
      },
      [&](auto& dtm) {
        // Kept in a variable, so the core stays for the length of the action. It is null once the
        // DTM has ended.
        const auto core = dtm.GetCore();
        if (!core) return;
        core->GetRequests().PushBack(std::make_unique<TestRequest>(work[choose(std::size(work))]));
      },
      [&](auto&) { channel_->SetAnswers(static_cast<CommunicationChannel::Answers>(choose(3))); },
      [&](auto&) { channel_->LoseConnection(); },
      [&](auto&) { Apartment::PumpMessages(); },
      [&](auto&) { dtm_.Reset(); },
  };
  // Looks at dtm_ anew each time, since an earlier action may have reset it. Then nothing more is
  // done in this round.
  const auto act = [&] {
    if (auto* dtm = dtm_.Get()) actions[choose(std::size(actions))](*dtm);
  };
  for (int round = 0; round < 250; ++round) {
    SCOPED_TRACE(round);
    if (!dtm_) dtm_ = MakeCom<TestDtm>();
    const auto watched = Watch();
    BringIntoService();
    frame_->TakeLines();
    prepared = 0;
    // Drawn once for the round and not for each call, so the number of unlocks can be foretold
    // below. Three rounds in four grant the lock on average.
    const bool grants_lock = choose(4) != 0;
    for (const auto* event : kEvents) {
      const bool accepts = event == kEvents[0] ? grants_lock : choose(4) != 0;
      frame_->Set(event, {accepts ? S_OK : E_FAIL, accepts, {}, [&] {
                            // On average, 7 of 8 calls pass quietly. Of the rest, half act
                            // directly inside the call and half through a message served inside
                            // it, which is 1 in 16 for each.
                            if (choose(8) != 0) return;
                            if (choose(2) == 0) return act();
                            Apartment::Current()->Post(act);
                            Apartment::PumpMessages();
                          }});
    }
    // Calls the same DTM from an apartment of its own, through an interface lent for that purpose.
    // The seed is drawn here, on the test's thread, so the two threads share no generator.
    Thread other([&prepared, lent = GlobalInterface<IDtm>(dtm_.Get()), seed = random()] {
      const Apartment::Scope apartment;
      std::mt19937 own_random(seed);
      const auto dtm = lent.Get();
      for (int call = 0; call < 5; ++call) {
        constexpr HRESULT (IDtm::*kCalls[])(VARIANT_BOOL*) = {&IDtm::PrepareToReleaseCommunication,
                                                              &IDtm::ReleaseCommunication, &IDtm::PrepareToRelease};
        const auto chosen = own_random() % std::size(kCalls);
        VARIANT_BOOL accepted = VARIANT_FALSE;
        (dtm.Get()->*kCalls[chosen])(&accepted);
        // Index 2 is PrepareToRelease, the only one of the three calls that is counted.
        if (chosen == 2 && accepted == VARIANT_TRUE) ++prepared;
      }
    });
    for (int call = 0; call < 10; ++call) act();
    // Serves messages while it waits, so calls that the other thread makes into this apartment can
    // be finished.
    Wait::For(other, Clock::kForever, Pump::kMessages);
    dtm_.Reset();
    WaitForEndOf(watched);
    // The random handlers go first, so that no further action starts while the results are
    // checked.
    for (const auto* event : kEvents) frame_->Set(event, {});
    EXPECT_TRUE(prepared == 0 || frame_->WaitFor("OnPreparedToRelease GD-1"));
    const auto lines = frame_->TakeLines();
    const auto count = [&](const char* line) { return std::ranges::count(lines, line); };
    // Each lock that was granted is given back once, and a refused one is never given back.
    EXPECT_EQ(count("UnlockDataSet GD-1"), grants_lock ? count("LockDataSet GD-1") : 0);
    // Compares with 0 or 1: however many calls were accepted, on either thread, the frame gets a
    // single event.
    EXPECT_EQ(count("OnPreparedToRelease GD-1"), prepared > 0);
    // Stops at the first round that fails, so its number is the one reported.
    if (HasFailure()) break;
  }
  Clock::SetSpeed(1);
}

}  // namespace dtm
