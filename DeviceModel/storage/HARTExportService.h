#pragma once

#include <optional>
#include <vector>

#include "DeviceModel/parameters/Parameters.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// Shows parameters of the offline image to frames, as variables in the DTM's parameter document, and takes them back.
// The documents know the FDT prefixes for queries. Safe to use from any thread.
class CHARTExportService {
 public:
  // All arguments outlive the service.
  CHARTExportService(const CCommonServices& services, const CParameters& parameters)
      : services_(services), parameters_(parameters) {}

  // False when it is exported already. Not to be called while another thread uses the service.
  bool AddExportedParameter(ParameterId parameter);
  // Writes all exported parameters in the place of those that the document holds. What goes wrong is logged, and ends
  // the list there.
  void WriteExportedParameters(const XmlNode& document) const;
  // Applies the variables that may be written, and tells whether there was one. Raises for one that can't be, or that
  // comes while the image is not open, and then applies none.
  bool ReadExportedParameters(const XmlNode& document, bool is_open = true) const;

 private:
  struct Entry {
    ParameterId parameter;
    std::vector<std::uint8_t> value;
  };
  // None for a variable that may not be written.
  std::optional<Entry> ReadVariable(const XmlNode& variable) const;

  const CCommonServices& services_;
  const CParameters& parameters_;
  std::vector<ParameterId> exported_;
};

}  // namespace dtm
