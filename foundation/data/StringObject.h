#pragma once

#include <mutex>
#include <string>
#include <string_view>

namespace dtm {

// An item of the stored data set. The item's owner registers it. The data set stores the text of GetValue, and gives it
// to SetValue when it is loaded.
class IPersistence {
 public:
  virtual ~IPersistence() = default;

  // Called when the data set is loaded. The item is not modified afterwards.
  virtual void SetValue(std::u16string_view value) = 0;
  virtual std::u16string GetValue() const = 0;
  // Whether the item changed since it was last loaded or stored.
  virtual bool IsModified() const = 0;
  virtual void ResetModified() = 0;
};

// A text that is stored with the data set. A new object counts as modified. Safe to use from any thread.
class CStringObject : public IPersistence {
 public:
  void SetValue(std::u16string_view value) override {
    const std::lock_guard lock(mutex_);
    value_ = value;
    is_modified_ = false;
  }
  std::u16string GetValue() const override {
    const std::lock_guard lock(mutex_);
    return value_;
  }
  bool IsModified() const override {
    const std::lock_guard lock(mutex_);
    return is_modified_;
  }
  void ResetModified() override {
    const std::lock_guard lock(mutex_);
    is_modified_ = false;
  }

  // Sets the text. The object counts as modified only when the text is another one.
  void Update(std::u16string_view value) {
    const std::lock_guard lock(mutex_);
    if (value == value_) return;
    value_ = value;
    is_modified_ = true;
  }

 private:
  mutable std::mutex mutex_;  // guards the rest
  std::u16string value_;
  bool is_modified_ = true;
};

}  // namespace dtm
