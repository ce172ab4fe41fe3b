/*
 * Reads the log and communication settings from an XML file of "add" elements, each found by its
 * key, and turns the log part into the configuration of the logger. ReadSettings comes first, as
 * ConfigureLogger works on its result. Neither raises: a failure leaves default values or no
 * configured log.
 */
#include "dtm/DTMSettings.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "platform/System.h"

namespace dtm {

namespace {

// When a key occurs more than once, the first match counts.
XmlNode FindSetting(const XmlDocument& document, std::u16string_view key) {
  const auto found = document.SelectAllWith(u"//add", u"key", key);
  return found.empty() ? XmlNode() : found.front();
}

// A missing attribute keeps the default, while an empty one replaces it.
void Read(const XmlNode& setting, std::u16string_view attribute, std::u16string& value) {
  if (auto text = setting.Attribute(attribute)) value = *std::move(text);
}

}  // namespace

DTMSettings ReadSettings(const std::filesystem::path& file) {
  DTMSettings settings;
  try {
    const auto document = GetXMLLoader().LoadFromFile(file);
    const auto logger = FindSetting(document, u"Logger");
    Read(logger, u"LogFilename", settings.log_file);
    Read(logger, u"AppBaseRelativePath", settings.log_folder);
    Read(logger, u"LogLevel", settings.log_level);
    Read(logger, u"Truncate", settings.truncate_log);
    Read(logger, u"maxSizeInBytes", settings.max_log_size_in_bytes);
    Read(logger, u"numberOfMaxLogFiles", settings.max_log_files);
    if (const auto reading = FindSetting(document, u"CyclicParameterReading")) {
      // An entry without its attribute raises here; the log settings read before stay, and the
      // remaining setting keeps its default.
      settings.cyclic_reading_ms = CConversions::ToULong(reading.Attribute(u"TimeInterval").value(), 10);
    }
    if (const auto dispatch = FindSetting(document, u"DispatchMessageOnWaitForResponse")) {
      settings.dispatches_messages = CConversions::ToBool(dispatch.Attribute(u"TurnedOn").value());
    }
  } catch (...) {
    // There is no log yet that could tell.
  }
  return settings;
}

void ConfigureLogger(const DTMSettings& settings) try {
  if (settings.log_file.empty() || settings.log_level == u"0") return;
  // For ".\a.log" the backslash is at 1, so the name starts at 2: "a.log". Without a backslash,
  // npos + 1 wraps to 0 and the whole name stays.
  const auto name = settings.log_file.substr(settings.log_file.find(u'\\') + 1);  // without its ".\"
  const auto file = GetAppDataFolder() / ToPath(settings.log_folder) / ToPath(name);
  std::filesystem::create_directories(file.parent_path());

  XmlDocument document;
  auto configuration = document.AddElement(u"Configuration");
  configuration.SetAttribute(u"outFile", file.u16string());
  configuration.SetAttribute(u"truncate", settings.truncate_log);
  configuration.SetAttribute(u"logLevel", settings.log_level);
  configuration.SetAttribute(u"maxSizeInBytes", settings.max_log_size_in_bytes);
  configuration.SetAttribute(u"numberOfMaxLogFiles", settings.max_log_files);
  GetLogger().Configure(document.Xml());
} catch (...) {
  // A DTM works without its log.
}

}  // namespace dtm
