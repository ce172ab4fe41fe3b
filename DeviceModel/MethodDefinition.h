#pragma once

#include <span>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "DeviceModel/CommonServices.h"

namespace dtm {

class CMethodRun;

// A method of the device: what it does, and what its button shows. Texts are language keys.
struct MethodDefinition {
  MethodId id;
  std::u16string_view name;
  std::u16string_view label;
  std::u16string_view help = {};
  void (*body)(CMethodRun&) = nullptr;  // without one, the method ends after its first page
  std::uint32_t subject = 0;            // what it is about, for methods that share a body
  bool has_start_page = true;           // tells what it is for, before it does anything
  bool has_own_image = false;           // its body works on a copy of the online image, which ends with it
  std::u16string_view icon = {};        // the key of a picture's path
  std::u16string_view button_text = {};
  bool has_button = true;
  bool needs_lock = true;  // one that only ends what was begun runs also while somebody else has the data set
};

// A value that the texts of methods may name, as "%{mode}", and what shows as long as no method has set it.
struct MethodValue {
  std::u16string_view name;
  std::u16string_view initial = u"0";
};

// The methods of a device by the names that menus and controls use.
struct MethodTable {
  // Null for the name of something else. Raises error 512 for a name that nothing has.
  const MethodDefinition* GetMethodByName(std::u16string_view name) const;

  std::span<const MethodDefinition> methods;
  const CLookupService& names;
};

}  // namespace dtm
