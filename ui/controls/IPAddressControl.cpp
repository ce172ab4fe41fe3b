#include "ui/controls/IPAddressControl.h"

#include <QLineEdit>
#include <QRegularExpression>

#include "foundation/text/Conversions.h"
#include "gui/Text.h"

namespace dtm {

namespace {

// The address as it is usually written; empty when the text is none.
std::u16string ReadAddress(std::u16string_view text) try {
  const auto numbers = ToQt(text).split('.');
  if (numbers.size() != 4) return {};
  std::u16string address;
  for (const auto& number : numbers) {
    if (!address.empty()) address += u'.';
    address += CConversions::ToString(std::uint32_t{CConversions::ToByte(FromQt(number), 10)});
  }
  return address;
} catch (const std::exception&) {
  return {};
}

bool CanBecomeAddress(const QString&, QString& text) {
  text.replace(QRegularExpression("[, ]"), ".").replace(QRegularExpression("(\\d{3})(?=\\d)"), "\\1.");
  return QRegularExpression("^\\d{0,3}(\\.\\d{0,3}){0,3}$").match(text).hasMatch();
}

}  // namespace

CIPAddressControl::CIPAddressControl(IControlView& view, ControlSettings settings)
    : CTextControl(view, std::move(settings)) {
  SetFilter(CanBecomeAddress);
}

std::optional<std::u16string> CIPAddressControl::ReadText(const XmlNode& data) const {
  const auto value = data.Attribute(u"value");
  if (!value && GetField()->text().isEmpty()) return {};  // nothing was told yet
  const auto address = ReadAddress(value.value_or(u""));
  return address.empty() ? u"0.0.0.0" : address;
}

std::u16string CIPAddressControl::FindEntryError() const {
  if (!ReadAddress(FromQt(GetField()->text())).empty()) return {};
  return GetController().GetTexts().GetTextByKey(u"IPADDRESS_INVALID");
}

std::u16string CIPAddressControl::GetEntry() const {
  const auto address = ReadAddress(FromQt(GetField()->text()));
  return address.empty() ? CTextControl::GetEntry() : address;
}

}  // namespace dtm
