#include "DeviceModel/storage/PersistenceService.h"

#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr std::uint32_t kVersion = 1;
constexpr std::u16string_view kMissing = u"MissingValue";  // only after an upload that did not bring all

}  // namespace

std::u16string CPersistenceService::GetValue() const try {
  std::vector<std::uint8_t> online, offline;
  std::vector<ParameterId> missing;
  {
    const auto image = parameters_.GetVirtualMemory(kOfflineImage);
    online = parameters_.GetVirtualMemory(kOnlineImage)->SaveBytes();
    offline = image->SaveBytes();
    missing = image->GetMissingIds();
  }
  XmlDocument document;
  auto model = document.AddElement(u"DeviceModel");
  model.SetAttribute(u"version", CConversions::ToString(kVersion));
  model.AddElement(u"OnlineData").SetText(CConversions::ByteArrayToString(online));
  model.AddElement(u"OfflineData").SetText(CConversions::ByteArrayToString(offline));
  model.AddElement(u"TestData");
  auto additional = model.AddElement(u"AdditionalData");
  for (const auto id : missing) additional.AddElement(kMissing).SetAttribute(u"id", CConversions::ToString(id));
  return document.Xml();
} catch (...) {
  Report(u"Error during saving Device Model data.", u"PERSISTENCE_SERVICE_ERROR_SAVING_DATA",
         Caught(HERE).GetErrorText());
  Rethrow(HERE);
}

void CPersistenceService::SetValue(std::u16string_view value) try {
  const auto document = GetXMLLoader().LoadFromString(value);
  const auto version = CXMLUtilities::GetAttributeValue(document.Select(u"/DeviceModel"), u"version");
  if (CConversions::ToULong(version, 10) != kVersion) {
    throw CBaseException(HERE, Translate(u"PERSISTENCE_SERVICE_ERROR_DATA_VERSION_MISMATCH"));
  }
  const auto read = [&](std::u16string_view query) {
    return CConversions::to_byte_array(CXMLUtilities::GetNodeValueChecked(document, query));
  };
  const auto online_bytes = read(u"//OnlineData");
  const auto offline_bytes = read(u"//OfflineData");
  std::vector<ParameterId> missing;
  for (const auto& entry : document.SelectAll(u"//" + std::u16string(kMissing))) {
    missing.push_back(CConversions::ToULong(CXMLUtilities::GetAttributeValue(entry, u"id"), 10));
  }

  const auto online = parameters_.GetVirtualMemory(kOnlineImage);
  const auto offline = parameters_.GetVirtualMemory(kOfflineImage);
  if (online_bytes.size() != online->GetBuffer(false).GetSize() ||
      offline_bytes.size() != offline->GetBuffer(false).GetSize()) {
    throw CBaseException(HERE, u"The data belong to another device model");
  }
  online->RestoreBytes(online_bytes);
  offline->RestoreBytes(offline_bytes, missing);
  offline->ResetModified();
} catch (...) {
  Report(u"Error during loading Device Model data.", u"PERSISTENCE_SERVICE_ERROR_LOADING_DATA",
         Caught(HERE).GetErrorText());
  Rethrow(HERE);
}

void CPersistenceService::Report(std::u16string_view message, std::u16string_view text,
                                 std::u16string_view reason) const {
  services_.logger.Log(kLogError, message, reason);
  if (interfaces_.notification) interfaces_.notification->SignalError(Translate(text));
}

}  // namespace dtm
