/*
 * Converts a device's bus address between its XML element and a number. Parse takes the address
 * text and the access attributes from a document, and Build hands the text to BuildElement, which
 * writes it out with those attributes. The address stays text in between, so GetSlaveAddress
 * converts it anew on each call.
 */
#include "HART/BusInformation.h"

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

std::uint8_t ReadAddress(std::u16string_view text) try { return CConversions::ToByte(text, 10); } catch (...) {
  throw CBaseException(HERE, Translate(u"INVALID_SLAVE_ADDRESS"), std::u16string(text));
}

}  // namespace

void CBusInformation::SetValue(std::u16string_view value) {
  if (!Parse(value)) throw CBaseException(HERE, Translate(u"INVALID_SLAVE_ADDRESS"), std::u16string(value));
  // Parse has just set the flag. A value loaded this way counts as unmodified, so the reset must
  // come after it.
  is_modified_ = false;
}

XmlDocument CBusInformation::BuildElement(std::u16string_view kind, std::initializer_list<Attribute> attributes) const {
  constexpr std::u16string_view kNamespace = u"x-schema:DTMParameterSchema.xml";
  XmlDocument document;
  auto root = document.AddElement(u"BusInformation", kNamespace);
  // The fdt prefix is declared only when at least one of the attributes below uses it.
  if (!access_.read.empty() || !access_.write.empty()) {
    root.SetAttribute(u"xmlns:fdt", u"x-schema:FDTDataTypesSchema.xml");
  }
  auto element = root.AddElement(kind, kNamespace);
  for (const auto& [name, value] : attributes) element.SetAttribute(name, value);
  if (!access_.read.empty()) element.SetAttribute(u"fdt:readAccess", access_.read);
  if (!access_.write.empty()) element.SetAttribute(u"fdt:writeAccess", access_.write);
  return document;
}

CBusInformation::Access CBusInformation::ReadAccess(const XmlNode& element) {
  return {element.Select(u"@fdt:readAccess").Text(), element.Select(u"@fdt:writeAccess").Text()};
}

std::uint8_t CSlaveAddressInfo::GetSlaveAddress() const { return ReadAddress(slave_address_); }

void CSlaveAddressInfo::SetSlaveAddress(std::uint8_t address) {
  // Compares numbers, not text: with 007 stored, setting 7 changes nothing and leaves the flag
  // alone.
  if (!slave_address_.empty() && CConversions::ToULong(slave_address_, 10) == address) return;
  slave_address_ = CConversions::ToString(address);
  is_modified_ = true;
}

bool CSlaveAddressInfo::Parse(std::u16string_view xml) try {
  const auto document = GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes);
  const auto element = document.Select(u"//dtmPara:BusInformation/dtmPara:SlaveAddress");
  if (element) {
    auto address =
        CXMLUtilities::GetNodeValueChecked(document, u"//dtmPara:BusInformation/dtmPara:SlaveAddress/@slaveAddress");
    // Called only for its exception: a text that is no byte must fail before the members change.
    ReadAddress(address);
    slave_address_ = std::move(address);
    access_ = ReadAccess(element);
  }
  is_modified_ = true;
  return static_cast<bool>(element);
} catch (...) {
  Rethrow(HERE);
}

bool CSlaveAddressInfo::Equals(const CBusInformation& other) const try {
  const auto* slave = dynamic_cast<const CSlaveAddressInfo*>(&other);
  // Without an address on either side GetSlaveAddress throws, so two empty objects count as
  // different.
  return slave && slave->GetSlaveAddress() == GetSlaveAddress();
} catch (...) {
  LogCaught(HERE);
  return false;
}

XmlDocument CSlaveAddressInfo::Build() const {
  return BuildElement(u"SlaveAddress", {{u"slaveAddress", slave_address_}});
}

}  // namespace dtm
