#pragma once

#include "DeviceModel/views/UIServiceBase.h"

namespace dtm {

// Takes the description of the user interface from a layout file. The file has a `UILayoutDescription` for each
// control. The description without a `progId` serves all controls that have none of their own.
class CUIService : public CUIServiceBase {
 public:
  // When the file can't be read, the error is logged and told to the frame, and the service has no layouts.
  CUIService(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services, const CParameters& parameters,
             std::span<const MethodDefinition> methods, std::u16string_view layout_file);

  std::u16string GetLayoutDescription(UserRoles user, std::u16string_view control,
                                      std::int32_t image_key) const override;
  // The file only has layouts of whole controls, none of single views.
  std::u16string GetLayoutDescription(UserRoles, std::u16string_view, std::int32_t, std::uint32_t) const override {
    return u"<UILayoutDescription />";
  }

 private:
  struct Layout {
    std::optional<std::u16string> control;
    std::u16string xml;
  };
  const Layout* FindLayout(const std::optional<std::u16string>& control) const;

  std::vector<Layout> layouts_;
};

}  // namespace dtm
