#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

// The texts of the current language by their keys. Safe to use from any thread; a lookup during a change of language
// waits and sees the new texts.
class CLanguageSupport {
 public:
  virtual ~CLanguageSupport() = default;

  virtual bool HasText(std::u16string_view key) const = 0;
  // A missing key gives "##" and the key, so that it shows.
  virtual std::u16string GetText(std::u16string_view key) const = 0;
  virtual void SetText(std::u16string_view key, std::u16string_view text) = 0;
  virtual void SetMissingTextPrefix(std::u16string_view prefix) = 0;
  virtual void Clear() = 0;

  // The language's LCID as decimal text; empty when none is loaded.
  virtual std::u16string GetLanguage() const = 0;
  // The last argument keeps the texts of keys that the new source lacks. A source that can't be used raises and leaves
  // everything as it was.
  virtual void SetLanguageFromFile(const std::filesystem::path& path, std::u16string_view lcid, bool keep_existing) = 0;
  virtual void SetLanguageFromString(std::u16string_view xml, std::u16string_view lcid, bool keep_existing) = 0;
  virtual void SetLanguageFromBinaryFile(const std::filesystem::path& path, bool keep_existing) = 0;

  // "ERROR_TEXT_575"
  static std::u16string GetErrorKey(std::int32_t code);
};

CLanguageSupport& GetLanguageSupport();

inline std::u16string Translate(std::u16string_view key) { return GetLanguageSupport().GetText(key); }
