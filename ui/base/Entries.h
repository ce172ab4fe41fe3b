#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace dtm {

// What a user enters for one value, kept until he knows what became of the entry. An entry is meant for the value that
// the user saw when he began.
//
// An entry is sent with Return, or when the user goes on elsewhere in the control, or in a menu of the frame that needs
// the entry. All else of the frame, another window or a page in front only interrupt him: the 3 of 35 is no setpoint.
struct Entry {
  enum class State : std::uint8_t {
    kLooking,  // the user has a list open or a button down, and has changed nothing yet
    kBegun,    // the entry stands in its field, and the user may go on
    kSent,     // the DTM has taken the entry
    kRefused,  // the entry still stands in its field, to be corrected or sent again
    kGivenUp,  // the value stands in the field again, in place of the entry
  };

  std::uint32_t view_id = 0;
  std::u16string tag = {};        // of the control: the id of its parameter
  const void* control = nullptr;  // where the user types: the view may have two controls for this value
  std::u16string label = {};
  bool is_data_set_value = false;  // the control shows the stored data set, not the device
  bool is_locked = false;          // whether the field was locked when the user began to type
  std::u16string device = {};      // that told the value he saw
  std::u16string unit = {};
  std::u16string replaced = {};  // what stood in the field
  std::u16string typed = {};     // the entry, as the user reads it
  std::u16string value = {};     // the entry, as it is sent
  State state = State::kLooking;
  std::u16string reason = {};    // why the entry was refused or given up
  bool is_reason_known = false;  // to the user

  bool IsInField() const { return state == State::kBegun || state == State::kRefused; }
  // Returns the reason together with what the user typed, as he sees the value again by now. The reason comes first:
  // there may be little room at the field.
  std::u16string Explain() const;
  // The same for a place where he does not see the value, whose name comes first there.
  std::u16string ExplainAnywhere() const;
};

// The entries of a window. They are kept here, since the view of an entry may end before the entry.
class CEntries {
 public:
  // Returns the latest entry for this control. Null when there is none, or when the user knows that it has ended.
  std::shared_ptr<Entry> Find(std::uint32_t view_id, std::u16string_view tag) const;
  // Replaces the earlier entry for the same control.
  std::shared_ptr<Entry> Begin(Entry entry);
  void End(std::uint32_t view_id, std::u16string_view tag);
  void EndAll(std::uint32_t view_id);
  // Returns the entries that came to nothing, while the user does not know that yet.
  std::vector<std::shared_ptr<Entry>> GetLost() const;
  // Returns the first of them; null when there is none.
  std::shared_ptr<Entry> FindLost() const;
  // The user has seen what became of the entries in this view.
  void SetKnown(std::uint32_t view_id);

 private:
  std::vector<std::shared_ptr<Entry>> entries_;
};

}  // namespace dtm
