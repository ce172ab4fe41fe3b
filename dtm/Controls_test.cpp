/*
 * Plays the part of an online and an offline control: a test calls the DTM as a control would and
 * then compares what the listeners, the frame and the simulated detector hold. Calls run on the
 * test's thread, while readings, writes and refreshes are queued for a worker, so their results
 * can be checked after Finish or after a listener's or frame's line has come. To change something
 * in the middle of an exchange, tests hang a callback on the channel's answers or hold the worker
 * with Occupy. TakeLines is called before a step so that later checks see just the lines of that
 * step.
 */
#include "DtmSpecific/MenuTable.h"
#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"

namespace dtm {

namespace {

using testing::_;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

// These must equal the kinds that the DTM itself reports: AreFoundByTheFunctionThatTheyShow
// compares them with the result of GetUIKindOfFunctionCall.
constexpr std::int32_t kOffline = 1;
constexpr std::int32_t kOnline = 2;

// Methods that do what the test wants.
class Methods : public IOperations {
 public:
  // The hook runs before the success is reported, so an exception from it leaves through this
  // method. AreUnlockedAfterEachEditAction breaks an action in that way.
  bool StartMethod(MethodId, std::u16string_view) override {
    if (on_start) on_start();
    return true;
  }
  // May stay empty; StartMethod then just returns true. It is called without a lock, so replace it
  // while no edit action is running, as the tests do after the control was told the end.
  std::function<void()> on_start;
};

// Open controls of a DTM that has its channel.
class Controls : public DtmTest {
 protected:
  // The DTM gets its channel before the controls register. Tests later unregister them by the ids
  // "1" and "2". Taking the lines at the end lets a test begin without those of the setup.
  Controls() {
    BringIntoService();
    Register(kOnlineControl, u"1", online_);
    Register(kOfflineControl, u"2", offline_);
    frame_->TakeLines();
  }

  // Passes VARIANT_FALSE as the fourth argument; LockTheDataSetAndAreAskedToClose passes
  // VARIANT_TRUE to have the data set locked along with the registration.
  void Register(std::u16string_view name, std::u16string_view id, const ComPtr<Listener>& control) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->RegisterActiveXControl(Bstr(name).Get(), Bstr(id).Get(), control.Get(), VARIANT_FALSE, &accepted);
    EXPECT_EQ(accepted, VARIANT_TRUE);
  }
  // A DTM that has ended refuses every call.
  void Expect(HRESULT result) const { EXPECT_TRUE(result == S_OK || !dtm_->GetCore()); }
  // True means that the DTM took the action, not that it succeeded: much of the work follows in
  // the worker. The flag starts as false, so a call refused by a DTM that has ended counts as not
  // accepted.
  bool Manage(std::int32_t ui_type, std::int32_t action, std::u16string_view text = {}) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Expect(dtm_->ManageEditSession(ui_type, action, Bstr(text).Get(), &accepted));
    return accepted == VARIANT_TRUE;
  }
  // Returns the DTM's complaint, which is empty when the entry was taken. The entry then waits in
  // the DTM and shows as "modified"; the detector gets it with a later Write.
  std::string Enter(std::int32_t ui_type, ParameterId id, std::u16string_view text) {
    Bstr error;
    Expect(dtm_->SetParameterValue(ui_type, id, Bstr(text).Get(), error.Out()));
    return ToUtf8(error.View());
  }
  // False means that no reading was queued, for example because one of the same parameter is still
  // on its way. After true, the value is there once Finish has returned.
  bool Read(ParameterId id) {
    VARIANT_BOOL queued = VARIANT_FALSE;
    Expect(dtm_->ReadParameterFromDevice(kOnline, Bstr(kOnlineControl).Get(), id, VARIANT_FALSE, &queued));
    return queued == VARIANT_TRUE;
  }
  // Queues what Enter left waiting. The result tells nothing about the detector's answer: a
  // refused or lost write also begins with true. It is false if nothing may be written or the
  // queue does not run.
  bool Write(ParameterId id) {
    VARIANT_BOOL queued = VARIANT_FALSE;
    Expect(dtm_->WriteParameterToDevice(kOnline, Bstr(kOnlineControl).Get(), id, VARIANT_FALSE, &queued));
    return queued == VARIANT_TRUE;
  }
  // Returns the value as a field shows it: "12.50 %LEL", with "modified" or "lost" where that is so.
  std::string Show(std::int32_t ui_type, ParameterId id) { return Show(*dtm_, ui_type, id); }
  // Static, so that it can also show another DTM, such as the loaded copy in
  // StoreWhatIsAppliedAndNothingElse. The blank between value and unit stays when the unit is
  // empty: "0" without a unit gives "0 ", and a lost value without one gives "0.00  lost" with two
  // blanks.
  static std::string Show(CDTMCore& dtm, std::int32_t ui_type, ParameterId id) {
    std::int32_t type = 0;
    Bstr xml;
    EXPECT_EQ(dtm.GetParameterDescription(ui_type, id, &type, xml.Out()), S_OK);
    const auto data = GetXMLLoader().LoadFromString(xml.View()).Root();
    auto text = ToUtf8(data.Attribute(u"value").value_or(u"") + u" " + data.Attribute(u"unit").value_or(u""));
    if (data.Attribute(u"modified") == u"1") text += " modified";
    if (data.Attribute(u"available") == u"0") text += " lost";
    return text;
  }
  // Searches for the beginning of an alarm text, so an empty alarm attribute and a missing one
  // both give false.
  bool TellsAlarm() {
    Bstr text;
    EXPECT_EQ(dtm_->GetDTMInfo(text.Out()), S_OK);
    return text.View().find(u"alarm=\"The detector reports") != std::u16string_view::npos;
  }
  // Waits until the worker has done all that is queued now.
  void Finish() {
    // The queued function refers to this local event. The wait therefore has no time limit: to
    // return earlier would leave the worker with a reference to an event that is gone. Messages
    // are pumped so that calls into this thread can be served meanwhile.
    Event done(Event::Reset::kManual);
    // A failed ASSERT leaves just this method; the test that called it goes on.
    ASSERT_TRUE(Push([&](auto&) { done.Set(); }));
    Wait::For(done, Clock::kForever, Pump::kMessages);
  }
  // Finish covers the queue of the worker, but not the events still on their way to the frame.
  // Tests that count the frame's lines call Finish first and this second, as the requests are what
  // brings the events about.
  void FinishEvents() { dtm_->FinishEvents(); }
  // Waits until the frame is told a line with this text.
  void WaitUntilTold(const std::string& text) {
    const auto has_text = [&](const std::string& line) { return line.find(text) != line.npos; };
    // Nobody sets this event. Waiting for it is a way to pump messages for a given time, and
    // several tests do the same.
    Event never(Event::Reset::kManual);
    // Each round takes the lines and drops them, so whatever the frame was told beside the wanted
    // text is gone for later checks. There is no time limit: a text that does not come stops the
    // test here.
    while (std::ranges::none_of(frame_->TakeLines(), has_text)) {
      Wait::For(never, Clock::milliseconds(1), Pump::kMessages);
    }
  }
  // Connects as the online control does when it opens.
  void Connect() { Connect(online_); }
  // Returns when the refresh has ended and the queue is worked off. The lines are cleared before,
  // so that an old "142 success" is not taken for the new one, and again afterwards, so that the
  // caller's next WaitFor sees news alone.
  void Connect(const ComPtr<Listener>& control) {
    control->lines.clear();
    Variant is_needed;
    dtm_->GetItem(Bstr(u"IsIdentityCheckNeeded").Get(), &is_needed);
    EXPECT_TRUE(Manage(kOnline, 0));
    control->WaitFor("142 success");
    Finish();  // "142 success" may have been the end of an earlier refresh
    control->lines.clear();
  }
  // Asks the detector itself and not the DTM's image, so it tells the truth also while the
  // connection is lost. The text is formatted as in a field: after 12.5 was written it is "12.50".
  std::string Held(ParameterId id) { return ToUtf8(truth_.Read().GetPrimitiveParameter(id).GetEngineeringValue()); }

  const ComPtr<Listener> online_ = MakeCom<Listener>();
  const ComPtr<Listener> offline_ = MakeCom<Listener>();
  Truth truth_{detector_};
};

// The speed belongs to the whole process, so the destructor must put it back or later tests would
// run fast too. At 1000, a pause of two minutes takes 0.12 seconds.
struct FastClock {
  FastClock() { Clock::SetSpeed(1000); }
  ~FastClock() { Clock::SetSpeed(1); }
};
// FastClock has to be the first base: bases are built in this order and destroyed in reverse, so
// the clock is fast before the DTM exists and until it is gone.
class ControlsOverDays : FastClock, public Controls {};

}  // namespace

// No refresh has run yet. That is why both checks still count as needed and the device description
// is empty.
TEST_F(Controls, LearnTheStateOfTheDtmAndItsTexts) {
  Bstr text;
  EXPECT_EQ(dtm_->GetDTMInfo(text.Out()), S_OK);
  EXPECT_EQ(ToUtf8(text.View()),
            R"(<DTMInfo state="CommunicationSet" dataSetState="default" tag="HART gas detector" )"
            R"(deviceDescription="" name="HART gas detector" userLevel="maintenance" isPrivateDialogEnabled="0" )"
            R"(modifiedInDevice="0"/>)");
  const auto item = [this](std::u16string_view name) {
    // Starts with a value, so that an item which the DTM does not know has to overwrite it with an
    // empty one.
    Variant value = Variant::Of(true);
    EXPECT_EQ(dtm_->GetItem(Bstr(name).Get(), &value), S_OK) << ToUtf8(name);
    return value;
  };
  EXPECT_EQ(item(u"IsIdentityCheckNeeded"), Variant::Of(std::u16string(u"1")));
  EXPECT_EQ(item(u"IsConsistencyUploadNeeded"), Variant::Of(std::u16string(u"1")));
  EXPECT_EQ(item(u"LanguageCode"), Variant::Of(std::u16string(u"1033")));
  EXPECT_EQ(item(u"CyclicTimeInterval"), (Variant{VarType::kUI4, 2000, {}, {}}));
  // Names are compared with their case. An unknown name is no error: the call returns S_OK with an
  // empty value.
  EXPECT_EQ(item(u"cyclictimeinterval"), Variant());
  for (const auto* name : {u"CompanyLogoPath", u"DeviceImagePath", u"ABOUT_VIEW_URL"}) {
    EXPECT_TRUE(std::filesystem::is_regular_file(item(name).text.value())) << ToUtf8(name);
  }
  for (const auto* name :
       {u"OfflineUIIcons", u"DeviceCategory", u"Manufacturer", u"DTMVersion", u"CompanyHomePageURL"}) {
    EXPECT_THAT(ToUtf8(item(name).text.value()), AllOf(Not(IsEmpty()), Not(HasSubstr("##")))) << ToUtf8(name);
  }

  // Starts as true, so the check below proves that the DTM itself wrote the refusal.
  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(dtm_->SetItem(Bstr(u"Foo").Get(), {}, &accepted), static_cast<HRESULT>(0x80040000u + 524));
  EXPECT_EQ(accepted, VARIANT_FALSE);
  // The number comes back as the functionId of the print request, here 2, and the frame is told
  // nothing else.
  EXPECT_EQ(dtm_->SetItem(Bstr(u"PrintRequest").Get(), Variant::Of(std::int32_t{2}), &accepted), S_OK);
  EXPECT_THAT(frame_->TakeLines(), ElementsAre(AllOf(StartsWith("OnPrint GD-1"), HasSubstr("functionId=\"2\""))));
}

// The DTM looks for xdg-open in PATH, so each attempt puts a folder there with its own script, or
// nothing at all.
TEST_F(Controls, LetTheDesktopShowTheHelp) {
  const TemporaryFolder desktop;
  // Appends what it is asked to show to the file "shown" beside the script. For a file: address it
  // notes the part behind the last slash and fails, so the DTM has to try again with the plain
  // path. It uses nothing but what the shell has built in, because PATH holds just this folder
  // during the call.
  desktop.Write("xdg-open", R"(#!/bin/sh
exec >> "${0%/*}/shown"
case $1 in file:*) echo "${1##*/}"; exit 1; esac
echo "$1")");
  std::filesystem::permissions(desktop.Path() / "xdg-open", std::filesystem::perms::owner_all);
  // A copy, because the text that getenv returns may change with the setenv calls below.
  const std::string path = std::getenv("PATH");
  const auto ask = [&](const std::string& programs) {
    setenv("PATH", programs.c_str(), 1);
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(dtm_->SetItem(Bstr(u"ShowHelp").Get(), Variant::Of(std::int32_t{1005014}), &accepted), S_OK);
    setenv("PATH", path.c_str(), 1);
    return accepted == VARIANT_TRUE;
  };
  EXPECT_TRUE(ask("")) << "the frame does not allow it";
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm_->PrivateDialogEnabled(VARIANT_TRUE, &accepted);
  frame_->TakeLines();
  const TemporaryFolder without_browser;
  without_browser.Write("xdg-open", "#!/bin/sh\nexit 3");
  std::filesystem::permissions(without_browser.Path() / "xdg-open", std::filesystem::perms::owner_all);
  // No program and a program that ends with an error must have the same outcome: the call is
  // refused, and the frame is told the name of the file so that the user can open it himself.
  for (const auto& programs : {std::string(), without_browser.Path().string()}) {
    EXPECT_FALSE(ask(programs));
    EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Help.html")));
  }

  // This desktop shows only whole pages.
  EXPECT_TRUE(ask(desktop.Path().string()));
  // Two lines: the attempt with the topic, which the script refuses, and then the whole page by
  // its path.
  const auto expected = "Help.html#1005014\n" + (GetModuleDirectory(&living_objects) / "Help.html").string() + "\n";
  // The script runs in a process of its own and may still be writing when the call returns, so the
  // test waits until the file is long enough before it compares.
  Event never(Event::Reset::kManual);
  while (desktop.Read("shown").size() < expected.size()) Wait::For(never, Clock::milliseconds(1), Pump::kMessages);
  EXPECT_EQ(desktop.Read("shown"), expected);
}

TEST_F(Controls, LockTheDataSetAndAreAskedToClose) {
  const auto third = MakeCom<Listener>();
  VARIANT_BOOL accepted = VARIANT_TRUE;
  frame_->Set("LockDataSet", {.accepts = false});
  const auto take = [&] {
    // VARIANT_TRUE asks for the lock of the data set, so the result depends on what the frame
    // answers to LockDataSet.
    dtm_->RegisterActiveXControl(Bstr(u"Other").Get(), Bstr(u"3").Get(), third.Get(), VARIANT_TRUE, &accepted);
  };
  take();
  EXPECT_EQ(accepted, VARIANT_FALSE);
  // A refused lock does not undo the registration: control 3 is still told things. It must
  // therefore be unregistered before the same id is taken again.
  dtm_->GetCore()->GetUIManager().NotifyControl(u"Other", NotificationCode::kDtmInfo, u"registered all the same");
  third->WaitFor("1 registered");
  dtm_->UnregisterActiveXControl(Bstr(u"3").Get(), VARIANT_FALSE, &accepted);

  frame_->Set("LockDataSet", {});
  take();
  EXPECT_EQ(accepted, VARIANT_TRUE);
  // Another lock and unlock come between. Even so, unregistering control 3 afterwards has to end
  // with a request to save.
  dtm_->LockDataSet(&accepted);
  dtm_->UnlockDataSet(&accepted);
  frame_->TakeLines();
  dtm_->CloseRequest(Bstr(u"3").Get());
  EXPECT_TRUE(frame_->WaitFor("CloseActiveXControlRequest 3"));
  dtm_->UnregisterActiveXControl(Bstr(u"3").Get(), VARIANT_TRUE, &accepted);
  EXPECT_THAT(frame_->TakeLines(), Contains("SaveRequest GD-1")) << "the lock goes back when the frame has saved";
}

// Follows one limit from unread to written: lost, then read as 40, typed over, discarded, typed
// again and written. After that the same is done across a lost connection.
TEST_F(Controls, SeeWhatTheDetectorHoldsAndWriteToIt) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  Connect();
  EXPECT_EQ(Show(kOnline, kLimit), "0.00  lost");
  EXPECT_THAT(Enter(kOnline, kLimit, u"12.5"), HasSubstr("not told")) << "12.5 of what?";
  EXPECT_TRUE(Read(kLimit));
  EXPECT_FALSE(Read(kLimit)) << "it is on its way";
  // This line may come before the worker is through with the request, so Finish follows.
  online_->WaitFor("100 53");
  Finish();
  EXPECT_EQ(Show(kOnline, kLimit), "40.00 % LEL");

  EXPECT_EQ(Enter(kOnline, kLimit, u"12.5"), "");
  EXPECT_TRUE(Read(kLimit));
  Finish();
  EXPECT_EQ(Show(kOnline, kLimit), "12.50 % LEL modified") << "a reading does not replace what was typed";
  // Action 3 gives up what was typed, and the last reading shows again without another request.
  Manage(kOnline, 3);
  EXPECT_EQ(Show(kOnline, kLimit), "40.00 % LEL") << "the user does";
  EXPECT_EQ(Enter(kOnline, kLimit, u"12.5"), "");
  // Cleared before the write, so that WaitFor cannot be satisfied by a line from the steps before.
  online_->lines.clear();
  EXPECT_TRUE(Write(kLimit));
  online_->WaitFor("1 <DTMInfo dataSetState='validModified' />");
  EXPECT_EQ(Show(kOnline, kLimit), "12.50 % LEL");
  EXPECT_EQ(Held(kLimit), "12.50");

  // The loss does not take away the unit that was read last, so a number can still be entered. The
  // write then has to connect anew by itself.
  channel_->LoseConnection();
  EXPECT_EQ(Enter(kOnline, kLimit, u"13"), "") << "of the unit that showed last";
  EXPECT_TRUE(Write(kLimit));
  Finish();
  EXPECT_EQ(Held(kLimit), "13.00");

  EXPECT_NE(Enter(kOnline, ids::VAR_sensorValue_1, u"1"), "") << "a reading";
  EXPECT_NE(Enter(kOffline, ids::VAR_sensorValue_1, u"1"), "");
  EXPECT_NE(Enter(kOnline, ids::polling_address, u"1"), "") << "has its own way";
  // Nothing was entered for it, as the entry above was refused, and so there is nothing to write.
  // Reading it is allowed.
  EXPECT_FALSE(Write(ids::polling_address));
  EXPECT_THAT(Show(kOnline, ids::polling_address), HasSubstr("lost"));
  EXPECT_TRUE(Read(ids::polling_address));
  Finish();
  EXPECT_EQ(Show(kOnline, ids::polling_address), "0 ");
}

// No command writes the choice: it goes along when the record is read.
TEST_F(Controls, ChooseTheEventRecordThatTheyRead) {
  const auto enter = [this](ParameterId id, std::u16string_view text) { EXPECT_EQ(Enter(kOnline, id, text), ""); };
  Connect();
  enter(ids::VAR_logType, u"3");
  enter(ids::VAR_logIndex, u"1");
  // Value and unit are both empty, which leaves the blank that Show puts between them.
  EXPECT_EQ(Show(kOnline, ids::VAR_logIndex), " ") << "nothing waits to be written";
  EXPECT_TRUE(Read(ids::VAR_logCause));
  Finish();
  // The cause tells the records apart: type 3 with index 1 gives 00110001, while type 1 with index
  // 0 gives 00000001 at the end of the test.
  EXPECT_EQ(Show(kOnline, ids::VAR_logCause), "00110001 ");
  enter(ids::VAR_logIndex, u"0");
  EXPECT_EQ(Show(kOnline, ids::VAR_logCause), "00110001  lost") << "it belongs to the earlier choice";

  // The next choice comes before the answer to the last one.
  bool is_chosen = false;
  // Called with each answer, but acts on the first one to command 145 alone. The order of the two
  // conditions matters: the flag is set just when the command fits, or any earlier answer would
  // use up the one chance.
  channel_->SetDamage([&](const auto& answer) {
    if (answer.find(u"commandNumber=\"145\"") == answer.npos || std::exchange(is_chosen, true)) return;
    enter(ids::VAR_logType, u"1");
    EXPECT_TRUE(Read(ids::VAR_logCause)) << "the answer on its way brings another record";
  });
  EXPECT_TRUE(Read(ids::VAR_logCause));
  Finish();
  EXPECT_TRUE(is_chosen);
  Finish();  // the reading that was asked for meanwhile
  EXPECT_EQ(Show(kOnline, ids::VAR_logCause), "00000001 ");
}

// In an alarm, each answer is followed by another exchange. What a user does then must not wait behind old readings.
TEST_F(Controls, LetNoReadingsPileUp) {
  Connect();
  detector_.SetGasPresent(true);
  std::size_t waiting = 0;
  Event never(Event::Reset::kManual);
  // Counts readings that were accepted, not attempts. The wait of no length lets messages through,
  // without which the answers could not be dealt with on this thread.
  for (int reads = 0; reads < 30; Wait::For(never, {}, Pump::kMessages)) {
    if (Read(ids::VAR_sensorValue_1)) ++reads;
    waiting = std::max(waiting, dtm_->GetCore()->GetRequests().GetCount());
  }
  EXPECT_LE(waiting, 1u);
}

// Only the thread sanitizer shows the fault that this test looks for.
TEST_F(Controls, TypeWhileTheirValuesAreRead) {
  // The first reading brings the unit; without it each entry below would be turned down early.
  // After that, this thread stores entries in the same parameter in which the worker stores
  // readings.
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  Connect();
  Read(kLimit);
  Finish();
  Event never(Event::Reset::kManual);
  for (int reads = 0; reads < 200; Wait::For(never, {}, Pump::kMessages)) {
    if (Read(kLimit)) ++reads;
    Enter(kOnline, kLimit, u"12.5");
  }
}

TEST_F(Controls, AreFoundByTheFunctionThatTheyShow) {
  // Builds the call document of a frame for one function number. Both namespaces have to be
  // declared, because the functionId attribute carries the second one's prefix.
  const auto call = [](int function) {
    return Bstr(
        FormatText(u"<FDT xmlns='x-schema:DTMFunctionCallSchema.xml' xmlns:func='x-schema:DTMFunctionsSchema.xml'>"
                   u"<FDTFunctionCall func:functionId='%d'/></FDT>",
                   function));
  };
  // Kept outside the loop on purpose: its last round leaves kOnline here, and the call with the
  // unknown function 7 must leave that alone while it still returns S_OK.
  std::int32_t ui_type = 0;
  for (const auto& [function, expected_type, name] :
       {std::tuple(2, kOffline, kOfflineControl), std::tuple(3, kOnline, kOnlineControl)}) {
    Bstr prog_id, class_id;
    EXPECT_EQ(dtm_->GetActiveXProgId(call(function).Get(), prog_id.Out()), S_OK);
    EXPECT_EQ(prog_id.View(), name);
    EXPECT_EQ(dtm_->GetActiveXGuid(call(function).Get(), class_id.Out()), S_OK);
    EXPECT_EQ(class_id.View(), u"") << "it is not installed here";
    EXPECT_EQ(dtm_->GetUIKindOfFunctionCall(call(function).Get(), &ui_type), S_OK);
    EXPECT_EQ(ui_type, expected_type);
  }
  EXPECT_EQ(dtm_->GetUIKindOfFunctionCall(call(7).Get(), &ui_type), S_OK);
  EXPECT_EQ(ui_type, kOnline) << "stays as it was";
  // A document without a function call is an error, unlike one with an unknown function.
  EXPECT_EQ(dtm_->GetUIKindOfFunctionCall(Bstr(u"<FDT/>").Get(), &ui_type), E_FAIL);

  ComPtr<IFdtChannelCollection> channels, again;
  EXPECT_EQ(dtm_->GetChannels(channels.Out()), S_OK);
  EXPECT_EQ(dtm_->GetChannels(again.Out()), S_OK);
  // Both calls must give the same object and not two equal collections, hence the comparison of
  // pointers.
  EXPECT_TRUE(channels && channels == again);
}

// A write may fail to reach the detector in many ways. What was typed never stays as if the detector had it.
TEST_F(Controls, LearnWhenAValueWasNotWritten) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  // Each case tells what happens after Write has queued the value and before the worker sends it.
  // The last one has to stay last: once the queue is stopped, Finish and Connect no longer work.
  const std::pair<std::string, std::function<void()>> cases[] = {
      {"refused", [&] { detector_.SetWriteProtected(true); }},
      {"dropped",
       [&] {
         VARIANT_BOOL accepted;
         dtm_->CancelParameterWrites(nullptr, VARIANT_TRUE, &accepted);
       }},
      {"another device",
       [&] {
         // The new identity alone would go unnoticed for a while. Losing the connection makes the
         // DTM connect again and see who answers.
         detector_.SetIdentity(1, 2, 3);
         channel_->LoseConnection();
       }},
      {"another detector",
       [&] {
         detector_.SetDeviceId(4711);
         channel_->LoseConnection();
       }},
      {"no answer", [&] { detector_.SetGone(true); }},
      {"the queue does not run", [&] { dtm_->GetCore()->GetRequests().Stop(Pump::kMessages); }},
  };
  for (const auto& [name, happen] : cases) {
    SCOPED_TRACE(name);
    Connect();
    EXPECT_TRUE(Read(kLimit));
    Finish();
    frame_->TakeLines();
    Event go_on(Event::Reset::kManual);
    // Holds the worker, so that the entry, the write and the mishap all take place before the
    // first telegram of the write.
    Occupy(go_on);
    EXPECT_EQ(Enter(kOnline, kLimit, u"12.5"), "");
    if (name.starts_with("the queue")) {
      // The worker is let go before the queue is stopped, as it could not come to an end while it
      // is held.
      go_on.Set();
      happen();
      EXPECT_FALSE(Write(kLimit));
    } else {
      EXPECT_TRUE(Write(kLimit));
      happen();
      go_on.Set();
      Finish();
    }
    EXPECT_THAT(Show(kOnline, kLimit), AllOf(HasSubstr("lost"), Not(HasSubstr("modified")))) << name;
    WaitUntilTold("Sensor 1 alarm setpoint");
    // Puts the detector back for the next round. The device number of "another detector" stays,
    // and the next Connect accepts it.
    detector_.SetWriteProtected(false);
    detector_.SetGone(false);
    detector_.SetIdentity(0xE3, 0x73, 1);
    EXPECT_EQ(Held(kLimit), "40.00") << name;
  }
}

TEST_F(Controls, LearnOnceWhyTheDeviceRefusesAValue) {
  // The message names the value as a field shows it and not as it was typed: "12.5" is told as
  // "12.50" and "0" as "Off".
  const std::tuple<ParameterId, const char16_t*, const char*> cases[] = {
      {ids::VAR_alarmSetpoint_1, u"12.5", "\"Sensor 1 alarm setpoint\" could not be set to \"12.50\"."},
      {ids::VAR_sensorEnable_1, u"0", "\"Sensor 1 enabled\" could not be set to \"Off\"."},
  };
  Connect();
  for (const auto& [id, typed, told] : cases) {
    detector_.SetWriteProtected(false);
    Read(id);
    Finish();
    detector_.SetWriteProtected(true);
    frame_->TakeLines();
    Enter(kOnline, id, typed);
    Write(id);
    Finish();
    // Without this, a second message could still be on its way when the lines are counted, and
    // Times(1) would prove nothing.
    FinishEvents();
    EXPECT_THAT(frame_->TakeLines(), Contains(AllOf(HasSubstr(told), HasSubstr("write-protected"))).Times(1));
  }
}

TEST_F(Controls, LearnWhatBecameOfAValueThatArrived) {
  // One way in which an answer may differ from what was sent. The callback gets the answer and the
  // place at which the eight hex digits of the value begin. A null text means that the frame must
  // not be told anything about this limit.
  struct Case {
    std::function<void(std::u16string& answer, std::size_t value)> damage;
    const char* told;
    const char* shown;
  };
  // The digits are floats: 420C0000 is 35, the value that is typed, and 42480000 is 50. 420C0001
  // and 420BFFFF are the nearest neighbours of 35 above and below; they show as "35.00" and must
  // count as the same value.
  const Case cases[] = {
      {[](auto& answer, auto value) { answer.replace(value, 8, u"42480000"); }, "another value", "50.00 % LEL"},
      {[](auto& answer, auto value) { answer.replace(value, 8, u"420C0001"); }, nullptr, "35.00 % LEL"},
      {[is_first = true](auto& answer, auto value) mutable {  // the detector rounds only after it has answered
         if (!std::exchange(is_first, false)) answer.replace(value, 8, u"420BFFFF");
       },
       nullptr, "35.00 % LEL"},
      {[&](auto&, auto) { channel_->LoseConnection(); }, "did not confirm", "lost"}};
  for (const auto& [damage, told, shown] : cases) {
    Connect();
    Read(ids::VAR_alarmSetpoint_1);
    Finish();
    frame_->TakeLines();
    Enter(kOnline, ids::VAR_alarmSetpoint_1, u"35");
    // Answers without 35 pass unchanged, so connecting and other readings are not disturbed. The
    // callback refers to variables of this round and is therefore removed before the round ends.
    channel_->SetDamage([&](std::u16string& answer) {
      if (const auto value = answer.find(u"420C0000"); value != answer.npos) damage(answer, value);
    });
    Write(ids::VAR_alarmSetpoint_1);
    Finish();
    FinishEvents();
    channel_->SetDamage({});
    EXPECT_THAT(Show(kOnline, ids::VAR_alarmSetpoint_1), HasSubstr(shown));
    // Without a text to look for, the second part matches any line. Times(0) then demands that no
    // line at all names the limit.
    const auto message = AllOf(HasSubstr("Sensor 1 alarm setpoint"), HasSubstr(told ? told : ""));
    EXPECT_THAT(frame_->TakeLines(), Contains(message).Times(told ? 1 : 0));
  }
}

// Wherever the detector is exchanged between typing and the last telegram, the new detector keeps its limit.
TEST_F(Controls, WriteToTheDetectorThatTheUserSawAndToNoOther) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  int answers = 0;
  // Moves the exchange one answer further in each round. With five answers, rounds 0 to 4 exchange
  // the detector at one of them; round 5 meets no such answer, so the value is written as typed,
  // and the loop ends.
  for (int exchange_at = 0; exchange_at <= answers; ++exchange_at) {
    SCOPED_TRACE(exchange_at);
    Connect();
    Read(kLimit);
    Finish();
    // Another number in each round, 10, 11, 12 and so on, so that a value written in an earlier
    // round cannot pass for this one.
    EXPECT_EQ(Enter(kOnline, kLimit, FormatText(u"%d", 10 + exchange_at)), "");
    std::string held;
    answers = 0;
    const auto exchange = [&](auto&) {
      if (answers++ != exchange_at) return;
      // Taken at the moment of the exchange: if the write was already through, the typed value is
      // rightly there, and if not, the old one has to stay.
      held = Held(kLimit);
      detector_.SetDeviceId(static_cast<std::uint32_t>(100 + exchange_at));
      channel_->LoseConnection();
    };
    channel_->SetDamage(exchange);
    // The refresh and the command bring telegrams between typing and writing, so there are more
    // places at which the exchange can happen.
    Manage(kOnline, 0);
    Manage(kOnline, 17, u"<CommandIdentifier commandNumber='1' commandTransaction='0'/>");
    Finish();
    Write(kLimit);
    Finish();
    channel_->SetDamage({});
    EXPECT_EQ(Held(kLimit), held.empty() ? std::to_string(10 + exchange_at) + ".00" : held);
  }
  // Guards the loop itself: with hardly any answers it would end early and have tested next to
  // nothing.
  EXPECT_GT(answers, 3);

  // Nobody notices the exchange as long as nobody asks the detector.
  Connect();
  Read(kLimit);
  Finish();
  const auto held = Held(kLimit);
  Enter(kOnline, kLimit, u"50");
  // This time the connection is not lost, so nothing hints at the exchange. The write itself has
  // to find out who is there before it sends the value.
  detector_.SetDeviceId(4711);
  Write(kLimit);
  Finish();
  EXPECT_EQ(Held(kLimit), held);
}

TEST_F(Controls, LearnOnceHowARefreshEnds) {
  const auto second = MakeCom<Listener>();
  const auto close = [&] { Manage(kOnline, 1, u"CancelConsistencyUpload"); };
  // The flag adds a second online control. Manage does not say which control calls, so with two of
  // them the cancel must not end the refresh, and it ends with success. That control stays
  // registered, so this case comes last.
  const std::tuple<std::string, std::function<void()>, bool> cases[] = {
      {"142 success", [] {}, false},
      {"142 canceled", close, false},
      {"142 error", [&] { detector_.SetGone(true); }, false},
      {"142 success", close, true},  // of another control
  };
  Connect();
  channel_->LoseConnection();
  Event go_on(Event::Reset::kManual);
  // With the worker held, the refresh is cancelled before it has begun. The control still has to
  // hear of an end, and the identity check has to remain due.
  Occupy(go_on);
  EXPECT_TRUE(Manage(kOnline, 0));
  close();
  Variant is_needed;
  dtm_->GetItem(Bstr(u"IsIdentityCheckNeeded").Get(), &is_needed);
  EXPECT_EQ(is_needed.text, u"1") << "nothing was checked";
  go_on.Set();
  online_->WaitFor("142");

  for (const auto& [expected, happen, has_second] : cases) {
    if (has_second) Register(kOnlineControl, u"9", second);
    // Both the connection and what is known of the device are dropped, so that the refresh starts
    // from nothing and gets as far as the command that sets off the case.
    channel_->LoseConnection();
    dtm_->GetCore()->GetConnectedDevice().Reset();
    online_->lines.clear();
    channel_->SetDamage([&](const auto& answer) {
      if (answer.find(u"commandNumber=\"199\"") != answer.npos) happen();  // only the refresh sends this command
    });
    EXPECT_TRUE(Manage(kOnline, 0));
    Finish();
    channel_->SetDamage({});
    detector_.SetGone(false);
    // Serves as a mark: when this line arrives, the earlier ones have arrived too. The list can
    // then show that there was exactly one end and not two.
    dtm_->GetCore()->GetUIManager().NotifyAllControls(NotificationCode::kDtmInfo, u"all told");
    online_->WaitFor("1 all told");
    std::erase_if(online_->lines, [](const auto& line) { return !line.starts_with("142"); });
    EXPECT_THAT(online_->lines, ElementsAre(expected));
  }
}

// Whoever has asked for something can end it, also when the channel never answers.
TEST_F(ControlsOverDays, WaitForNoSilentChannelWithoutAnEnd) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  Methods methods;
  auto& model = dtm_->GetCore()->GetDeviceModel();
  model.GetUIService().SetOperations(&methods);
  // An edit action is accepted just for a parameter that has actions, so the limit gets one here.
  model.GetParameters().GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(kLimit).SetActions({.post_edit = {4}});
  VARIANT_BOOL accepted;
  const auto close = [&] {
    for (const auto* id : {u"1", u"2"}) dtm_->UnregisterActiveXControl(Bstr(id).Get(), VARIANT_FALSE, &accepted);
  };
  // Each case has a name, whether the connection is lost before asking, the request, and the way
  // to end it. The edit action has no way to be cancelled and must come to its end by itself. The
  // reading is last because its cancel unregisters the controls that Connect needs.
  const std::tuple<const char*, bool, std::function<void()>, std::function<void()>> cases[] = {
      {"refresh", true, [&] { Manage(kOnline, 0); }, [&] { Manage(kOnline, 1, u"CancelConsistencyUpload"); }},
      {"write", false,
       [&] {
         Enter(kOnline, kLimit, u"12.5");
         Write(kLimit);
       },
       [&] { dtm_->CancelParameterWrites(nullptr, VARIANT_TRUE, &accepted); }},
      {"upload", false, [&] { dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted); },
       [&] { dtm_->CancelAction(Bstr(u"1").Get(), &accepted); }},
      {"edit action", true, [&] { Manage(kOnline, 13, u"53"); }, [] {}},
      {"reading", false, [&] { Read(kLimit); }, close},
  };
  for (const auto& [name, needs_connection, ask, cancel] : cases) {
    SCOPED_TRACE(name);
    Connect();
    Read(kLimit);
    Finish();
    channel_->SetAnswers(CommunicationChannel::Answers::kNever);
    if (needs_connection) channel_->LoseConnection();
    ask();
    // Waits until the channel really has a request that it will not answer. A cancel that comes
    // sooner would just take something out of the queue.
    Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
    cancel();
    // This is the real check: it waits without a limit, so a request that does not end stops the
    // test here.
    Finish();
    channel_->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
    EXPECT_EQ(Held(kLimit), "40.00");
  }
}

// A window that closes may cancel what it waits for, but not what its user has just changed.
TEST_F(Controls, WriteWhatWasTypedBeforeTheyClosed) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  int answers = 0;
  // Works like the loop over exchange_at above: each round closes one answer later, until a round
  // passes in which that answer does not come.
  for (int close_at = 0; close_at <= answers; ++close_at) {
    Connect();
    Read(kLimit);
    Finish();
    // The write then has to connect first, which gives more answers at which the window can close.
    channel_->LoseConnection();
    const auto text = std::to_string(10 + close_at);
    Enter(kOnline, kLimit, FromUtf8(text));
    answers = 0;
    channel_->SetDamage([&](auto&) {
      if (answers++ == close_at) Manage(kOnline, 1, u"CancelConsistencyUpload");
    });
    EXPECT_TRUE(Write(kLimit));
    Finish();
    channel_->SetDamage({});
    EXPECT_EQ(Held(kLimit), text + ".00") << close_at;
  }
  EXPECT_GT(answers, 3);
}

// Many detectors share one channel, so each answer takes a while. An engineer enters a last value, closes his windows,
// switches a sensor off at the panel, and closes the project.
TEST_F(Controls, LoseNothingAtTheEndOfASlowChannel) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  channel_->SetAnswers(CommunicationChannel::Answers::kLater);
  Connect();
  // Set after Connect, so that just the part that matters is slow. An answer takes 8 seconds of
  // the DTM's time and 0.32 seconds of real time.
  Clock::SetSpeed(25);
  detector_.SetAnswerDelay(std::chrono::seconds(8));
  for (const auto id : {ids::VAR_sensorEnable_2, kLimit}) Read(id);  // the second one notices what the first one tells
  Finish();
  channel_->LoseConnection();
  EXPECT_EQ(Enter(kOnline, kLimit, u"12.5"), "");
  EXPECT_TRUE(Write(kLimit));
  VARIANT_BOOL accepted;
  // The windows close while the write is still waiting. Here that must not cancel it, unlike a
  // reading that nobody looks at any more.
  for (const auto* id : {u"1", u"2"}) dtm_->UnregisterActiveXControl(Bstr(id).Get(), VARIANT_FALSE, &accepted);
  Finish();
  // Goes to the detector directly, as from its panel, so the DTM can learn of it just by asking
  // once more before it lets go.
  detector_.Exchange(181, std::vector<std::uint8_t>{1, 0});
  // Has to come before the delay and the speed are put back, because the end on a slow channel is
  // what is tested.
  DtmInstance(dtm_, frame_).Disconnect();
  detector_.SetAnswerDelay({});
  Clock::SetSpeed(1);
  EXPECT_EQ(Held(kLimit), "12.50");
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("Sensor 2 is switched off")));
}

// What the user saw may be gone by the time at which he has typed his value.
TEST_F(Controls, EnterWhatTheirUsersSaw) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  Connect();
  Read(kLimit);
  Finish();
  // Unit and device are sent along with the value as the user saw them, so the DTM can tell
  // whether the number still means the same.
  const auto seen_device = DescribeDetectorValue(dtm_, kLimit).Root().Attribute(u"device").value_or(u"");
  const auto enter = [&](std::u16string_view unit, std::u16string_view device) {
    Bstr error;
    Expect(dtm_->EnterSeenValue(kLimit, Bstr(u"12").Get(), Bstr(unit).Get(), Bstr(device).Get(), error.Out()));
    return ToUtf8(error.View());
  };
  EXPECT_EQ(enter(u"% LEL", seen_device), "");
  EXPECT_THAT(enter(u"%", seen_device), HasSubstr("another unit"));
  // The two refused entries must leave the accepted one alone, which is why 12 still shows as
  // modified below.
  EXPECT_THAT(enter(u"% LEL", u"1.1"), HasSubstr("Another detector"));
  EXPECT_THAT(Show(kOnline, kLimit), StartsWith("12.00 % LEL modified")) << "the first one still waits";
  channel_->LoseConnection();
  EXPECT_THAT(enter(u"", seen_device), HasSubstr("not told")) << "12 of what?";
  EXPECT_THAT(enter(u"%", seen_device), HasSubstr("another unit"));
  detector_.ChangeUnit();
  // Taken after the change, because the number in the detector changes along with its unit.
  const auto held = Held(kLimit);
  // Without a connection the DTM cannot know of the new unit and accepts the entry. The difference
  // comes to light with the write, which then must not send anything.
  EXPECT_EQ(enter(u"% LEL", seen_device), "") << "the value is only read again";
  EXPECT_TRUE(Write(kLimit));
  WaitUntilTold("another unit");
  EXPECT_EQ(Held(kLimit), held);

  for (const auto& [code, unit] : {std::pair{77, u"Unknown unit 77"}, {250, u""}}) {
    const auto image = Core().GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
    // Changes the DTM's image alone, not the detector. The unit that was seen is compared with the
    // text made from the code: 77 gives "Unknown unit 77" and 250 gives an empty text, which is
    // accepted here because it is what the user saw.
    image->WriteRaw(ids::VAR_sensorUnits_1, std::vector{static_cast<std::uint8_t>(code)});
    EXPECT_EQ(enter(unit, seen_device), "") << code;
  }

  detector_.SetGone(true);
  Read(kLimit);
  Finish();
  EXPECT_THAT(enter(u"%", seen_device), HasSubstr("no connection")) << "nobody takes it";
}

// The user enters the 40 that he sees. Nothing is written, whatever the detector has by now.
TEST_F(Controls, LearnWhenTheDetectorHasAnotherValueThanTheySaw) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  // Message, event, and what the detector must hold afterwards. Changing the unit turns 40 % LEL
  // into 2 %, hence "2.00" there.
  const std::tuple<const char*, std::function<void()>, const char*> cases[] = {
      {"another value of", [&] { truth_.Set(kLimit, u"30"); }, "30.00"},
      {"Another detector", [&] { detector_.SetDeviceId(4711), channel_->LoseConnection(); }, "40.00"},
      {"another unit", [&] { detector_.ChangeUnit(); }, "2.00"},
      {"did not confirm", [&] { detector_.SetGone(true); }, "40.00"},
  };
  Connect();
  for (const auto& [told, happen, held] : cases) {
    SCOPED_TRACE(told);
    truth_.Set(kLimit, u"40");
    Read(kLimit);
    Finish();
    const auto data = DescribeDetectorValue(dtm_, kLimit);
    // Reads from the description fetched before the event, so the second confirmation still
    // carries the old unit and device.
    const auto seen = [&](const char16_t* name) { return Bstr(data.Root().Attribute(name).value_or(u"")); };
    const auto confirm = [&] {
      VARIANT_BOOL queued = VARIANT_FALSE;
      // "40.0" has to confirm a value shown as "40.00": the numbers count, not the texts.
      Expect(dtm_->ConfirmSeenValue(kLimit, Bstr(u"40.0").Get(), seen(u"unit").Get(), seen(u"device").Get(), &queued));
      EXPECT_EQ(queued, VARIANT_TRUE);
      Finish();
    };
    // First without any event, to show that a confirmation alone changes nothing and brings no
    // complaint.
    confirm();
    EXPECT_THAT(Show(kOnline, kLimit), Not(HasSubstr(told)));
    happen();
    confirm();
    WaitUntilTold(told);
    detector_.SetGone(false);
    EXPECT_EQ(Held(kLimit), held);
  }
}

TEST_F(Controls, LearnNothingFalseWhenTheyEnterTheNextValueAtOnce) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  Connect();
  Read(kLimit);
  Finish();
  frame_->TakeLines();
  Event go_on(Event::Reset::kManual);
  // Keeps the worker from starting, so that the confirmation of 40, the entry of 30 and its write
  // all wait together.
  Occupy(go_on);
  VARIANT_BOOL queued = VARIANT_FALSE;
  const auto device = DescribeDetectorValue(dtm_, kLimit).Root().Attribute(u"device").value_or(u"");
  dtm_->ConfirmSeenValue(kLimit, Bstr(u"40").Get(), Bstr(u"% LEL").Get(), Bstr(device).Get(), &queued);
  EXPECT_EQ(queued, VARIANT_TRUE);
  EXPECT_EQ(Enter(kOnline, kLimit, u"30"), "");
  // The write runs first. When the confirmation gets its turn, the detector already holds 30, and
  // that difference is the user's own doing and must not be told as somebody else's.
  EXPECT_TRUE(Manage(kOnline, 5, u"53")) << "before the readings";
  go_on.Set();
  Finish();
  FinishEvents();
  EXPECT_EQ(Held(kLimit), "30.00");
  EXPECT_THAT(frame_->TakeLines(), Not(Contains(HasSubstr("another value"))));
}

// 12 % LEL is no gas alarm at 12 % of the air. Somebody changes the unit at the panel, once or twice, between any two
// requests.
TEST_F(Controls, LearnWhenAnEntryMeetsAnotherUnit) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  // Looks at the image of the last truth_.Read and does not ask the detector again. Callers have
  // to call Held or get_limit first.
  const auto is_in_percent = [this] {
    return truth_.GetImage().GetPrimitiveParameter(ids::VAR_sensorUnits_1).GetValueWrapper().GetUInt32() == 57;
  };
  // In % LEL, whatever the unit is.
  const auto get_limit = [&] {
    // Held must come before is_in_percent, as it fetches the image with the unit. 1 % is 20 % LEL
    // here, so "0.60" in percent gives 12; rounding removes the error of the multiplication.
    const auto limit = std::stod(Held(kLimit));
    return std::round(is_in_percent() ? 20 * limit : limit);
  };
  Connect();
  const auto enter = [&](const std::set<int>& changes) {
    // The result is not needed, but the call brings the image up to date for the question about
    // the unit in the next line.
    get_limit();
    if (is_in_percent()) detector_.ChangeUnit();
    Read(kLimit);
    Finish();
    FinishEvents();
    frame_->TakeLines();
    const auto before = get_limit();
    // Alternates between 12 and 24, so the entry always differs from what the detector holds and a
    // write can be told from none.
    const auto entered = before == 12 ? 24 : 12;
    EXPECT_EQ(Enter(kOnline, kLimit, FromUtf8(std::to_string(entered))), "");
    int answers = 0;
    channel_->SetDamage([&](auto&) {
      // Counts the answers from 0 and changes the unit at the chosen ones. Two equal numbers make
      // a set of one and so a single change, while two different ones bring the old unit back.
      if (changes.contains(answers++)) detector_.ChangeUnit();
    });
    EXPECT_TRUE(Write(kLimit));
    Finish();
    channel_->SetDamage({});
    FinishEvents();
    std::string told;
    for (const auto& line : frame_->TakeLines()) told += line;
    const auto image = Core().GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
    EXPECT_EQ(told.empty(), image->GetPrimitiveParameter(kLimit).GetRefusal().empty()) << "beside the value as well";
    const bool is_written = told.find("was not written") == told.npos;
    // If the frame was told something other than "was not written", the value may have arrived or
    // not, and no particular limit is demanded.
    if (told.empty() || !is_written) {
      EXPECT_EQ(get_limit(), is_written ? entered : before) << told;
    }
    return answers;
  };
  const int answers = enter({});
  EXPECT_GE(answers, 3);
  // A change brings further answers, so the pairs go up to twice the number of an undisturbed
  // write. With 3 answers that makes 21 pairs.
  for (int first = 0; first < 2 * answers && !HasFailure(); ++first) {
    for (int second = first; second < 2 * answers; ++second) {
      SCOPED_TRACE(std::to_string(first) + ", " + std::to_string(second));
      enter({first, second});
    }
  }
}

TEST_F(Controls, AreRefusedWhenTooMuchWaits) {
  const auto set_limit = [this](const Variant& limit) {
    VARIANT_BOOL accepted;
    return dtm_->SetItem(Bstr(u"MaxNumberOfWorkerQueueItems").Get(), limit, &accepted);
  };
  EXPECT_TRUE(Failed(set_limit({})));
  // The action is accepted because it can be queued; whether the function exists is another
  // matter.
  EXPECT_TRUE(Manage(kOnline, 8, u"99")) << "there is no such function";
  // With a limit of 0 nothing can be queued, so each of the actions below that needs the worker
  // has to be refused at once.
  EXPECT_EQ(set_limit(Variant::Of(std::int32_t{0})), S_OK);
  for (const auto action : {0, 4, 5, 6, 7, 8, 13, 17, 18}) EXPECT_FALSE(Manage(kOnline, action, u"53")) << action;
}

// Also with an action that is newer than this DTM.
TEST_F(Controls, GetTheDeviceCheckedWithAnyOtherAction) {
  for (const auto action : {0, 9, 10, 18, 99}) {
    online_->lines.clear();
    EXPECT_TRUE(Manage(kOnline, action));
    online_->WaitFor("142 success");
  }
  // These two are accepted as well, but have nothing to do: the queue stays empty.
  EXPECT_TRUE(Manage(kOnline, 11) && Manage(kOffline, 18));
  EXPECT_EQ(Core().GetRequests().GetCount(), 0U);
}

TEST_F(Controls, StoreWhatIsAppliedAndNothingElse) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  constexpr auto kText = ids::descriptor;
  // Returns what a frame would load tomorrow.
  const auto stored = [&] {
    // Saves this DTM and loads the result into a fresh one, so just what was really stored can
    // show up. The text has the limit, the descriptor and the tag; the descriptor has no unit,
    // which leaves a blank before its comma.
    const auto other = MakeCom<TestDtm>();
    DtmInstance(other, frame_).Load(DtmInstance(dtm_, frame_).Save());
    return Show(*other, kOffline, kLimit) + ", " + Show(*other, kOffline, kText) + ", " +
           ToUtf8(other->GetCore()->GetTag().GetValue());
  };
  const auto before = stored();
  EXPECT_EQ(Enter(kOffline, kLimit, u"20"), "");
  offline_->WaitFor("131 <UILayoutDescription>");
  EXPECT_EQ(stored(), before) << "not yet applied";
  Manage(kOnline, 2);
  EXPECT_EQ(stored(), before) << "this control has nothing to apply";
  Manage(kOnline, 15, u"<ApplyData parameterId='526'/>");
  // Applies a single value straight from the call. The 20 typed for the limit is still waiting
  // afterwards and is therefore missing in what is stored.
  Manage(kOnline, 15, u"<ApplyData parameterId='526' newValue='HALL 2'/>");
  EXPECT_EQ(stored(), "0.00 %, HALL 2 , HART gas detector") << "one value, and not the other";
  Manage(7, 3);
  EXPECT_EQ(Show(kOffline, kLimit), "20.00 % modified") << "no control of this kind is known";
  Manage(kOffline, 3);
  EXPECT_EQ(Show(kOffline, kLimit), "0.00 %");

  Enter(kOffline, kLimit, u"30");
  Enter(kOffline, ids::tag, u"GD-30");
  frame_->TakeLines();
  Manage(kOffline, 2);
  EXPECT_THAT(frame_->TakeLines(), AllOf(Contains("OnParameterChanged GD-1 "), Contains("SaveRequest GD-1")));
  EXPECT_EQ(stored(), "30.00 %, HALL 2 , GD-30");

  Enter(kOffline, kLimit, u"40");
  // Without the lock nothing can be applied. The entry must then stay modified, so that the user
  // can try again, and the frame is told an error.
  frame_->Set("LockDataSet", {.accepts = false});
  Manage(kOffline, 2);
  EXPECT_EQ(Show(kOffline, kLimit), "40.00 % modified") << "somebody else holds the data set";
  EXPECT_THAT(frame_->TakeLines(), Contains(StartsWith("OnErrorMessage")));
}

TEST_F(Controls, AskWhetherToKeepWhatWasNotApplied) {
  // The order counts: "no" in the second case brings back the 30 that "yes" applied in the first.
  // An answer that cannot be read must neither apply nor discard the entry.
  const std::tuple<const char16_t*, const char16_t*, const char*> cases[] = {
      {u"30", u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='buttonYes'/>", "30.00 %"},
      {u"40", u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='buttonNo'/>", "30.00 %"},
      {u"50", u"the dialog failed", "50.00 % modified"},
  };
  EXPECT_TRUE(Manage(kOffline, 14));
  EXPECT_THAT(frame_->TakeLines(), IsEmpty()) << "there is nothing to ask";
  for (const auto& [value, answer, expected] : cases) {
    frame_->Set("UserDialog", {.answer = answer});
    Enter(kOffline, ids::VAR_alarmSetpoint_1, value);
    EXPECT_TRUE(Manage(kOffline, 14));
    EXPECT_THAT(frame_->TakeLines(), Contains(AllOf(StartsWith("UserDialog"), HasSubstr("\"buttonYes\""))))
        << "Return loses nothing";
    EXPECT_EQ(Show(kOffline, ids::VAR_alarmSetpoint_1), expected);
  }
}

TEST_F(ControlsOverDays, FollowADetectorThatIsTakenOffAndPutBack) {
  constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
  const auto is_current = [this] {
    const auto image = dtm_->GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
    return image->GetPrimitiveParameter(kLimit).IsUpToDate();
  };
  Connect();
  EXPECT_TRUE(Read(kLimit));
  Finish();
  EXPECT_TRUE(is_current());
  FinishEvents();
  frame_->TakeLines();
  // The control goes on reading. Returns what the frame is told meanwhile, but for progress and the state of the
  // connection.
  const auto go_on = [&](std::chrono::seconds pause) {
    // At two minutes each, the pauses add up to an hour of the DTM's time and 3.6 seconds of real
    // time. All 30 readings fail, yet the callers expect a single line for them.
    for (int i = 0; i < 30; ++i) {
      Read(kLimit);
      Finish();
      EXPECT_FALSE(is_current());
      Clock::Sleep(pause);
    }
    std::vector<std::string> lines;
    // Waits for at least one line, as the message may come later than the readings that caused it.
    while (lines.empty()) {
      Apartment::PumpMessages();
      lines = frame_->TakeLines();
      std::erase_if(lines, [](const auto& line) {
        return line.starts_with("OnOnlineStateChanged") || line.starts_with("OnProgress");
      });
    }
    return lines;
  };

  detector_.SetGone(true);
  channel_->LoseConnection();
  EXPECT_THAT(go_on(std::chrono::minutes(2)), ElementsAre(StartsWith("OnErrorMessage"))) << "once";
  detector_.SetIdentity(1, 2, 3);
  detector_.SetGone(false);
  EXPECT_THAT(go_on(std::chrono::seconds(1)), ElementsAre(AllOf(StartsWith("UserDialog"), HasSubstr("messageStop"))))
      << "once";
  while (dtm_->GetCore()->GetHartAccess().IsConnected()) Apartment::PumpMessages();  // only to ask who answers

  // The right device is back, but a reading may be refused for a while. The loop works off the
  // queue until one is accepted, and Finish then lets it end.
  detector_.SetIdentity(0xE3, 0x73, 1);
  while (!Read(kLimit)) Finish();
  Finish();
  EXPECT_TRUE(is_current());
}

// A window may stay open for days while its detector is switched off.
TEST_F(ControlsOverDays, FillNoLogWhileTheDetectorIsGone) {
  // Reads every two seconds, as an open window would, and returns what was logged meanwhile.
  const auto read_for = [this](std::chrono::seconds time) {
    for (const auto end = Clock::Elapsed() + time; Clock::Elapsed() < end; Clock::Sleep(std::chrono::seconds(2))) {
      Read(ids::VAR_sensorValue_1);
      Finish();
    }
    return log_.Take();
  };
  Connect();
  // Twice, because a second loss after a good connection is news again and has to be logged like
  // the first.
  for (int losses = 0; losses < 2; ++losses) {
    log_.Take();
    detector_.SetGone(true);
    EXPECT_THAT(read_for(std::chrono::minutes(1)), Contains(HasSubstr("noConnection")));
    // Up to 300 more readings fail for the same reason, and none of them may add a line.
    EXPECT_THAT(read_for(std::chrono::minutes(10)), IsEmpty());
    channel_->SetRefusal(S_OK, false);
    EXPECT_THAT(read_for(std::chrono::minutes(1)), Contains(HasSubstr("denied"))) << "this is something else";
    channel_->SetRefusal(S_OK, true);
    detector_.SetGone(false);
    while (!Core().GetConnectedDevice().IsExpected()) read_for(std::chrono::seconds(2));
  }
}

// The user of a control reads why the detector refuses a command, and gas comes.
TEST_F(ControlsOverDays, LearnOfAnAlarmBehindAMessage) {
  Connect();
  Finish();
  bool has_come = false, is_read = false;
  // Runs while the frame's dialog is open. It must be able to see the alarm from in here: the
  // message box may not hold back the news for the control.
  frame_->Set("UserDialog", {.meanwhile = [&] {
                detector_.SetGasPresent(true);
                Event never(Event::Reset::kManual);
                for (int i = 0; i < 60 && !has_come; ++i) {
                  Wait::For(never, std::chrono::seconds(1), Pump::kMessages);
                  has_come = testing::Value(online_->lines, Contains(HasSubstr("alarm=\"The detector reports")));
                }
                // Set at the very end, because the test waits for it. Returning earlier would
                // destroy the variables to which this function refers.
                is_read = true;
              }});
  channel_->SetDamage([](std::u16string& answer) {
    // Replaces the first value="0" in the answer to command 48; the 9 is the length of that text.
    // The DTM then has something to tell its user, which opens the dialog.
    const auto code = answer.find(u"value=\"0\"");
    if (answer.find(u"commandNumber=\"48\"") != answer.npos && code != answer.npos) {
      answer.replace(code, 9, u"value=\"14\"");  // a warning
    }
  });
  Manage(kOnline, 17, u"<CommandIdentifier commandNumber='48' commandTransaction='0'/>");
  Event never(Event::Reset::kManual);
  while (!is_read) Wait::For(never, std::chrono::seconds(1), Pump::kMessages);
  EXPECT_TRUE(has_come);
}

// Another system takes the detector's mark away before the DTM has seen it, and the open view shows no readings.
TEST_F(ControlsOverDays, LearnOfAnAlarmThatAnotherSystemHasSeenFirst) {
  // Slower than the fixture's 1000, which suits the limit of one minute below. The fixture puts
  // the speed back at the end.
  Clock::SetSpeed(20);
  Connect();
  Finish();
  for (const auto* news : {"alarm=\"The detector reports", "alarm=\"\""}) {
    // The character at index 7 follows the opening quote: "T" in the first text stands for gas,
    // and a quote in the second, empty one for none.
    detector_.SetGasPresent(news[7] != '"');
    // The inner call gets the status bytes and the outer one sends the same bytes back. Both go to
    // the detector directly, so the DTM sees nothing of them.
    detector_.Exchange(48, detector_.Exchange(48, {})->data);
    const auto begin = Clock::Elapsed();
    while (testing::Value(online_->lines, Not(Contains(HasSubstr(news))))) {
      ASSERT_LT(Clock::Elapsed() - begin, std::chrono::minutes(1));
      Read(ids::VAR_alarmSetpoint_1);
      Finish();
      Clock::Sleep(std::chrono::seconds(1));
    }
  }
}

// Until the frame lets go of the device, an outage ends no alarm.
TEST_F(Controls, KnowOfNoAlarmWithoutAChannel) {
  detector_.SetGasPresent(true);
  Connect();
  EXPECT_TRUE(TellsAlarm());
  detector_.SetGone(true);
  channel_->LoseConnection();
  EXPECT_TRUE(TellsAlarm());
  DtmInstance(dtm_, frame_).Disconnect();
  EXPECT_FALSE(TellsAlarm());
  // The offline control must hear of the end too, although it did not take part in the exchange.
  offline_->WaitFor("1 <DTMInfo alarm=\"\"");
}

// The frame gives the DTM another address. The detector there may be another one, or the same with a new address.
TEST_F(Controls, KnowOfNoAlarmBehindAnotherAddressUntilItIsToldThere) {
  Clock::SetSpeed(10);
  detector_.SetGasPresent(true);
  Connect();
  DtmInstance instance(dtm_, frame_);
  const auto wait = [](Clock::milliseconds time) {
    Event never(Event::Reset::kManual);
    Wait::For(never, time, Pump::kMessages);
  };
  const auto begin = Clock::Elapsed();
  EXPECT_TRUE(instance.SetParameters(u"PUMP 8", u"5"));
  while (!TellsAlarm()) wait(Clock::milliseconds(10));
  // The detector answers at the new address, so its alarm has to be known again soon and not just
  // with some later poll.
  EXPECT_LT(Clock::Elapsed() - begin, std::chrono::seconds(5));

  for (const auto* address : {u"6", u"7"}) {
    EXPECT_TRUE(TellsAlarm());
    detector_.SetGone(true);
    // One round changes the address with the connection still open, the other after it was lost.
    // In both, the alarm must be forgotten at once.
    if (*address == u'7') channel_->LoseConnection();
    EXPECT_TRUE(instance.SetParameters(u"PUMP 8", address));
    EXPECT_FALSE(TellsAlarm());
    // As long as nobody answers at the new address, no old alarm may come back by itself.
    wait(std::chrono::seconds(10));
    EXPECT_FALSE(TellsAlarm());
    detector_.SetGone(false);
    while (!TellsAlarm()) wait(Clock::milliseconds(10));
  }
}

// Whatever becomes of an edit action, the control learns its end: until then it stays locked.
TEST_F(Controls, AreUnlockedAfterEachEditAction) {
  Methods methods;
  auto& model = dtm_->GetCore()->GetDeviceModel();
  model.GetUIService().SetOperations(&methods);
  model.GetParameters()
      .GetVirtualMemory(kOnlineImage)
      ->GetPrimitiveParameter(ids::VAR_alarmSetpoint_1)
      .SetActions({.pre_edit = 3, .post_edit = {4}});
  int runs = 0;
  // Each end is told with "1601". The lines have to be cleared before an action starts, or the end
  // of the one before would do.
  const auto unlock = [&] { online_->WaitFor("1601"); };
  const auto ask = [&] {
    online_->lines.clear();
    return Manage(kOnline, 13, u"53");
  };
  EXPECT_FALSE(Manage(kOnline, 13, u"54")) << "there is none";

  methods.on_start = [&] { ++runs; };
  EXPECT_TRUE(ask());
  unlock();
  EXPECT_EQ(runs, 1);
  online_->lines.clear();
  // Action 12 names the parameter in a list of controls. It starts a method as well, so the count
  // goes from 1 to 2.
  EXPECT_TRUE(Manage(kOnline, 12, u"<ListOfControls><Control tag='53' showInstanceDatasetIcon='0'/></ListOfControls>"));
  unlock();
  EXPECT_EQ(runs, 2);

  // An exception inside the method must not swallow the end of the action.
  methods.on_start = [] { throw std::runtime_error("broken"); };
  EXPECT_TRUE(ask());
  unlock();
  detector_.SetGone(true);
  channel_->LoseConnection();
  frame_->TakeLines();
  EXPECT_TRUE(ask());
  unlock();
  WaitUntilTold("The device is not connected.");

  // The queue is full, does not run, or ends.
  Event go_on(Event::Reset::kManual);
  Occupy(go_on);
  // With the worker held, accepted actions pile up until the queue takes no more.
  int accepted = 0;
  while (ask()) ++accepted;
  EXPECT_EQ(accepted, 20);
  online_->lines.clear();
  // Requests that are removed without having run still owe the control their end.
  dtm_->GetCore()->GetRequests().RemoveIf([](auto&) { return true; });
  go_on.Set();
  dtm_->GetCore()->GetRequests().Stop(Pump::kMessages);
  unlock();
  // A refused action is answered with an end too, since the control may already have locked itself
  // when it asked.
  EXPECT_FALSE(ask());
  unlock();
}

// Requests from two threads, while the channel does all that a channel can do, and while the frame now and then lets go
// of the DTM in the middle.
TEST_F(ControlsOverDays, AlwaysLearnTheEndAndSeeNothingButTheDetectorsValues) {
  constexpr int kRounds = 100;
  constexpr ParameterId kValues[] = {ids::VAR_alarmSetpoint_1, ids::VAR_warnSetpoint_1, ids::VAR_relayZone,
                                     ids::VAR_avgInterval};
  const auto another = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  BadLink link;
  Truth truth(link.detector);
  // Atomic, because both threads add to it.
  std::atomic<int> accepted = 0;

  // What may stand in the detector: its settings when it came or was set at its panel, and what was typed for it.
  using Setting = std::tuple<ParameterId, std::vector<std::uint8_t>, std::vector<std::uint8_t>>;
  // Guards rightful and, with it, the order of typing and of changes to the detector: neither may
  // happen in the middle of the other.
  std::mutex mutex;
  std::set<Setting> rightful;
  const auto read_settings = [&] {
    std::set<Setting> settings;
    const auto& held = truth.Read();
    for (const auto id : kValues) {
      // The unit belongs to the setting, as the same number means something else in another unit.
      const auto& value = held.GetPrimitiveParameter(id);
      settings.emplace(id, value.GetShownUnit(), GetRequestValue(value).value);
    }
    return settings;
  };
  const auto check_settings = [&] {
    const std::lock_guard lock(mutex);
    const auto settings = read_settings();
    // Both sets are sorted, as includes demands. The list may hold more than the detector does,
    // since an entry need not have arrived yet.
    EXPECT_TRUE(std::ranges::includes(rightful, settings)) << "nobody typed that for this detector";
  };
  const auto change_detector = [&](const std::function<void()>& change) {
    link.Change([&] {
      // Checked before the change, which would wipe out the traces of a wrong write. It locks the
      // mutex itself, so the lock below has to come afterwards; a std::mutex cannot be locked
      // twice by one thread.
      check_settings();
      const std::lock_guard lock(mutex);
      change();
      // The list starts anew: what was typed for the detector as it was before is no longer
      // rightful.
      rightful = read_settings();
    });
  };
  rightful = read_settings();

  // The round is also the seed, so the same choices are drawn again when a round is repeated,
  // though the threads may interleave differently.
  for (std::uint32_t round = 0; round < kRounds && !HasFailure(); ++round) {
    const auto channel = MakeCom<CommunicationChannel>(link);
    const auto control = MakeCom<Listener>();
    // The DTM gets a pointer to this object, so it has to outlive the core. WaitForEndOf at the
    // end of the round sees to that.
    Methods methods;
    dtm_ = MakeCom<TestDtm>();
    BringIntoService(channel);
    Register(kOnlineControl, u"3", control);
    auto core = dtm_->GetCore();
    core->GetDeviceModel().GetUIService().SetOperations(&methods);
    for (const auto id : kValues) {
      const auto image = core->GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
      image->GetPrimitiveParameter(id).SetActions({.post_edit = {4}});
    }

    const auto type = [&](ParameterId id, std::u16string_view text) {
      // Held from the entry until the list has it. Otherwise the value could reach the detector
      // and be checked before it counts as rightful.
      const std::lock_guard lock(mutex);
      Enter(kOnline, id, text);
      const auto image = core->GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
      const auto entry = image->GetPrimitiveParameter(id).GetWaitingEntry();
      // An entry may have been refused, or be meant for a detector that was exchanged meanwhile.
      // Neither gives a right to stand in the present one.
      if (!entry || entry->device_id.number != link.GetDeviceId()) return;
      const bool has_unit = image->GetPrimitiveParameter(id).Attributes().unit_parameter != kNoParameter;
      rightful.emplace(id, has_unit ? entry->unit : std::vector<std::uint8_t>(), entry->value);
    };
    // Of twelve equally likely draws, one refreshes, one cancels, one sends action 3, 6 or 7, two
    // read, three type and write, and four start an edit action.
    const auto ask = [&](Random& random) {
      const auto id = kValues[random.Below(std::size(kValues))];
      switch (random.Below(12)) {
        case 0:
          Manage(kOnline, 0);
          break;
        case 1:
          Manage(kOnline, 1, u"CancelConsistencyUpload");
          break;
        case 2:
          Manage(kOnline, std::array{3, 6, 7}[random.Below(3)]);
          break;
        case 3:
        case 4:
          Read(id);
          break;
        case 5:
        case 6:
        case 7:
          type(id, FormatText(u"%d", random.Below(3) + 1));
          Write(id);
          break;
        default:
          accepted += Manage(kOnline, 13, CConversions::ToString(id));
      }
    };
    // Four of ten draws restore the friendly behaviour, so that some requests get through between
    // the troubles.
    const auto happen = [&](Random& random) {
      using enum CommunicationChannel::Answers;
      switch (random.Below(10)) {
        case 8:
          return change_detector([&] { link.detector.ChangeUnit(); });
        case 9:
          return change_detector([&] { link.ExchangeDetector(); });
        case 0:
          return channel->LoseConnection();
        case 1:
          return channel->SetAnswers(random.Below(4) == 0 ? kNever : kLater);
        case 2:
          return channel->SetRefusal(S_OK, random.Below(4) != 0);
        case 3:
          return void(Apartment::PumpMessages());
        default:
          return channel->SetAnswers(kInsideTheCall);
      }
    };
    Random random(round);
    // 0 ends the DTM while the other thread may still be asking, 1 ends it after the checks, and 2
    // and 3 leave it alone until it is released.
    const auto end = random.Below(4);
    {
      // The block bounds the life of this thread, which uses locals of the round. It draws from
      // its own Random, so the two threads share no generator.
      Thread other([&] {
        Random own(round + 10000);
        for (int i = 0; i < 20; ++i) ask(own);
      });
      for (int i = 0; i < 20; ++i) {
        ask(random);
        happen(random);
      }
      if (end == 0) dtm_->Terminate();
    }
    if (end > 0) {
      // On a good day again, everything shows as it is. What the channel still sends of earlier requests comes first.
      channel->SetAnswers(CommunicationChannel::Answers::kLater);
      channel->SetRefusal(S_OK, true);
      core->GetHartAccess().Abort();
      Finish();
      // Makes the link's mishaps so rare that the checks below are not disturbed. It is set back
      // to 16 before the next round.
      link.rarity = 1000000;
      // Repeated until the DTM counts as consistent, as one refresh may still meet the aftermath
      // of the troubles.
      do {
        Clock::SetSpeed(1000);
        Connect(control);
        Clock::SetSpeed(1);  // a busy computer is no slow channel
      } while (!core->GetDeviceModel().GetConsistencyService().IsConsistent());
      for (const auto id : kValues) Read(id);
      Finish();
      Clock::SetSpeed(1000);
      link.rarity = 16;
      check_settings();
      const auto& held = truth.Read();
      for (const auto id : kValues) {
        const auto image = core->GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
        const auto& value = image->GetPrimitiveParameter(id);
        // After a good reading nothing may be left over: the value is current, no entry waits, and
        // the field shows what the detector really holds.
        EXPECT_TRUE(value.IsUpToDate()) << id;
        EXPECT_FALSE(value.GetWaitingEntry()) << id;
        EXPECT_EQ(value.GetEngineeringValue(), held.GetPrimitiveParameter(id).GetEngineeringValue()) << id;
      }
      if (end == 1) dtm_->Terminate();
    }
    if (dtm_->GetCore()) {
      // A mark behind all earlier notifications, so that the ends of the edit actions have arrived
      // when they are counted below.
      core->GetUIManager().NotifyAllControls(NotificationCode::kDtmInfo, u"all told");
      control->WaitFor("1 all told");
    }
    EXPECT_EQ(control->running_actions, 0) << "locked for good in round " << round;
    core->GetUIManager().UnregisterControl(u"3");
    // A weak pointer, so that watching does not itself keep the object alive. Both the core and
    // the DTM are let go before the wait.
    const auto watched = core->GetFrame().weak_from_this();
    core.reset();
    dtm_.Reset();
    WaitForEndOf(watched);
  }
  // Shows that the rounds had edit actions to end; if nearly all were refused, the checks would
  // pass without proving much.
  EXPECT_GT(accepted, kRounds);
}

}  // namespace dtm
