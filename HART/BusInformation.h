#pragma once

#include <atomic>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "foundation/data/StringObject.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// The address of a device on its bus, as it stands in parameter documents and in the stored data set. A new object
// counts as modified.
class CBusInformation : public IPersistence {
 public:
  CBusInformation() = default;
  CBusInformation(const CBusInformation& other) : access_(other.access_), is_modified_(other.IsModified()) {}
  CBusInformation& operator=(const CBusInformation& other) {
    access_ = other.access_;
    is_modified_ = other.IsModified();
    return *this;
  }

  // Raises an error for a text without an address.
  void SetValue(std::u16string_view value) override;
  std::u16string GetValue() const override { return Build().Xml(); }
  bool IsModified() const override { return is_modified_; }
  void ResetModified() override { is_modified_ = false; }

  // Reads the bus information from wherever it stands in the document, and then counts as modified. Returns false when
  // the document has no bus information of this kind. Raises an error when the document can't be read. In both cases
  // the address stays as it was.
  virtual bool Parse(std::u16string_view xml) = 0;
  virtual bool Equals(const CBusInformation& other) const = 0;
  // Makes an object of the same kind, without an address.
  virtual std::unique_ptr<CBusInformation> CreateEmpty() const = 0;
  // The bus information as an element, for another document.
  XmlNode GetClonedNode() const { return Build().Root(); }

 protected:
  struct Access {
    std::u16string read;
    std::u16string write;
  };
  using Attribute = std::pair<std::u16string_view, std::u16string_view>;

  virtual XmlDocument Build() const = 0;
  XmlDocument BuildElement(std::u16string_view kind, std::initializer_list<Attribute> attributes) const;
  static Access ReadAccess(const XmlNode& element);

  Access access_;                         // what the frame allows; empty when the frame does not tell
  std::atomic<bool> is_modified_ = true;  // may be read while another thread changes the rest
};

// The polling address of a HART device. The text of its errors tells the user that the address is invalid.
class CSlaveAddressInfo : public CBusInformation {
 public:
  // Raises an error when there is no address yet.
  std::uint8_t GetSlaveAddress() const;
  void SetSlaveAddress(std::uint8_t address);

  bool Parse(std::u16string_view xml) override;
  bool Equals(const CBusInformation& other) const override;
  std::unique_ptr<CBusInformation> CreateEmpty() const override { return std::make_unique<CSlaveAddressInfo>(); }

 private:
  XmlDocument Build() const override;

  std::u16string slave_address_;  // as it was written, such as 007; only its number counts
};

}  // namespace dtm
