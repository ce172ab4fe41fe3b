#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace dtm {

// What a user enters for one value, until he knows what became of it. It is meant for what he saw when he began.
//
// It is sent with Return, or when he goes on elsewhere in the control. The frame, another window or a page in front
// only interrupt him: the 3 of 35 is no setpoint.
struct Entry {
  enum class State : std::uint8_t {
    kLooking,  // he has a list before him or a button down, and has changed nothing yet
    kBegun,    // stands in its field, and he may go on
    kSent,     // the DTM has taken it
    kRefused,  // still stands in its field, to be mended or sent again
    kGivenUp,  // the value stands in its place again
  };

  std::uint32_t view_id = 0;
  std::u16string tag = {};        // of the control: the id of its parameter
  const void* control = nullptr;  // where he types: the view may have two for this value
  std::u16string label = {};
  bool is_data_set_value = false;  // the control shows the stored data set, not the device
  bool is_locked = false;          // the field was, when the user began to type
  std::u16string device = {};      // see IUIController::GetDevice
  std::u16string unit = {};
  std::u16string replaced = {};  // what stood in the field
  std::u16string typed = {};     // as he reads it
  std::u16string value = {};     // as it is sent
  State state = State::kLooking;
  std::u16string reason = {};    // why it was refused or given up
  bool is_reason_known = false;  // to him

  bool IsInField() const { return state == State::kBegun || state == State::kRefused; }
  // Tells him which entry is meant, once he sees the value again.
  std::u16string Explain() const;
  // The same where he does not see it.
  std::u16string ExplainAnywhere() const { return label.empty() ? Explain() : label + u", " + Explain(); }
};

// The entries of a window. It keeps them, since the view of one may end first.
class CEntries {
 public:
  // The latest one for this control; null when there is none, or he knows that it has come to its end.
  std::shared_ptr<Entry> Find(std::uint32_t view_id, std::u16string_view tag) const;
  // Takes the place of the earlier one.
  std::shared_ptr<Entry> Begin(Entry entry);
  void End(std::uint32_t view_id, std::u16string_view tag);
  void EndAll(std::uint32_t view_id);
  // One that came to nothing, while he does not know it yet; null when there is none.
  std::shared_ptr<Entry> FindLost() const;
  // He learns what became of those in this view.
  void SetKnown(std::uint32_t view_id);

 private:
  std::vector<std::shared_ptr<Entry>> entries_;
};

}  // namespace dtm
