#pragma once

#include <map>
#include <string>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/parameters/Parameters.h"
#include "foundation/data/StringObject.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// The device model's part of the stored data set, as one XML text: the values of both images, and additional items. The
// user is told of errors. Safe to use from any thread.
class CPersistenceService : public IPersistence {
 public:
  // All arguments outlive the service.
  CPersistenceService(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services,
                      const CParameters& parameters)
      : interfaces_(interfaces), services_(services), parameters_(parameters) {}

  // Stores `item` along with the values, from the next GetValue on. `name` becomes the name of an XML element, which no
  // other part of the text may have. When an earlier item has the same name, `item` is ignored. Items are added before
  // the data set is first used, and must outlive the service.
  void AddAdditionalData(IPersistence& item, std::u16string_view name) { additional_data_.emplace(name, &item); }
  // Null for an unknown name.
  IPersistence* GetAdditionalData(std::u16string_view name) const;

  // A text that is damaged or of another form raises an error and changes no value. Values that an earlier version did
  // not store are missing afterwards. An item that the text does not hold keeps its value.
  void SetValue(std::u16string_view value) override;
  // Raises every error that occurs while the text is written: no text is better than half a text.
  std::u16string GetValue() const override;
  // Whether the offline image or an item has changed.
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
