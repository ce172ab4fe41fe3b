#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace dtm {

// The language of a DTM. All DTMs of the process share the language texts, and the schemas of their documents: the last
// DTM that ends drops both.
class CDTMLanguage {
 public:
  explicit CDTMLanguage(const std::filesystem::path& library_folder);
  CDTMLanguage(const CDTMLanguage&) = delete;
  CDTMLanguage& operator=(const CDTMLanguage&) = delete;
  ~CDTMLanguage();

  // Takes the language of the DTMs that are there already, or else English. Without texts the DTM works, but shows
  // their keys.
  void SetUp();
  // Changes to the language with this number in the operating platform. Returns false when nothing has changed. Raises
  // kErrorLanguageNotSupported for a language without texts, and keeps the old one.
  bool Change(std::u16string_view language);

 private:
  const std::filesystem::path file_;
  std::u16string language_;  // the language that the frame and the controls know
};

}  // namespace dtm
