#pragma once

#include <filesystem>

#include "DeviceModel/MethodDefinition.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/views/MenuDefinition.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// Turns the entries of a menu into the controls of its view, one after another. The caller holds the image's lock.
class CControlWriter {
 public:
  // All arguments except `view` must outlive the writer.
  CControlWriter(XmlNode view, bool has_columns, const CVirtualMemory& image, const MethodTable& methods,
                 const std::filesystem::path& library_folder)
      : view_(std::move(view)),
        has_columns_(has_columns),
        image_(image),
        methods_(methods),
        library_folder_(library_folder) {}

  // A parameter that is hidden or unknown gets no control. Raises kErrorWithText for a method that does not exist.
  void Add(const MenuEntry& entry);

 private:
  // Each Add operation returns the new control, or an empty node when it adds none.
  XmlNode AddControl(const MenuEntry& entry);
  XmlNode AddImage(std::u16string_view tag, std::u16string_view path);
  XmlNode AddMethod(std::u16string_view name);
  XmlNode AddParameter(const MenuEntry& entry);
  XmlNode AddNumber(const MenuEntry& entry, const CPrimitiveParameter& parameter);
  XmlNode AddChoice(const MenuEntry& entry, const CPrimitiveParameter& parameter);
  XmlNode AddOptions(const MenuEntry& entry, const CPrimitiveParameter& parameter);
  XmlNode AddFlags(const MenuEntry& entry, const CPrimitiveParameter& parameter);
  XmlNode AddField(std::u16string_view control_name, const MenuEntry& entry, const CPrimitiveParameter& parameter);

  XmlNode view_;
  const bool has_columns_;
  const CVirtualMemory& image_;
  const MethodTable& methods_;
  const std::filesystem::path& library_folder_;
  bool begins_row_ = true;
  bool is_second_column_ = false;
};

}  // namespace dtm
