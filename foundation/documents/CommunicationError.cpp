/*
 * Builds the FDT document that reports a failed communication, and recognises such a document
 * among others. Both directions depend on the fdt prefix: the builder binds it to the data types
 * schema on the root, and the check looks the element up by that prefix.
 */
#include "foundation/documents/CommunicationError.h"

#include "foundation/documents/XMLLoader.h"

namespace dtm {

namespace {

constexpr std::u16string_view kDataTypes = u"x-schema:FDTDataTypesSchema.xml";

}  // namespace

std::u16string CreateCommunicationErrorXml(CommunicationError error, std::u16string_view tag,
                                           std::u16string_view error_code, std::u16string_view descriptor,
                                           std::u16string_view root_namespace) {
  XmlDocument document;
  auto root = document.AddElement(u"FDT", root_namespace);
  root.SetAttribute(u"xmlns:fdt", kDataTypes);
  auto element = root.AddElement(u"fdt:CommunicationError", kDataTypes);
  element.SetAttribute(u"communicationError", CommunicationErrorToString(error));
  element.SetAttribute(u"tag", tag);
  if (!error_code.empty()) element.SetAttribute(u"errorCode", error_code);
  if (!descriptor.empty()) element.SetAttribute(u"descriptor", descriptor);
  return document.Xml();
}

bool IsCommunicationErrorXml(std::u16string_view xml) {
  // Loaded without validation, so the answer depends on the element alone and not on whether the
  // document fits its schema.
  return IsCommunicationError(GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes));
}

bool IsCommunicationError(const XmlNode& document) {
  // The search covers all levels, so the element is found wherever it stands.
  return static_cast<bool>(document.Select(u"//fdt:CommunicationError"));
}

}  // namespace dtm
