#include "dtm/documents/DTMInformationDocument.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"

namespace dtm {

CDTMInformationDocument::CDTMInformationDocument(XmlDocument information) : document_(std::move(information)) {
  document_.SetSelectionNamespaces(kFdtPrefixes);
  TranslateAttributeValues(document_);
}

std::vector<CDeviceType> CDTMInformationDocument::GetDeviceTypes() const {
  std::vector<CDeviceType> types;
  for (const auto& element : document_.SelectAll(u"//DtmDeviceTypes/fdt:DtmDeviceType")) types.emplace_back(element);
  return types;
}

bool CDTMInformationDocument::HasDeviceType(std::u16string_view name) const {
  return std::ranges::any_of(GetDeviceTypes(), [&](const auto& type) { return type.GetVersionInfo().name == name; });
}

}  // namespace dtm
