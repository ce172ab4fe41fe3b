/*
 * Plays random work of a user against a simulated detector, over a channel whose behaviour is
 * drawn from the same seed. Requests of the DTM go to AnyChannel, which refuses, ends or passes
 * them on; what passes reaches the detector through Line, which can spoil answers and counts
 * calibration steps. Notifications come back to Engineer, whose flags the works wait for. After
 * each work, the test holds the DTM's online values against a fresh reading of the detector, and
 * its offline values against the test's own record of the data set.
 */
#include <iterator>
#include <map>

#include "DtmSpecific/DetectorDescription.h"
#include "dtm/Dtm_test.h"
#include "foundation/documents/CommunicationError.h"
#include "foundation/documents/XMLLoader.h"
#include "frame/DetectorTruth_test.h"

// A day of an engineer's work over any channel that FDT allows. The channel has no time now and then, and its
// connection may end at any time between two works, with or without a word. All work succeeds all the same, and what
// the windows, the data set and the printout say is what the detector has.
//
// A seed stands for a channel and a day. This plays another few: `dtm_test --gtest_filter=AnyChannel*
// --gtest_random_seed=7`

namespace dtm {

namespace {

constexpr std::int32_t kOffline = 1;
constexpr std::int32_t kOnline = 2;

// What a channel does in its own way. Each is as good as the others.
struct Habits {
  // The members draw from the generator in the order of their declaration. A new or moved member
  // gives the same seed another channel and another day.
  explicit Habits(Random& random)
      : answers_later(random.Below(2) == 0),
        allows_one_connection(random.Below(2) == 0),
        uses_reference_again(random.Below(2) == 0),
        own_aborts(static_cast<Echo>(random.Below(4))),
        is_busy_without_a_word(random.Below(2) == 0),
        end(static_cast<End>(random.Below(4))),
        good_status(random.Below(3)),
        busy_time(300 + random.Below(1700)) {
    // A silent refusal for being busy looks just like the refusal of an ended connection: S_OK,
    // but not accepted.
    if (end == End::kRefuses) busy_time = {};  // nobody could tell one from the other
  }

  bool answers_later;
  // If set, a request to connect while a connection is open is refused without a word.
  bool allows_one_connection;
  // If set, all connections have the same reference, so a late report about an old one also fits
  // the new one.
  bool uses_reference_again;
  // When it reports that the DTM has aborted a connection.
  enum class Echo { kNever, kInsideTheCall, kInOrder, kLate } own_aborts;
  bool is_busy_without_a_word;
  enum class End { kRefuses, kNoConnection, kInvalidReference, kFails } end;  // how a connection that has ended shows
  // 0 leaves the answer alone, 1 puts a communication status before the response code, and 2 puts
  // it in place of the code.
  std::uint32_t good_status;      // what it tells of a good telegram besides, or in place of, the response code
  // From 300 to 1999 ms, which is at most a tenth of the period.
  Clock::milliseconds busy_time;  // in every 20 s
};

class AnyChannel : public CommunicationChannel {
 public:
  AnyChannel(IHartDevice& device, const Habits& habits) : CommunicationChannel(device), habits_(habits) {
    SetAnswers(habits.answers_later ? Answers::kLater : Answers::kInsideTheCall);
    // This hook gets the text of an answer before the DTM does, which lets Finish put the
    // channel's habits into it.
    SetDamage([this](std::u16string& answer) { Finish(answer); });
    later_.Start([](std::function<void()>& job) { job(); });
  }

  // The connection ends without a word.
  void EndSilently() { is_over_ = true; }
  // The connection ends, and the DTM is told.
  void EndConnection() {
    // Set before the report, so that a request which the DTM makes in reply already meets an ended
    // connection.
    is_over_ = true;
    TellAbort();
  }
  // Whether the latest connection is still there.
  bool IsSound() const { return !is_over_ && !ends_at_once_; }
  // Waits until all aborts are reported.
  void FinishReports() {
    dtm::Event done(dtm::Event::Reset::kManual);
    // A marker behind the reports that are already queued: once it runs, they have run. It refers
    // to the local event, so the wait must not give up early.
    later_.PushBack(std::make_unique<std::function<void()>>([&] { done.Set(); }));
    Wait::For(done, Clock::kForever, Pump::kMessages);
  }
  // The next connection ends before the DTM has heard that there is one.
  void EndNextAtOnce() { ends_at_once_ = true; }

  HRESULT ConnectRequest(IFdtCommunicationEvents* events, BSTR id, BSTR protocol, BSTR request,
                         VARIANT_BOOL* accepted) override {
    {
      // Kept before the busy check, because a refusal may already answer through these events.
      const std::lock_guard lock(mutex_);
      events_ = ComPtr(events);
    }
    if (IsBusy()) return Refuse(&IFdtCommunicationEvents::OnConnectResponse, id, accepted);
    *accepted = VARIANT_FALSE;
    // A connection that has ended does not count, even if the DTM has not heard of its end.
    if (habits_.allows_one_connection && is_open_ && !is_over_) return S_OK;
    // Both flags are set before the call below. The answer may come inside that call, and Finish
    // may then mark the connection as over again; a later reset would wipe that out.
    is_open_ = true;
    is_over_ = false;
    return CommunicationChannel::ConnectRequest(events, id, protocol, request, accepted);
  }
  HRESULT DisconnectRequest(BSTR id, BSTR request, VARIANT_BOOL* accepted) override {
    *accepted = VARIANT_FALSE;
    // Refused without an event in both cases, whatever the habit for being busy is.
    if (IsBusy() || is_over_) return S_OK;
    is_open_ = false;
    return CommunicationChannel::DisconnectRequest(id, request, accepted);
  }
  HRESULT TransactionRequest(BSTR id, BSTR request, VARIANT_BOOL* accepted) override {
    // Being busy comes first, so even a connection that has ended can show as busy for a while.
    if (IsBusy()) return Refuse(&IFdtCommunicationEvents::OnTransactionResponse, id, accepted);
    if (!is_over_) return CommunicationChannel::TransactionRequest(id, request, accepted);
    *accepted = VARIANT_FALSE;
    switch (habits_.end) {
      case Habits::End::kRefuses:
        return S_OK;
      case Habits::End::kFails:
        return E_FAIL;
      case Habits::End::kNoConnection:
        return Answer(CommunicationError::kNoConnection, &IFdtCommunicationEvents::OnTransactionResponse, id, accepted);
      // This is kInvalidReference, the one way left.
      default:
        return Answer(CommunicationError::kInvalidCommunicationReference,
                      &IFdtCommunicationEvents::OnTransactionResponse, id, accepted);
    }
  }
  HRESULT Abort(BSTR request) override {
    // The exchange lets just one call find the connection open. One that the channel has ended
    // itself gets no echo.
    const bool was_open = is_open_.exchange(false) && !is_over_;
    CommunicationChannel::Abort(request);
    if (!was_open) return S_OK;
    // Takes the reference now, since a new connection may have replaced it when a queued report
    // runs. The pointer keeps the channel alive until then.
    const auto tell = [self = ComPtr(this), reference = GetReference()] { self->TellAbort(reference); };
    switch (habits_.own_aborts) {
      case Habits::Echo::kNever:
        break;
      case Habits::Echo::kInsideTheCall:
        tell();
        break;
      case Habits::Echo::kInOrder:
      case Habits::Echo::kLate:
        later_.PushBack(std::make_unique<std::function<void()>>([=, this] {
          // Gives the DTM time to open its next connection before it hears about the old one.
          if (habits_.own_aborts == Habits::Echo::kLate) Clock::Sleep(std::chrono::seconds(1));
          tell();
        }));
        break;
    }
    return S_OK;
  }

 private:
  using Event = HRESULT (IFdtCommunicationEvents::*)(BSTR id, BSTR response);

  // With a busy time of 1200 ms, the channel is busy at 41000 ms, as 41000 % 20000 is 1000, and
  // free again from 41200 ms on. A busy time of zero means never.
  bool IsBusy() const { return Clock::Elapsed() % std::chrono::seconds(20) < habits_.busy_time; }
  // Without a word means S_OK and not accepted. Otherwise the request is accepted, and the answer
  // to it is the error.
  HRESULT Refuse(Event event, BSTR id, VARIANT_BOOL* accepted) {
    *accepted = VARIANT_FALSE;
    return habits_.is_busy_without_a_word ? S_OK : Answer(CommunicationError::kBusy, event, id, accepted);
  }
  // Calls the event before the request returns, even in a channel that gives its other answers
  // later.
  HRESULT Answer(CommunicationError error, Event event, BSTR id, VARIANT_BOOL* accepted) {
    *accepted = VARIANT_TRUE;
    const Bstr answer(CreateCommunicationErrorXml(error, u"GD-1", {}, {}, u"x-schema:FDTHARTCommunicationSchema.xml"));
    (GetEvents().Get()->*event)(id, answer.Get());
    return S_OK;
  }
  // Returns a copy, so that the lock is free while the DTM is called. The DTM may call
  // ConnectRequest from within an event, and that takes the same mutex, which is not recursive.
  ComPtr<IFdtCommunicationEvents> GetEvents() {
    const std::lock_guard lock(mutex_);
    return events_;
  }
  std::u16string GetReference() {
    const std::lock_guard lock(mutex_);
    return reference_;
  }
  void TellAbort(const std::u16string& reference) { GetEvents()->OnAbort(Bstr(reference).Get()); }
  void TellAbort() { TellAbort(GetReference()); }

  // Puts the habits into an answer. One to a connect request also yields the reference for later
  // abort reports and may end the connection at once; a response code of 0 gets the status that
  // good_status asks for.
  void Finish(std::u16string& answer) {
    constexpr std::u16string_view kOwn = u"00000000-0000-0000-0000-000000000001";
    constexpr std::u16string_view kName = u"communicationReference=\"", kCode = u"<CommandResponse value=\"0\"";
    if (answer.find(u"<ConnectResponse") != answer.npos) {
      const auto at = answer.find(kName) + kName.size();
      // Both references have 36 characters, so the text behind them does not move.
      if (habits_.uses_reference_again) answer.replace(at, kOwn.size(), kOwn);
      {
        // The block ends before TellAbort below, which takes this lock again to read the
        // reference.
        const std::lock_guard lock(mutex_);
        reference_ = answer.substr(at, kOwn.size());
      }
      // The exchange uses up the request, so the connection after this one can live.
      if (ends_at_once_.exchange(false)) {
        is_over_ = true;
        TellAbort();
      }
    }
    const auto code = answer.find(kCode);
    if (code == answer.npos || habits_.good_status == 0) return;
    // Replacing 0 characters inserts a complete element before the code. Replacing the whole of
    // kCode changes the element's name and leaves its end as it was.
    answer.replace(
        code, habits_.good_status == 1 ? 0 : kCode.size(),
        habits_.good_status == 1 ? u"<CommunicationStatus value=\"0\"/>" : u"<CommunicationStatus value=\"0\"");
  }

  const Habits habits_;
  std::atomic<bool> is_open_ = false;
  std::atomic<bool> is_over_ = false;  // though the DTM believes it to be open
  std::atomic<bool> ends_at_once_ = false;
  std::mutex mutex_;  // guards the rest but the queue
  ComPtr<IFdtCommunicationEvents> events_;
  std::u16string reference_;
  // Declared last and so destroyed first, while the members that its jobs use still exist.
  Threading::CWorkerQueue<std::function<void()>> later_;
};

// An engineer who agrees to each page of a method, and reads whether there is an alarm.
class Engineer : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL*) override { return S_OK; }
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    const auto text = value.text.value_or(u"");
    switch (static_cast<NotificationCode>(code)) {
      case NotificationCode::kMethodPage:
        // Stored before the call, because the handler reads the page from here.
        page = text;
        on_page();
        break;
      case NotificationCode::kMethodEnded:
        has_ended = true;
        break;
      case NotificationCode::kDtmInfo:
        // Without the attribute, the flag keeps its value; an empty attribute means that the alarm
        // is over.
        if (const auto told = XmlDocument::FromText(text).Root().Attribute(u"alarm")) has_alarm = !told->empty();
        break;
      default:
        break;
    }
    // Set after any notification, so the waiting side looks at its flag again.
    told_.Set();
    return S_OK;
  }
  // Waits until this is so. Only a fault reaches the limit.
  bool WaitUntil(const bool& is_so, bool value) {
    // The flag comes in by reference, since UpdateUI changes it while the wait below pumps
    // messages. A copy would never change.
    const auto end = Clock::Elapsed() + std::chrono::hours(1);
    while (is_so != value && Clock::Elapsed() < end) Wait::For(told_, std::chrono::minutes(1), Pump::kMessages);
    return is_so == value;
  }

  std::u16string page;
  std::function<void()> on_page;
  bool has_ended = false;
  bool has_alarm = false;

 private:
  Event told_{Event::Reset::kAutomatic};
};

// The way to a detector. Counts the steps of calibrations: none may come twice.
class Line : public IHartDevice {
 public:
  using Fault = std::function<void(std::optional<HartAnswer>& answer)>;

  explicit Line(IHartDevice& device) : device_(device) {}
  // From now on, the first answer to each question is bad, and every third after it.
  void Spoil(Fault fault) {
    // Forgetting the counts makes the first answer to each question bad again. A null fault ends
    // the spoiling.
    const std::lock_guard lock(mutex_);
    fault_ = std::move(fault);
    questions_.clear();
  }
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    // Counted before the exchange, so a step counts even if its answer is lost.
    if (command == 192 || command == 194) ++steps;
    auto answer = device_.Exchange(command, data);
    const std::lock_guard lock(mutex_);
    // Answers to commands that write are left alone, so a fault hits just what can be asked again
    // without harm to the count of steps.
    const bool is_question = command == 0 || GetDetectorCommands().OnlyReads({command, 0});
    // The count before the increment decides: 0 is bad, 1 and 2 are good, 3 is bad. The same
    // command with other data is a question of its own.
    if (fault_ && is_question && questions_[{command, {data.begin(), data.end()}}]++ % 3 == 0) fault_(answer);
    return answer;
  }
  std::atomic<int> steps = 0;

 private:
  IHartDevice& device_;
  std::mutex mutex_;  // guards the rest
  Fault fault_;
  std::map<std::pair<std::uint16_t, std::vector<std::uint8_t>>, int> questions_;
};

class AnyChannelTest : public DtmTest, public testing::WithParamInterface<std::uint32_t> {
 protected:
  AnyChannelTest() {
    Clock::SetSpeed(50);
    BringIntoService(channel_);
    // Agrees to each user dialog, as nobody is there to press a button.
    frame_->Set("UserDialog", {.answer = u"<FDT resultMessage='buttonYes'/>"});
    online_->on_page = [&] {
      // A page without this button expects no reply. For the others, the page itself is sent back
      // as the response.
      if (online_->page.find(u"tag=\"ok\"") == std::u16string::npos) return;
      Ask(&IMethodInteraction::SetMethodResponse, Bstr(online_->page).Get());
    };
    Ask(&IDTMBaseServices::RegisterActiveXControl, Bstr(u"Online").Get(), Bstr(u"1").Get(), online_.Get(),
        VARIANT_FALSE);
    // Collects what an upload reads and a download can write, without the values that move by
    // themselves. These are the parameters that Look compares.
    for (const auto id : GetDetectorDescription().upload) {
      const bool is_setting = GetDetectorDescription().selector.HasWriteCommand(id) && !kMoving.contains(id);
      if (is_setting && id != ids::polling_address) settings_.push_back(id);  // the frame sets the address
    }
  }
  ~AnyChannelTest() override {
    // The DTM must end here, while the channel, the line and the engineer still exist: members of
    // this class are destroyed before those of DtmTest.
    EndDtm();
    Clock::SetSpeed(1);
  }

  // Adds the address of the accepted flag as the last argument. The HRESULT is dropped, so a call
  // counts as failed unless it sets the flag.
  template <typename Operation, typename... Arguments>
  bool Ask(Operation operation, Arguments... arguments) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    std::invoke(operation, *dtm_, arguments..., &accepted);
    return accepted == VARIANT_TRUE;
  }

  // What the user was told to have failed since the last call.
  std::vector<std::string> TakeErrors() {
    // A transfer still under way could report its failure after the lines are taken.
    FinishTransfers();
    auto lines = frame_->TakeLines();
    std::erase_if(lines, [](const auto& line) {
      const auto tells = [&](const char* text) { return line.find(text) != line.npos; };
      const bool is_error = line.starts_with("OnErrorMessage") || line.ends_with("Finished 1 no");
      // Keeps the errors, except messages that belong to a normal calibration or tell that the
      // detector is back.
      return !is_error || tells("waits for the next step") || tells("measures again") || tells("It is there again");
    });
    return lines;
  }
  // What the detector had at the latest look at it.
  std::string GetHeld(ParameterId id) const {
    // Answers from the image of the last truth_.Read(), so a caller that has changed something
    // must read first.
    return ToUtf8(truth_.GetImage().GetPrimitiveParameter(id).GetEngineeringValue());
  }
  std::string GetKnown(std::int32_t image, ParameterId id) {
    const auto known = Core().GetDeviceModel().GetParameters().GetVirtualMemory(image);
    const auto& value = known->GetPrimitiveParameter(id);
    return value.IsUpToDate() ? ToUtf8(value.GetEngineeringValue()) : "not known";
  }
  // Holds the window and the data set against the detector.
  void Look() {
    truth_.Read();
    for (const auto id : settings_) {
      // The DTM may admit that it does not know a value, but one that it calls up to date must be
      // right.
      EXPECT_THAT(GetKnown(kOnlineImage, id), testing::AnyOf(GetHeld(id), "not known")) << id;
      // The data set has no such excuse. Its record is complete because both tests begin with an
      // upload.
      EXPECT_EQ(GetKnown(kOfflineImage, id), data_set_[id]) << id;
    }
  }
  // From 21.00 to 49.00, with two decimals, so that the text can be compared with the detector's
  // as it stands.
  std::u16string ChooseLimit() { return FormatText(u"%d.00", 21 + random_.Below(29)); }

  // What happens to the connection is over when the DTM has found its detector again.
  void AwaitDetector() {
    // Late reports come first, or one of them could still break the connection after the check
    // below.
    channel_->FinishReports();
    Event never(Event::Reset::kManual);
    // Nothing sets this event, so each wait just pumps messages for 2 s. The count limits the
    // whole to 2000 s of the test's clock.
    for (int i = 0; i < 1000 && !(channel_->IsSound() && Core().GetConnectedDevice().IsExpected()); ++i) {
      Wait::For(never, std::chrono::seconds(2), Pump::kMessages);
    }
    // Drops the complaints about the lost connection, so that the check after the work sees none
    // of them.
    TakeErrors();
  }
  void EndTwice() {
    // Asked for before the end is reported, since the DTM may connect again as soon as it hears of
    // it.
    channel_->EndNextAtOnce();
    channel_->EndConnection();
    AwaitDetector();
  }
  void MoveDetector() {
    // An address from 0 to 15, which may be the present one. This is why settings_ leaves the
    // address out.
    DtmInstance(dtm_, frame_).SetParameters(u"PUMP", FormatText(u"%d", random_.Below(16)));
    AwaitDetector();
  }

  void Read() {
    // Makes an older reading unknown, so that just a fresh one ends the loop. The request is
    // repeated, as a busy channel may swallow it.
    Core().GetDeviceModel().GetParameters().GetVirtualMemory(kOnlineImage)->Invalidate(ids::VAR_sensorValue_1);
    Event never(Event::Reset::kManual);
    const auto is_read = [&] { return GetKnown(kOnlineImage, ids::VAR_sensorValue_1) != "not known"; };
    for (int i = 0; i < 1000 && !is_read(); ++i) {
      RequestDetectorValue(dtm_.As<IDtm>(), ids::VAR_sensorValue_1);
      Wait::For(never, std::chrono::seconds(2), Pump::kMessages);
    }
    EXPECT_TRUE(is_read());
  }
  void MeetGas() {
    detector_.SetGasPresent(true);
    EXPECT_TRUE(online_->WaitUntil(online_->has_alarm, true));
    detector_.SetGasPresent(false);
    // Goes straight to the detector, past the channel and the line, so it is neither refused nor
    // spoiled.
    detector_.Exchange(139, {});  // somebody acknowledges it at the panel
    EXPECT_TRUE(online_->WaitUntil(online_->has_alarm, false));
  }
  void Enter() {
    const auto limit = ChooseLimit();
    // Changes the online value alone; data_set_ stays as it is, and Look then proves that the
    // offline value did too.
    dtm_->SetParameterValue(kOnline, ids::VAR_alarmSetpoint_1, Bstr(limit).Get(), nullptr);
    EXPECT_TRUE(Ask(&IParameterAccess::WriteParameterToDevice, kOnline, Bstr(u"Online").Get(), ids::VAR_alarmSetpoint_1,
                    VARIANT_FALSE));
    FinishTransfers();
    truth_.Read();
    EXPECT_EQ(GetHeld(ids::VAR_alarmSetpoint_1), ToUtf8(limit));
  }
  void Upload() {
    EXPECT_TRUE(Ask(&IDtmOnlineParameter::UploadRequest, Bstr(u"1").Get(), nullptr));
    FinishTransfers();
    truth_.Read();
    // From here on, the data set must equal what the detector has now.
    for (const auto id : settings_) data_set_[id] = GetHeld(id);
  }
  void Download() {
    const auto limit = ChooseLimit();
    // A new offline value gives the download something to carry, and the record follows it by
    // hand.
    dtm_->SetParameterValue(kOffline, ids::VAR_alarmSetpoint_2, Bstr(limit).Get(), nullptr);
    data_set_[ids::VAR_alarmSetpoint_2] = ToUtf8(limit);
    Ask(&IParameterAccess::ManageEditSession, kOffline, static_cast<std::int32_t>(EditAction::kApply), nullptr);
    EXPECT_TRUE(Ask(&IDtmOnlineParameter::DownloadRequest, Bstr(u"1").Get(), nullptr));
    FinishTransfers();
    truth_.Read();
    for (const auto id : settings_) EXPECT_EQ(GetHeld(id), data_set_[id]) << id;
  }
  void Calibrate() {
    line_.steps = 0;
    for (const auto* method : {u"METHOD_Calibrate_Start1", u"METHOD_Calibrate_Step1", u"METHOD_Calibrate_Step1"}) {
      // Cleared before the start, because the method may end before RunMethod returns.
      online_->has_ended = false;
      EXPECT_TRUE(Ask(&IMethodInteraction::RunMethod, Bstr(u"Online").Get(), Bstr(method).Get()));
      EXPECT_TRUE(online_->WaitUntil(online_->has_ended, true));
    }
    // Three methods make three steps. A step repeated after a bad connection would give 4.
    EXPECT_EQ(line_.steps, 3);
    EXPECT_THAT(ToUtf8(online_->page), testing::HasSubstr("Sensor 1 measures again"));
    EXPECT_TRUE(detector_.Measures(0));
  }
  void Print() {
    Bstr text;
    EXPECT_EQ(dtm_->GetDocumentation(Bstr(MakeFunctionCall(kOnlineFunction)).Get(), text.Out()), S_OK);
    ASSERT_FALSE(text.View().empty());
    truth_.Read();
    const auto document = GetXMLLoader().LoadFromString(text.View());
    // A value that could not be read would be marked as invalid in the printout.
    EXPECT_TRUE(document.SelectAllWith(u"//DocumentVariable", u"fdt:statusFlag", u"invalid").empty());
    const auto limit = document.SelectAllWith(u"//DocumentVariable", u"fdt:name", u"Sensor 1 alarm setpoint");
    EXPECT_EQ(ToUtf8(limit.at(0).Attribute(u"fdt:display").value_or(u"")), GetHeld(ids::VAR_alarmSetpoint_1));
  }

  // With the flag at 7, the four instances use the seeds 7 to 10. Running the first one with the
  // flag at 9 plays the third again.
  const std::uint32_t seed_ = static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed)) + GetParam();
  // Declared before the channel, whose habits take the first draws; the choices of the day take
  // the following ones.
  Random random_{seed_};
  Line line_{detector_};
  const ComPtr<AnyChannel> channel_ = MakeCom<AnyChannel>(line_, Habits(random_));
  const ComPtr<Engineer> online_ = MakeCom<Engineer>();
  Truth truth_{detector_};
  std::vector<ParameterId> settings_;
  std::map<ParameterId, std::string> data_set_;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(AnyChannel, AnyChannelTest, testing::Range(0U, 4U));

TEST_P(AnyChannelTest, CarriesADayOfWork) {
  SCOPED_TRACE("--gtest_random_seed=" + std::to_string(seed_));
  using Act = std::pair<const char*, std::function<void()>>;
  const Act works[] = {
      {"reading", [&] { Read(); }},   {"alarm", [&] { MeetGas(); }},     {"entry", [&] { Enter(); }},
      {"upload", [&] { Upload(); }},  {"download", [&] { Download(); }}, {"calibration", [&] { Calibrate(); }},
      {"printout", [&] { Print(); }},
  };
  const Act events[] = {
      {"nothing", [] {}},
      {"an end without a word", [&] { channel_->EndSilently(); }},
      {"an end", [&] { channel_->EndConnection(); }},
      {"an early end", [&] { EndTwice(); }},
      {"a new address", [&] { MoveDetector(); }},
  };
  // Fills data_set_, which Look compares from the first round on.
  Upload();
  for (int i = 0; i < 10 && !HasFailure(); ++i) {
    // The event is drawn before the work. Another entry in either table changes the day that a
    // seed stands for.
    const auto& [event, happen] = events[random_.Below(std::size(events))];
    const auto& [name, work] = works[random_.Below(std::size(works))];
    SCOPED_TRACE(std::string(name) + " after " + event);
    // Empties the log, so that a failure prints the lines of its own round alone.
    log_.Take();
    // After an end, with or without a word, nothing waits for a new connection: the work has to
    // cope with that itself.
    happen();
    work();
    EXPECT_THAT(TakeErrors(), testing::IsEmpty());
    Look();
    if (HasFailure()) std::ranges::copy(log_.Take(), std::ostream_iterator<std::string>(std::cerr, "\n"));
  }
}

TEST_P(AnyChannelTest, LosesNoWorkToABadAnswer) {
  const std::pair<const char*, Line::Fault> faults[] = {
      {"lost", [](auto& answer) { answer.reset(); }},
      {"damaged",
       [](auto& answer) {
         answer = {0x88, 0, {}};
       }},
      {"cut", [](auto& answer) { answer->data.resize(answer->data.size() / 2); }},
      {"empty", [](auto& answer) { answer->data.clear(); }},
  };
  const std::pair<const char*, std::function<void()>> works[] = {{"entry", [&] { Enter(); }},
                                                                 {"upload", [&] { Upload(); }},
                                                                 {"download", [&] { Download(); }},
                                                                 {"printout", [&] { Print(); }}};
  // Comes before the first fault, so the record of the data set starts from good answers.
  Upload();
  for (const auto& [fault, spoil] : faults) {
    for (const auto& [name, work] : works) {
      // Four faults, four works and two states of the connection make 32 rounds.
      for (const bool is_connected : {true, false}) {
        SCOPED_TRACE(std::string(name) + (is_connected ? "" : " over a new connection") + ", answers are " + fault);
        // The work then needs a new connection, so the questions asked while connecting can be hit
        // as well.
        if (!is_connected) channel_->EndConnection();
        line_.Spoil(spoil);
        work();
        EXPECT_THAT(TakeErrors(), testing::IsEmpty());
        // Ends the fault with its round, so that the next one starts from good answers until it
        // spoils them itself.
        line_.Spoil(nullptr);
        Look();
      }
    }
  }
}

}  // namespace dtm
