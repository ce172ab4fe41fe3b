/*
 * Keeps the texts of one language in a map and replaces the whole map when another source is
 * loaded. XML goes through the loader and TakeTexts, which finds the code of the wanted language
 * and collects its texts and the English ones, while binary files are decoded here directly. Both
 * ways end in Replace, which changes texts, language and source together under the exclusive lock.
 * The slow loading comes before that and holds no lock, so lookups go on meanwhile, and an error
 * on the way leaves the old texts in place.
 */
#include "foundation/LanguageSupport.h"

#include <cerrno>
#include <cstring>
#include <fstream>
#include <iterator>
#include <limits>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Format.h"

namespace dtm {

namespace {

// Takes texts and numbers from the binary form of a language.
class BinaryReader {
 public:
  explicit BinaryReader(std::span<const char> bytes) : bytes_(bytes) {}

  std::optional<std::uint32_t> Number() {
    std::uint32_t number = 0;
    if (bytes_.size() < sizeof(number)) return std::nullopt;
    std::memcpy(&number, bytes_.data(), sizeof(number));
    bytes_ = bytes_.subspan(sizeof(number));
    return number;
  }

  // A count of characters, the characters, and a zero.
  std::optional<std::u16string> Text() {
    const auto count = Number();
    // The closing zero needs room too, hence >=: a count of 1 takes 4 bytes, and with 3 left, 1 >=
    // 3 / 2 rejects it. Dividing the size instead of multiplying the count keeps a huge count from
    // wrapping.
    if (!count || *count >= bytes_.size() / sizeof(char16_t)) return std::nullopt;
    std::u16string text(*count, u'\0');
    std::memcpy(text.data(), bytes_.data(), *count * sizeof(char16_t));
    bytes_ = bytes_.subspan((*count + 1) * sizeof(char16_t));
    return text.substr(0, text.find(u'\0'));
  }

 private:
  std::span<const char> bytes_;
};

}  // namespace

std::optional<std::u16string> FindLanguageText(std::u16string_view key) { return GetLanguageSupport().FindText(key); }

std::optional<std::u16string> CLanguageSupport::FindText(std::u16string_view key) const {
  const std::shared_lock lock(mutex_);
  const auto text = texts_.find(key);
  // The text is copied while the lock is held, since a change of language may free the stored one.
  return text != texts_.end() ? std::optional(text->second) : std::nullopt;
}

std::vector<std::u16string> CLanguageSupport::GetKeys(std::u16string_view begin) const {
  const std::shared_lock lock(mutex_);
  std::vector<std::u16string> keys;
  for (const auto& [key, text] : texts_) {
    if (key.starts_with(begin)) keys.push_back(key);
  }
  return keys;
}

std::u16string CLanguageSupport::GetText(std::u16string_view key) const {
  const std::shared_lock lock(mutex_);
  const auto text = texts_.find(key);
  return text != texts_.end() ? text->second : missing_prefix_ + std::u16string(key);
}

void CLanguageSupport::SetText(std::u16string_view key, std::u16string_view text) {
  const std::unique_lock lock(mutex_);
  texts_.insert_or_assign(std::u16string(key), std::u16string(text));
}

void CLanguageSupport::SetMissingTextPrefix(std::u16string_view prefix) {
  const std::unique_lock lock(mutex_);
  missing_prefix_ = prefix;
}

// This empties the source as well, so the same file can be loaded again afterwards. The prefix for
// missing texts stays.
void CLanguageSupport::Clear() { Replace({}, {}, {}, false); }

std::u16string CLanguageSupport::GetLanguage() const {
  const std::shared_lock lock(mutex_);
  return language_;
}

void CLanguageSupport::SetLanguageFromFile(const std::filesystem::path& path, std::u16string_view lcid,
                                           bool keep_existing) try {
  const Source source{path, std::u16string(lcid)};
  {
    const std::shared_lock lock(mutex_);
    if (source == source_) return;
  }
  TakeTexts(GetXMLLoader().LoadFromFile(path, Validation::kNone, {}, XmlParts::kOfOwnFolder), source, keep_existing);
} catch (...) {
  Rethrow(HERE);
}

void CLanguageSupport::SetLanguageFromString(std::u16string_view xml, std::u16string_view lcid,
                                             bool keep_existing) try {
  TakeTexts(GetXMLLoader().LoadFromString(xml), {{}, std::u16string(lcid)}, keep_existing);
} catch (...) {
  Rethrow(HERE);
}

void CLanguageSupport::SetLanguageFromBinaryFile(const std::filesystem::path& path, bool keep_existing) try {
  {
    const std::shared_lock lock(mutex_);
    if (path == source_.file) return;
  }
  std::ifstream file(path, std::ios::binary);
  if (!file) throw CBaseException(HERE, static_cast<std::uint16_t>(errno));
  std::error_code unknown;
  const auto size = std::filesystem::file_size(path, unknown);
  // The limit is checked before a byte is read into memory. When the size can't be found out, it
  // is not applied.
  if (!unknown && size > std::numeric_limits<std::uint32_t>::max()) throw CBaseException(HERE, kErrorOutOfMemory);
  const std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};

  BinaryReader reader(bytes);
  const auto lcid = reader.Number();
  Texts texts;
  while (auto key = reader.Text()) {
    auto text = reader.Text();
    // A key whose text is cut off is dropped, and the pairs before it are kept.
    if (!text) break;
    texts.insert_or_assign(*std::move(key), *std::move(text));
  }
  // A file with no byte after its number keeps the present language. GetLanguage has released its
  // shared lock before Replace asks for the exclusive one; inside Replace it would block itself.
  const bool has_language = lcid && bytes.size() > sizeof(*lcid);
  Replace(std::move(texts), has_language ? FormatText(u"%u", *lcid) : GetLanguage(), {path, {}}, keep_existing);
} catch (...) {
  Rethrow(HERE);
}

// A `language` element has a code. Every `locale` element with this code holds the text of its parent's key.
void CLanguageSupport::TakeTexts(const XmlDocument& document, const Source& source, bool keep_existing) {
  constexpr std::uint32_t kLanguageWithoutCountry = 0x3FF;
  const auto find_code = [&](std::u16string_view lcid) {
    const auto languages = document.SelectAllWith(u"//languages/language", u"lcid", lcid);
    return languages.empty() ? std::nullopt : languages.front().Attribute(u"code");
  };
  std::set<std::u16string> english;
  for (const auto* number : {u"9", u"1033"}) {
    if (auto found = find_code(number)) english.insert(*std::move(found));
  }
  auto lcid = source.lcid;
  auto code = find_code(lcid);
  if (!code && lcid.find_first_not_of(u"0123456789") == lcid.npos) {
    // The low ten bits of an LCID are the language without the country: 1031 is 0x407 and gives 7,
    // 2057 is 0x809 and gives 9.
    lcid = CConversions::ToString(CConversions::ToULong(lcid, 10) & kLanguageWithoutCountry);
    // For English, a source that lists only 1033 will do as well.
    code = lcid == u"9" && !english.empty() ? std::optional(*english.begin()) : find_code(lcid);
  }
  if (!code) throw CBaseException(HERE, kErrorLanguageNotSupported, source.lcid);

  auto texts = ReadTexts(document, *code, english.contains(*code));
  // The chosen code may itself be English and need not be read twice.
  english.erase(*code);
  Texts texts_in_english;
  for (const auto& other : english) texts_in_english.merge(ReadTexts(document, other, true));
  // The language is stored as found, such as 7, but the source as asked for, such as 1031, so that
  // the same request is recognized next time.
  Replace(std::move(texts), lcid, source, keep_existing, std::move(texts_in_english));
}

CLanguageSupport::Texts CLanguageSupport::ReadTexts(const XmlDocument& document, std::u16string_view code,
                                                    bool with_empty) {
  Texts texts;
  for (const auto& locale : document.SelectAllWith(u"//locale", u"code", code)) {
    auto key = locale.Parent().Attribute(u"key");
    if (!key) continue;
    auto text = locale.Text();
    if (!CStringUtilities::Trim(text).empty()) {
      // A later text replaces an earlier one, but an empty one only fills a gap: "Alarm" followed
      // by an empty element stays "Alarm".
      texts.insert_or_assign(*std::move(key), std::move(text));
    } else if (with_empty) {
      texts.try_emplace(*std::move(key), std::move(text));
    }
  }
  return texts;
}

void CLanguageSupport::Replace(Texts texts, std::u16string_view lcid, const Source& source, bool keep_existing,
                               Texts english) {
  const std::unique_lock lock(mutex_);
  // merge adds only keys that are still missing, so the order of these two steps sets the rank:
  // new texts first, then the kept ones, then English.
  if (keep_existing) texts.merge(texts_);
  texts.merge(english);
  texts_ = std::move(texts);
  language_ = lcid;
  source_ = source;
}

void TranslateAttributeValues(const XmlNode& node) {
  for (auto& attribute : node.SelectAll(u"//@*")) {
    const auto value = attribute.Text();
    // The size is tested first because front and back need a character. "{A}" asks for the text of
    // key A.
    const bool is_key = value.size() >= 2 && value.front() == u'{' && value.back() == u'}';
    if (is_key) attribute.SetText(Translate(std::u16string_view(value).substr(1, value.size() - 2)));
  }
}

}  // namespace dtm
