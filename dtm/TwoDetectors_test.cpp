#include <deque>
#include <map>
#include <set>

#include "DtmSpecific/DetectorDescription.h"
#include "dtm/Dtm_test.h"
#include "frame/DetectorTruth_test.h"

// Settings go between a data set and two detectors, which take each other's place on a bad line. Somebody stands at
// their panels, the frame saves whenever it likes, and some days end in the middle of a transfer. Whatever happens, no
// detector gets what its engineer has not sent to it knowingly, and no change that he has applied is lost.
//
// `dtm_test --gtest_filter=TwoDetectors.* --gtest_random_seed=7` makes another day of it.

namespace dtm {

namespace {

using Bytes = std::string;
using Values = std::map<ParameterId, Bytes>;
using Choices = std::map<ParameterId, std::set<Bytes>>;
using SensorTypes = std::array<int, 2>;

constexpr std::size_t kDetectors = 2;
constexpr std::uint32_t kFirstId = 5000;
constexpr int kNotKnown = -1;

// The values of these settings are made for one type of sensor.
constexpr ParameterId kOfSensor[2][5] = {{ids::VAR_warnSetpoint_1, ids::VAR_alarmSetpoint_1, ids::VAR_gasTable_1,
                                          ids::VAR_spanValue_1, ids::VAR_fullScaleValue_1},
                                         {ids::VAR_warnSetpoint_2, ids::VAR_alarmSetpoint_2, ids::VAR_gasTable_2,
                                          ids::VAR_spanValue_2, ids::VAR_fullScaleValue_2}};

// A detector at some moment, with the number of changes that had been made at its panel by then.
struct Sight {
  std::size_t detector = 0;
  int panel_changes = 0;
};

// What the engineer who sends a data set knows of the detectors.
struct Knowledge {
  bool Covers(const Sight& sight) const {
    return sights.empty() || std::ranges::any_of(sights, [&](const Sight& known) {
             return known.detector == sight.detector && known.panel_changes >= sight.panel_changes;
           });
  }
  // The engineer may know these sights instead.
  void Allow(const std::vector<Sight>& others) {
    if (others.empty()) sights.clear();
    Add(others);
  }
  void Add(const std::vector<Sight>& others) {
    if (!sights.empty()) sights.insert(sights.end(), others.begin(), others.end());
  }

  std::vector<Sight> sights;                     // empty before the data set has met a detector: then it may go to any
  SensorTypes sensors = {kNotKnown, kNotKnown};  // the sensors for which the values were made
};

// One detector at a time answers here, and only when its address was asked for. Nothing may be written to a detector
// that the engineer does not know, unless he was asked.
class Place : public IHartDevice {
 public:
  Place() {
    for (std::uint32_t i = 0; i < kDetectors; ++i) detectors[i].SetDeviceId(kFirstId + i);
  }

  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    constexpr std::uint32_t kRarity = 400;  // of each fault
    const std::lock_guard lock(mutex);
    if (--exchanges_to_event == 0) event();
    if (command == 0) address_ = present;
    const auto fault = random_.Below(kRarity);
    // From a lost telegram until the detector tells its changes, one at the panel can pass for the engineer's own.
    has_lost_ = has_lost_ || (fault < 5 && fault != 2);
    if (has_lost_ && panel_changes[present] != told_changes_) unclear.push_back({present, panel_changes[present]});
    if (address_ != present || fault == 0) return std::nullopt;
    if (fault == 1) return HartAnswer{0x88, 0, {}};  // the request arrived damaged
    if (fault == 2) return HartAnswer{32, 0, {}};
    if (command == 0 && !sight) sight = latest_sight = {present, panel_changes[present]};
    const auto* transaction = GetDetectorCommands().FindTransaction(command, 0);
    if (transaction && transaction->use == TransactionDefinition::Use::kWrites) TakeWrite(command, data);
    auto answer = detectors[present].Exchange(command, data);
    if (fault == 3) return std::nullopt;
    if (command == 0) {
      told_changes_ = panel_changes[present];
      has_lost_ = false;
    }
    if (fault == 4) answer->data.resize(random_.Below(static_cast<std::uint32_t>(answer->data.size()) + 1));
    if (command == 129 && answer->data.size() > 2) {
      answer->data[2] = static_cast<std::uint8_t>(sensors[present].at(answer->data[0]));
    }
    return answer;
  }

  std::mutex mutex;  // guards the rest
  std::array<SimulatedDetector, kDetectors> detectors;
  std::array<SensorTypes, kDetectors> sensors = {};
  std::array<int, kDetectors> panel_changes = {};
  std::size_t present = 0;
  std::function<void()> event;
  int exchanges_to_event = 0;

  Knowledge known;
  std::optional<Sight> sight;  // the detector, as it was when the transfer began
  Sight latest_sight = {};     // the same, also when it has ended: a question may come late
  std::vector<Sight> unclear;  // the engineer may not be asked about these
  std::set<std::size_t> written;
  bool has_agreed = false;  // the engineer, to a question about this transfer

 private:
  void TakeWrite(std::uint16_t command, std::span<const std::uint8_t> data) {
    if (command == 181 && data[1] == 0 && !has_agreed) {
      const auto is_on = detectors[present].Exchange(161, data.first(1))->data.at(1);
      EXPECT_FALSE(is_on) << "a sensor is switched off unasked";
    }
    EXPECT_TRUE(sight && sight->detector == present) << "it has taken the place of another one";
    EXPECT_TRUE(sight && known.Covers(*sight)) << "nobody was asked";
    if (sight) known.sights = {*sight};
    written.insert(present);
  }

  std::size_t address_ = 0;
  int told_changes_ = 0;
  bool has_lost_ = false;
  Random random_{static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed))};
};

class TwoDetectors : public DtmTest {
 protected:
  TwoDetectors() {
    BringIntoService(line_);
    for (const auto id : GetDetectorDescription().upload) {
      if (GetDetectorDescription().selector.HasWriteCommand(id) && !kMoving.contains(id)) settings_.push_back(id);
    }
    for (std::size_t i = 0; i < kDetectors; ++i) held_[i] = GetValues(truths_[i].Read());
    NoteDataSet();
    frame_->Set("SaveRequest", {.meanwhile = [this] { Perhaps(2, &TwoDetectors::Save); }});
    frame_->Set("OnParameterChanged", {.meanwhile = [this] { Perhaps(4, &TwoDetectors::Save); }});
    frame_->Set("OnProgress", {.meanwhile = [this] {
                  Perhaps(100, &TwoDetectors::Save);
                  Perhaps(100, &TwoDetectors::Edit);
                  Perhaps(200, &TwoDetectors::Cancel);
                  Perhaps(200, &TwoDetectors::LoseLock);
                }});
  }

  ~TwoDetectors() override { EndDtm(); }

  void ChangeThings() {
    Perhaps(10, &TwoDetectors::LoseLock);
    Perhaps(2, &TwoDetectors::Edit);
    Ask(&IFdtEvents::OnUnlockDataSet, nullptr, nullptr);
    Perhaps(4, &TwoDetectors::Save);
    if (Below(8) == 0) place_.present = Below(kDetectors);
    if (Below(8) == 0) place_.sensors[Below(kDetectors)][Below(2)] = static_cast<int>(Below(3));
    if (Below(4) == 0) UsePanel(Below(kDetectors), Below(1000));
  }

  void Transfer() {
    is_uploading_ = Below(3) == 0;
    {
      const std::lock_guard lock(place_.mutex);
      place_.event = ChooseEvent();
      place_.exchanges_to_event = static_cast<int>(Below(100)) + 1;
    }
    AnswerQuestions(Below(8));
    Ask(is_uploading_ ? &IDtmOnlineParameter::UploadRequest : &IDtmOnlineParameter::DownloadRequest, Bstr(u"1").Get(),
        nullptr);
    if (Below(20) == 0) {
      Event never(Event::Reset::kManual);
      Wait::For(never, Clock::milliseconds(Below(20000)), Pump::kMessages);
      return Reopen();
    }
    FinishTransfers();
    Look();
  }

  std::set<std::string> happened_;

 private:
  std::uint32_t Below(std::size_t limit) { return random_.Below(static_cast<std::uint32_t>(limit)); }
  void Perhaps(std::size_t rarity, void (TwoDetectors::*act)()) {
    if (dtm_ && Below(rarity) == 0) (this->*act)();
  }
  template <typename Operation, typename... Arguments>
  void Ask(Operation operation, Arguments... arguments) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    std::invoke(operation, *dtm_, arguments..., &accepted);
  }

  static LockedImage GetOffline(TestDtm& dtm) {
    return dtm.GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
  }
  // A missing value is empty.
  Values GetValues(const CVirtualMemory& image) const {
    Values values;
    for (const auto id : settings_) {
      const auto bytes = image.GetPrimitiveParameter(id).GetRawValue();
      values[id] = image.IsMissing(id) ? Bytes() : Bytes(bytes.begin(), bytes.end());
    }
    return values;
  }
  void NoteDataSet() {
    for (const auto& [id, value] : GetValues(*GetOffline(*dtm_))) data_set_[id].insert(value);
  }

  void Save() {
    stored_ = DtmInstance(dtm_, frame_).Save();
    // Nobody knows whether the image is from before or after the transfer.
    const std::lock_guard lock(place_.mutex);
    stored_known_ = known_at_rest_;
    stored_known_.Allow(place_.known.sights);
    if (place_.sight) stored_known_.Allow({*place_.sight});
    if (!is_uploading_) stored_known_.Add(place_.unclear);
    if (is_uploading_) stored_known_.sensors = {kNotKnown, kNotKnown};
  }
  void Edit() {
    for (int i = 0; i < 3; ++i) {
      const auto id = settings_[Below(settings_.size())];
      if (id == ids::polling_address) continue;  // the frame sets it
      const auto text = TypeValue(GetOffline(*dtm_)->GetPrimitiveParameter(id), random_);
      dtm_->SetParameterValue(1, id, Bstr(text).Get(), nullptr);
    }
    for (const auto action : {EditAction::kApply, EditAction::kDiscard}) {
      Ask(&IParameterAccess::ManageEditSession, 1, static_cast<std::int32_t>(action), nullptr);
    }
    NoteDataSet();
  }
  void Cancel() { Ask(&IDtmOnlineParameter::CancelAction, Bstr(u"1").Get()); }
  // Somebody else has the data set.
  void LoseLock() { dtm_->OnLockDataSet(nullptr, nullptr); }

  void AnswerQuestions(std::uint32_t choice) {
    const char16_t* answers[] = {u"", u"<FDT resultMessage='buttonNo'/>", u"<FDT resultMessage='buttonYes'/>"};
    const auto answer = std::min(choice, 2U);
    const auto note = [this, answer] {
      const std::lock_guard lock(place_.mutex);
      asked_about_.push_back(kFirstId + place_.latest_sight.detector);
      if (answer == 2) place_.known.Allow({place_.latest_sight});
      place_.has_agreed = answer == 2;
      place_.sight.reset();
    };
    frame_->Set("UserDialog", {.answer = answers[answer], .meanwhile = note});
  }

  // Somebody changes settings of a detector.
  void UsePanel(std::size_t detector, std::uint32_t seed) {
    Random random(seed);
    auto& changed = place_.detectors[detector];
    const auto choose = [&](std::uint32_t count) { return static_cast<std::uint8_t>(random.Below(count)); };
    if (choose(4) == 0) changed.ChangeUnit();
    if (choose(4) == 0) changed.Exchange(185, std::vector<std::uint8_t>{choose(9)});
    changed.Exchange(136, std::vector<std::uint8_t>{choose(2), choose(2), 0x41, choose(200), 0, 0});
    ++place_.panel_changes[detector];
    for (const auto& [id, value] : GetValues(truths_[detector].Read())) set_at_panel_[detector][id].insert(value);
  }
  // Returns something that is to happen between two exchanges.
  std::function<void()> ChooseEvent() {
    const auto detector = Below(kDetectors);
    const auto seed = Below(1000);
    const std::function<void()> events[] = {
        [=, this] { place_.present = detector; },
        [=, this] { UsePanel(detector, seed); },
        [this] { line_->LoseConnection(); },
        [] {},
    };
    return events[Below(std::size(events))];
  }

  // The frame ends, and goes on with what it has saved.
  void Reopen() {
    const auto watched = Watch();
    dtm_.Reset();
    WaitForEndOf(watched);
    Look();
    dtm_ = MakeCom<TestDtm>();
    DtmInstance next(dtm_, frame_);
    stored_.empty() ? next.SetUp() : next.Load(stored_);
    next.Connect(line_.Get());
    place_.known = known_at_rest_ = stored_known_;
    data_set_.clear();
    NoteDataSet();
  }

  // To be called when all has come to rest.
  void Look() {
    for (const auto& line : frame_->TakeLines()) {
      if (line.starts_with("UserDialog")) {
        happened_.insert("asked");
        EXPECT_THAT(line, testing::HasSubstr("device id " + std::to_string(asked_about_.front())));
        asked_about_.pop_front();
      }
      if (line.find("Finished") != line.npos) happened_.insert(line);
      if (line == "OnUploadFinished 1 yes") TakeUpload();
    }
    for (std::size_t i = 0; i < kDetectors; ++i) CheckDetector(i);
    place_.written.clear();
    place_.sight.reset();
    place_.has_agreed = false;
    if (!is_uploading_) place_.known.Add(place_.unclear);
    place_.unclear.clear();
    known_at_rest_ = place_.known;
    is_uploading_ = false;
    if (!dtm_) return;
    data_set_.clear();
    NoteDataSet();
    if (dtm_->IsDirty() == S_FALSE) CheckStored();
  }
  void TakeUpload() {
    const auto before = place_.known.sensors, now = place_.sensors[place_.latest_sight.detector];
    place_.known = {{place_.latest_sight}, now};
    if (!dtm_) return;
    for (std::size_t i = 0; i < 2; ++i) {
      const auto type = GetDetectorDescription().sensors[i].sensor_type;
      const auto image = GetOffline(*dtm_);
      const auto stored = static_cast<int>(image->GetPrimitiveParameter(type).GetValueWrapper().GetUInt32() & 0xFF);
      place_.known.sensors[i] = image->IsMissing(type) ? kNotKnown : stored;
      if (image->IsMissing(type) || stored == now[i]) continue;
      EXPECT_TRUE(stored == before[i] || before[i] == kNotKnown) << "only an earlier upload can have brought this type";
    }
  }
  bool MayGet(std::size_t detector, ParameterId id) const {
    if (!place_.written.contains(detector)) return false;
    for (std::size_t i = 0; i < 2; ++i) {
      const bool is_of_sensor = std::ranges::find(kOfSensor[i], id) != std::end(kOfSensor[i]);
      const auto type = place_.known.sensors[i];
      if (is_of_sensor && type != kNotKnown && type != place_.sensors[detector][i]) return false;
    }
    return true;
  }
  void CheckDetector(std::size_t detector) {
    const auto& image = truths_[detector].Read();
    const auto held = GetValues(image);
    for (const auto& [id, value] : held) {
      EXPECT_TRUE(value == held_[detector][id] || set_at_panel_[detector][id].contains(value) ||
                  (MayGet(detector, id) && data_set_[id].contains(value)))
          << ToUtf8(image.GetPrimitiveParameter(id).GetName()) << " at detector " << detector;
    }
    held_[detector] = held;
    set_at_panel_[detector].clear();
  }
  void CheckStored() {
    happened_.insert("saved");
    const auto copy = MakeCom<TestDtm>();
    EXPECT_EQ(copy->Load(CreateMemoryStream(stored_).Get()), S_OK);
    const auto get_values = [this](TestDtm& dtm) {
      auto values = GetValues(*GetOffline(dtm));
      values.erase(ids::polling_address);  // it is stored beside them
      return values;
    };
    EXPECT_EQ(get_values(*copy), get_values(*dtm_));
    EXPECT_EQ(copy->GetCore()->GetTag().GetValue(), Core().GetTag().GetValue());
  }

  Place place_;
  const ComPtr<CommunicationChannel> line_ = MakeCom<CommunicationChannel>(place_);
  std::array<Truth, kDetectors> truths_{Truth(place_.detectors[0]), Truth(place_.detectors[1])};
  Random random_{static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed))};
  std::vector<ParameterId> settings_;
  bool is_uploading_ = false;
  std::deque<std::size_t> asked_about_;  // device ids
  DataSet stored_;
  Knowledge known_at_rest_, stored_known_;
  // What was seen or set since the last look.
  std::array<Values, kDetectors> held_;
  std::array<Choices, kDetectors> set_at_panel_;
  Choices data_set_;
};

}  // namespace

TEST_F(TwoDetectors, GetOnlyWhatWasSentKnowingly) {
  SCOPED_TRACE("--gtest_random_seed=" + std::to_string(testing::GTEST_FLAG(random_seed)));
  const auto another = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  const LogCapture log(0);
  Clock::SetSpeed(1000);
  for (int transfer = 0; transfer < 200 && !HasFailure(); ++transfer) {
    SCOPED_TRACE(transfer);
    ChangeThings();
    Transfer();
  }
  Clock::SetSpeed(1);
  EXPECT_EQ(happened_.size(), 6) << "both kinds of transfers end in both ways";
}

}  // namespace dtm
