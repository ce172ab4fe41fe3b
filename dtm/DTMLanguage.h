#pragma once

#include <filesystem>
#include <functional>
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
  std::u16string language_;  // the language that the frame knows
};

// Runs a function whenever any DTM of the process has changed the texts, on the thread that changed them. The function
// may wait for nobody. It does not run any more when the listener has ended.
class CLanguageListener {
 public:
  explicit CLanguageListener(std::function<void()> on_change);
  CLanguageListener(const CLanguageListener&) = delete;
  CLanguageListener& operator=(const CLanguageListener&) = delete;
  ~CLanguageListener();

 private:
  friend class CDTMLanguage;
  const std::function<void()> on_change_;
};

}  // namespace dtm
