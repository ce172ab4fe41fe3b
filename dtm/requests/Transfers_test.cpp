/*
 * Runs uploads and downloads through the DTM's interface and checks what the detector holds
 * afterwards and what the frame and an online control were told. A request is accepted or refused
 * during the call, and the accepted work waits in a queue for a worker, so a test has to finish
 * the transfers before it looks at results. The tests steer the events: they hook into the
 * channel's answer to a certain command, give the frame a reaction to an event, or keep the worker
 * busy while requests pile up. What was told is taken away when it is read, so each check covers
 * only the time since the last one.
 */
#include "dtm/requests/Transfers.h"

#include <random>
#include <set>

#include "DtmSpecific/MenuTable.h"
#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "foundation/threads/NoMoreThreads_test.h"
#include "frame/DetectorTruth_test.h"

namespace dtm {

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

constexpr auto kLimit = ids::VAR_alarmSetpoint_1;
constexpr std::u16string_view kRead = u"132";   // a command in the middle of an upload
constexpr std::u16string_view kWrite = u"136";  // and one of a download: it writes the limit
// Answers the frame can give when the DTM asks the user through UserDialog. With yes a download
// goes on to replace the detector's settings, with no it ends as "502 Error".
constexpr char16_t kYes[] = u"<FDT resultMessage='buttonYes'/>";
constexpr char16_t kNo[] = u"<FDT resultMessage='buttonNo'/>";

// Brings a DTM into service for each test and offers short forms of what a frame or a user does.
// The listener is registered under kOnlineControl, the same name that Write and the calibration
// pass, so it hears the news of both.
class Transfers : public DtmTest {
 protected:
  Transfers() {
    BringIntoService();
    dtm_->GetCore()->GetUIManager().RegisterControl(kOnlineControl, u"1", control_.Get());
  }

  bool Upload(std::u16string_view id) { return Ask(&IDtmOnlineParameter::UploadRequest, id); }
  bool Download(std::u16string_view id) { return Ask(&IDtmOnlineParameter::DownloadRequest, id); }
  // Expects acceptance whatever has become of the transfer: CanBeCancelledUntilTheyEnd also
  // cancels an upload that has already ended, and the call still has to answer S_OK and true.
  void Cancel(std::u16string_view id) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(dtm_->CancelAction(Bstr(id).Get(), &accepted), S_OK);
    EXPECT_EQ(accepted, VARIANT_TRUE);
  }
  // Runs `work` once, when the detector has answered this command.
  void InTheMiddle(std::u16string_view command, std::function<void()> work) {
    // Uses the channel's only hook for changing answers, so a hook set before is lost, and a later
    // SetDamage takes this one away. If the command never comes, the work stays armed until then.
    channel_->SetDamage([this, number = u"commandNumber=\"" + std::u16string(command) + u"\"",
                         work = std::move(work)](std::u16string& answer) {
      if (answer.find(number) == answer.npos) return;
      // The copy is needed because the next line replaces the function that is running, and `work`
      // with it.
      const auto once = work;
      // Taken out before the work runs, so that a further answer to the same command doesn't start
      // it again.
      channel_->SetDamage({});
      once();
    });
  }
  // Changes the offline image only and leaves the edit open, like a user who is still typing.
  // Apply ends the edit as well.
  void Enter(std::u16string_view text) {
    std::u16string message;
    const auto image = dtm_->GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
    EXPECT_TRUE(image->GetPrimitiveParameter(kLimit).SetFromEngineeringValue(text, message)) << ToUtf8(message);
  }
  // Doesn't check whether the DTM accepted, because LetNobodyApplyWhatAnUploadWouldReplace calls
  // it when the entry has to be refused.
  void Apply(std::u16string_view text) {
    Enter(text);
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->ManageEditSession(1, 2, nullptr, &accepted);
  }
  // Writes a single value, as the online control does it.
  void Write(std::u16string_view text) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    // The value goes into the image first, and the next call sends it from there. Acceptance only
    // means that the write is queued: a write-protected detector accepts here too, and its refusal
    // shows up after FinishTransfers.
    dtm_->SetParameterValue(2, kLimit, Bstr(text).Get(), nullptr);
    dtm_->WriteParameterToDevice(2, Bstr(kOnlineControl).Get(), kLimit, VARIANT_FALSE, &accepted);
    EXPECT_EQ(accepted, VARIANT_TRUE);
  }
  // Asks the detector itself and none of the DTM's images, so it proves what a download has really
  // written.
  std::string GetHeldLimit() {
    return ToUtf8(Truth(detector_).Read().GetPrimitiveParameter(kLimit).GetEngineeringValue());
  }
  // A value that is not up to date reads "not known", whatever number the image still holds for
  // it.
  std::string Show(std::int32_t image, ParameterId id) {
    const auto values = dtm_->GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(image);
    const auto& value = values->GetPrimitiveParameter(id);
    return value.IsUpToDate() ? ToUtf8(value.GetEngineeringValue()) : "not known";
  }

  // Returns what the frame and the control learned of transfers.
  std::vector<std::string> Told() {
    // Without this, the end of a transfer that still runs would be missing here and turn up in the
    // next call.
    FinishTransfers();
    // Takes the lines away from the frame, which is why tests also call Told just to forget what
    // happened during their preparation.
    auto lines = frame_->TakeLines();
    // Messages come when they can.
    std::ranges::stable_partition(lines, [](const auto& line) { return line.starts_with("OnErrorMessage"); });
    std::vector<std::string> told;
    for (const auto& line : lines) {
      const bool is_end = line.find("Finished ") != line.npos || line.ends_with(" 100 no");
      // Keeps messages, ends and closed progress. A line equal to the one kept just before is
      // dropped, so a progress that is closed twice in a row counts once.
      if ((is_end || line.starts_with("OnErrorMessage")) && (told.empty() || told.back() != line)) told.push_back(line);
    }
    // The control hears later than the frame.
    dtm_->GetCore()->GetUIManager().NotifyAllControls(NotificationCode::kExplorerEvent, {});
    // The event sent just before serves as a marker: when it has arrived, the control has also
    // heard what was sent earlier.
    control_->WaitFor("3 ");
    // An upload shows up as "501 " and a "503" with its result, a download as "500 " and a "502"
    // with its result.
    for (const auto& line : control_->lines) {
      if (line.starts_with("50")) told.push_back(line);
    }
    control_->lines.clear();
    return told;
  }

  const ComPtr<Listener> control_ = MakeCom<Listener>();

 private:
  // `accepted` begins as true, so a false result proves that the request has written it. A refusal
  // is no error of the call, which returns S_OK in both cases.
  bool Ask(HRESULT (IDtmOnlineParameter::*request)(BSTR, BSTR, VARIANT_BOOL*), std::u16string_view id) {
    VARIANT_BOOL accepted = VARIANT_TRUE;
    EXPECT_EQ((dtm_.Get()->*request)(Bstr(id).Get(), nullptr, &accepted), S_OK);
    return accepted == VARIANT_TRUE;
  }
};

// The progress line that closes an upload. A line that ends with "yes" belongs to a progress that
// still runs, the final "no" says that it is over.
constexpr const char* kUploadClosed = "OnProgress GD-1 Reading the device's parameters 100 no";
constexpr const char* kDownloadClosed = "OnProgress GD-1 Writing the parameters to the device 100 no";

}  // namespace

TEST_F(Transfers, BringTheDetectorsValuesIntoBothImagesAndBack) {
  detector_.ChangeUnit();
  EXPECT_TRUE(Upload(u"7"));
  EXPECT_THAT(Told(), ElementsAre(kUploadClosed, "OnUploadFinished 7 yes", "501 ", "503 Success"));
  for (const auto image : {kOfflineImage, kOnlineImage}) {
    EXPECT_EQ(Show(image, kLimit), "2.00");
    EXPECT_NE(Show(image, ids::VAR_avgValue_1), "not known");
  }
  EXPECT_TRUE(dtm_->GetCore()->GetDeviceModel().GetConsistencyService().IsConsistent());

  detector_.ChangeUnit();
  EXPECT_TRUE(Upload(u"7"));
  Told();
  Apply(u"3");
  // The download has to succeed although it must connect again first.
  channel_->LoseConnection();
  // While the applied 3 is being written, the user types 4. Detector and online image must both
  // end with 3.00, since an open edit is no part of the data set.
  InTheMiddle(kWrite, [&] { Enter(u"4"); });
  EXPECT_TRUE(Download(u"8"));
  EXPECT_THAT(Told(), ElementsAre(kDownloadClosed, "OnDownloadFinished 8 yes", "500 ", "502 Success"));
  EXPECT_EQ(GetHeldLimit(), "3.00");
  EXPECT_EQ(Show(kOnlineImage, kLimit), "3.00") << "not what the user is typing";
  EXPECT_EQ(Show(kOnlineImage, ids::VAR_avgValue_1), "not known") << "an old reading";
  EXPECT_FALSE(dtm_->GetCore()->GetStatus().IsModifiedInDevice());
}

// The detector rounds in another way, and a user sees no difference.
TEST_F(Transfers, SucceedAlsoWhenTheLastBitOfANumberDiffers) {
  Upload(u"1");
  FinishTransfers();
  Apply(u"35");
  Told();
  // In the first round only the rounding differs. In the second, somebody else also writes the
  // same value during the download, which must not make it fail either.
  for (const bool somebody_writes : {false, true}) {
    std::atomic<bool> is_written_again = somebody_writes;
    channel_->SetDamage([&](std::u16string& answer) {
      const auto value = answer.find(u"420C0000");
      if (value == answer.npos) return;
      // 420C0000 is 35 as a float, and 420C0001 is the next number above it, about 0.000004 more.
      // With two decimals both read 35.00.
      answer.replace(value, 8, u"420C0001");
      const std::vector<std::uint8_t> same = {0, 1, 0x42, 0x0C, 0, 0};
      // exchange returns true only the first time, so the detector is written once in this round.
      // The bytes 42 0C 00 00 are 35 again, so its value stays the same.
      if (is_written_again.exchange(false)) detector_.Exchange(136, same);
    });
    Download(u"2");
    EXPECT_THAT(Told(), ElementsAre(kDownloadClosed, "OnDownloadFinished 2 yes", "500 ", "502 Success"));
    // The hook refers to `is_written_again`, which ends with this round, so it must be gone before
    // the next one.
    channel_->SetDamage({});
  }
}

// It would contradict the value that stands beside it.
TEST_F(Transfers, EndTheRemarkThatAnEntryWasRefused) {
  Upload(u"7");
  Told();
  const auto get_refusal = [this] {
    const auto online = Core().GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage);
    return ToUtf8(online->GetPrimitiveParameter(kLimit).GetRefusal());
  };
  // Two events after which the remark no longer fits: a download that writes the limit, and an
  // upload from a detector with another id.
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"a download",
       [&] {
         Apply(u"20");
         Download(u"8");
       }},
      {"another detector",
       [&] {
         detector_.SetDeviceId(4711);
         // Makes the upload connect anew, so that it meets the changed id.
         channel_->LoseConnection();
         Upload(u"9");
       }},
  };
  for (const auto& [name, happen] : cases) {
    detector_.SetWriteProtected(true);
    Write(u"20");
    // The write is only queued until here. The refusal stands in the online image after the worker
    // has tried it.
    FinishTransfers();
    EXPECT_THAT(get_refusal(), HasSubstr("write-protected")) << name;
    // Lifted before the event, because the download has to write the limit for its case to mean
    // anything.
    detector_.SetWriteProtected(false);
    happen();
    FinishTransfers();
    EXPECT_EQ(get_refusal(), "") << name;
  }
}

TEST_F(Transfers, TellTheirEndOnceHoweverTheyEnd) {
  const auto lock = [&](bool accepts) { frame_->Set("LockDataSet", {.accepts = accepts}); };
  // Without the lock on the data set, neither direction can work. Both requests are still
  // accepted, so both owe an end, and it is a failure.
  lock(false);
  EXPECT_TRUE(Upload(u"1"));
  EXPECT_THAT(Told(), ElementsAre(HasSubstr("The data set can't be locked"), kUploadClosed, "OnUploadFinished 1 no",
                                  "501 ", "503 Failed"));
  EXPECT_TRUE(Download(u"2"));
  EXPECT_THAT(Told(), ElementsAre(HasSubstr("The data set can't be locked"), kDownloadClosed, "OnDownloadFinished 2 no",
                                  "500 ", "502 Error"));
  lock(true);
  EXPECT_TRUE(Upload(u"3"));
  Told();

  // The detector vanishes after the upload has begun, so the failure comes from reading and not
  // from connecting.
  InTheMiddle(kRead, [&] { detector_.SetGone(true); });
  EXPECT_TRUE(Upload(u"4"));
  EXPECT_THAT(Told(), ElementsAre(HasSubstr("could not be read"), kUploadClosed, "OnUploadFinished 4 no", "501 ",
                                  "503 Failed"));
  detector_.SetGone(false);
  InTheMiddle(kWrite, [&] { detector_.SetGone(true); });
  EXPECT_TRUE(Download(u"5"));
  EXPECT_THAT(Told(),
              ElementsAre(HasSubstr("only a part"), kDownloadClosed, "OnDownloadFinished 5 no", "500 ", "502 Error"));
  detector_.SetGone(false);

  // The edit stays open, so the download would have to drop it, and nobody agrees to that. It is
  // refused during the call, and a refused transfer has no end to tell.
  Enter(u"3");
  EXPECT_FALSE(Download(u"6"));
  EXPECT_THAT(Told(), IsEmpty()) << "the user keeps his edits";
}

// Each end of a download: what the user reads, what frame and controls hear, and whether the data set still has values
// that no detector has got. A new data set has its limits in another unit than the detector, which refuses them so.
TEST_F(Transfers, TellWhatTheDetectorHasGot) {
  constexpr auto kMessage = ids::message;
  // The cases that step in at this command all have the message among their entries.
  constexpr auto kLastWrite = u"17";
  const auto refused = HasSubstr("did not reach the device, or it could not be confirmed: Sensor 1 alarm setpoint");
  const auto nothing = [] {};
  // `frame` is the result in OnDownloadFinished, or empty when that event must not come. It can
  // differ from `has_own_values`: with the limit refused and the message written, the frame hears
  // "yes" and the control "Success", yet the data set still has a value that the detector lacks.
  const struct {
    const char* name;
    std::vector<ParameterId> entries;
    std::function<void()> happen;
    testing::Matcher<std::vector<std::string>> messages;
    const char* frame;
    const char* control;
    bool has_own_values;
  } cases[] = {
      {"all written", {kMessage}, nothing, IsEmpty(), "yes", "502 Success", false},
      {"one refused", {kLimit, kMessage}, nothing, ElementsAre(refused), "yes", "502 Success", true},
      {"all refused", {kLimit}, nothing, ElementsAre(refused), "no", "502 Error", true},
      {"nothing to write", {}, nothing, ElementsAre(HasSubstr("Nothing was written")), "yes", "502 Success", false},
      {"lost at the last check",
       {kLimit, kMessage},
       [&] { InTheMiddle(kLastWrite, [this] { detector_.SetGone(true); }); },
       ElementsAre(testing::AllOf(HasSubstr("it is not confirmed"), refused)),
       "no",
       "502 Error",
       true},
      {"cancelled",
       {kLimit, kMessage},
       [&] { InTheMiddle(kLastWrite, [this] { Cancel(u"1"); }); },
       ElementsAre(testing::AllOf(HasSubstr("was cancelled"), refused)),
       "",
       "502 Canceled",
       true},
      {"entered meanwhile",
       {kMessage},
       [&] { InTheMiddle(kLastWrite, [this] { Apply(u"4"); }); },
       IsEmpty(),
       "yes",
       "502 Success",
       true},
  };
  // Kept so that each case starts from the same new data set. Otherwise entries of an earlier case
  // would count as own values of the next.
  const auto blank = Core().GetDeviceModel().GetPersistence().GetValue();
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Core().GetDeviceModel().GetPersistence().SetValue(blank);
    Core().GetStatus().SetDataSetState(DataSetState::kDefault);
    for (const auto id : test.entries) {
      dtm_->SetParameterValue(kOfflineImage, id, Bstr(u"3").Get(), nullptr);
    }
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->ManageEditSession(kOfflineImage, 2, nullptr, &accepted);
    Told();
    test.happen();
    // Shortens the waiting for a detector that has gone. The speed may go back to normal only
    // after Told, which waits for the transfer to end.
    Clock::SetSpeed(20);
    EXPECT_TRUE(Download(u"1"));
    const auto told = Told();
    Clock::SetSpeed(1);
    // Undoes what the case has done to detector and channel, so that the next one starts with a
    // working connection.
    detector_.SetGone(false);
    channel_->SetDamage({});
    std::vector<std::string> messages;
    std::ranges::copy_if(told, std::back_inserter(messages),
                         [](const auto& line) { return line.starts_with("OnErrorMessage"); });
    EXPECT_THAT(messages, test.messages);
    const auto is_end = testing::StartsWith("OnDownloadFinished");
    // An empty `frame` demands that no line begins with OnDownloadFinished, as for the cancelled
    // download.
    EXPECT_THAT(told, *test.frame ? Contains(std::string("OnDownloadFinished 1 ") + test.frame)
                                  : testing::Matcher<std::vector<std::string>>(testing::Each(testing::Not(is_end))));
    EXPECT_THAT(told, Contains(test.control));
    Variant has_own_values;
    EXPECT_EQ(dtm_->GetItem(Bstr(u"HasOwnValues").Get(), &has_own_values), S_OK);
    EXPECT_EQ(has_own_values.text, test.has_own_values ? u"1" : u"0");
  }
}

// The frame may close the project when it hears of the end.
TEST_F(Transfers, EndForTheFrameWhenItKnowsAllAboutThem) {
  const auto is = [](std::string_view begin) {
    return [begin](const std::string& line) { return line.starts_with(begin); };
  };
  // The order depends on how the threads happen to run, so one round would prove little. Every
  // fourth round, 25 of 100, refuses the lock and checks the way of a failed upload.
  for (int i = 0; i < 100; ++i) {
    const bool is_refused = i % 4 == 3;
    frame_->Set("LockDataSet", {.accepts = !is_refused});
    // Gives the detector a new limit in each round: the bytes are the float 8 + i / 16, from 8 for
    // i = 0 to 14.1875 for i = 99. Each successful upload thus changes the data set and has a
    // reason for a SaveRequest.
    detector_.Exchange(136, std::vector<std::uint8_t>{0, 1, 0x41, static_cast<std::uint8_t>(i), 0, 0});
    EXPECT_TRUE(Upload(u"1"));
    FinishTransfers();
    DtmInstance(dtm_, frame_).Save();
    auto lines = frame_->TakeLines();
    // Drops the steps of a running progress, so that the closing line must stand directly before
    // the end.
    std::erase_if(lines, [](const auto& line) { return line.starts_with("OnProgress") && line.ends_with("yes"); });
    const auto end = std::ranges::find_if(lines, is("OnUploadFinished"));
    const auto news = std::ranges::find_if(lines, is(is_refused ? "OnErrorMessage" : "SaveRequest"));
    // The order must be the news, then the closed progress, then the end. The news is the message
    // of a failed upload or the SaveRequest of a successful one.
    ASSERT_TRUE(end != lines.end() && news < end - 1 && end[-1] == kUploadClosed) << i << testing::PrintToString(lines);
  }
}

TEST_F(Transfers, EndBeforeTheFrameGetsItsChannelBack) {
  Event go_on(Event::Reset::kManual);
  // Keeps the worker busy until `go_on` is set, so that both transfers are still waiting when the
  // frame wants its channel back.
  Occupy(go_on);
  EXPECT_TRUE(Upload(u"1"));
  EXPECT_TRUE(Download(u"2"));
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm_->PrepareToReleaseCommunication(&accepted);
  while (Push([](auto&) {})) Apartment::PumpMessages();
  // The loop before this has ended because the DTM takes no more work, so this request is refused
  // too.
  EXPECT_FALSE(Upload(u"3"));
  go_on.Set();
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
  // The control also hears of the refused upload 3, which is why "501 " and "503 Failed" stand
  // here twice. The frame gets an end only for 1 and 2, which were accepted.
  EXPECT_THAT(Told(), UnorderedElementsAre(HasSubstr("Closing the connection"), kUploadClosed, "OnUploadFinished 1 no",
                                           kDownloadClosed, "OnDownloadFinished 2 no", "501 ", "500 ", "503 Failed",
                                           "502 Error", "501 ", "503 Failed"));
}

// Somebody has changed the limit at the panel.
TEST_F(Transfers, LetOthersPassWhileTheirUserIsAsked) {
  EXPECT_TRUE(Upload(u"1"));
  FinishTransfers();
  Apply(u"35");
  Told();
  // Puts a job into the queue and waits until it has run. It returns only if the worker does other
  // work while the question is open.
  const auto read = [this] {
    Event is_read(Event::Reset::kManual);
    EXPECT_TRUE(Push([&](auto&) { is_read.Set(); }));
    Wait::For(is_read, Clock::kForever, Pump::kMessages);
  };
  // Gives up the connection while the question is open. The download has to end as failed before
  // the user's answer, so a later yes must not write anything.
  const auto leave = [this] {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->PrepareToReleaseCommunication(&accepted);
    EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
    EXPECT_THAT(frame_->TakeLines(), Contains("OnDownloadFinished 2 no"));
  };
  // The data set says 35 and the detector 20, so the held limit shows whether anything was
  // written. Only a yes to a transfer that is still alive may change it. The case with `leave`
  // stands last because the DTM gives up its connection there.
  const struct {
    const char16_t* answer;
    std::function<void()> meanwhile;
    const char* end;
    const char* limit;
  } cases[] = {{kNo, read, "502 Error", "20.00"},
               {u"", read, "502 Error", "20.00"},
               {kYes, read, "502 Success", "35.00"},
               {kYes, [this] { Cancel(u"2"); }, "502 Canceled", "20.00"},
               {kYes, leave, "502 Error", "20.00"}};
  for (const auto& [answer, meanwhile, end, limit] : cases) {
    // The bytes 41 A0 00 00 are 20 as a float. They are set in every round, because the successful
    // case leaves 35 in the detector and the next download would then have no difference to ask
    // about.
    detector_.Exchange(136, std::vector<std::uint8_t>{0, 1, 0x41, 0xA0, 0, 0});
    frame_->Set("UserDialog", {.answer = answer, .meanwhile = meanwhile});
    EXPECT_TRUE(Download(u"2"));
    EXPECT_THAT(Told(), Contains(end));
    EXPECT_EQ(GetHeldLimit(), limit);
  }
}

// The user may be away for hours, and a colleague wants to work with the data set.
TEST_F(Transfers, LeaveTheDataSetToOthersWhileTheirUserIsAsked) {
  EXPECT_TRUE(Upload(u"1"));
  FinishTransfers();
  Apply(u"35");
  // Saves as soon as the DTM asks for it, so that unsaved changes don't make it keep its lock.
  frame_->Set("SaveRequest", {.meanwhile = [this] { DtmInstance(dtm_, frame_).Save(); }});
  for (const bool is_free_again : {true, false}) {
    DtmInstance(dtm_, frame_).Save();
    detector_.Exchange(136, std::vector<std::uint8_t>{0, 1, 0x41, 0xA0, 0, 0});
    // Takes away the earlier lines, so that the unlocking awaited in the dialog is one that
    // happens during the question.
    Told();
    frame_->Set("UserDialog", {.answer = kYes, .meanwhile = [this, is_free_again] {
                                 // The DTM has to give the data set free while the user thinks,
                                 // and needs a second lock after his yes. The next line decides
                                 // whether it gets one.
                                 EXPECT_TRUE(frame_->WaitFor("UnlockDataSet GD-1"));
                                 frame_->Set("LockDataSet", {.accepts = is_free_again});
                               }});
    EXPECT_TRUE(Download(u"2"));
    const auto told = Told();
    EXPECT_THAT(told, Contains(is_free_again ? "502 Success" : "502 Error"));
    // The message must come in the round without a second lock, and only there.
    EXPECT_EQ(testing::Matches(Contains(HasSubstr("can't be locked")))(told), !is_free_again);
    EXPECT_EQ(GetHeldLimit(), is_free_again ? "35.00" : "20.00");
  }
}

// The user has agreed to write other settings.
TEST_F(Transfers, AskAgainWhenTheDataSetWasReplacedMeanwhile) {
  EXPECT_TRUE(Upload(u"1"));
  FinishTransfers();
  Apply(u"35");
  Told();
  frame_->Set("UserDialog", {.answer = kYes, .meanwhile = [this] {
                               // Prepares the answer to the second question. If the DTM didn't ask
                               // again, the first yes would count and the download would end with
                               // "502 Success".
                               frame_->Set("UserDialog", {.answer = kNo});
                               EXPECT_TRUE(Upload(u"3"));
                               Event is_uploaded(Event::Reset::kManual);
                               // This empty job stands behind the upload in the queue, so when it
                               // runs, the data set has been replaced.
                               EXPECT_TRUE(Push([&](auto&) { is_uploaded.Set(); }));
                               Wait::For(is_uploaded, Clock::kForever, Pump::kMessages);
                             }});
  // Makes the download ask its user, since nobody changes the detector here.
  Core().SetDownloadQuestion(u"Write it?");
  EXPECT_TRUE(Download(u"2"));
  EXPECT_THAT(Told(), Contains("502 Error"));
}

TEST_F(Transfers, KeepTheirPlaceBehindWhatChangesValues) {
  EXPECT_TRUE(Upload(u"1"));
  FinishTransfers();
  Apply(u"35");
  // Holds the worker while `ask` queues several requests, so that their order in the queue decides
  // the result and not the speed of the threads.
  const auto queue = [this](const std::function<void()>& ask) {
    Event go_on(Event::Reset::kManual);
    Occupy(go_on);
    ask();
    go_on.Set();
    FinishTransfers();
  };
  // If the upload overtook the download, it would replace the applied 35 by the detector's old
  // limit, and both checks would fail.
  queue([this] {
    EXPECT_TRUE(Download(u"2"));
    EXPECT_TRUE(Upload(u"3"));
  });
  EXPECT_EQ(GetHeldLimit(), "35.00");
  EXPECT_EQ(Show(kOfflineImage, kLimit), "35.00");
  // The same for a single value: the upload must run after the write and so bring 36 into the
  // offline image.
  queue([this] {
    Write(u"36");
    EXPECT_TRUE(Upload(u"4"));
  });
  EXPECT_EQ(Show(kOfflineImage, kLimit), "36.00");
}

TEST_F(Transfers, TellWhetherTheDetectorHasTheDataSet) {
  const auto state = [this] { return ToUtf8(DataSetStateToString(Core().GetStatus().GetDataSetState())); };
  EXPECT_TRUE(Upload(u"1"));
  FinishTransfers();
  EXPECT_EQ(state(), "allDataLoaded");
  frame_->Set("UserDialog", {.answer = kYes});
  // What can happen while the limit is being written: new entries, another unit in the detector,
  // or a cancellation. After each of them, detector and data set differ, so the state must stay
  // "validModified".
  const std::function<void()> obstacles[] = {[this] { Apply(u"31"); }, [this] { detector_.ChangeUnit(); },
                                             [this] { Cancel(u"2"); }};
  for (const auto& happen : obstacles) {
    Apply(u"30");
    InTheMiddle(kWrite, happen);
    EXPECT_TRUE(Download(u"2"));
    FinishTransfers();
    EXPECT_EQ(state(), "validModified");
    EXPECT_TRUE(Core().GetStatus().IsModifiedInDevice());
  }
  EXPECT_THAT(Told(), Contains(HasSubstr("cancelled"))) << "the detector has only a part";
  // An upload and a complete download without disturbance bring both together again.
  detector_.ChangeUnit();
  EXPECT_TRUE(Upload(u"3"));
  FinishTransfers();
  EXPECT_TRUE(Download(u"4"));
  FinishTransfers();
  EXPECT_EQ(state(), "allDataLoaded");
}

TEST_F(Transfers, LetNobodyApplyWhatAnUploadWouldReplace) {
  Event go_on(Event::Reset::kManual);
  Occupy(go_on);
  EXPECT_TRUE(Upload(u"1"));
  EXPECT_TRUE(Upload(u"2"));
  // The second upload still waits, so cancelling the first must not permit entries yet.
  Cancel(u"1");
  frame_->TakeLines();
  Apply(u"35");
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("can't be entered now")));
  const auto set_parameters = [this](std::u16string_view variables) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const auto document =
        u"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
        u"<DtmDevice fdt:tag='PUMP 7'>" +
        std::u16string(variables) + u"</DtmDevice></FDT>";
    EXPECT_EQ(dtm_->SetParameters(nullptr, Bstr(document).Get(), &accepted), S_OK);
    return accepted == VARIANT_TRUE;
  };
  // The document is refused as a whole: as its variable can't be entered, its tag isn't taken over
  // either.
  EXPECT_FALSE(
      set_parameters(u"<ExportedVariables><fdt:DtmVariable name='VAR_alarmSetpoint_1'><fdt:Value><fdt:Variant>"
                     u"<fdt:NumberData number='35'/></fdt:Variant></fdt:Value></fdt:DtmVariable>"
                     u"</ExportedVariables>"));
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("can't be entered now")));
  EXPECT_NE(Core().GetTag().GetValue(), u"PUMP 7");
  // With no variable in it, the same document touches nothing that an upload replaces, and the tag
  // gets through.
  EXPECT_TRUE(set_parameters({}));
  EXPECT_EQ(Core().GetTag().GetValue(), u"PUMP 7");
  go_on.Set();
  FinishTransfers();
  // The same entry that was refused before works once no upload is waiting.
  Apply(u"35");
  EXPECT_EQ(Show(kOfflineImage, kLimit), "35.00");
}

TEST_F(Transfers, AreRefusedWhileAMethodRuns) {
  const auto calibrate = [this] {
    constexpr MethodId kCalibration = 20000;
    // Takes away the reaction to LockDataSet first, since this function may itself be that
    // reaction and would run again at the next lock.
    frame_->Set("LockDataSet", {});
    Push([](CDTMCoreImpl& core) { core.GetDeviceModel().GetMethods().StartMethod(kCalibration, kOnlineControl); });
    control_->WaitFor("5000");
    // Removes the end of the previous case's download, which the wait for "502 Error" below would
    // otherwise find.
    control_->lines.clear();
  };
  const auto save = [this] { DtmInstance(dtm_, frame_).Save(); };  // else the DTM keeps its lock on the data set
  frame_->Set("SaveRequest", {.meanwhile = save});
  EXPECT_TRUE(Upload(u"1"));
  FinishTransfers();
  Apply(u"35");
  Told();
  save();
  // The detector holds 20 and the data set 35, so a download has to ask, and 20 at the end proves
  // that nothing was written.
  detector_.Exchange(136, std::vector<std::uint8_t>{0, 1, 0x41, 0xA0, 0, 0});
  const auto calibrate_during_lock = [&] { frame_->Set("LockDataSet", {.meanwhile = calibrate}); };
  // `is_accepted` depends on when the method starts. During the question about the detector's
  // settings or the second lock, the download is already accepted and owes a failed end. During
  // the first lock or the question about open entries, the request is still in its call and is
  // refused.
  const struct {
    const char* when;  // another window starts the method
    std::function<void()> prepare;
    bool is_accepted;
  } cases[] = {
      {"the user is asked whether the data set may replace the detector's settings",
       [&] { frame_->Set("UserDialog", {.answer = kYes, .meanwhile = calibrate}); }, true},
      {"the frame locks the data set after his answer",
       [&] {
         frame_->Set("UserDialog", {.answer = kYes, .meanwhile = [&] {
                                      // Waits until the first lock has been given back, so that
                                      // the method starts during the second one.
                                      EXPECT_TRUE(frame_->WaitFor("UnlockDataSet GD-1"));
                                      calibrate_during_lock();
                                    }});
       },
       true},
      {"the frame locks the data set at the beginning", calibrate_during_lock, false},
      {"the user is asked whether his entries may be dropped",
       [&] {
         Enter(u"36");
         frame_->Set("UserDialog", {.answer = u"<FDT resultMessage='buttonOk'/>", .meanwhile = calibrate});
       },
       false},
  };
  for (const auto& [when, prepare, is_accepted] : cases) {
    SCOPED_TRACE(when);
    // Ends the method of the previous case, which would otherwise refuse the next download before
    // the moment to be tested.
    Core().GetDeviceModel().GetMethods().CancelMethod(kOnlineControl);
    FinishTransfers();
    prepare();
    EXPECT_EQ(Download(u"2"), is_accepted);
    if (is_accepted) {
      control_->WaitFor("502 Error");
      EXPECT_TRUE(frame_->WaitFor("OnDownloadFinished 2 no"));
    }
    EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("while a method of the device runs")));
    EXPECT_EQ(GetHeldLimit(), "20.00");
  }

  // The method of the last case still runs, so both directions are refused at once, each with its
  // own message.
  EXPECT_FALSE(Upload(u"3"));
  EXPECT_FALSE(Download(u"4"));
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("while a method of the device runs")).Times(2));
}

// A frame that does anything at any time, also inside an event, a channel that answers or not, and a computer that runs
// out of threads.
TEST_F(Transfers, OweTheFrameOneEndWhateverItDoes) {
  const auto another = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  // At this speed the longest wait below, 49 minutes, takes about 0.15 seconds.
  Clock::SetSpeed(20000);
  // The fixed seed gives the same sequence of numbers in each run, though the threads may still
  // interleave differently.
  std::mt19937 random(1);
  const auto choose = [&random](std::size_t count) { return random() % count; };
  // `owed` holds the accepted transfers and `told` the ends the frame has heard. `told` is a
  // multiset, so that a second end for the same id shows. Ids count up through all rounds and are
  // not used twice.
  std::set<std::u16string> owed, cancelled;
  std::multiset<std::u16string> told;
  int last_id = 0;
  dtm_.Reset();
  const auto begin = [&](bool is_upload) {
    const auto id = FromUtf8(std::to_string(++last_id));
    if (is_upload ? Upload(id) : Download(id)) owed.insert(id);
  };
  std::optional<NoMoreThreads> no_more;
  VARIANT_BOOL ignored = VARIANT_FALSE;
  Event never(Event::Reset::kManual);
  const std::function<void()> actions[] = {
      [&] { begin(true); },
      [&] { begin(false); },
      [&] {
        // Picks the latest id or the one before, whether or not that transfer has ended or was
        // ever accepted.
        const auto id = FromUtf8(std::to_string(last_id - static_cast<int>(choose(2))));
        Cancel(id);
        // A cancelled transfer may have no end for the frame, if the cancellation came in time, or
        // one, if it came too late. Both are accepted below.
        cancelled.insert(id);
      },
      [&] {
        const Bstr call(
            dtm_->GetCore()->GetFunctionManager().GetPrintFunctionCall(choose(2) ? kOfflineFunction : kOnlineFunction));
        dtm_->GetDocumentation(call.Get(), Bstr().Out());
      },
      [&] {
        try {
          DtmInstance(dtm_, frame_).SetParameters(choose(2) ? u"PUMP 1" : u"PUMP 2", u"1");
        } catch (const CBaseException&) {  // the DTM has no parameters any more
        }
      },
      [&] { dtm_->PrepareToReleaseCommunication(&ignored); },
      [&] { dtm_->ReleaseCommunication(&ignored); },
      [&] { dtm_->SetCommunication(channel_.Get(), &ignored); },
      [&] { channel_->SetAnswers(static_cast<CommunicationChannel::Answers>(choose(3))); },
      [&] { channel_->LoseConnection(); },
      [&] { Apartment::PumpMessages(); },
      [&] { Wait::For(never, std::chrono::minutes(choose(50)), Pump::kMessages); },
      [&] { no_more.reset(); },
      [&] {
        if (!no_more) no_more.emplace();
      },
      [&] { dtm_.Reset(); },
  };
  const auto act = [&] {
    // Keeps the DTM alive until the action returns, as one action releases dtm_ and others call
    // through it.
    const auto dtm = dtm_;  // which the action may release
    if (dtm) actions[choose(std::size(actions))]();
  };
  constexpr const char* kEvents[] = {"LockDataSet",    "SaveRequest",      "UnlockDataSet",      "OnProgress",
                                     "OnErrorMessage", "OnUploadFinished", "OnDownloadFinished", "OnFunctionChanged"};
  for (int round = 0; round < 100 && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    // A new DTM needs its threads, so the shortage of the previous round must be over before it
    // starts.
    no_more.reset();
    if (!dtm_) dtm_ = MakeCom<TestDtm>();
    const auto watched = Watch();
    BringIntoService();
    for (const auto* event : kEvents) {
      frame_->Set(event, {.meanwhile = [&] {
                    // One event in fifty, on average, makes the frame act from inside it, and such
                    // an action can raise further events.
                    if (choose(50) == 0) act();
                  }});
    }
    begin(choose(2) == 0);
    for (int call = 0; call < 10; ++call) act();
    // Lets go of the DTM while transfers may still run. Their ends are owed all the same.
    dtm_.Reset();
    WaitForEndOf(watched);
    // The reactions refer to variables of this test, and the next round must come into service
    // without them.
    for (const auto* event : kEvents) frame_->Set(event, {});
    channel_->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);

    const auto take = [&] {
      for (const auto& line : frame_->TakeLines()) {
        const auto at = line.find("Finished ");
        // Cuts out the id between "Finished " and the last blank. In "OnUploadFinished 12 yes"
        // these are at 8 and 19, so it takes 19 - 8 - 9 = 2 characters from 17 on: "12".
        if (at != line.npos) told.insert(FromUtf8(line.substr(at + 9, line.rfind(' ') - at - 9)));
      }
    };
    const auto has_come = [&](const auto& id) { return cancelled.contains(id) || told.contains(id); };
    // Pumps messages until each accepted transfer has been told or cancelled. An end that never
    // came would keep the test here for good.
    for (take(); !std::ranges::all_of(owed, has_come); take()) Apartment::PumpMessages();
    for (const auto& id : told) {
      EXPECT_EQ(told.count(id), 1u) << ToUtf8(id);
      // A refused transfer must not be told, so each end has to belong to an accepted one.
      EXPECT_TRUE(owed.contains(id)) << ToUtf8(id);
    }
  }
  Clock::SetSpeed(1);
}

TEST_F(Transfers, CanBeCancelledUntilTheyEnd) {
  // What the upload has read before it was cancelled must not reach the offline image, and the
  // frame hears only that the progress is closed.
  InTheMiddle(kRead, [&] { Cancel(u"7"); });
  EXPECT_TRUE(Upload(u"7"));
  EXPECT_THAT(Told(), ElementsAre(kUploadClosed, "501 ", "503 Canceled"));
  EXPECT_EQ(Show(kOfflineImage, kLimit), "not known");
  InTheMiddle(u"13", [&] { Cancel(u"8"); });  // there is nothing to write
  EXPECT_TRUE(Download(u"8"));
  EXPECT_THAT(Told(), ElementsAre("OnProgress GD-1  100 no", "500 ", "502 Canceled"));

  // Upload 7 has ended, so this has no effect, and it must not hit the next upload with the same
  // id.
  Cancel(u"7");
  EXPECT_TRUE(Upload(u"7")) << "the frame may use an id again";
  EXPECT_THAT(Told(), ElementsAre(kUploadClosed, "OnUploadFinished 7 yes", "501 ", "503 Success"));

  // The channel never gives the answer after which the transfer could end.
  InTheMiddle(kRead, [&] {
    channel_->SetAnswers(CommunicationChannel::Answers::kNever);
    Clock::SetSpeed(20);  // before the worker begins to wait
  });
  EXPECT_TRUE(Upload(u"8"));
  // Cancels only when the worker is really stuck waiting for an answer.
  Wait::For(channel_->Unanswered(), kLongTime, Pump::kMessages);
  Cancel(u"8");
  channel_->SetAnswers(CommunicationChannel::Answers::kLater);  // also for the worker's next look at the detector
  control_->WaitFor("503 Canceled");
  Clock::SetSpeed(1);
  Told();

  // A transfer that still waits ends at once, whatever the worker does, and no other transfer ends with it.
  Event go_on(Event::Reset::kManual);
  // The worker is held until `go_on` is set, and "503 Canceled" is awaited before that, so the end
  // of upload 9 can't come from the worker reaching it in the queue.
  Occupy(go_on);
  EXPECT_TRUE(Upload(u"9"));
  EXPECT_TRUE(Upload(u"10"));
  Cancel(u"9");
  control_->WaitFor("503 Canceled");
  go_on.Set();
  EXPECT_THAT(Told(),
              ElementsAre(kUploadClosed, "OnUploadFinished 10 yes", "501 ", "501 ", "503 Canceled", "503 Success"));
}

}  // namespace dtm
