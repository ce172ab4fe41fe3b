/*
 * Writes the XML requests that go to a HART channel and reads the XML answers. Each builder fills
 * one Request, whose root sets the namespaces, and returns the document as text. CHartXMLExtractor
 * parses an answer once, in its constructor, and refuses one that reports a communication error,
 * so its getters work only on answers that passed this check. They select values by path, and
 * numbers go through GetByte.
 */
#include "HART/HartDocuments.h"

#include "foundation/documents/CommunicationError.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr std::u16string_view kDataTypes = u"x-schema:FDTDataTypesSchema.xml";

// A document with one request.
class Request {
 public:
  explicit Request(std::u16string_view name) {
    auto root = document_.AddElement(u"FDT", u"x-schema:FDTHARTCommunicationSchema.xml");
    root.SetAttribute(u"xmlns:fdt", kDataTypes);
    element_ = root.AddElement(name, root.NamespaceUri());
  }

  XmlNode& operator*() { return element_; }
  XmlNode* operator->() { return &element_; }
  std::u16string Xml() const { return u"<?xml version=\"1.0\"?>" + document_.Xml(); }

 private:
  XmlDocument document_;
  XmlNode element_;
};

}  // namespace

std::u16string CHartXMLBuilder::BuildConnectRequest(const ConnectParameters& parameters) {
  Request request(u"ConnectRequest");
  request->SetAttribute(u"fdt:tag", parameters.tag);
  if (parameters.version >= SchemaVersion{1, 2, 1, 0} && !parameters.system_tag.empty()) {
    request->SetAttribute(u"fdt:systemTag", parameters.system_tag);
  }
  request->AddElement(u"ShortAddress", request->NamespaceUri())
      .SetAttribute(u"shortAddress", CConversions::ToString(std::uint32_t{parameters.short_address}));
  return request.Xml();
}

std::u16string CHartXMLBuilder::BuildDisconnectRequest(std::u16string_view communication_reference) {
  Request request(u"DisconnectRequest");
  request->SetAttribute(u"communicationReference", communication_reference);
  return request.Xml();
}

std::u16string CHartXMLBuilder::BuildDataExchangeRequest(std::uint8_t command,
                                                         std::u16string_view communication_reference,
                                                         std::span<const std::uint8_t> data) {
  Request request(u"DataExchangeRequest");
  request->SetAttribute(u"commandNumber", CConversions::ToString(std::uint32_t{command}));
  request->SetAttribute(u"communicationReference", communication_reference);
  // Without data the element is left out altogether, not written with an empty byteArray.
  if (!data.empty()) {
    request->AddElement(u"fdt:CommunicationData", kDataTypes)
        .SetAttribute(u"byteArray", CConversions::ByteArrayToString(data));
  }
  return request.Xml();
}

std::u16string CHartXMLBuilder::BuildAbortRequest(std::u16string_view communication_reference) {
  Request request(u"Abort");
  request->SetAttribute(u"communicationReference", communication_reference);
  return request.Xml();
}

// Works on the raw text because a CHartXMLExtractor for the same answer would throw. Communication
// errors other than these two give false.
bool TellsBusy(std::u16string_view response) {
  using enum CommunicationError;
  const auto error = GetXMLLoader().LoadFromString(response).Select(u"//@communicationError").Text();
  return error == CommunicationErrorToString(kBusy) || error == CommunicationErrorToString(kNoParallelServices);
}

// The try also covers the initializer, so a failed load passes through Rethrow as well.
CHartXMLExtractor::CHartXMLExtractor(std::u16string_view response) try
    : document_(GetXMLLoader().LoadFromString(response, Validation::kNone, kFdtPrefixes)) {
  if (IsCommunicationError(document_)) throw CBaseException(HERE, kErrorCommunication, std::u16string(response));
} catch (...) {
  Rethrow(HERE);
}

std::vector<std::uint8_t> CHartXMLExtractor::GetByteArray() const {
  // Does not go through GetNode, so a missing attribute raises no kErrorMissingAttribute here.
  return CConversions::to_byte_array(document_.Select(u"//@byteArray").Text());
}

CDataExchangeStatus CHartXMLExtractor::GetDataExchangeStatus() const {
  CDataExchangeStatus status;
  status.device_status = GetByte(u"//Status/@deviceStatus");
  // Some channels tell of a good telegram, too, that nothing went wrong on the link.
  const auto link = document_.Select(u"//Status/CommunicationStatus");
  if (link) status.code = GetByte(u"//Status/CommunicationStatus/@value");
  // Must be settled before the command response replaces the code. Link 0 with response 5 gives
  // answered and code 5; link 130 gives not answered and code 130, and the response is not read.
  status.answered = status.code == 0;
  // CommandResponse may be absent only if CommunicationStatus is there; with neither, GetNode
  // raises.
  const auto response = link ? document_.Select(u"//Status/CommandResponse") : GetNode(u"//Status/CommandResponse");
  if (status.answered && response) status.code = GetByte(u"//Status/CommandResponse/@value");
  return status;
}

XmlNode CHartXMLExtractor::GetNode(std::u16string_view path) const {
  const auto node = document_.Select(path);
  if (!node) throw CBaseException(HERE, kErrorMissingAttribute, std::u16string(path));
  return node;
}

std::uint8_t CHartXMLExtractor::GetByte(std::u16string_view path) const {
  // Stands before the try, so that the error for a missing node keeps its own code and does not
  // become a ComError.
  const auto text = GetNode(path).Text();
  try {
    return CConversions::ToByte(text, 10);
  } catch (const std::exception&) {
    throw ComError(E_INVALIDARG, {.description = std::u16string(path)});
  }
}

}  // namespace dtm
