/*
 * Turns primitive parameters of the offline image into FDT variable elements and reads such
 * elements back. One table, kFormats, steers both directions: it gives the element and attribute
 * under which the value of a data type is written and the path under which it is sought again. The
 * export rebuilds the ExportedVariables element on each call and ends errors in the log. The
 * import runs in two passes, first checking and converting the variables, then writing the bytes,
 * and passes errors on to its caller.
 */
#include "DeviceModel/storage/HARTExportService.h"

#include <algorithm>

#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/FdtEnumerations.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "platform/Format.h"

namespace dtm {

namespace {

constexpr std::u16string_view kVariables = u"//dtmPara:ExportedVariables";

// How the values of some data types stand in a variable.
struct ValueFormat {
  std::initializer_list<DataType> types;
  FdtDataType type;
  std::u16string_view element;
  std::u16string_view current;  // for an enumeration, the element with the present choice
  std::u16string_view attribute;
  std::u16string_view refusal;  // for the log

  // The path is relative to the variable. For kEnum8 it ends in
  // fdt:EnumeratorVariable/fdt:Variable/fdt:EnumeratorEntry, which is the present choice and not
  // one of the list under fdt:EnumeratorEntries.
  std::u16string GetPath() const {
    const auto path = u"fdt:Value/fdt:Variant/" + std::u16string(element);
    return current.empty() ? path : path + u"/" + std::u16string(current) + u"/fdt:EnumeratorEntry";
  }
};

// clang-format off
constexpr std::u16string_view kNumber = u"fdt:NumberData", kText = u"fdt:StringData";
constexpr std::u16string_view kChoice = u"fdt:EnumeratorVariable", kFlags = u"fdt:BitEnumeratorVariable";
using enum DataType;
// A data type stands in one row at most. A type without a row, such as kEnum16, cannot be a
// variable: the export skips its parameters and the import refuses them.
constexpr ValueFormat kFormats[] = {
    {{kUInt8, kUInt16, kUInt24, kUInt32, kInt8, kInt16, kInt24, kInt32}, FdtDataType::kInt, kNumber, u"", u"number", u"Error setting numeric parameter"},
    {{kFloat}, FdtDataType::kFloat, kNumber, u"", u"number", u"Error setting numeric parameter"},
    {{kDouble}, FdtDataType::kDouble, kNumber, u"", u"number", u"Error setting numeric parameter"},
    {{kEnum8}, FdtDataType::kEnumerator, kChoice, u"fdt:Variable", u"index", u"Error setting enum parameter"},
    {{kBitEnum8, kBitEnum16, kBitEnum32}, FdtDataType::kBitEnumerator, kFlags, u"fdt:BitVariable", u"index", u"Error setting bit enum parameter"},
    {{kPackedAscii}, FdtDataType::kPackedAscii, kText, u"", u"string", u"Error setting string parameter"},
    {{kAscii}, FdtDataType::kAscii, kText, u"", u"string", u"Error setting string parameter"},
    {{kDate}, FdtDataType::kDate, u"fdt:TimeData", u"", u"time", u"Error setting date parameter"},
};
// clang-format on

const ValueFormat* FindFormat(const CPrimitiveParameter& parameter) {
  const auto type = parameter.GetDataType();
  const auto* format = std::ranges::find_if(
      kFormats, [type](const auto& row) { return std::ranges::find(row.types, type) != row.types.end(); });
  return format == std::end(kFormats) ? nullptr : format;
}

// The namespace must be given for each element, or the fdt: queries of the import would not find
// it.
XmlNode Add(XmlNode parent, std::u16string_view name) {
  return parent.AddElement(name, u"x-schema:FDTDataTypesSchema.xml");
}

void AddEntry(XmlNode parent, std::u16string_view index, std::u16string_view name) {
  auto entry = Add(parent, u"fdt:EnumeratorEntry");
  entry.SetAttribute(u"index", index);
  entry.SetAttribute(u"name", name);
}

// Frames translate nothing: they get the language keys.
void WriteChoices(XmlNode element, std::u16string_view current, const CPrimitiveParameter& parameter) {
  const auto choices = parameter.Attributes().possible_values;
  // The value is compared as a whole, also for bit enumerations: with the choices 1 and 2, the
  // value 3 matches neither, so the entry keeps the index 3 but gets kUnknownValue as its name.
  const auto chosen = std::ranges::find(choices, parameter.GetValueWrapper().GetUInt32(), &CPossibleEnumValue::value);
  AddEntry(Add(element, current), parameter.GetEngineeringValue(),
           chosen == choices.end() ? kUnknownValue : chosen->description);
  const auto entries = Add(element, u"fdt:EnumeratorEntries");
  for (const auto& choice : choices) AddEntry(entries, CConversions::ToString(choice.value), choice.description);
}

void WriteRanges(XmlNode variable, const CNumericParameter& parameter) {
  const auto texts = parameter.GetRangeTexts();
  // A parameter without ranges gets no fdt:Ranges element rather than an empty one.
  if (texts.empty()) return;
  auto ranges = Add(variable, u"fdt:Ranges");
  // An open upper limit appears as the largest value of the data type: the range from 10 upwards
  // of a kUInt8 is written as 10 to 255.
  for (const auto& [minimum, maximum] : texts) {
    auto range = Add(ranges, u"fdt:Range");
    Add(Add(range, u"fdt:LowerRange"), kNumber).SetAttribute(u"number", minimum);
    Add(Add(range, u"fdt:UpperRange"), kNumber).SetAttribute(u"number", maximum);
  }
}

void WriteVariable(XmlNode variable, const CPrimitiveParameter& parameter, const ValueFormat& format) {
  const auto* number = dynamic_cast<const CNumericParameter*>(&parameter);
  std::u16string problem;
  // Parameters that are not numeric count as valid. The text of the problem is dropped, because
  // the document has room for the flag only.
  const bool is_valid = !number || number->CheckValue(problem);
  variable.SetAttribute(u"name", parameter.GetName());
  if (!is_valid) variable.SetAttribute(u"statusFlag", u"invalid");

  auto variant = Add(Add(variable, u"fdt:Value"), u"fdt:Variant");
  variant.SetAttribute(u"dataType", DataTypeToString(format.type));
  variant.SetAttribute(u"byteLength", CConversions::ToString(parameter.GetValueSize()));
  auto value = Add(variant, format.element);
  if (format.current.empty()) {
    // An invalid number is not shown: 7 with the ranges 0 to 5 and 10 to 255 is written as 0,
    // beside the statusFlag set above.
    value.SetAttribute(format.attribute, is_valid ? parameter.GetEngineeringValue() : u"0");
  } else {
    WriteChoices(value, format.current, parameter);
  }

  if (const auto unit = parameter.GetUnitText(); !unit.empty()) {
    // The index is a fixed 1 and carries no meaning for the import, which compares the name alone.
    AddEntry(Add(Add(Add(variable, u"fdt:Unit"), kChoice), u"fdt:Variable"), u"1", unit);
  }
  if (number) WriteRanges(variable, *number);
  auto status = Add(variable, u"fdt:StatusInformation");
  status.SetAttribute(u"readAccess", u"1");
  // This makes ReadVariable pass over the element, so a document that comes back as it was
  // exported changes no parameter.
  status.SetAttribute(u"writeAccess", u"0");
  AddEntry(status, u"0", u"");
}

}  // namespace

bool CHARTExportService::AddExportedParameter(ParameterId parameter) {
  // The search keeps the list free of duplicates and its order is the order of the variables in
  // the document. Whether the parameter exists is not checked here; an unknown one is skipped
  // during the export.
  if (std::ranges::find(exported_, parameter) != exported_.end()) return false;
  exported_.push_back(parameter);
  return true;
}

void CHARTExportService::WriteExportedParameters(const XmlNode& document) const try {
  // This comes before the test for an empty list, so that a document loses its old variables even
  // when nothing is exported any more.
  if (auto old = document.Select(kVariables)) old.Remove();
  if (exported_.empty()) return;
  auto device = document.Select(u"/dtmPara:FDT/dtmPara:DtmDevice");
  // The handler at the end of this function catches this too, so the caller sees no error, only
  // the log does.
  if (!device) throw CBaseException(HERE, kErrorInvalidXPath);
  auto variables = Add(device.AddElement(u"ExportedVariables", device.NamespaceUri()), u"fdt:DtmVariables");
  variables.SetAttribute(u"name", u"DTM Variables");

  // Held until the loop ends, so that the image stays locked and all variables show the same state
  // of it.
  const auto image = parameters_.GetVirtualMemory(kOfflineImage);
  for (const auto id : exported_) {
    const auto* parameter = dynamic_cast<const CPrimitiveParameter*>(image->GetParameter(id));
    const auto* format = parameter ? FindFormat(*parameter) : nullptr;
    if (!format) continue;
    auto variable = Add(variables, u"fdt:DtmVariable");
    try {
      WriteVariable(variable, *parameter, *format);
    } catch (...) {
      // Takes away the half-written element. The variables before it stay in the document, and
      // those after it are not written since the error leaves the loop.
      variable.Remove();
      throw;
    }
  }
} catch (...) {
  services_.logger.Log(kLogError, u"Error during export variables in parameter document.", Caught(HERE).GetDetails());
}

bool CHARTExportService::ReadExportedParameters(const XmlNode& document, bool is_open) const try {
  if (!document.Select(kVariables)) return false;
  std::vector<Entry> entries;
  for (const auto& variable : document.SelectAll(u"//fdt:DtmVariable")) {
    try {
      if (auto entry = ReadVariable(variable)) entries.push_back(*std::move(entry));
    } catch (...) {
      // The user learns which variable failed, as the reason alone does not name it. The details
      // of the first error are kept for the log.
      const auto reason = Caught(HERE);
      const auto name = CXMLUtilities::GetAttributeValue(variable, u"name");
      throw CBaseException(HERE,
                           FormatText(Translate(u"EXPORT_SERVICE_ERROR_SETTING_PARAM"), name, reason.GetErrorText()),
                           reason.GetDetails());
    }
  }
  // Tested after the first pass, because only then is it known whether something would be written.
  // A document whose variables are all closed to writing is accepted for an image that is not
  // open.
  if (!is_open && !entries.empty()) throw CBaseException(HERE, Translate(u"OFFLINEUI_CANNOT_APPLY_DATA"));
  const auto image = parameters_.GetVirtualMemory(kOfflineImage);
  // The first write to the image happens here, after the last variable has been converted. Each
  // value is committed at once, so that none of them stays behind as a pending edit.
  for (const auto& [parameter, value] : entries) {
    image->GetPrimitiveParameter(parameter).GetValueWrapper().WriteBytes(value);
    image->CommitValue(parameter);
  }
  return !entries.empty();
} catch (...) {
  LogCaught(HERE);
  Rethrow(HERE);
}

// When a variable does not tell whether it may be written, the parameter's handling decides.
std::optional<CHARTExportService::Entry> CHARTExportService::ReadVariable(const XmlNode& variable) const {
  // A false value leaves the variable out before its name is looked at, so an unknown name is no
  // error then. A true value admits even a parameter whose handling is kRead. Text that is no
  // truth value raises an error. A missing StatusInformation element counts like a missing
  // attribute.
  const auto access = variable.Select(u"fdt:StatusInformation").Attribute(u"writeAccess");
  if (access && !CConversions::ToBool(*access)) return std::nullopt;
  const auto name = CXMLUtilities::GetAttributeValueChecked(variable, u".", u"name");
  const auto image = parameters_.GetVirtualMemory(kOfflineImage);
  // The name comes from the document and may be unknown, so it is tested before its ID is asked
  // for. A known name for which the image has no value ends in the same error.
  const auto* parameter =
      services_.names.HasName(name) ? image->FindValue(services_.names.GetIDForName(name)) : nullptr;
  if (!parameter) throw CBaseException(HERE, Translate(u"EXPORT_SERVICE_UNKNOWN_PARAM"));
  const auto handling = parameter->Attributes().handling;
  if (!access && handling != Handling::kWrite && handling != Handling::kBoth) return std::nullopt;
  const auto* format = FindFormat(*parameter);
  if (!format) throw CBaseException(HERE, Translate(u"DATATYPE_NOT_SUPPORTED"));
  // The unit may be left out. When it is there, it must be the present one, since nothing is
  // converted: 4 ppm for a level in percent is refused, not taken as 4 percent.
  const auto unit = variable.Select(u"fdt:Unit//fdt:EnumeratorEntry").Attribute(u"name");
  if (unit && *unit != parameter->GetUnitText()) throw CBaseException(HERE, Translate(u"EXPORT_SERVICE_OTHER_UNIT"));

  const auto text = CXMLUtilities::GetAttributeValueChecked(variable, format->GetPath(), format->attribute);
  // This only converts and checks the text. The bytes reach the image later, in the second pass of
  // ReadExportedParameters.
  auto entry = parameter->ReadEntry(text);
  if (entry.problem) {
    // The log line tells the kind of parameter, which the raised error leaves out.
    services_.logger.Log(kLogError, format->refusal, *entry.problem);
    throw CBaseException(HERE, *entry.problem);
  }
  return Entry{parameter->GetId(), std::move(entry.value)};
}

}  // namespace dtm
