#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/parameters/NumericParameter.h"
#include "foundation/documents/FdtEnumerations.h"
#include "foundation/documents/VersionInformation.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// A value as it is printed.
struct DocumentVariable {
  std::u16string label;
  std::u16string display = {};
  std::optional<ErrorLevel> status = {};
  std::u16string unit = {};  // may be empty
  std::vector<RangeText> ranges = {};
};

// The document that a frame prints: lists within lists, each with its variables behind its nested lists.
class CDocumentation {
 public:
  // Begins with the outermost list.
  CDocumentation(std::u16string_view title, const VersionInformation& version, std::u16string_view list_name);

  // Begins a list within the present one, and goes on with it.
  void PushVariableList(std::u16string_view name);
  // Goes on with the list around the present one. The outermost stays.
  void PopVariableList();
  void AddDocumentVariable(const DocumentVariable& variable);

  std::u16string GetXML() const { return document_.XmlWithDeclaration(); }

 private:
  XmlDocument document_;
  XmlNode list_;
};

}  // namespace dtm
