#pragma once

#include <atomic>

#include "DeviceModel/MethodDefinition.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/views/MenuDefinition.h"
#include "DeviceModel/views/ParameterDescriptionBuilder.h"

namespace dtm {

// Answers the user-interface controls: what to show, what stands in each field, and whether an entry is taken. A
// control is named by its ProgID, and the image key tells whose values it shows. Safe to use from any thread; each
// answer is made for its request alone. An unknown image key raises std::runtime_error.
class CUIServiceBase {
 public:
  // All arguments outlive the service.
  CUIServiceBase(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services,
                 const CParameters& parameters, std::span<const MethodDefinition> methods)
      : interfaces_(interfaces), services_(services), parameters_(parameters), methods_{methods, services.names} {}
  CUIServiceBase(const CUIServiceBase&) = delete;
  CUIServiceBase& operator=(const CUIServiceBase&) = delete;
  virtual ~CUIServiceBase() = default;

  // Without the method layer, no action runs.
  void SetOperations(IOperations* operations) { operations_ = operations; }
  // How old a value of the device may be before it counts as lost. A reading does so after 10 s at the latest.
  void SetMaxValueAge(std::chrono::seconds age) { max_value_age_ = age; }

  // The views that a user may open.
  virtual std::u16string GetLayoutDescription(UserRoles user, std::u16string_view control,
                                              std::int32_t image_key) const = 0;
  // The fields of one view.
  virtual std::u16string GetLayoutDescription(UserRoles user, std::u16string_view control, std::int32_t image_key,
                                              std::uint32_t view) const = 0;
  // The state of each view that a user may open; empty when the service knows none.
  virtual std::u16string GetNavigationLayoutDescription(UserRoles, std::u16string_view, std::int32_t) const {
    return {};
  }

  // The data of the controls that a `ListOfControls` document names, or of all controls of a view. A request that fails
  // is logged, and its answer has no data.
  std::u16string GetViewData(std::int32_t image_key, std::u16string_view controls) const;
  std::u16string GetViewData(UserRoles user, std::u16string_view control, std::int32_t image_key,
                             std::uint32_t view) const;
  std::u16string GetParameterDescription(std::int32_t image_key, ParameterId id, DescriptionType& type) const;

  // Gives the reason why an entry was refused, or an empty text. It raises nothing. An entry for the device waits until
  // it is written.
  std::u16string SetEngineeringValue(std::int32_t image_key, ParameterId id, std::u16string_view text);
  // Run the methods that belong before and after an edit, without keeping others from the images. Edits may follow in
  // the controls of a `ListOfControls` document, or in a view of a layout.
  void ExecutePreEditActions(std::int32_t image_key, std::u16string_view controls);
  void ExecutePreEditActions(std::int32_t image_key, std::u16string_view layout, std::uint32_t view);
  // False when a method failed, and for what has no value.
  bool ExecutePostEditActions(std::int32_t image_key, ParameterId id);

 protected:
  CParameterDescriptionBuilder Describe(const CVirtualMemory& image) const {
    return CParameterDescriptionBuilder(image, max_value_age_, interfaces_.library_folder);
  }

  const CBaseLibraryInterfaces& interfaces_;
  const CCommonServices& services_;
  const CParameters& parameters_;
  const MethodTable methods_;

 private:
  void AddControl(XmlNode view, std::u16string_view tag, const CParameterDescriptionBuilder& values,
                  bool is_enabled = true) const;
  void RunPreEditActions(std::int32_t image_key, const std::vector<XmlNode>& tags) const;
  const CPrimitiveParameter* FindValue(std::int32_t image_key, ParameterId id) const;

  IOperations* operations_ = nullptr;
  std::atomic<std::chrono::seconds> max_value_age_{std::chrono::seconds(10)};
};

}  // namespace dtm
