#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <shared_mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/xml/XmlDocument.h"

namespace dtm {

// The texts of the current language by their keys. Safe to use from any thread; a lookup during a change of language
// waits and sees the new texts.
class CLanguageSupport {
 public:
  // Returns nothing for a missing key.
  std::optional<std::u16string> FindText(std::u16string_view key) const;
  // The keys that begin with this text.
  std::vector<std::u16string> GetKeys(std::u16string_view begin) const;
  // A missing key gives "##" and the key, so that it shows.
  std::u16string GetText(std::u16string_view key) const;
  void SetText(std::u16string_view key, std::u16string_view text);
  void SetMissingTextPrefix(std::u16string_view prefix);
  void Clear();

  // The LCID of the texts as decimal text; empty when there are none.
  std::u16string GetLanguage() const;
  // When a source lacks the language of a country, such as British English, the texts of the language itself are used.
  // A text that the language lacks, or has empty, is taken from the English of the same source. With `keep_existing`,
  // the texts of keys that the new source lacks stay: a change of language passes false. When a source can't be used,
  // these functions raise an error and change nothing. The same file and language are not loaded twice. A file may
  // include others of its folder as entities.
  void SetLanguageFromFile(const std::filesystem::path& path, std::u16string_view lcid, bool keep_existing);
  void SetLanguageFromString(std::u16string_view xml, std::u16string_view lcid, bool keep_existing);
  // A damaged file gives the texts that stand before the damage.
  void SetLanguageFromBinaryFile(const std::filesystem::path& path, bool keep_existing);

 private:
  struct Hash : std::hash<std::u16string_view> {
    using is_transparent = void;
  };
  using Texts = std::unordered_map<std::u16string, std::u16string, Hash, std::equal_to<>>;

  // The file from which the texts came, and the language that was asked for.
  struct Source {
    bool operator==(const Source&) const = default;
    std::filesystem::path file;
    std::u16string lcid;
  };
  void TakeTexts(const XmlDocument& document, const Source& source, bool keep_existing);
  // In English, an empty text is meant so, such as the unit of a value without one. In other languages it is a gap.
  static Texts ReadTexts(const XmlDocument& document, std::u16string_view code, bool with_empty);
  // The English texts fill what is missing then.
  void Replace(Texts texts, std::u16string_view lcid, const Source& source, bool keep_existing, Texts english = {});

  mutable std::shared_mutex mutex_;
  Texts texts_;
  std::u16string language_;
  Source source_;
  std::u16string missing_prefix_ = u"##";
};

CLanguageSupport& GetLanguageSupport();

inline std::u16string Translate(std::u16string_view key) { return GetLanguageSupport().GetText(key); }
// Attributes whose value is a key in braces, such as "{MENU_eventLogs_Label}", get the text of the current language.
void TranslateAttributeValues(const XmlNode& node);

}  // namespace dtm
