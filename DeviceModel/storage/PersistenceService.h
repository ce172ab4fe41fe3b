#pragma once

#include <map>
#include <string>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/parameters/Parameters.h"
#include "foundation/data/StringObject.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// The device model's part of the stored data set: the values of both images and what others store along, as one XML
// text. The user learns of what goes wrong. Safe to use from any thread.
class CPersistenceService : public IPersistence {
 public:
  // All arguments outlive the service.
  CPersistenceService(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services,
                      const CParameters& parameters)
      : interfaces_(interfaces), services_(services), parameters_(parameters) {}

  // Stores the item as well, from the next text on. The name is an XML name of its own; when it is taken, the earlier
  // item stays. Items are added before the data set is first used, and outlive it.
  void AddAdditionalData(IPersistence& item, std::u16string_view name) { additional_data_.emplace(name, &item); }
  // Null for an unknown name.
  IPersistence* GetAdditionalData(std::u16string_view name) const;

  // A text that is damaged or of another form changes no value, and raises an error. Values that an earlier version did
  // not have yet are missing afterwards, and an item that the text does not hold keeps its own.
  void SetValue(std::u16string_view value) override;
  // Raises what keeps the text from being written: no text is better than half of one.
  std::u16string GetValue() const override;
  // Whether the offline image or an item changed.
  bool IsModified() const override;
  void ResetModified() override;

 private:
  void TakeValues(const XmlDocument& document);
  void Report(std::u16string_view message, std::u16string_view text, std::u16string_view reason = {}) const;

  const CBaseLibraryInterfaces& interfaces_;
  const CCommonServices& services_;
  const CParameters& parameters_;
  std::map<std::u16string, IPersistence*, std::less<>> additional_data_;
};

}  // namespace dtm
