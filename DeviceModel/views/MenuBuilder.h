#pragma once

#include "DeviceModel/views/UIServiceBase.h"

namespace dtm {

// Describes the user interface from the device's menus. A view that the user may not see is left out as if it did not
// exist. An error in writing a description is logged, and the description lacks what could not be written.
class CMenuBuilder : public CUIServiceBase {
 public:
  CMenuBuilder(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services, const CParameters& parameters,
               std::span<const MethodDefinition> methods, std::span<const MenuTree> trees)
      : CUIServiceBase(interfaces, services, parameters, methods), trees_(trees) {}

  std::u16string GetLayoutDescription(UserRoles user, std::u16string_view control,
                                      std::int32_t image_key) const override;
  std::u16string GetLayoutDescription(UserRoles user, std::u16string_view control, std::int32_t image_key,
                                      std::uint32_t view) const override;
  std::u16string GetNavigationLayoutDescription(UserRoles user, std::u16string_view control,
                                                std::int32_t image_key) const override;

 private:
  const MenuTree* FindTree(std::u16string_view control) const;
  void AddFields(XmlNode parent, const MenuDefinition& menu, const CVirtualMemory& image) const;

  const std::span<const MenuTree> trees_;
};

}  // namespace dtm
