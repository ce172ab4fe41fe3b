#include <map>
#include <set>

#include "DtmSpecific/DetectorDescription.h"
#include "dtm/Dtm_test.h"
#include "foundation/LanguageSupport.h"
#include "frame/DetectorTruth.h"

// A day in a plant: engineers, their frame, a bad line and a detector do anything at any time. Whenever all has come to
// rest, the detector and the data set are held against what was asked for and what the engineers were told of it.
//
// A seed stands for a day: `dtm_test --gtest_filter=LongDay.* --gtest_random_seed=7` takes the same steps each time.

namespace dtm {

namespace {

using Bytes = std::string;  // none for a value that a data set does not have
using Values = std::map<ParameterId, Bytes>;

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

// What the detector, or the data set, may hold of each setting since somebody looked.
class Expectation {
 public:
  explicit Expectation(Values seen = {}) : seen_(std::move(seen)) {}

  // It was asked for, and may have come.
  void Allow(ParameterId id, const Bytes& value) { asked_[id].insert(value); }
  void AllowAll(const Values& values) {
    for (const auto& [id, value] : values) Allow(id, value);
  }
  // A transfer may have brought all that was there meanwhile.
  void AllowAll(const Expectation& source) {
    AllowAll(source.seen_);
    for (const auto& [id, values] : source.asked_) asked_[id].insert(values.begin(), values.end());
  }
  // Somebody relies on having got what he asked for.
  void SetDone(ParameterId id) { done_.insert(id); }

  std::set<Bytes> GetPossible(ParameterId id) const {
    const auto asked = asked_.find(id);
    auto possible = asked == asked_.end() ? std::set<Bytes>() : asked->second;
    if (!done_.contains(id)) possible.insert(seen_.at(id));
    return possible;
  }

 private:
  Values seen_;
  std::map<ParameterId, std::set<Bytes>> asked_;
  std::set<ParameterId> done_;
};

auto GetImage(TestDtm& dtm, std::int32_t key) {
  return dtm.GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(key);
}
auto GetDataSet(TestDtm& dtm) { return GetImage(dtm, kOfflineImage); }

class LongDay : public DtmTest {
 protected:
  LongDay() {
    for (const auto id : truth_.Read().GetRegisteredIds()) {
      // What moves is no setting, though it can be written; nor is the mode that begins a calibration.
      const bool is_mode = id == ids::VAR_sensorCalMode_1 || id == ids::VAR_sensorCalMode_2;
      if (device_.selector.HasWriteCommand(id) && !kMoving.contains(id) && !is_mode) settings_.push_back(id);
    }
    factory_ = GetValues(truth_.Read());
    at_detector_ = Expectation(factory_);
    link_.rarity = kRarity;
  }

  // The same steps for the same seed, whatever came of those before.
  void BeginStep(std::uint32_t step) { random_ = Random(kSteps * GetSeed() + step); }
  static std::uint32_t GetSeed() { return static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed)); }
  std::uint32_t Below(std::size_t limit) { return random_.Below(static_cast<std::uint32_t>(limit)); }
  bool OneIn(std::uint32_t count) { return Below(count) == 0; }

  // Whether the DTM accepts what it is asked.
  template <typename Operation, typename... Arguments>
  bool Ask(Operation operation, Arguments... arguments) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    std::invoke(operation, *dtm_, arguments..., &accepted);
    return accepted == VARIANT_TRUE;
  }
  void Manage(std::int32_t ui_type, EditAction action) {
    Ask(&IParameterAccess::ManageEditSession, ui_type, static_cast<std::int32_t>(action), nullptr);
  }

  void BeginWork() {
    BringIntoService(line_);
    OpenControls();
    in_data_set_ = Expectation(GetValues(*GetDataSet(*dtm_)));
  }
  void OpenControls() {
    for (const auto& [name, id, control] : {std::tuple(u"Online", u"1", online_), {u"Offline", u"2", offline_}}) {
      Ask(&IDTMBaseServices::RegisterActiveXControl, Bstr(name).Get(), Bstr(id).Get(), control.Get(), VARIANT_FALSE);
    }
  }

  // Types any text for any setting; what it means, unless the DTM refuses it.
  std::optional<std::pair<ParameterId, Bytes>> Type(std::int32_t ui_type) {
    const auto id = settings_[Below(settings_.size())];
    const auto& parameter = held_.GetPrimitiveParameter(id);
    if (!GetImage(*dtm_, kOnlineImage)->GetPrimitiveParameter(id).IsEditable()) return std::nullopt;
    const auto text = Entry(parameter, random_);
    Bstr refusal;
    dtm_->SetParameterValue(ui_type, id, Bstr(text).Get(), refusal.Out());
    if (!refusal.View().empty()) return std::nullopt;
    return std::pair(id, Copy(parameter.ReadEntry(text).value));
  }
  void EditDataSet() {
    const auto typed = Type(kOffline);
    if (OneIn(2)) {
      Manage(kOffline, EditAction::kApply);
      const bool is_applied = !GetDataSet(*dtm_)->HasEditChanges();  // not during an upload
      if (typed && is_applied) {
        in_data_set_.Allow(typed->first, typed->second);
        if (uploads_.empty()) in_data_set_.SetDone(typed->first);
      }
    }
    Manage(kOffline, EditAction::kDiscard);
  }
  void WriteToDetector() {
    const auto typed = Type(kOnline);
    if (OneIn(6)) {
      Manage(kOnline, EditAction::kDiscard);
      ForgetWrites();
    } else if (typed && Ask(&IParameterAccess::WriteParameterToDevice, kOnline, Bstr(u"Online").Get(), typed->first,
                            VARIANT_FALSE)) {
      writes_[typed->first].push_back(typed->second);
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
    if (method.name == u"METHOD_Reset_Datasheet") at_detector_.AllowAll(factory_);
  }

  void AnswerPage() { Ask(&IMethodInteraction::SetMethodResponse, Bstr(online_->page).Get()); }

  // Nobody learns any more what became of what was under way.
  void ForgetWrites() {
    for (const auto& [id, values] : std::exchange(writes_, {})) {
      for (const auto& value : values) at_detector_.Allow(id, value);
    }
  }
  void ForgetTransfers() {
    if (!downloads_.empty()) at_detector_.AllowAll(in_data_set_);
    if (!uploads_.empty()) in_data_set_.AllowAll(at_detector_);
    if (!downloads_.empty()) at_detector_.AllowAll(in_data_set_);  // also what an upload has brought before
    downloads_.clear();
    uploads_.clear();
  }

  // The frame closes the project, perhaps in a hurry, and opens it again.
  void Reopen() {
    const auto saved = DtmInstance(dtm_, frame_).Save();
    const auto watched = Watch();
    // It is refused while the user has something to read.
    if (!OneIn(3) && Ask(&IDtm::PrepareToReleaseCommunication)) {
      EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
      EXPECT_TRUE(Ask(&IDtm::ReleaseCommunication));
      DtmInstance(dtm_, frame_).End();
    }
    dtm_.Reset();
    WaitForEndOf(watched);
    frame_->TakeLines();
    ForgetWrites();
    ForgetTransfers();

    dtm_ = MakeCom<TestDtm>();
    const DataSet part(saved.begin(), saved.begin() + Below(saved.size()));
    EXPECT_NE(dtm_->Load(CreateMemoryStream(part).Get()), S_OK);
    DtmInstance next(dtm_, frame_);
    next.Load(saved);
    EXPECT_EQ(next.Save(), saved);
    next.Connect(line_.Get());
    OpenControls();
  }

  // All that goes on comes to its end on a sound line, and everybody learns how.
  void Rest() {
    link_.Change([&] { link_.rarity = kNoFaults; });
    link_.detector.SetGone(false);
    link_.detector.SetBusy(0);
    link_.detector.SetWriteProtected(false);
    line_->SetAnswers(CommunicationChannel::Answers::kLater);
    const auto served = std::make_shared<Event>(Event::Reset::kManual);
    Push([served](auto&) { served->Set(); });
    for (int i = 0; i < 10 && !Wait::For(*served, std::chrono::seconds(10), Pump::kMessages); ++i) {
      Ask(&IMethodInteraction::CancelMethod, Bstr(u"Online").Get());
      AnswerPage();
    }
    if (!Wait::For(*served, {})) {  // for an answer from before
      DtmInstance(dtm_, frame_).Disconnect();
      DtmInstance(dtm_, frame_).Connect(line_.Get());
    }
    Event told(Event::Reset::kManual);
    Core().GetFrameEvents().Push([&told] { told.Set(); });
    Wait::For(told, Clock::kForever, Pump::kMessages);
  }

  // What the engineers were told decides what became of what they asked for.
  void Judge() {
    std::string errors;
    std::set<std::string> ends;
    for (const auto& line : frame_->TakeLines()) {
      if (line.starts_with("OnErrorMessage")) errors += line + "\n";
      ends.insert(line);
    }
    const auto is_told = [&](std::u16string_view text) { return errors.find(ToUtf8(text)) != std::string::npos; };
    const auto get_label = [&](ParameterId id) { return Translate(held_.GetPrimitiveParameter(id).GetLabel()); };
    for (const auto& [id, values] : writes_) {
      const auto label = get_label(id);
      const bool is_refused = is_told(FormatText(Translate(u"ERROR_WRITING_PARAM"), label)) ||
                              is_told(FormatText(Translate(u"ERROR_WRITING_OTHER_UNIT"), label));
      if (is_refused && values.size() == 1) continue;
      for (const auto& value : values) at_detector_.Allow(id, value);
      if (!is_told(u'"' + label + u'"')) at_detector_.SetDone(id);
    }
    writes_.clear();

    const auto has_succeeded = [&](const std::set<std::string>& transfers, std::string_view event) {
      return std::ranges::any_of(
          transfers, [&](const std::string& id) { return ends.contains(std::string(event) + " " + id + " yes"); });
    };
    const bool is_uploaded = has_succeeded(uploads_, "OnUploadFinished");
    const bool is_downloaded = has_succeeded(downloads_, "OnDownloadFinished");
    if (!is_uploaded) uploads_.clear();
    ForgetTransfers();
    for (const auto id : settings_) {
      if (is_uploaded) in_data_set_.SetDone(id);
      const bool is_sent = std::ranges::find(device_.download, id) != device_.download.end() &&
                           !at_detector_.GetPossible(id).contains({});
      if (is_downloaded && is_sent && !is_told(get_label(id))) at_detector_.SetDone(id);
    }
  }

  void Look() {
    Judge();
    const auto held = GetValues(truth_.Read());
    const auto stored = MakeCom<TestDtm>();
    EXPECT_EQ(stored->Load(CreateMemoryStream(DtmInstance(dtm_, frame_).Save()).Get()), S_OK);
    const auto data_set = GetValues(*GetDataSet(*stored));
    EXPECT_EQ(GetDataSet(*dtm_)->SaveBytes(), GetDataSet(*stored)->SaveBytes());
    const auto shown = GetImage(*dtm_, kOnlineImage);
    for (const auto id : settings_) {
      const auto& value = held_.GetPrimitiveParameter(id);
      const auto name = ToUtf8(value.GetName());
      EXPECT_TRUE(at_detector_.GetPossible(id).contains(held.at(id)))
          << name << " is " << ToUtf8(value.GetEngineeringValue()) << " at the detector";
      EXPECT_TRUE(in_data_set_.GetPossible(id).contains(data_set.at(id)))
          << name << " is " << ToUtf8(GetDataSet(*stored)->GetPrimitiveParameter(id).GetEngineeringValue())
          << " in the data set";
      const auto& online = shown->GetPrimitiveParameter(id);
      EXPECT_TRUE(!online.IsUpToDate() || Copy(online.GetRawValue()) == held.at(id))
          << name << " shows " << ToUtf8(online.GetEngineeringValue());
    }
    at_detector_ = Expectation(held);
    in_data_set_ = Expectation(data_set);
  }

  Values GetValues(const CVirtualMemory& image) const {
    Values values;
    for (const auto id : settings_) {
      values[id] = image.IsMissing(id) ? Bytes() : Copy(image.GetPrimitiveParameter(id).GetRawValue());
    }
    return values;
  }

  static constexpr std::uint32_t kSteps = 750;  // about an hour
  static constexpr std::uint32_t kRarity = 300;
  static constexpr std::uint32_t kNoFaults = 1U << 30;

  const DeviceDescription& device_ = GetDetectorDescription();
  BadLink link_;
  const ComPtr<CommunicationChannel> line_ = MakeCom<CommunicationChannel>(link_);
  const ComPtr<Engineer> online_ = MakeCom<Engineer>();
  const ComPtr<Engineer> offline_ = MakeCom<Engineer>();
  std::vector<ParameterId> settings_;
  int started_methods_ = 0;

  Truth truth_{link_.detector};
  const CVirtualMemory& held_ = truth_.Read();
  Random random_{0};
  Values factory_;
  Expectation at_detector_;
  Expectation in_data_set_;
  std::map<ParameterId, std::vector<Bytes>> writes_;  // under way
  std::set<std::string> uploads_, downloads_;         // the same
  int last_transfer_ = 0;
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
      [&] { Transfer(uploads_, &IDtmOnlineParameter::UploadRequest); },
      [&] { Transfer(downloads_, &IDtmOnlineParameter::DownloadRequest); },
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
      [&] { link_.detector.SetWriteProtected(OneIn(4)); },
      [&] {
        if (OneIn(10)) Reopen();
      },
  };

  BeginWork();
  Random answers(GetSeed());
  online_->on_page = [&] {
    if (answers.Below(8) != 0) AnswerPage();
  };
  Clock::SetSpeed(200);
  Event never(Event::Reset::kManual);
  for (std::uint32_t step = 0; step < kSteps && !HasFailure(); ++step) {
    BeginStep(step);
    actions[Below(std::size(actions))]();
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
  Rest();
  EXPECT_TRUE(Ask(&IDtmOnlineParameter::UploadRequest, Bstr(u"last").Get(), nullptr));
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished last yes"));
  EXPECT_EQ(online_->ended_methods, started_methods_);
  Clock::SetSpeed(1);
}

}  // namespace dtm
