/*
 * Parses XML with or without validation, and turns parse errors into CBaseException with a
 * readable account of the place. The schemas sit behind a shared pointer that the mutex guards. A
 * load takes its own reference under the lock and parses outside it, while LoadSchemas fills a
 * copy and then swaps the pointer, so a set that was handed out does not change. Validation takes
 * effect once LoadSchemas has run; before that, and after a release, documents pass with a
 * warning.
 */
#include "foundation/documents/XMLLoader.h"

#include <algorithm>
#include <set>
#include <vector>

#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Format.h"
#include "platform/Text.h"
#include "platform/com/Library.h"

namespace dtm {

namespace {

const LibraryObject<const std::vector<XmlPrefix>> kPrefixes(std::initializer_list<XmlPrefix>{
    {u"fdt", u"x-schema:FDTDataTypesSchema.xml"},
    {u"dtmInfo", u"x-schema:DTMInformationSchema.xml"},
    {u"appId", u"x-schema:FDTApplicationIdSchema.xml"},
    {u"func", u"x-schema:DTMFunctionsSchema.xml"},
    {u"ops", u"x-schema:FDTOperationPhaseSchema.xml"},
    {u"dtmPara", u"x-schema:DTMParameterSchema.xml"},
    {u"devList", u"x-schema:DTMDeviceListSchema.xml"},
});

// The first four lines are always present, with the code in hexadecimal. Reason, source text and
// URL follow only when they are not empty, so the result has four to seven entries.
std::u16string Describe(const XmlParseError::Place& place) {
  auto text = FormatText(u"Error #: %x\n Line #: %d\n LinePos #: %d\n Position in File #: %d", place.code, place.line,
                         place.column, place.position);
  if (!place.reason.empty()) text += u"\n Reason in File #: " + place.reason;
  if (!place.source_text.empty()) text += u"\n Source Text #: " + place.source_text;
  if (!place.url.empty()) text += u"\n Document URL #: " + place.url;
  return text;
}

// The place comes from the caller, so the error names LoadFromString or LoadFromFile and not this
// helper. Exceptions other than XmlParseError pass through unchanged.
template <typename Load>
XmlDocument LoadWith(const Place& place, std::span<const XmlPrefix> prefixes, Load load) try {
  auto document = load();
  document.SetSelectionNamespaces(prefixes);
  return document;
} catch (const XmlParseError& error) {
  throw CBaseException(place, kErrorInvalidXml, Describe(error.Where()));
}

std::u16string DescribeFailure(std::u16string_view context, std::u16string_view details) {
  return FormatText(u"XML validation at -->%s<-- failed!\n%s", context, details);
}

// Looks into each folder only once, since a link may lead back to a folder that contains it. Passes over names that no
// document can have, as they are no UTF-8.
void ListSchemas(const std::filesystem::path& folder, bool recurse, std::vector<std::filesystem::path>& files,
                 std::set<std::filesystem::path>& seen) {
  // Passing an error code keeps the calls that take it from throwing. A folder that does not exist
  // gives an iterator that is at its end, and so no files.
  std::error_code ignored;
  // The canonical path has its links resolved, so a link "one" that points back to its own folder
  // yields a path that is already in the set, and the walk stops there.
  if (!seen.insert(std::filesystem::canonical(folder, ignored)).second) return;
  for (const auto& entry : std::filesystem::directory_iterator(folder, ignored)) {
    const auto name = FromUtf8(entry.path().filename().native());
    // This comes before the test for a directory, so a hidden or unreadable folder name leaves out
    // all that the folder holds.
    if (name.starts_with(u'.') || name.find(u'\xFFFD') != name.npos) continue;
    if (entry.is_directory(ignored)) {
      if (recurse) ListSchemas(entry.path(), recurse, files, seen);
    } else if (CStringUtilities::ToLower(name).ends_with(u".xml")) {
      // Only the comparison uses lower case. "Types.XML" is accepted, and its path keeps the
      // spelling that namespaces have to match.
      files.push_back(entry.path());
    }
  }
}

}  // namespace

// A view into kPrefixes, which must stay above it: objects of one source file are initialized in
// the order of their definitions.
const std::span<const XmlPrefix> kFdtPrefixes = *kPrefixes;

// Null means no validation, either because none was asked for or because no schemas are loaded.
// The returned reference keeps the set alive even if the cache is released meanwhile.
std::shared_ptr<const XmlSchemas> CXMLLoader::GetSchemas(Validation validation) const {
  if (validation == Validation::kNone) return nullptr;
  const std::lock_guard lock(mutex_);
  if (!schemas_) {
    GetLogger().Log(kLogWarning, {}, HERE, u"XML validation not possible. Schema cache is not available yet!");
  }
  return schemas_;
}

XmlDocument CXMLLoader::LoadFromString(std::u16string_view xml, Validation validation,
                                       std::span<const XmlPrefix> prefixes) const {
  // The parser gets a raw pointer, so this local reference has to live until the load is done.
  const auto schemas = GetSchemas(validation);
  return LoadWith(HERE, prefixes, [&] { return XmlDocument::FromText(xml, schemas.get()); });
}

XmlDocument CXMLLoader::LoadFromFile(const std::filesystem::path& path, Validation validation,
                                     std::span<const XmlPrefix> prefixes, XmlParts parts) const {
  const auto schemas = GetSchemas(validation);
  return LoadWith(HERE, prefixes, [&] { return XmlDocument::FromFile(path, schemas.get(), parts); });
}

void CXMLLoader::Validate(std::u16string_view context, std::u16string_view xml, Validation validation) const try {
  LoadFromString(xml, validation);
} catch (...) {
  // Whatever was thrown ends as kErrorInvalidXml. The details of the caught error move into the
  // new one, but its trail of places does not.
  throw CBaseException(HERE, kErrorInvalidXml, DescribeFailure(context, Caught(HERE).GetDetails()));
}

void CXMLLoader::Validate(std::u16string_view context, const XmlDocument& document) const try {
  // Without loaded schemas the document passes, after the warning from GetSchemas.
  if (const auto schemas = GetSchemas(Validation::kSchemas)) schemas->Validate(document);
} catch (const XmlParseError& error) {
  throw CBaseException(HERE, kErrorInvalidXml, DescribeFailure(context, Describe(error.Where())));
}

bool CXMLLoader::IsValid(std::u16string_view context, std::u16string_view xml, Validation validation) const try {
  LoadFromString(xml, validation);
  return true;
} catch (...) {
  const auto error = Caught(HERE);
  GetLogger().Log(kLogWarning, {}, HERE, error.GetErrorText(), DescribeFailure(context, error.GetDetails()));
  return false;
}

bool CXMLLoader::LoadSchemas(const std::filesystem::path& folder, bool recurse) {
  std::vector<std::filesystem::path> files;
  std::set<std::filesystem::path> seen;
  // Walks the folders before taking the lock, so other threads can go on loading during the
  // search.
  ListSchemas(folder, recurse, files, seen);

  const std::lock_guard lock(mutex_);
  // Works on a copy because running loads may still read the current set without holding the lock.
  auto schemas = std::make_shared<XmlSchemas>(schemas_ ? *schemas_ : XmlSchemas());
  bool added = false;
  for (const auto& file : files) {
    try {
      // Add has to stand on the left: with the operands swapped, the first success would
      // short-circuit the rest, and no further file would be added.
      added = schemas->Add(file) || added;
    } catch (const XmlParseError& error) {
      GetLogger().Log(kLogError, {}, HERE, Describe(error.Where()));
      GetLogger().LogDirect(file.u16string());
    }
  }
  // Stored even when nothing was added. From then on the cache counts as available, and GetSchemas
  // no longer warns.
  schemas_ = schemas;
  return added;
}

void CXMLLoader::ReleaseSchemaCache() {
  const std::lock_guard lock(mutex_);
  schemas_.reset();
}

void CheckNamespace(const XmlDocument& document, std::u16string_view uri) {
  const auto known = document.Namespaces();
  // Compares to the letter, so a URI that differs only in case is not found.
  if (std::find(known.begin(), known.end(), uri) == known.end()) {
    throw CBaseException(HERE, kErrorInvalidXml, std::u16string(uri));
  }
}

}  // namespace dtm
