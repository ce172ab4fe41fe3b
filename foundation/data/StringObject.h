#pragma once

#include <string>
#include <string_view>

namespace dtm {

// An item of the stored data set. Its owner registers it; the data set asks for its text and gives it back.
class IPersistence {
 public:
  virtual ~IPersistence() = default;

  // The item was loaded: it is not modified afterwards.
  virtual void SetValue(std::u16string_view value) = 0;
  virtual std::u16string GetValue() const = 0;
  // Whether the item changed since it was last loaded or stored.
  virtual bool IsModified() const = 0;
  virtual void ResetModified() = 0;
};

// A text that is stored with the data set. A new one counts as modified.
class CStringObject : public IPersistence {
 public:
  void SetValue(std::u16string_view value) override {
    value_ = value;
    is_modified_ = false;
  }
  std::u16string GetValue() const override { return value_; }
  bool IsModified() const override { return is_modified_; }
  void ResetModified() override { is_modified_ = false; }

  // Only another text makes it modified.
  void Update(std::u16string_view value) {
    if (value == value_) return;
    value_ = value;
    is_modified_ = true;
  }

 private:
  std::u16string value_;
  bool is_modified_ = true;
};

}  // namespace dtm
