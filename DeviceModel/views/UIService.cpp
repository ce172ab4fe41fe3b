#include "DeviceModel/views/UIService.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "platform/System.h"

namespace dtm {

CUIService::CUIService(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services,
                       const CParameters& parameters, std::span<const MethodDefinition> methods,
                       std::u16string_view layout_file)
    : CUIServiceBase(interfaces, services, parameters, methods) {
  try {
    const auto document =
        GetXMLLoader().LoadFromFile(interfaces.library_folder / ToPath(layout_file), Validation::kSchemas);
    for (const auto& layout : document.SelectAll(u"//UILayoutDescription")) {
      layouts_.push_back({layout.Attribute(u"progId"), layout.Xml()});
    }
  } catch (...) {
    const auto error = Caught(HERE);
    services.logger.Log(kLogError, error.GetErrorText(), error.GetDetails());
    interfaces.SignalError(u"Error Loading UI Description! DTM's User Interfaces won't work!");
  }
}

const CUIService::Layout* CUIService::FindLayout(const std::optional<std::u16string>& control) const {
  const auto layout = std::ranges::find(layouts_, control, &Layout::control);
  return layout != layouts_.end() ? &*layout : nullptr;
}

std::u16string CUIService::GetLayoutDescription(UserRoles, std::u16string_view control, std::int32_t) const {
  if (layouts_.empty()) {
    services_.logger.Log(kLogError,
                         u"Error in CUIService::GetLayoutDescription - there is no layout builder available");
  }
  const auto* layout = FindLayout(std::u16string(control));
  if (!layout) layout = FindLayout(std::nullopt);
  if (!layout) return u"<UILayoutDescription />";
  const auto document = XmlDocument::FromText(layout->xml);
  TranslateAttributeValues(document);
  return document.Xml();
}

}  // namespace dtm
