#include <map>
#include <set>

#include "DtmSpecific/DetectorDescription.h"
#include "dtm/Dtm_test.h"
#include "dtm/requests/OnlineValues.h"
#include "foundation/LanguageSupport.h"
#include "frame/DetectorTruth_test.h"

// A day in a plant: engineers, their frame, a bad line and a detector do anything at any time. Whenever all has come to
// rest, the detector and the data set are held against what was asked for and what the engineers were told of it.
//
// A seed stands for a day: `dtm_test --gtest_filter=LongDay.* --gtest_random_seed=7` takes the same steps each time.

namespace dtm {

namespace {

using Bytes = std::string;
using Values = std::map<ParameterId, Bytes>;

const Bytes kMissing;  // the data set has no value
constexpr std::int32_t kOffline = 1;
constexpr std::int32_t kOnline = 2;

Bytes Copy(std::span<const std::uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }

// An engineer in front of a control. He answers most pages of a method.
class Engineer : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL* accepted) override {
    *accepted = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    const auto notification = static_cast<NotificationCode>(code);
    if (notification == NotificationCode::kMethodEnded) ++ended_methods;
    if (notification != NotificationCode::kMethodPage) return S_OK;
    page = value.text.value_or(u"");
    if (on_page) on_page();
    return S_OK;
  }

  int ended_methods = 0;
  std::u16string page;  // that he saw last
  std::function<void()> on_page;
};

// What may stand in one place, the detector or the data set, since somebody looked.
class Expectation {
 public:
  explicit Expectation(Values seen = {}) : seen_(std::move(seen)) {}

  // The value was asked for, and may have come.
  void Allow(ParameterId id, const Bytes& value) { asked_[id].insert(value); }
  void AllowAll(const Values& values) {
    for (const auto& [id, value] : values) Allow(id, value);
  }
  // A transfer may have brought whatever stood there meanwhile.
  void AllowAll(const Expectation& source) {
    AllowAll(source.seen_);
    for (const auto& [id, values] : source.asked_) asked_[id].insert(values.begin(), values.end());
  }
  // Somebody relies on having got the value that he asked for: the value from before is gone.
  void SetDone(ParameterId id) { done_.insert(id); }

  bool Allows(ParameterId id, const Bytes& value) const {
    const auto asked = asked_.find(id);
    if (asked != asked_.end() && asked->second.contains(value)) return true;
    const auto seen = seen_.find(id);
    return seen != seen_.end() && seen->second == value && !done_.contains(id);
  }

 private:
  Values seen_;
  std::map<ParameterId, std::set<Bytes>> asked_;
  std::set<ParameterId> done_;
};

// Knows what must be where, from what the engineers asked for and what they were told of it. In which order things were
// done between two looks, nobody knows.
class Ledger {
 public:
  explicit Ledger(const CVirtualMemory& parameters) : parameters_(parameters) {}

  void Write(ParameterId id, const Bytes& value) { writes_[id].push_back(value); }
  void Edit(ParameterId id, const Bytes& value) {
    data_set.Allow(id, value);
    if (uploads.empty()) data_set.SetDone(id);
  }

  // Nobody learns any more what became of the writes that were under way.
  void ForgetWrites() {
    for (const auto& [id, values] : std::exchange(writes_, {})) {
      for (const auto& value : values) detector.Allow(id, value);
      forgotten_.insert(id);
    }
  }
  void ForgetAll() {
    ForgetWrites();
    for (const auto id : GetDetectorDescription().upload) {
      if (!uploads.empty()) data_set.Allow(id, kMissing);
    }
    EndTransfers();
  }

  // All that was under way has ended, and `told` is what the frame has heard.
  void Settle(const std::vector<std::string>& told) {
    std::string errors;
    for (const auto& line : told) {
      if (line.starts_with("OnErrorMessage")) errors += line;
    }
    SettleWrites(errors);
    const auto has_succeeded = [&](const std::set<std::string>& transfers, const std::string& event) {
      return std::ranges::any_of(transfers, [&](const std::string& id) {
        return std::ranges::find(told, event + " " + id + " yes") != told.end();
      });
    };
    const bool is_uploaded = has_succeeded(uploads, "OnUploadFinished");
    const bool is_downloaded = has_succeeded(downloads, "OnDownloadFinished");
    if (!is_uploaded) uploads.clear();
    EndTransfers();
    const auto is_named = [&](ParameterId id) { return errors.find(GetLabel(id)) != errors.npos; };
    for (const auto id : GetDetectorDescription().upload) {
      if (!is_uploaded) break;
      is_named(id) ? data_set.Allow(id, kMissing) : data_set.SetDone(id);  // a setting that is not told may stay
    }
    for (const auto id : GetDetectorDescription().download) {
      if (is_downloaded && !is_named(id) && !detector.Allows(id, kMissing)) detector.SetDone(id);
    }
  }

  Expectation detector;
  Expectation data_set;
  std::set<std::string> uploads, downloads;  // under way

 private:
  void SettleWrites(const std::string& errors) {
    const auto is_told = [&](const std::string& text) { return errors.find(text) != errors.npos; };
    std::erase_if(writes_, [&](const auto& write) {
      const auto name = '"' + GetLabel(write.first) + '"';
      const bool is_refused = is_told(name + " could not be written") || is_told(name + " was not written");
      if (!is_told(name)) detector.SetDone(write.first);
      return is_refused && write.second.size() == 1 && !forgotten_.contains(write.first);
    });
    ForgetWrites();
    forgotten_.clear();
  }
  void EndTransfers() {
    if (!downloads.empty()) detector.AllowAll(data_set);
    if (!uploads.empty()) data_set.AllowAll(detector);
    if (!downloads.empty()) detector.AllowAll(data_set);  // also what an upload has brought before
    downloads.clear();
    uploads.clear();
  }
  std::string GetLabel(ParameterId id) const {
    return ToUtf8(Translate(parameters_.GetPrimitiveParameter(id).GetLabel()));
  }

  const CVirtualMemory& parameters_;
  std::map<ParameterId, std::vector<Bytes>> writes_;  // under way
  std::set<ParameterId> forgotten_;                   // settings of which the frame may still be told
};

auto GetImage(TestDtm& dtm, std::int32_t key) {
  return dtm.GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(key);
}

class LongDay : public DtmTest {
 protected:
  LongDay() {
    for (const auto id : held_.GetRegisteredIds()) {
      // What moves is no setting, though it can be written; nor is the mode that begins a calibration.
      const bool is_mode = id == ids::VAR_sensorCalMode_1 || id == ids::VAR_sensorCalMode_2;
      if (device_.selector.HasWriteCommand(id) && !kMoving.contains(id) && !is_mode) settings_.push_back(id);
    }
    factory_ = GetValues(held_);
    BringIntoService(line_);
    frame_->Set("UserDialog", {.answer = u"<FDT resultMessage='buttonYes'/>"});
    OpenControls();
    ledger_.detector = Expectation(factory_);
    ledger_.data_set = Expectation(GetValues(*GetImage(*dtm_, kOfflineImage)));
  }
  ~LongDay() override { EndDtm(); }

  // The step is the same for the same seed, whatever came of the steps before.
  void BeginStep(std::uint32_t step) { random_ = Random(kSteps * GetSeed() + step); }
  static std::uint32_t GetSeed() { return static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed)); }
  std::uint32_t Below(std::size_t limit) { return random_.Below(static_cast<std::uint32_t>(limit)); }
  bool OneIn(std::uint32_t count) { return Below(count) == 0; }

  // Asks the DTM for something, and returns whether it accepts.
  template <typename Operation, typename... Arguments>
  bool Ask(Operation operation, Arguments... arguments) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    std::invoke(operation, *dtm_, arguments..., &accepted);
    return accepted == VARIANT_TRUE;
  }
  void Manage(std::int32_t ui_type, EditAction action) {
    Ask(&IParameterAccess::ManageEditSession, ui_type, static_cast<std::int32_t>(action), nullptr);
  }
  void OpenControls() {
    for (const auto& [name, id, control] : {std::tuple(u"Online", u"1", online_), {u"Offline", u"2", offline_}}) {
      Ask(&IDTMBaseServices::RegisterActiveXControl, Bstr(name).Get(), Bstr(id).Get(), control.Get(), VARIANT_FALSE);
    }
  }

  // Types any text for any setting. Returns the value that the text means, or nothing when the DTM refuses the text.
  std::optional<std::pair<ParameterId, Bytes>> Type(std::int32_t ui_type) {
    const auto id = settings_[Below(settings_.size())];
    if (!GetImage(*dtm_, kOnlineImage)->GetPrimitiveParameter(id).IsEditable()) return std::nullopt;
    const auto& parameter = held_.GetPrimitiveParameter(id);
    const auto text = TypeValue(parameter, random_);
    Bstr refusal;
    dtm_->SetParameterValue(ui_type, id, Bstr(text).Get(), refusal.Out());
    if (!refusal.View().empty()) return std::nullopt;
    return std::pair(id, Copy(parameter.ReadEntry(text).value));
  }
  void EditDataSet() {
    Values typed;
    for (auto count = Below(10); count > 0; --count) {
      if (const auto entry = Type(kOffline)) typed.insert_or_assign(entry->first, entry->second);
    }
    if (OneIn(2)) {
      Manage(kOffline, EditAction::kApply);
      const auto data_set = GetImage(*dtm_, kOfflineImage);
      for (const auto& [id, value] : typed) {
        const bool is_applied = !data_set->GetPrimitiveParameter(id).IsEdited();  // not during an upload
        if (is_applied) ledger_.Edit(id, value);
      }
    }
    Manage(kOffline, EditAction::kDiscard);
  }
  void WriteToDetector() {
    const auto typed = Type(kOnline);
    if (OneIn(6)) {
      Manage(kOnline, EditAction::kDiscard);
      ledger_.ForgetWrites();
    } else if (typed && Ask(&IParameterAccess::WriteParameterToDevice, kOnline, Bstr(u"Online").Get(), typed->first,
                            VARIANT_FALSE)) {
      ledger_.Write(typed->first, typed->second);
    }
  }
  void Transfer(std::set<std::string>& transfers, HRESULT (IDtmOnlineParameter::*request)(BSTR, BSTR, VARIANT_BOOL*)) {
    const auto id = std::to_string(++last_transfer_);
    if (Ask(request, Bstr(FromUtf8(id)).Get(), nullptr)) transfers.insert(id);
  }
  void RunMethod() {
    const auto& method = device_.methods[Below(device_.methods.size())];
    if (!Ask(&IMethodInteraction::RunMethod, Bstr(u"Online").Get(), Bstr(method.name).Get())) return;
    ++started_methods_;
    if (method.name == u"METHOD_Reset_Datasheet") ledger_.detector.AllowAll(factory_);
  }
  void SwitchSensorAtPanel() {
    const auto sensor = static_cast<std::uint8_t>(Below(2)), is_on = static_cast<std::uint8_t>(Below(2));
    link_.detector.Exchange(181, std::array{sensor, is_on});
    ledger_.detector.Allow(sensor == 0 ? ids::VAR_sensorEnable_1 : ids::VAR_sensorEnable_2, Bytes(1, is_on));
  }
  // Another system changes a setting between two telegrams of the DTM, unless the detector is gone or busy.
  void ChangeElsewhere() {
    const auto id = settings_[Below(settings_.size())];
    const auto& parameter = held_.GetPrimitiveParameter(id);
    const auto command = device_.selector.GetCommandIdentifierForParameterWrite(id).command;
    const bool has_more = command == 6 || command == 171;  // the address, and bits without a name
    if (has_more || !parameter.IsEditable()) return;
    const auto text = TypeValue(parameter, random_);
    ledger_.detector.Allow(id, Copy(parameter.ReadEntry(text).value));
    link_.Change([&] {
      const auto answer = link_.detector.Exchange(13, {});
      if (answer && answer->response_code == 0) truth_.Set(id, text);
    });
    if (parameter.Attributes().is_dynamic) changed_elsewhere_.insert(id);
  }
  void AnswerPage() { Ask(&IMethodInteraction::SetMethodResponse, Bstr(online_->page).Get()); }

  // The frame closes the project, perhaps in a hurry, and opens it again.
  void Reopen() {
    const auto saved = DtmInstance(dtm_, frame_).Save();
    const auto watched = Watch();
    // The DTM refuses while the user has something to read.
    if (!OneIn(3) && Ask(&IDtm::PrepareToReleaseCommunication)) {
      EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
      EXPECT_TRUE(Ask(&IDtm::ReleaseCommunication));
      DtmInstance(dtm_, frame_).End();
    }
    dtm_.Reset();
    WaitForEndOf(watched);
    frame_->TakeLines();
    ledger_.ForgetAll();

    seen_on_.clear();
    dtm_ = MakeCom<TestDtm>();
    const DataSet part(saved.begin(), saved.begin() + Below(saved.size()));
    EXPECT_NE(dtm_->Load(CreateMemoryStream(part).Get()), S_OK);
    DtmInstance next(dtm_, frame_);
    next.Load(saved);
    EXPECT_EQ(next.Save(), saved);
    next.Connect(line_.Get());
    OpenControls();
  }

  void SetFaults(std::uint32_t rarity) {
    link_.Change([&] { link_.rarity = rarity; });
  }
  // Lets all that goes on come to its end on a sound line, and everybody learn how it ended.
  void Rest() {
    SetFaults(kNone);
    link_.detector.SetGone(false);
    link_.detector.SetBusy(0);
    link_.detector.SetWriteProtected(false);
    line_->SetAnswers(CommunicationChannel::Answers::kLater);
    const auto served = std::make_shared<Event>(Event::Reset::kManual);
    Push([served](auto&) { served->Set(); });
    // A method that must come to its end may wait two minutes for a lost connection.
    for (int i = 0; i < 15 && !Wait::For(*served, std::chrono::seconds(10), Pump::kMessages); ++i) {
      Ask(&IMethodInteraction::CancelMethod, Bstr(u"Online").Get());
      AnswerPage();
    }
    if (!Wait::For(*served, {})) {  // the worker waits for an answer that the line has lost
      DtmInstance(dtm_, frame_).Disconnect();
      DtmInstance(dtm_, frame_).Connect(line_.Get());
    }
    FinishTransfers();
  }

  // Holds the detector, the data set, what the frame stores of it, and what a window shows, against the ledger.
  void Look() {
    ledger_.Settle(frame_->TakeLines());
    const auto at_detector = GetValues(truth_.Read());
    CheckWarnings(at_detector);
    const auto copy = MakeCom<TestDtm>();
    EXPECT_EQ(copy->Load(CreateMemoryStream(DtmInstance(dtm_, frame_).Save()).Get()), S_OK);
    const auto stored = GetImage(*copy, kOfflineImage);
    const auto in_data_set = GetValues(*stored);
    EXPECT_EQ(GetImage(*dtm_, kOfflineImage)->SaveBytes(), stored->SaveBytes());
    const auto shown = GetImage(*dtm_, kOnlineImage);
    for (const auto id : settings_) {
      const auto describe = [&](const CVirtualMemory& image) {
        const auto& parameter = image.GetPrimitiveParameter(id);
        return ToUtf8(parameter.GetName()) + " is " + ToUtf8(parameter.GetEngineeringValue());
      };
      EXPECT_TRUE(ledger_.detector.Allows(id, at_detector.at(id))) << describe(held_) << " at the detector";
      EXPECT_TRUE(ledger_.data_set.Allows(id, in_data_set.at(id))) << describe(*stored) << " in the data set";
      const auto& online = shown->GetPrimitiveParameter(id);
      const bool is_present = Copy(online.GetRawValue()) == at_detector.at(id);
      if (is_present) changed_elsewhere_.erase(id);
      EXPECT_TRUE(is_present || !online.IsUpToDate() || changed_elsewhere_.contains(id))
          << describe(*shown) << " in the window";
    }
    ledger_.detector = Expectation(at_detector);
    ledger_.data_set = Expectation(in_data_set);
  }
  // All windows warn of a sensor that is off, if the DTM has seen it on, and of no other. An answer that comes too late
  // for the fast clock may hold the warning up.
  void CheckWarnings(const Values& at_detector) {
    auto warning = Leave();
    for (const auto& [power, name] :
         {std::pair(ids::VAR_sensorEnable_1, "Sensor 1"), {ids::VAR_sensorEnable_2, "Sensor 2"}}) {
      const bool is_off = at_detector.at(power) == Bytes(1, 0);
      const auto is_right = [&] {
        const bool is_warned = warning.find(std::string(name) + " is switched off") != warning.npos;
        return is_warned ? is_off : !is_off || !seen_on_.contains(power);
      };
      for (int i = 0; i < 10 && !is_right(); ++i) warning = Leave();
      EXPECT_TRUE(is_right()) << name << ": " << warning;
      if (!is_off && GetImage(*dtm_, kOnlineImage)->GetPrimitiveParameter(power).IsUpToDate()) seen_on_.insert(power);
    }
  }
  // Returns what the windows warn of when somebody leaves the detector.
  std::string Leave() {
    Event has_left(Event::Reset::kManual);
    Push([&](auto& core) {
      for (int i = 0; i < 100 && !ReachDevice(core); ++i) Clock::Sleep(std::chrono::seconds(1));
      core.GetDeviceModel().GetMethods().TellUnfinishedWork();
      has_left.Set();
    });
    Wait::For(has_left, Clock::kForever, Pump::kMessages);
    return ToUtf8(Core().GetDeviceModel().GetMethods().GetWarning());
  }

  Values GetValues(const CVirtualMemory& image) const {
    Values values;
    for (const auto id : settings_) {
      values[id] = image.IsMissing(id) ? kMissing : Copy(image.GetPrimitiveParameter(id).GetRawValue());
    }
    return values;
  }

  static constexpr std::uint32_t kSteps = 750;  // about an hour
  static constexpr std::uint32_t kSome = 1000;  // one request in so many meets each fault
  static constexpr std::uint32_t kNone = 1U << 30;

  const DeviceDescription& device_ = GetDetectorDescription();
  BadLink link_;
  const ComPtr<CommunicationChannel> line_ = MakeCom<CommunicationChannel>(link_);
  const ComPtr<Engineer> online_ = MakeCom<Engineer>();
  const ComPtr<Engineer> offline_ = MakeCom<Engineer>();
  std::vector<ParameterId> settings_;
  Values factory_;
  Truth truth_{link_.detector};
  const CVirtualMemory& held_ = truth_.Read();
  Ledger ledger_{held_};
  Random random_{0};
  std::set<ParameterId> seen_on_;  // the switches of sensors that the DTM has seen on
  // Settings that a view reads again and again. Without a view, they may be old.
  std::set<ParameterId> changed_elsewhere_;
  int last_transfer_ = 0;
  int started_methods_ = 0;
};

}  // namespace

TEST_F(LongDay, LeavesOnlyWhatWasAskedFor) {
  SCOPED_TRACE("--gtest_random_seed=" + std::to_string(GetSeed()));
  const auto another = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  const LogCapture log(0);
  const std::function<void()> actions[] = {
      [&] { WriteToDetector(); },
      [&] { WriteToDetector(); },
      [&] { EditDataSet(); },
      [&] {
        Ask(&IParameterAccess::ReadParameterFromDevice, kOnline, Bstr(u"Online").Get(),
            device_.upload[Below(device_.upload.size())], VARIANT_FALSE);
      },
      [&] { Transfer(ledger_.uploads, &IDtmOnlineParameter::UploadRequest); },
      [&] { Transfer(ledger_.downloads, &IDtmOnlineParameter::DownloadRequest); },
      [&] { Ask(&IDtmOnlineParameter::CancelAction, Bstr(FromUtf8(std::to_string(last_transfer_))).Get()); },
      [&] { RunMethod(); },
      [&] { Ask(&IMethodInteraction::CancelMethod, Bstr(u"Online").Get()); },
      [&] {
        dtm_->GetDocumentation(Bstr(MakeFunctionCall(OneIn(2) ? kOfflineFunction : kOnlineFunction)).Get(),
                               Bstr().Out());
      },
      [&] { Ask(&IDtm::SetLanguage, OneIn(2) ? 1033 : 9); },
      [&] { line_->LoseConnection(); },
      [&] { line_->SetAnswers(static_cast<CommunicationChannel::Answers>(Below(3))); },
      [&] { link_.detector.SetBusy(static_cast<int>(Below(30))); },
      [&] { link_.detector.SetGone(OneIn(4)); },
      [&] { link_.detector.SetGasPresent(OneIn(2)); },
      [&] { SwitchSensorAtPanel(); },
      [&] { link_.detector.SetWriteProtected(OneIn(4)); },
      [&] {
        if (OneIn(10)) Reopen();
      },
  };

  Random answers(GetSeed());
  online_->on_page = [&] {
    if (answers.Below(8) != 0) AnswerPage();
  };
  Clock::SetSpeed(200);
  Event never(Event::Reset::kManual);
  for (std::uint32_t step = 0; step < kSteps && !HasFailure(); ++step) {
    SetFaults(kSome);
    BeginStep(step);
    actions[Below(std::size(actions))]();
    for (auto count = Below(4); count > 0; --count) ChangeElsewhere();
    Wait::For(never, Clock::milliseconds(Below(5000)), Pump::kMessages);
    if (OneIn(8)) {
      Rest();
      Look();
    }
  }

  // The night is quiet.
  Rest();
  Look();
  Reopen();
  Transfer(ledger_.uploads, &IDtmOnlineParameter::UploadRequest);
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished " + std::to_string(last_transfer_) + " yes"));
  Rest();
  Look();
  EXPECT_EQ(online_->ended_methods, started_methods_);
  EXPECT_GT(started_methods_, 0);
  EXPECT_NE(GetValues(held_), factory_) << "nothing was written all day";
  Clock::SetSpeed(1);
}

}  // namespace dtm
