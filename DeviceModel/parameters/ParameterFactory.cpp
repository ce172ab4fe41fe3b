/*
 * Turns constant definitions into parameter objects, hands them to an image and enters their names
 * into a lookup if there is one. For a value, the form of its type selects the class, the image
 * takes the object over, and only then is the initial value set. Groups and pictures have no
 * value, so they are only handed over and named. The standard HART parameters take the same path,
 * from a table of their own.
 */
#include "DeviceModel/parameters/ParameterFactory.h"

#include "DeviceModel/parameters/DateTimeParameter.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/GroupParameter.h"
#include "DeviceModel/parameters/ImageParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/StringParameter.h"

namespace dtm {

namespace {

// Unsigned, signed, index and floating kinds share the numeric class: kIndex8, for instance, has
// the kind kIndex and ends in the default branch. A new kind that is no number therefore needs a
// case of its own here.
std::unique_ptr<CPrimitiveParameter> Construct(CVirtualMemory& image, const ParameterDefinition& definition) {
  switch (GetForm(definition.type).kind) {
    case ValueKind::kChoice:
      return std::make_unique<CEnumParameter>(image, definition);
    case ValueKind::kFlags:
      return std::make_unique<CBitEnumParameter>(image, definition);
    case ValueKind::kText:
      return std::make_unique<CStringParameter>(image, definition);
    case ValueKind::kDate:
      return std::make_unique<CDateParameter>(image, definition);
    case ValueKind::kTime:
      return std::make_unique<CTimeParameter>(image, definition);
    default:
      return std::make_unique<CNumericParameter>(image, definition);
  }
}

constexpr CPossibleEnumValue kAddresses[] = {
    {0, u"DIGIT_0"},   {1, u"DIGIT_1"},   {2, u"DIGIT_2"},   {3, u"DIGIT_3"},   {4, u"DIGIT_4"},   {5, u"DIGIT_5"},
    {6, u"DIGIT_6"},   {7, u"DIGIT_7"},   {8, u"DIGIT_8"},   {9, u"DIGIT_9"},   {10, u"DIGIT_10"}, {11, u"DIGIT_11"},
    {12, u"DIGIT_12"}, {13, u"DIGIT_13"}, {14, u"DIGIT_14"}, {15, u"DIGIT_15"},
};

// Each value is a mask, so several entries can apply at once: 0x90 means more_status_available and
// device_malfunction. Entries without a status keep kOk, so a cold start counts neither as a
// warning nor as an error.
constexpr CPossibleEnumValue kStatusBits[] = {
    {0x01, u"PV_out_of_limits", u"", FlagStatus::kWarning},
    {0x02, u"Non_PV_out_of_limits", u"", FlagStatus::kWarning},
    {0x04, u"PV_analog_output_saturated", u"", FlagStatus::kWarning},
    {0x08, u"PV_analog_output_fixed", u"", FlagStatus::kWarning},
    {0x10, u"more_status_available"},
    {0x20, u"cold_start"},
    {0x40, u"configuration_changed"},
    {0x80, u"device_malfunction", u"", FlagStatus::kError},
};

// Parameters are created in this order, not in the order of their ids, which run 1, 2, 0 here. The
// tag's 8 characters take 6 bytes in packed form.
constexpr ParameterDefinition kStandardParameters[] = {
    {kPollingAddress,
     u"polling_address",
     DataType::kEnum8,
     0,
     {.label = u"STANDARD_HART_ADDRESS_LABEL", .help = u"STANDARD_HART_ADDRESS_HELP", .possible_values = kAddresses}},
    {kTag, u"tag", DataType::kPackedAscii, 8, {.label = u"STANDARD_HART_TAG_LABEL", .help = u"STANDARD_HART_TAG_HELP"}},
    {kDeviceStatus,
     u"device_status",
     DataType::kBitEnum8,
     0,
     {.label = u"STANDARD_HART_DEVICE_STATUS_LABEL",
      .help = u"FIELD_DEVICE_STATUS_HELP",
      .handling = Handling::kRead,
      .is_dynamic = true,
      .display_style = DisplayStyle::kLamps,
      .possible_values = kStatusBits}},
};

}  // namespace

CPrimitiveParameter& CParameterFactory::Create(const ParameterDefinition& definition) {
  auto created = Construct(image_, definition);
  // Taken before the move, because `created` is null afterwards. The object itself does not move,
  // so the reference holds as long as the image keeps the parameter.
  auto& parameter = *created;
  image_.AddParameter(std::move(created));
  parameter.InitializeValue();
  // Octet strings stay out of the name lookup; they can be reached by their id.
  if (definition.type != DataType::kOctetString) RegisterName(definition.id, definition.name);
  return parameter;
}

void CParameterFactory::Create(const GroupDefinition& definition) {
  image_.AddParameter(std::make_unique<CGroupParameter>(image_, definition));
  RegisterName(definition.id, definition.name);
}

void CParameterFactory::Create(const PictureDefinition& definition) {
  image_.AddParameter(std::make_unique<CImageParameter>(definition));
  RegisterName(definition.id, definition.name);
}

// Without services this does nothing, which is the normal case for working images. Empty names are
// left out, since otherwise nameless parameters would compete for one entry.
void CParameterFactory::RegisterName(ParameterId id, std::u16string_view name) {
  if (services_ && !name.empty()) services_->names.AddName(id, name);
}

// Errors pass through to the caller here, unlike in DefineParameters, which catches and logs them.
void DefineStandardHartParameters(CVirtualMemory& image, CCommonServices* services) {
  CParameterFactory factory(image, services);
  for (const auto& definition : kStandardParameters) factory.Create(definition);
}

}  // namespace dtm
