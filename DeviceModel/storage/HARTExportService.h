#pragma once

#include <optional>
#include <vector>

#include "DeviceModel/parameters/Parameters.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// Shows parameters of the offline image to frames, as variables in the DTM's parameter document, and takes changed
// variables back. The documents must know the FDT prefixes for queries. Safe to use from any thread.
class CHARTExportService {
 public:
  // All arguments outlive the service.
  CHARTExportService(const CCommonServices& services, const CParameters& parameters)
      : services_(services), parameters_(parameters) {}

  // Returns false when the parameter is already exported. Not to be called while another thread uses the service.
  bool AddExportedParameter(ParameterId parameter);
  // Replaces the variables of the document by all exported parameters. An error is logged and ends the list at that
  // parameter.
  void WriteExportedParameters(const XmlNode& document) const;
  // Takes the variables that may be written into the offline image, and returns whether there was such a variable.
  // Raises an error and takes nothing when a variable has no possible value, and when there are such variables although
  // the offline image is not open for changes.
  bool ReadExportedParameters(const XmlNode& document, bool is_open = true) const;

 private:
  struct Entry {
    ParameterId parameter;
    std::vector<std::uint8_t> value;
  };
  // Returns nothing for a variable that may not be written.
  std::optional<Entry> ReadVariable(const XmlNode& variable) const;

  const CCommonServices& services_;
  const CParameters& parameters_;
  std::vector<ParameterId> exported_;
};

}  // namespace dtm
