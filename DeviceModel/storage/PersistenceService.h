#pragma once

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/parameters/Parameters.h"
#include "foundation/data/StringObject.h"

namespace dtm {

// The device model's part of the stored data set: the values of both images, as one XML text. The user learns of what
// goes wrong. Safe to use from any thread.
class CPersistenceService : public IPersistence {
 public:
  // All arguments outlive the service.
  CPersistenceService(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services,
                      const CParameters& parameters)
      : interfaces_(interfaces), services_(services), parameters_(parameters) {}

  // A text that does not hold all values of both images changes nothing, and raises an error.
  void SetValue(std::u16string_view value) override;
  // Raises what keeps the text from being written: no text is better than half of one.
  std::u16string GetValue() const override;
  // Whether the offline image changed.
  bool IsModified() const override { return parameters_.IsModified(kOfflineImage); }
  void ResetModified() override { parameters_.GetVirtualMemory(kOfflineImage)->ResetModified(); }

 private:
  void Report(std::u16string_view message, std::u16string_view text, std::u16string_view reason = {}) const;

  const CBaseLibraryInterfaces& interfaces_;
  const CCommonServices& services_;
  const CParameters& parameters_;
};

}  // namespace dtm
