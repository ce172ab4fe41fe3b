/*
 * Brings what the user types and what the device model tells into one written form of an address.
 * ReadAddress does the work for all three overrides, and each of them takes its empty result as
 * "no address".
 */
#include "ui/controls/IPAddressControl.h"

#include <QLineEdit>
#include <QRegularExpression>

#include "foundation/text/Conversions.h"
#include "gui/Text.h"

namespace dtm {

namespace {

// Returns the address as it is usually written; empty when the text is no address.
std::u16string ReadAddress(QString text) try {
  text = text.trimmed().replace(QRegularExpression("^(\\d{3})(\\d{3})(\\d{3})(\\d{3})$"), "\\1.\\2.\\3.\\4");
  const auto numbers = text.split(QRegularExpression("[., ]"));
  if (numbers.size() != 4) return {};
  std::u16string address;
  for (const auto& number : numbers) {
    if (!address.empty()) address += u'.';
    // Reading in base 10 and writing anew drops leading zeros, so 010 becomes 10.
    address += CConversions::ToString(std::uint32_t{CConversions::ToByte(FromQt(number), 10)});
  }
  return address;
} catch (const std::exception&) {
  return {};
}

}  // namespace

std::optional<std::u16string> CIPAddressControl::ReadText(const XmlNode& data) const {
  const auto value = data.Attribute(u"value");
  if (!value && GetField()->text().isEmpty()) return {};  // nothing was told yet
  const auto address = ReadAddress(ToQt(value.value_or(u"")));
  return address.empty() ? u"0.0.0.0" : address;
}

std::u16string CIPAddressControl::FindEntryError() const {
  if (!ReadAddress(GetField()->text()).empty()) return {};
  return GetController().GetTexts().GetTextByKey(u"IPADDRESS_INVALID");
}

std::u16string CIPAddressControl::GetEntry() const {
  const auto address = ReadAddress(GetField()->text());
  // A text that is no address is passed on as it was typed.
  return address.empty() ? CTextControl::GetEntry() : address;
}

}  // namespace dtm
