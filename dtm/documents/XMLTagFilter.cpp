/*
 * Strips a DTM's XML documents of what a frame of FDT 1.2 does not know. MakeFitForFrame validates
 * a document first and calls the given filter only when that fails. The three public filters
 * differ in the CXMLTagFilter method that they pass to Filter, which parses the text, lets the
 * method edit the tree and writes the text back. The methods take plain removals from tables of
 * queries; code handles the cases that need a choice, such as which icon stays or how a standard
 * function becomes an ordinary one.
 */
#include "dtm/documents/XMLTagFilter.h"

#include <algorithm>
#include <ranges>
#include <span>

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// Content that FDT 1.2 does not know: an attribute of the elements that a query finds, or the elements themselves.
struct Removal {
  // An XPath query, run from the node that Remove gets. A leading // searches the whole document,
  // while . and .// stay at that node and below it.
  std::u16string_view elements;
  // Empty means that the elements themselves go.
  std::u16string_view attribute = {};
};

constexpr Removal kInParameters[] = {
    {u"//FDT", u"fdt:modifiedInDevice"},
    {u"//fdt:ChannelInformation"},
    {u"//BusInformation", u"fdt:busCategory"},
    {u"//BusInformation/fdt:BusRedundancy"},
    {u"//fdt:SemanticInformation"},
    {u"//fdt:LowerRawValue"},
    {u"//fdt:UpperRawValue"},
    {u"//fdt:LowerRange/fdt:StringData"},
    {u"//fdt:LowerRange/fdt:TimeData"},
    {u"//fdt:UpperRange/fdt:StringData"},
    {u"//fdt:UpperRange/fdt:TimeData"},
};

constexpr Removal kInInformation[] = {
    {u"//DtmSchemaPaths"},
    {u"//FDTVersion", u"release"},
    {u"//FDTVersion", u"build"},
};

// These queries run once for each device type and start from it, so a single dot finds the
// attributes of the type itself.
constexpr Removal kInDeviceTypes[] = {
    {u".", u"deviceTypeInformationPath"},
    {u".", u"dtmDevTypeID"},
    {u".", u"dtmDevTypeIDVersion"},
    {u".//fdt:BusCategory/fdt:PhysicalLayer"},
    {u".//fdt:DtmDocuments"},
    {u".//fdt:DeviceBitmap"},
    {u".//fdt:ClassificationIds"},
    {u".//fdt:DataSetFormats"},
    {u".//fdt:DeviceTypeVariants"},
    {u".//fdt:DeviceTypeVariant"},
};

constexpr Removal kInFunctions[] = {
    {u"//FDT", u"defaultFunctionId"},
    {u"//Functions", u"moduleId"},
    {u"//StandardFunctions", u"moduleId"},
};

// FDT 1.2 does not know these classes: device types of these classes get no class.
constexpr std::u16string_view kNewClassifications[] = {
    u"universal",
    u"analyser",
    u"remoteIO",
    u"analogCombinedIO",
    u"digitalCombinedIO",
    u"recorder",
    u"controller",
    u"angle",
    u"limitSwitch",
    u"converter",
    u"motor",
    u"switchboard",
    u"circuitBreaker",
    u"powerMonitoring",
    u"distributionPanel",
    u"contactor",
    u"protectionStarter",
    u"softStarter",
    u"drive",
    u"axisControl",
    u"motorControlCenter",
    u"controlValve",
    u"electrical",
    u"density",
    u"quality",
    u"speedOrRotaryFrequency",
    u"radiation",
    u"weightMass",
    u"distanceOrPositionPresence",
    u"pushButton",
    u"joystick",
    u"keypad",
    u"pilotLight",
    u"stackLight",
    u"display",
    u"combinedButtonsAndLights",
    u"operatorStation",
    u"generalInput",
    u"generalOutput",
    u"combinedInputOutput",
    u"relay",
    u"timer",
    u"scanner",
    u"programmableController",
};

// Functions that are standard functions only since FDT 1.2.1.
constexpr std::u16string_view kNewApplications[] = {u"fdtIdentify", u"fdtCalibration", u"fdtMainOperation",
                                                    u"fdtNetworkManagement"};

// Attributes of standard functions, and their names in ordinary functions.
constexpr std::pair<std::u16string_view, std::u16string_view> kOrdinaryAttributes[] = {
    {u"printableStandardFunction", u"printable"},
    {u"resizableStandardFunction", u"resizable"},
};

bool Contains(std::span<const std::u16string_view> texts, std::u16string_view text) {
  return std::ranges::find(texts, text) != texts.end();
}

std::u16string GetApplication(const XmlNode& id) { return CXMLUtilities::GetAttributeValue(id, u"applicationId"); }

// Makes one document fit for FDT 1.2.
class CXMLTagFilter {
 public:
  // Both texts are kept as views and must outlive the filter.
  CXMLTagFilter(std::u16string_view document, std::u16string_view tag) : document_name_(document), tag_(tag) {}

  void FilterParameters(XmlNode document) const {
    Remove(document, kInParameters);
    // One BusInformation stays for the whole document, not one for each device. The surplus ones
    // go before the loop below looks into those that remain.
    KeepFirst(document.SelectAll(u"//DtmDevice/BusInformation"));
    for (const auto& information : document.SelectAll(u"//BusInformation")) {
      // These three are alternatives, of which the first one found stays: SlaveAddress followed by
      // MasterSlaveBus leaves SlaveAddress.
      KeepFirst(information.SelectAll(u"SlaveAddress|MasterSlaveBus|UserDefinedBus"));
    }
    FilterDeviceTypes(document);
  }

  void FilterInformation(XmlNode document) const {
    Remove(document, kInInformation);
    FilterDeviceTypes(document);
  }

  void FilterFunctions(XmlNode document) const {
    Remove(document, kInFunctions);
    // Inner elements come first. Otherwise, the copies of the outer elements would lack the changes of the inner ones.
    for (const auto& function : document.SelectAll(u"//StandardFunction|//StandardFunctions") | std::views::reverse) {
      MakeOrdinary(function);
    }
    // Ordinary functions keep their other application ids; only the new ones go.
    for (const auto& id : document.SelectAll(u"//Function/appId:FDTApplicationIds/appId:ApplicationId")) {
      if (Contains(kNewApplications, GetApplication(id))) RemoveElement(id, kLogWarning);
    }
  }

 private:
  void FilterDeviceTypes(const XmlNode& document) const {
    for (const auto& type : document.SelectAll(u"//fdt:DtmDeviceType")) {
      Remove(type, kInDeviceTypes);
      // A type of an older class keeps it: temperature stays, analyser goes.
      if (Contains(kNewClassifications, CXMLUtilities::GetAttributeValue(type, u"classificationId"))) {
        RemoveAttribute(type, u"classificationId");
      }
      KeepOneIcon(type);
    }
  }

  // Keeps the icon without a state if there is one, otherwise the first icon. The kept icon has no state.
  void KeepOneIcon(const XmlNode& device_type) const {
    auto kept = device_type.Select(u".//fdt:DeviceIcon[not(@deviceGraphicState)]");
    if (!kept) kept = device_type.Select(u".//fdt:DeviceIcon");
    for (const auto& icon : device_type.SelectAll(u".//fdt:DeviceIcon")) {
      icon == kept ? RemoveAttribute(icon, u"deviceGraphicState") : RemoveElement(icon, kLogInfo);
    }
  }

  void MakeOrdinary(XmlNode function) const {
    const auto application = GetApplication(function.Select(u"appId:ApplicationId"));
    if (!Contains(kNewApplications, application)) return;

    // Dropping the eight letters of Standard turns StandardFunction into Function and
    // StandardFunctions into Functions. All changes go into the copy, which replaces the original
    // only when it is complete.
    auto ordinary = function.Clone(function.LocalName().substr(std::u16string_view(u"Standard").size()));
    // The id is removed next, so the label is what still names the application.
    ordinary.SetAttribute(u"label", application);
    RemoveElement(ordinary.Select(u"appId:ApplicationId"), kLogWarning);
    for (const auto& [name, ordinary_name] : kOrdinaryAttributes) {
      // The value moves to the new name before the old attribute goes:
      // printableStandardFunction='1' becomes printable='1'.
      const auto value = ordinary.Attribute(name);
      if (!value) continue;
      ordinary.SetAttribute(ordinary_name, *value);
      RemoveAttribute(ordinary, name, kLogWarning);
    }
    function.ReplaceWith(ordinary);
    Log(kLogWarning, u"Replaced element \"%s\" with \"%s\" from %s", function.Name(), ordinary.Name(), document_name_);
  }

  void Remove(const XmlNode& node, std::span<const Removal> removals) const {
    for (const auto& [elements, attribute] : removals) {
      for (const auto& element : node.SelectAll(elements)) {
        attribute.empty() ? RemoveElement(element, kLogInfo) : RemoveAttribute(element, attribute);
      }
    }
  }

  void KeepFirst(const std::vector<XmlNode>& elements) const {
    // An empty list or a single element is left alone.
    for (const auto& element : elements | std::views::drop(1)) RemoveElement(element, kLogWarning);
  }

  void RemoveAttribute(XmlNode element, std::u16string_view name, LogLevel level = kLogInfo) const {
    // A missing attribute is no error and leaves no line in the log.
    if (!element.RemoveAttribute(name)) return;
    Log(level, u"Removed attribute \"%s\" from node \"%s\" in %s", name, element.Name(), document_name_);
  }

  void RemoveElement(XmlNode element, LogLevel level) const {
    element.Remove();
    Log(level, u"Removed element \"%s\" from %s", element.Name(), document_name_);
  }

  template <typename... Values>
  void Log(LogLevel level, std::u16string_view message, const Values&... values) const {
    GetLogger().Log(level, tag_, HERE, FormatText(message, values...));
  }

  const std::u16string_view document_name_;
  const std::u16string_view tag_;
};

// Runs one method of the filter on the text, and only for FDT 1.2. The text is replaced in the
// last step, so a failure at an earlier point leaves it as it was; the error is logged and does
// not reach the caller.
void Filter(std::u16string& xml, FdtVersion version, const CXMLTagFilter& filter,
            void (CXMLTagFilter::*make_fit)(XmlNode) const, std::u16string_view tag) try {
  if (version != FdtVersion::k1_2) return;
  // Validation would refuse the very documents that need the filter. The prefixes serve the
  // queries for fdt: and appId: names.
  const auto document = GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes);
  (filter.*make_fit)(document);
  xml = document.XmlWithDeclaration();
} catch (...) {
  LogCaught(HERE, tag);
}

}  // namespace

void FilterParameterDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag) {
  Filter(xml, version, {u"ParameterDocument", tag}, &CXMLTagFilter::FilterParameters, tag);
}

void FilterInformationDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag) {
  Filter(xml, version, {u"InformationDocument", tag}, &CXMLTagFilter::FilterInformation, tag);
}

void FilterFunctionsDocument(std::u16string& xml, FdtVersion version, std::u16string_view tag) {
  Filter(xml, version, {u"FunctionsDocument", tag}, &CXMLTagFilter::FilterFunctions, tag);
}

std::u16string MakeFitForFrame(std::u16string xml, DocumentFilter* filter, FdtVersion version,
                               std::u16string_view tag) {
  try {
    GetXMLLoader().LoadFromString(xml, Validation::kSchemas);
  } catch (const CBaseException&) {
    // For a frame of another version than 1.2, the three filters above leave the text unchanged.
    filter(xml, version, tag);
    // The result of this check is not used: the frame gets the filtered document even if it is
    // still invalid.
    GetXMLLoader().IsValid(FormatLocation(HERE), xml, Validation::kSchemas);
  }
  return xml;
}

}  // namespace dtm
