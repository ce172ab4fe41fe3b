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

// A value in its printed form.
struct DocumentVariable {
  std::u16string label;
  std::u16string display = {};
  std::optional<ErrorLevel> status = {};
  std::u16string unit = {};  // may be empty
  std::vector<RangeText> ranges = {};
};

// The document that a frame prints: lists within lists. In each list, the nested lists stand before the variables.
class CDocumentation {
 public:
  // The document begins with its outermost list, which is then the present list.
  CDocumentation(std::u16string_view title, const VersionInformation& version, std::u16string_view list_name);

  // Begins a list within the present list. The new list becomes the present one.
  void PushVariableList(std::u16string_view name);
  // Ends the present list and goes on with the list around it. Without effect in the outermost list.
  void PopVariableList();
  void AddDocumentVariable(const DocumentVariable& variable);

  std::u16string GetXML() const { return document_.XmlWithDeclaration(); }

 private:
  XmlDocument document_;
  XmlNode list_;
};

}  // namespace dtm
