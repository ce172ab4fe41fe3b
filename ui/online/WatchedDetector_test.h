#pragma once

#include <algorithm>
#include <atomic>
#include <map>

#include "frame/DetectorTruth_test.h"

namespace dtm {

// A detector at the end of a slow link, which holds each write against what the user of the window has chosen. Between
// two telegrams, somebody else can change values at the detector's panel.
class WatchedDetector : public IHartDevice {
 public:
  using Bytes = std::vector<std::uint8_t>;

  struct Choice {
    Bytes value;
    std::string text;
    std::string unit;         // that the user saw
    bool is_settled = false;  // the detector has had the value, or the user knows that it has not
    bool is_written = false;
  };

  WatchedDetector() { Look(Place::kPanel); }

  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    const std::lock_guard lock(mutex_);
    if (is_gone) return std::nullopt;
    const bool is_always_answered = command < 10 || command == 48;
    if (!is_always_answered && busy_requests > 0) return --busy_requests, HartAnswer{32, 0, {}};
    last_command_ = command;
    detector_.SetLinkSpeed(kLinkSpeed);
    auto answer = detector_.Exchange(command, data);
    detector_.SetLinkSpeed(0);
    using enum TransactionDefinition::Use;
    const auto* transaction = GetDetectorCommands().FindTransaction(command, 0);
    const bool only_reads = !transaction || transaction->use == kReads || transaction->use == kReadsSelected;
    if (!only_reads) Look(Place::kWindow);
    if (answer && command != 0) ++sound_answers;
    if (answer && loses_data.exchange(false)) {
      answer->data.clear();
      sound_answers = 0;
    }
    return answer;
  }

  // The user of the window has chosen a value, and is about to send it.
  void Choose(ParameterId id, Choice choice) {
    const std::lock_guard lock(mutex_);
    auto& value = values_[id];
    value.journal += ", chosen " + choice.text + " " + choice.unit;
    value.choices.push_back(std::move(choice));
    Settle(id, value);
  }
  // The user reads something about this value, which is not as he wanted.
  void Tell(ParameterId id) {
    const std::lock_guard lock(mutex_);
    auto& value = values_[id];
    if (value.choices.empty() || value.choices.back().is_settled) return;
    value.choices.back().is_settled = true;
    value.journal += ", told";
    ++told_;
  }
  // Whether the detector has had the last choice, or the user was told.
  bool IsSettled(ParameterId id) {
    const std::lock_guard lock(mutex_);
    const auto& choices = values_[id].choices;
    return choices.empty() || choices.back().is_settled;
  }
  std::string GetJournal(ParameterId id) {
    const std::lock_guard lock(mutex_);
    return values_[id].journal;
  }
  void ForgetChoices() {
    const std::lock_guard lock(mutex_);
    for (auto& [id, value] : values_) value.choices.clear();
  }
  int CountTold() const { return told_; }

  // At the panel.
  void Set(ParameterId id, std::u16string_view text) {
    Change([&] { truth_.Set(id, text); });
  }
  void ChangeUnit() {
    Change([&] { detector_.ChangeUnit(); });
  }
  void SetWriteProtected(bool is_protected) {
    const std::lock_guard lock(mutex_);
    detector_.SetWriteProtected(is_protected);
  }

  std::atomic<bool> is_gone = false;
  std::atomic<int> busy_requests = 0;    // that are refused
  std::atomic<bool> loses_data = false;  // of the next answer
  std::atomic<int> sound_answers = 0;    // in a row, to what is asked only of a detector that has been found

 private:
  static constexpr int kLinkSpeed = 1200;

  enum class Place { kWindow, kPanel };
  struct Value {
    Bytes held;
    std::vector<Choice> choices;  // the latest one last
    std::string journal;
  };

  // Before it writes, the DTM asks with command 0 whether a setting has changed. Nobody can notice a change after that.
  template <typename Action>
  void Change(Action action) {
    const std::lock_guard lock(mutex_);
    if (last_command_ == 0) return;
    action();
    Look(Place::kPanel);
  }

  // Finds what has been changed there.
  void Look(Place place) {
    const auto& image = truth_.Read();
    for (const auto id : image.GetReadableIds()) {
      if (kMoving.contains(id) || !GetDetectorDescription().selector.HasWriteCommand(id)) continue;
      const auto& parameter = image.GetPrimitiveParameter(id);
      const auto raw = parameter.GetRawValue();
      auto& value = values_[id];
      Bytes before(raw.begin(), raw.end());
      std::swap(value.held, before);
      if (value.held != before) {
        const bool is_written = place == Place::kWindow;
        value.journal += (is_written ? ", written " : ", at the panel ") + ToUtf8(parameter.GetEngineeringValue());
        if (is_written) JudgeWrite(id, value);
      }
      Settle(id, value);
    }
  }

  void JudgeWrite(ParameterId id, Value& value) const {
    const auto choice = std::ranges::find_if(
        value.choices, [&](const auto& chosen) { return chosen.value == value.held && !chosen.is_written; });
    if (choice == value.choices.end()) {
      ADD_FAILURE() << "nobody chose that: " << ToUtf8(truth_.GetImage().GetPrimitiveParameter(id).GetName())
                    << value.journal;
      return;
    }
    choice->is_written = true;
    value.choices.erase(value.choices.begin(), choice);  // what was chosen before may not come later
  }

  void Settle(ParameterId id, Value& value) const {
    for (auto& choice : value.choices) {
      choice.is_settled |= choice.value == value.held && HasUnit(id, choice.unit);
    }
  }
  // Only the unit of the first sensor changes.
  bool HasUnit(ParameterId id, const std::string& unit) const {
    constexpr std::uint32_t kPercentByVolume = 57;
    const auto& image = truth_.GetImage();
    if (image.GetPrimitiveParameter(id).Attributes().unit_parameter != ids::VAR_sensorUnits_1) return true;
    const auto now = image.GetPrimitiveParameter(ids::VAR_sensorUnits_1).GetValueWrapper().GetUInt32();
    return (now == kPercentByVolume) == (unit == "%");
  }

  std::mutex mutex_;  // held while a telegram travels
  SimulatedDetector detector_;
  Truth truth_{detector_};
  std::map<ParameterId, Value> values_;
  std::uint16_t last_command_ = 0;
  int told_ = 0;
};

}  // namespace dtm
