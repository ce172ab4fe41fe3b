/*
 * Looks up a member of a group by its key and follows a path of such steps. A key is a constant or
 * the present value of another parameter, so the same call can reach another member once that
 * value changes.
 */
#include "DeviceModel/parameters/GroupParameter.h"

#include <algorithm>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/BaseException.h"

namespace dtm {

namespace {

[[noreturn]] void ThrowNotFound() { throw CBaseException(HERE, Translate(u"COLLECTION_PARAMETER_NOT_FOUND")); }

std::uint32_t ReadKey(const CVirtualMemory& image, std::uint32_t value, bool is_parameter) {
  if (!is_parameter || value == kNoParameter) return value;
  const double key = image.GetPrimitiveParameter(value).GetValueWrapper().GetDouble();
  // The negated form also refuses NaN, which passes no comparison. The cast below needs a number
  // in range; it cuts decimals, so 2.7 selects key 2.
  if (!(key >= 0 && key < kNoParameter)) ThrowNotFound();
  return static_cast<std::uint32_t>(key);
}

}  // namespace

CParameterBase& CGroupParameter::GetMemberParameter(std::uint32_t key) const {
  const auto members = definition_.members;
  const auto member = std::find_if(members.begin(), members.end(), [key](const auto& m) { return m.key == key; });
  auto* parameter = member == members.end() ? nullptr : image_.FindParameter(member->id);
  if (!parameter) ThrowNotFound();

  const auto selector = ReadKey(image_, member->selector, member->selector_is_parameter);
  const auto* group = dynamic_cast<const CGroupParameter*>(parameter);
  // A selector leads on into the nested group at once; without one, the group itself is the
  // result.
  return group && selector != kNoParameter ? group->GetMemberParameter(selector) : *parameter;
}

CParameterBase* ResolveParameterPath(const CVirtualMemory& image, ParameterId id, std::span<const PathStep> path) {
  auto* parameter = image.GetParameter(id);
  for (const auto& step : path) {
    const auto* group = dynamic_cast<const CGroupParameter*>(parameter);
    if (!group) break;
    parameter = &group->GetMemberParameter(ReadKey(image, step.value, step.is_parameter));
  }
  return parameter;
}

}  // namespace dtm
