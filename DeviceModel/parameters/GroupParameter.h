#pragma once

#include "DeviceModel/parameters/Parameter.h"

namespace dtm {

// A collection, whose members have keys, or an index array, whose elements have indexes. Members and elements are
// parameters or groups of the same image, and are looked up at every call.
class CGroupParameter : public CParameterBase {
 public:
  CGroupParameter(CVirtualMemory& image, const GroupDefinition& definition) : definition_(definition), image_(image) {}

  ParameterId GetId() const override { return definition_.id; }
  std::u16string_view GetName() const override { return definition_.name; }
  std::u16string_view GetLabel() const override { return {}; }
  std::u16string_view GetHelp() const override { return {}; }
  GroupKind GetKind() const { return definition_.kind; }
  std::span<const MemberDefinition> GetMembers() const { return definition_.members; }

  // Raises kErrorWithText for a key that the group or the image does not hold.
  CParameterBase& GetMemberParameter(std::uint32_t key) const;

 private:
  const GroupDefinition& definition_;
  CVirtualMemory& image_;
};

// The parameter at the end of a path that begins at `id`. A path ends early at a parameter that is no group. Null for
// an unknown id. Raises kErrorWithText for a step to a key that its group does not hold.
CParameterBase* ResolveParameterPath(const CVirtualMemory& image, ParameterId id, std::span<const PathStep> path);

}  // namespace dtm
