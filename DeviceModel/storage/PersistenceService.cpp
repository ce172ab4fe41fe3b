/*
 * Writes the values of both images and the additional items into one XML text and restores them
 * from it. Loading goes in stages: the version, the conversion of the values, the checksums and
 * the sizes of both images are settled before the first image changes, and the additional items
 * follow last. Saving and loading use the same checksum functions, so both must see the data in
 * the same order. Errors in either direction go to the log and to the user through Report and are
 * then raised again for the caller.
 */
#include "DeviceModel/storage/PersistenceService.h"

#include <algorithm>

#include "foundation/LanguageSupport.h"
#include "foundation/data/Checksum.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// A text with another number is refused. Added parameters need no new number, since the sizes of
// the values tell them.
constexpr std::uint32_t kVersion = 1;
constexpr std::u16string_view kMissing = u"MissingValue";         // see CVirtualMemory::GetMissingIds
constexpr std::u16string_view kChecksum = u"Checksum";            // of the values; earlier versions wrote no checksum
constexpr std::u16string_view kItemsChecksum = u"ItemsChecksum";  // of the additional items, likewise
constexpr std::u16string_view kOtherVersion = u"PERSISTENCE_SERVICE_ERROR_DATA_VERSION_MISMATCH";

// A type of its own, so that SetValue can tell the user of another version instead of damaged
// data.
struct OtherVersion : CBaseException {
  using CBaseException::CBaseException;
};

struct StoredValues {
  std::vector<std::uint8_t> online;
  std::vector<std::uint8_t> offline;
  std::vector<ParameterId> missing;  // in the offline image

  // The order of the parts belongs to the stored form: another order would make existing texts
  // look damaged. The sum covers the bytes and not their text, so 2b and 2B count as equal.
  std::u16string GetChecksum() const { return CChecksum().Add(online).Add(offline).Add(missing).GetText(); }
};

StoredValues Read(const XmlDocument& document) {
  const auto read = [&](std::u16string_view query) {
    // A text without one of the two data elements raises an error here, while one without
    // MissingValue entries just gives an empty list.
    return CConversions::to_byte_array(CXMLUtilities::GetNodeValueChecked(document, query));
  };
  StoredValues values{read(u"//OnlineData"), read(u"//OfflineData"), {}};
  for (const auto& entry : document.SelectAll(u"//" + std::u16string(kMissing))) {
    values.missing.push_back(CConversions::ToULong(CXMLUtilities::GetAttributeValue(entry, u"id"), 10));
  }
  return values;
}

std::u16string GetItemsChecksum(const XmlDocument& document) {
  CChecksum sum;
  for (const auto& entry : document.Select(u"//AdditionalData").Children()) {
    const auto name = entry.Name();
    // The sum leaves out its own element, or it would depend on itself. MissingValue and Checksum
    // are children too and count with their names and an empty value, as they have no attribute of
    // their own name.
    if (name != kItemsChecksum) sum.Add(name).Add(entry.Attribute(name).value_or(u""));
  }
  return sum.GetText();
}

}  // namespace

IPersistence* CPersistenceService::GetAdditionalData(std::u16string_view name) const {
  const auto found = additional_data_.find(name);
  return found == additional_data_.end() ? nullptr : found->second;
}

bool CPersistenceService::IsModified() const {
  return parameters_.IsModified(kOfflineImage) ||
         std::ranges::any_of(additional_data_, [](const auto& entry) { return entry.second->IsModified(); });
}

void CPersistenceService::ResetModified() {
  parameters_.GetVirtualMemory(kOfflineImage)->ResetModified();
  for (const auto& [name, item] : additional_data_) item->ResetModified();
}

std::u16string CPersistenceService::GetValue() const try {
  const auto image = parameters_.GetVirtualMemory(kOfflineImage);  // stays locked: the additional data belong to it
  const StoredValues values{parameters_.GetVirtualMemory(kOnlineImage)->SaveBytes(), image->SaveBytes(),
                            image->GetMissingIds()};
  XmlDocument document;
  auto model = document.AddElement(u"DeviceModel");
  model.SetAttribute(u"version", CConversions::ToString(kVersion));
  model.AddElement(u"OnlineData").SetText(CConversions::ByteArrayToString(values.online));
  model.AddElement(u"OfflineData").SetText(CConversions::ByteArrayToString(values.offline));
  // Stays empty, and loading does not look for it.
  model.AddElement(u"TestData");
  auto additional = model.AddElement(u"AdditionalData");
  for (const auto id : values.missing) additional.AddElement(kMissing).SetAttribute(u"id", CConversions::ToString(id));
  additional.AddElement(kChecksum).SetText(values.GetChecksum());
  // The name serves as element and as attribute, as in Detector Detector="8". The map sorts the
  // items by name, so the order in which they were added does not show in the text.
  for (const auto& [name, item] : additional_data_) additional.AddElement(name).SetAttribute(name, item->GetValue());
  // Comes last, as the sum is taken from the children that the document already has. Without items
  // there is no such element, and loading then skips this test.
  if (!additional_data_.empty()) additional.AddElement(kItemsChecksum).SetText(GetItemsChecksum(document));
  return document.Xml();
} catch (...) {
  Report(u"Error during saving Device Model data.", u"PERSISTENCE_SERVICE_ERROR_SAVING_DATA",
         Caught(HERE).GetErrorText());
  Rethrow(HERE);
}

void CPersistenceService::SetValue(std::u16string_view value) try {
  const auto document = GetXMLLoader().LoadFromString(value);
  const auto version = CXMLUtilities::GetAttributeValue(document.Select(u"/DeviceModel"), u"version");
  if (CConversions::ToULong(version, 10) != kVersion) throw OtherVersion(HERE, kErrorSchemaVersion);
  // Must come before the items: it also tests their checksum, so that no item takes a value from a
  // text that is refused.
  TakeValues(document);
  for (const auto& [name, item] : additional_data_) {
    // Sought below AdditionalData, so an item named version does not get the version of the device
    // model.
    const auto entry = document.Select(u"//AdditionalData/" + name);
    if (entry) item->SetValue(entry.Attribute(name).value_or(u""));
    // This also applies to an item that the text lacks: it keeps its value but no longer counts as
    // changed.
    item->ResetModified();
  }
} catch (const OtherVersion&) {
  Report(u"Error during loading Device Model data: data version mismatch or invalid data!", kOtherVersion);
  Rethrow(HERE);
} catch (...) {
  Report(u"Error during loading Device Model data.", u"PERSISTENCE_SERVICE_ERROR_LOADING_DATA",
         Caught(HERE).GetErrorText());
  Rethrow(HERE);
}

void CPersistenceService::TakeValues(const XmlDocument& document) {
  const auto values = Read(document);
  const auto checksum = document.Select(u"//" + std::u16string(kChecksum));
  const auto items_checksum = document.Select(u"//" + std::u16string(kItemsChecksum));
  // Each sum is compared only when the text has it.
  if ((checksum && checksum.Text() != values.GetChecksum()) ||
      (items_checksum && items_checksum.Text() != GetItemsChecksum(document))) {
    throw CBaseException(HERE, kErrorUnexpectedFileContent, u"The sum of the data is wrong");
  }

  const auto online = parameters_.GetVirtualMemory(kOnlineImage);
  const auto offline = parameters_.GetVirtualMemory(kOfflineImage);
  // An earlier version had fewer parameters, and a later one has more. Without a checksum, nobody knows whether the
  // data were cut.
  const auto check_size = [&](const std::vector<std::uint8_t>& stored, const CVirtualMemory& image) {
    // With a checksum, 12 stored bytes for a larger image are accepted as data of an earlier
    // version, and more bytes than the image has are reported as another version. Without one, the
    // sizes must be equal.
    const auto size = image.GetBuffer(false).GetSize();
    if (checksum && stored.size() > size) throw OtherVersion(HERE, kErrorSchemaVersion);
    if (!checksum && stored.size() != size) throw CBaseException(HERE, kErrorUnexpectedFileContent);
  };
  // Both sizes are tested before the first restore, or a wrong offline size would be noticed when
  // the online image had already changed.
  check_size(values.online, *online);
  check_size(values.offline, *offline);
  online->RestoreBytes(values.online);
  offline->RestoreBytes(values.offline, values.missing);
  // The offline image now equals the stored data, so there is nothing to save.
  offline->ResetModified();
}

void CPersistenceService::Report(std::u16string_view message, std::u16string_view text,
                                 std::u16string_view reason) const {
  // The log gets the fixed message with the reason, whereas the user gets only the translated
  // text.
  services_.logger.Log(kLogError, message, reason);
  interfaces_.SignalError(Translate(text));
}

}  // namespace dtm
