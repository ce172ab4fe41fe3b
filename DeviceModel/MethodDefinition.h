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
  void (*body)(CMethodRun&) = nullptr;  // if null, the method ends after its first page
  std::uint32_t subject = 0;            // tells methods that share a body apart, such as by their sensor
  bool has_start_page = true;           // the first page tells what the method is for, before it does anything
  bool has_own_image = false;           // the body works on a copy of the online image, which ends with it
  std::u16string_view icon = {};        // the key of a picture's path
  std::u16string_view button_text = {};
  bool has_button = true;
  // The method only ends what others have begun. So it runs also while somebody else has locked the data set, and with
  // a text that names an unknown value.
  bool only_ends_work = false;
};

// A value that the texts of methods may name, as "%{mode}". The initial text shows until a method sets the value.
struct MethodValue {
  std::u16string_view name;
  std::u16string_view initial = u"0";
};

// The methods of a device by the names that menus and controls use.
struct MethodTable {
  // Returns null for the name of a parameter or command. Raises kErrorWithText for an unknown name.
  const MethodDefinition* GetMethodByName(std::u16string_view name) const;

  std::span<const MethodDefinition> methods;
  const CLookupService& names;
};

}  // namespace dtm
