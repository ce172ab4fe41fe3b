#include "DeviceModel/views/ParameterDescriptionBuilder.h"

#include <algorithm>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/parameters/ImageParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/views/SharedUITags.h"
#include "foundation/ControlContract.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "platform/Clock.h"
#include "platform/Format.h"

namespace dtm {

namespace {

constexpr std::pair<std::u16string_view, std::u16string_view> kEmptyData[] = {
    {u"tag", u""},      {u"name", u""},       {u"label", u""},    {u"value", u""},     {u"unit", u""},
    {u"dynamic", u"0"}, {u"available", u"1"}, {u"enabled", u"1"}, {u"modified", u"0"},
};

constexpr std::u16string_view kHandlings[] = {u"ParameterHandlingRead", u"ParameterHandlingWrite",
                                              u"ParameterHandlingBoth", u"ParameterHandlingNone"};

constexpr std::pair<DataType, std::u16string_view> kTypeNames[] = {
    {DataType::kUInt8, u"EUInt8"},
    {DataType::kUInt16, u"EUInt16"},
    {DataType::kUInt24, u"EUInt24"},
    {DataType::kUInt32, u"EUInt32"},
    {DataType::kInt8, u"EInt8"},
    {DataType::kInt16, u"EInt16"},
    {DataType::kInt24, u"EInt24"},
    {DataType::kInt32, u"EInt32"},
    {DataType::kIndex8, u"EIndex8"},
    {DataType::kIndex16, u"EIndex16"},
    {DataType::kIndex24, u"EIndex24"},
    {DataType::kIndex32, u"EIndex32"},
    {DataType::kFloat, u"EFloat"},
    {DataType::kDouble, u"EDouble"},
    {DataType::kEnum8, u"EEnum8"},
    {DataType::kEnum16, u"EEnum16"},
    {DataType::kEnum24, u"EEnum24"},
    {DataType::kEnum32, u"EEnum32"},
    {DataType::kBitEnum8, u"EBitEnum8"},
    {DataType::kBitEnum16, u"EBitEnum16"},
    {DataType::kBitEnum24, u"EBitEnum24"},
    {DataType::kBitEnum32, u"EBitEnum32"},
    {DataType::kPackedAscii, u"EPackedAscii"},
    {DataType::kAscii, u"EAscii"},
    {DataType::kBitString, u"EBitString"},
    {DataType::kOctetString, u"EOctetString"},
    {DataType::kDate, u"EDate"},
    {DataType::kTime, u"ETime"},
};

std::u16string_view GetTypeName(DataType type) {
  return std::ranges::find(kTypeNames, type, &std::pair<DataType, std::u16string_view>::first)->second;
}

std::u16string_view GetEditFormat(const CPrimitiveParameter& number) {
  const auto& attributes = number.Attributes();
  if (!attributes.edit_format.empty()) return attributes.edit_format;
  if (!attributes.display_format.empty()) return attributes.display_format;
  const auto kind = GetForm(number.GetDataType()).kind;
  return kind == ValueKind::kFloating ? u"" : kind == ValueKind::kSigned ? u"%d" : u"%u";
}

bool IsModified(const CPrimitiveParameter& parameter) { return parameter.GetWaitingEntry() || parameter.IsEdited(); }

std::optional<std::u16string> FindError(const CPrimitiveParameter& parameter, bool is_available) {
  if (const auto refusal = parameter.GetRefusal(); !refusal.empty()) return std::u16string(refusal);
  if (!is_available) return std::nullopt;  // a fault of the old value is no reason why there is no new one
  const auto* number = dynamic_cast<const CNumericParameter*>(&parameter);
  std::u16string reason;
  const bool is_checked = parameter.GetWaitingEntry() != nullptr;  // the entry was checked when the user typed it
  if (!is_checked && !(number ? number->CheckValue(reason) : parameter.IsValueValid(reason))) return reason;
  return parameter.FindDoubt();
}

}  // namespace

DescriptionType GetDescriptionType(DataType type) {
  switch (GetForm(type).kind) {
    case ValueKind::kIndex:
    case ValueKind::kChoice:
      return DescriptionType::kChoice;
    case ValueKind::kFlags:
      return DescriptionType::kFlags;
    case ValueKind::kText:
      return DescriptionType::kText;
    case ValueKind::kDate:
    case ValueKind::kTime:
      return DescriptionType::kDateOrTime;
    default:
      return DescriptionType::kNumber;
  }
}

DescriptionType CParameterDescriptionBuilder::GetDescriptionType(ParameterId id) const {
  const auto* parameter = image_.FindParameter(id);
  if (const auto* value = dynamic_cast<const CPrimitiveParameter*>(parameter)) {
    return dtm::GetDescriptionType(value->GetDataType());
  }
  const auto* group = dynamic_cast<const CGroupParameter*>(parameter);
  return group && group->GetKind() == GroupKind::kCollection ? DescriptionType::kGroup : DescriptionType::kOther;
}

void CParameterDescriptionBuilder::AddControlData(XmlNode parent, ParameterId id, bool is_enabled) const {
  auto data = parent.AddElement(u"ControlData");
  const auto* parameter = image_.GetParameter(id);
  if (!parameter) return;
  for (const auto& [name, value] : kEmptyData) data.SetAttribute(name, value);
  if (const auto* picture = dynamic_cast<const CImageParameter*>(parameter)) {
    data.SetAttribute(u"tag", CConversions::ToString(id));
    data.SetAttribute(u"imagePath", picture->GetImagePath(library_folder_));
  }
  const auto* value = dynamic_cast<const CPrimitiveParameter*>(parameter);
  if (!value) return;
  try {
    FillControlData(data, *value);
    const auto state = GetValueState(*value);
    if (!is_enabled) data.SetAttribute(u"enabled", u"0");
    data.SetAttribute(u"available", CConversions::ToString(state.is_available));
    if (state.error) data.SetAttribute(u"semanticError", *state.error);
    const auto remark = state.is_available ? value->FindRemark() : std::nullopt;
    if (remark) data.SetAttribute(u"remark", *remark);
  } catch (...) {
    LogCaught(HERE);
    data.SetAttribute(u"available", u"0");  // an earlier value in the control must not pass for the present one
  }
}

void CParameterDescriptionBuilder::FillControlData(XmlNode data, const CPrimitiveParameter& parameter) const {
  const auto& attributes = parameter.Attributes();
  const auto id = CConversions::ToString(parameter.GetId());
  data.SetAttribute(u"tag", id);
  data.SetAttribute(u"parameterID", id);
  data.SetAttribute(u"name", parameter.GetName());
  data.SetAttribute(u"label", Translate(attributes.label));
  const bool is_write_only = attributes.handling == Handling::kWrite;
  data.SetAttribute(u"value", is_write_only ? std::u16string() : parameter.Format(parameter.GetShownValue()));
  data.SetAttribute(u"unit", parameter.GetUnitText());
  if (!attributes.help.empty()) data.SetAttribute(u"tooltip", Translate(attributes.help));
  data.SetAttribute(u"modified", CConversions::ToString(IsModified(parameter)));
  if (attributes.is_dynamic && image_.IsOnline()) {
    data.SetAttribute(u"refreshing", u"1");
    if (!IsReading(attributes)) data.SetAttribute(u"lasting", u"1");
  }
  if (image_.IsOnline()) data.SetAttribute(u"device", ToString(image_.GetDeviceId()));
  std::u16string reason;
  if (!parameter.GetWaitingEntry() && !parameter.IsValueValid(reason) && !reason.empty()) {
    data.SetAttribute(u"semanticError", reason);
  }
  data.SetAttribute(u"handling", kHandlings[static_cast<std::size_t>(attributes.handling)]);
  if (attributes.handling == Handling::kRead) data.SetAttribute(u"enabled", u"0");
  data.SetAttribute(u"visible", CConversions::ToString(parameter.IsVisible()));
  data.SetAttribute(u"valueType", GetTypeName(parameter.GetDataType()));
  FillByType(data, parameter);
}

void CParameterDescriptionBuilder::FillByType(XmlNode data, const CPrimitiveParameter& parameter) const {
  switch (dtm::GetDescriptionType(parameter.GetDataType())) {
    case DescriptionType::kNumber: {
      const auto& number = dynamic_cast<const CNumericParameter&>(parameter);
      data.SetAttribute(u"min", number.GetMinText());
      data.SetAttribute(u"max", number.GetMaxText());
      if (const auto format = GetEditFormat(number); !format.empty()) data.SetAttribute(u"editFormat", format);
      break;
    }
    case DescriptionType::kChoice:
      if (const auto* choices = dynamic_cast<const CEnumParameter*>(&parameter)) {
        CSharedUITags::AddChoices(data, choices->GetPossibleValues());
        const auto index = choices->GetIndex(parameter.GetShownNumber());
        data.SetAttribute(u"selectedIndex", CConversions::ToString(static_cast<std::uint32_t>(index)));
      } else {
        const auto& index = dynamic_cast<const CNumericParameter&>(parameter);
        if (const auto* array = dynamic_cast<const CGroupParameter*>(image_.FindParameter(index.GetIndexedArrayId()))) {
          for (const auto& element : array->GetMembers()) {
            CSharedUITags::AddChoice(data, Translate(element.label), CConversions::ToString(element.key));
          }
        }
        data.SetAttribute(u"selectedIndex", CConversions::ToString(parameter.GetShownNumber()));
      }
      break;
    case DescriptionType::kFlags:
      CSharedUITags::AddFlags(data,
                              dynamic_cast<const CBitEnumParameter&>(parameter).GetFlags(parameter.GetShownNumber()));
      break;
    case DescriptionType::kText: {
      const auto digits = parameter.GetDataType() == DataType::kOctetString ? 2u : 1u;
      data.SetAttribute(u"stringLength", CConversions::ToString(digits * parameter.GetExtent()));
      break;
    }
    default:
      break;
  }
}

ValueState CParameterDescriptionBuilder::GetValueState(const CPrimitiveParameter& parameter) const {
  ValueState state;
  if (image_.IsOnline()) state.is_available = parameter.IsFixed() || !IsOutdated(parameter);
  if (!parameter.IsVisible()) return state;

  if (image_.IsOnline() && !(parameter.IsUpToDate() && parameter.IsUnitKnown())) state.is_available = false;
  if (parameter.Attributes().handling == Handling::kWrite) state.is_available = true;
  state.error = FindError(parameter, state.is_available);
  state.is_modified = IsModified(parameter);
  return state;
}

bool CParameterDescriptionBuilder::IsOutdated(const CPrimitiveParameter& parameter) const {
  const auto oldest = IsReading(parameter.Attributes()) ? std::min(max_value_age_, kOldestReading) : max_value_age_;
  return parameter.GetAge() > oldest;
}

}  // namespace dtm
