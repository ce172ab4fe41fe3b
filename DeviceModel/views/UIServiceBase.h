#pragma once

#include <atomic>

#include "DeviceModel/MethodDefinition.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/views/MenuDefinition.h"
#include "DeviceModel/views/ParameterDescriptionBuilder.h"
#include "foundation/ControlContract.h"

namespace dtm {

// The unit and the device that a user saw at a value, as the documents for views name them.
struct SeenValue {
  std::u16string_view unit;
  std::u16string_view device;
};

// Answers the user-interface controls: what to show, what stands in each field, and whether an entry is taken.
// `control` is the ProgID of a control, and `image_key` tells from which image its values come. Safe to use from any
// thread. Each document is made for its request alone. An unknown image key raises std::runtime_error.
class CUIServiceBase {
 public:
  // All arguments must outlive the service.
  CUIServiceBase(const CBaseLibraryInterfaces& interfaces, const CCommonServices& services,
                 const CParameters& parameters, std::span<const MethodDefinition> methods)
      : interfaces_(interfaces), services_(services), parameters_(parameters), methods_{methods, services.names} {}
  CUIServiceBase(const CUIServiceBase&) = delete;
  CUIServiceBase& operator=(const CUIServiceBase&) = delete;
  virtual ~CUIServiceBase() = default;

  // Sets the method layer, which runs the edit actions. Without it, no action runs.
  void SetOperations(IOperations* operations) { operations_ = operations; }
  // Sets the age from which a value of the device counts as not available. For a reading, this age is never more than
  // kOldestReading.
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

  // Returns the data of the controls that a `ListOfControls` document names, or of all controls of a view. An error is
  // logged, and the document then has no data.
  std::u16string GetViewData(std::int32_t image_key, std::u16string_view controls) const;
  std::u16string GetViewData(UserRoles user, std::u16string_view control, std::int32_t image_key,
                             std::uint32_t view) const;
  std::u16string GetParameterDescription(std::int32_t image_key, ParameterId id, DescriptionType& type) const;

  // Takes what a user typed into a field. Returns the reason when the entry is refused, and an empty text otherwise.
  // Raises nothing. An entry for the device waits until it is written to the device, unless the value is a selection.
  // With `seen`, the entry is refused when the value has another unit by now, or another device answers.
  std::u16string SetEngineeringValue(std::int32_t image_key, ParameterId id, std::u16string_view text,
                                     const std::optional<SeenValue>& seen = {});
  // Tells a user who has typed the very value that he saw what is different at the device by now: its value, its unit,
  // or the device itself. Empty when nothing is.
  std::u16string FindDifference(ParameterId id, std::u16string_view text, const SeenValue& seen) const;
  // Run the methods that belong before an edit, without keeping other threads from the images. The edit may follow in
  // any of the controls of a `ListOfControls` document, or of a layout's view.
  void ExecutePreEditActions(std::int32_t image_key, std::u16string_view controls);
  void ExecutePreEditActions(std::int32_t image_key, std::u16string_view layout, std::uint32_t view);
  // Runs the methods that belong after an edit, likewise without keeping other threads from the images. Returns false
  // when a method failed, and for an id that is no value.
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
  std::atomic<std::chrono::seconds> max_value_age_{kOldestReading};
};

}  // namespace dtm
