#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "HART/SchemaVersion.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// How the device is reached.
struct ConnectParameters {
  std::u16string tag;
  std::uint8_t short_address = 0;
  std::u16string system_tag;
  SchemaVersion version;  // the newest version that the channel may be asked for
};

// Builds the DTM's requests to a channel. Data stand in the documents as hexadecimal digits.
namespace CHartXMLBuilder {

// The request has the system tag from version 1.2.1 on.
std::u16string BuildConnectRequest(const ConnectParameters& parameters);
std::u16string BuildDisconnectRequest(std::u16string_view communication_reference);
std::u16string BuildDataExchangeRequest(std::uint8_t command, std::u16string_view communication_reference,
                                        std::span<const std::uint8_t> data);
std::u16string BuildAbortRequest(std::u16string_view communication_reference);

}  // namespace CHartXMLBuilder

// Whether a channel answers that it had no time for the request.
bool TellsBusy(std::u16string_view response);

// Reads a channel's answer. A missing number raises kErrorMissingAttribute with its path. A number that does not fit a
// byte raises a ComError.
class CHartXMLExtractor {
 public:
  // Raises kErrorCommunication when the channel reports a communication error.
  explicit CHartXMLExtractor(std::u16string_view response);

  std::uint8_t GetCommandNumber() const { return GetByte(u"//@commandNumber"); }
  std::vector<std::uint8_t> GetByteArray() const;
  CDataExchangeStatus GetDataExchangeStatus() const;

 private:
  XmlNode GetNode(std::u16string_view path) const;
  std::uint8_t GetByte(std::u16string_view path) const;

  XmlDocument document_;
};

}  // namespace dtm
