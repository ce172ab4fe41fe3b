#include "DeviceModel/views/ParameterDescriptionBuilder.h"

#include <algorithm>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/views/SharedUITags.h"
#include "foundation/LanguageSupport.h"
#include "foundation/text/Conversions.h"
#include "platform/Clock.h"

namespace dtm {

namespace {

constexpr std::pair<std::u16string_view, std::u16string_view> kEmptyData[] = {
    {u"tag", u""},      {u"name", u""},       {u"label", u""},    {u"value", u""},     {u"unit", u""},
    {u"dynamic", u"0"}, {u"available", u"1"}, {u"enabled", u"1"}, {u"modified", u"0"},
};

constexpr std::u16string_view kHandlings[] = {u"ParameterHandlingRead", u"ParameterHandlingWrite",
                                              u"ParameterHandlingBoth", u"ParameterHandlingNone"};

constexpr std::u16string_view kStatusNames[] = {
    u"ok",     u"warning", u"error", u"normal", u"maintenance_required", u"out_of_specification", u"function_check",
    u"failure"};

std::u16string_view GetTypeName(DataType type) {
  switch (type) {
    case DataType::kUInt8:
      return u"EUInt8";
    case DataType::kUInt16:
      return u"EUInt16";
    case DataType::kUInt24:
      return u"EUInt24";
    case DataType::kUInt32:
      return u"EUInt32";
    case DataType::kInt8:
      return u"EInt8";
    case DataType::kInt16:
      return u"EInt16";
    case DataType::kInt24:
      return u"EInt24";
    case DataType::kInt32:
      return u"EInt32";
    case DataType::kIndex8:
      return u"EIndex8";
    case DataType::kIndex16:
      return u"EIndex16";
    case DataType::kIndex24:
      return u"EIndex24";
    case DataType::kIndex32:
      return u"EIndex32";
    case DataType::kFloat:
      return u"EFloat";
    case DataType::kDouble:
      return u"EDouble";
    case DataType::kEnum8:
      return u"EEnum8";
    case DataType::kEnum16:
      return u"EEnum16";
    case DataType::kEnum24:
      return u"EEnum24";
    case DataType::kEnum32:
      return u"EEnum32";
    case DataType::kBitEnum8:
      return u"EBitEnum8";
    case DataType::kBitEnum16:
      return u"EBitEnum16";
    case DataType::kBitEnum24:
      return u"EBitEnum24";
    case DataType::kBitEnum32:
      return u"EBitEnum32";
    case DataType::kPackedAscii:
      return u"EPackedAscii";
    case DataType::kAscii:
      return u"EAscii";
    case DataType::kBitString:
      return u"EBitString";
    case DataType::kOctetString:
      return u"EOctetString";
    case DataType::kDate:
      return u"EDate";
    case DataType::kTime:
      return u"ETime";
  }
  return u"EUnknownValueType";
}

std::u16string_view GetEditFormat(const CPrimitiveParameter& number) {
  const auto& attributes = number.Attributes();
  if (!attributes.edit_format.empty()) return attributes.edit_format;
  if (!attributes.display_format.empty()) return attributes.display_format;
  if (number.GetDataType() >= DataType::kFloat) return {};
  return number.GetDataType() >= DataType::kInt8 ? u"%d" : u"%u";
}

}  // namespace

DescriptionType GetDescriptionType(DataType type) {
  if (type >= DataType::kDate) return DescriptionType::kDateOrTime;
  if (type >= DataType::kPackedAscii) return DescriptionType::kText;
  if (type >= DataType::kBitEnum8) return DescriptionType::kFlags;
  if (type >= DataType::kEnum8) return DescriptionType::kChoice;
  if (type >= DataType::kFloat || type < DataType::kIndex8) return DescriptionType::kNumber;
  return DescriptionType::kChoice;
}

DescriptionType CParameterDescriptionBuilder::GetDescriptionType(ParameterId id) const {
  const auto* parameter = image_.FindParameter(id);
  if (!parameter) return DescriptionType::kOther;
  const auto* value = dynamic_cast<const CPrimitiveParameter*>(parameter);
  return value ? dtm::GetDescriptionType(value->GetDataType()) : DescriptionType::kGroup;
}

void CParameterDescriptionBuilder::AddControlData(XmlNode parent, ParameterId id, bool is_enabled) const try {
  const auto* parameter = image_.GetParameter(id);
  auto data = parent.CreateElement(u"ControlData");
  if (parameter) {
    for (const auto& [name, value] : kEmptyData) data.SetAttribute(name, value);
  }
  if (const auto* value = dynamic_cast<const CPrimitiveParameter*>(parameter)) {
    FillControlData(data, *value);
    const auto state = GetValueState(*value);
    if (!is_enabled) data.SetAttribute(u"enabled", u"0");
    data.SetAttribute(u"available", CConversions::ToString(state.is_available));
    if (state.error) data.SetAttribute(u"semanticError", *state.error);
  }
  parent.Append(data);
} catch (...) {
  LogCaught(HERE);
  parent.AddElement(u"ControlData");
}

void CParameterDescriptionBuilder::FillControlData(XmlNode data, const CPrimitiveParameter& parameter) const {
  const auto& attributes = parameter.Attributes();
  const auto id = CConversions::ToString(parameter.GetId());
  data.SetAttribute(u"tag", id);
  data.SetAttribute(u"parameterID", id);
  data.SetAttribute(u"name", parameter.GetName());
  data.SetAttribute(u"label", Translate(attributes.label));
  const bool is_write_only = attributes.handling == Handling::kWrite;
  data.SetAttribute(u"value", is_write_only ? std::u16string() : parameter.GetEngineeringValue());
  data.SetAttribute(u"unit", parameter.GetUnitText());
  if (!attributes.help.empty()) data.SetAttribute(u"tooltip", Translate(attributes.help));
  data.SetAttribute(u"modified", CConversions::ToString(!parameter.GetValueWrapper().IsUnmodified()));
  if (attributes.is_dynamic && image_.IsOnline()) data.SetAttribute(u"refreshing", u"1");
  std::u16string reason;
  if (!parameter.IsValueValid(reason) && !reason.empty()) data.SetAttribute(u"semanticError", reason);
  data.SetAttribute(u"handling", kHandlings[static_cast<std::size_t>(attributes.handling)]);
  if (attributes.handling == Handling::kRead) data.SetAttribute(u"enabled", u"0");
  data.SetAttribute(u"visible", CConversions::ToString(parameter.IsVisible()));
  data.SetAttribute(u"valueType", GetTypeName(parameter.GetDataType()));
  FillByType(data, parameter);
}

void CParameterDescriptionBuilder::FillByType(XmlNode data, const CPrimitiveParameter& parameter) const {
  const auto add_choice = [&data](std::u16string_view description, std::uint32_t value) {
    CSharedUITags::AddChoice(data, Translate(description), CConversions::ToString(value));
  };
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
        for (const auto& choice : choices->GetPossibleValues()) add_choice(choice.description, choice.value);
        data.SetAttribute(u"selectedIndex",
                          CConversions::ToString(static_cast<std::uint32_t>(choices->GetCurrentIndex())));
      } else {
        const auto& index = dynamic_cast<const CNumericParameter&>(parameter);
        if (const auto* array = dynamic_cast<const CGroupParameter*>(image_.FindParameter(index.GetIndexedArrayId()))) {
          for (const auto& element : array->GetMembers()) add_choice(element.label, element.key);
        }
        data.SetAttribute(u"selectedIndex", index.GetValueWrapper().ToString());
      }
      break;
    case DescriptionType::kFlags:
      for (const auto& flag : parameter.Attributes().possible_values) {
        CSharedUITags::AddBitEnumerator(data, Translate(flag.description), flag.value,
                                        flag.help.empty() ? std::u16string() : Translate(flag.help),
                                        kStatusNames[static_cast<std::size_t>(flag.status)]);
      }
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
  if (image_.IsOnline()) state.is_available = !(parameter.GetStateFlag() && IsOutdated(parameter));
  if (!parameter.IsVisible()) return state;

  if (image_.IsOnline() && !parameter.IsUpToDate()) state.is_available = false;
  if (parameter.Attributes().handling == Handling::kWrite) state.is_available = true;
  const auto* number = dynamic_cast<const CNumericParameter*>(&parameter);
  std::u16string reason;
  if (!(number ? number->CheckValue(reason) : parameter.IsValueValid(reason))) state.error = reason;
  state.is_modified = !parameter.GetValueWrapper().IsUnmodified();
  return state;
}

// The clock may have been set since: a value from the future is no fresh one.
bool CParameterDescriptionBuilder::IsOutdated(const CPrimitiveParameter& parameter) const {
  const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Now().time_since_epoch());
  const auto age = now - std::chrono::seconds(parameter.GetChangeTime());
  return age > max_value_age_ || age < std::chrono::seconds(0);
}

}  // namespace dtm
