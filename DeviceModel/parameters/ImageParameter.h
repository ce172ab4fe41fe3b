#pragma once

#include <filesystem>

#include "DeviceModel/parameters/Parameter.h"
#include "foundation/LanguageSupport.h"
#include "platform/System.h"

namespace dtm {

// A picture that views show by its parameter id, like a value.
class CImageParameter : public CParameterBase {
 public:
  explicit CImageParameter(const PictureDefinition& definition) : definition_(definition) {}

  ParameterId GetId() const override { return definition_.id; }
  std::u16string_view GetName() const override { return definition_.name; }
  std::u16string_view GetLabel() const override { return {}; }
  std::u16string_view GetHelp() const override { return {}; }
  // Relative paths start at the library's folder.
  std::u16string GetImagePath(const std::filesystem::path& library_folder) const {
    return (library_folder / ToPath(Translate(definition_.path))).u16string();
  }

 private:
  const PictureDefinition& definition_;
};

}  // namespace dtm
