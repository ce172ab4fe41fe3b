#include <fstream>
#include <gtest/gtest.h>
#include <regex>
#include <set>

#include "DtmSpecific/DetectorDescription.h"
#include "foundation/LanguageSupport.h"
#include "platform/System.h"
#include "platform/Text.h"
#include "platform/Unknown.h"

// Every key that the code or the detector's tables hand to the language table has a text.
TEST(LanguageTexts, AreThereForEveryKey) {
  CLanguageSupport language;
  language.SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
  std::set<std::string> missing;
  const auto check = [&](std::u16string_view key) {
    if (!key.empty() && !language.HasText(key)) missing.insert(ToUtf8(key));
  };

  const auto& device = GetDetectorDescription();
  for (const auto& parameter : device.parameters.parameters) {
    check(parameter.attributes.label);
    check(parameter.attributes.help);
    check(parameter.attributes.constant_unit);
    for (const auto& choice : parameter.attributes.possible_values) {
      check(choice.description);
      check(choice.help);
    }
  }
  for (const auto& group : device.parameters.groups) {
    for (const auto& member : group.members) {
      check(member.label);
      check(member.help);
    }
  }
  for (const auto& command : device.commands.GetTable().commands) {
    for (const auto& code : command.response_codes) check(code.description);
  }

  const std::regex key(R"(u"([A-Z][A-Z0-9]*(_[A-Z0-9]+)+)\")");
  int files = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_FOLDER)) {
    const auto path = entry.path();
    const auto name = path.string();
    if (path.extension() != ".cpp" || name.find("/build/") != name.npos || name.ends_with("_test.cpp")) continue;
    ++files;
    std::ifstream file(path);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    if (text.find("Translate(") == text.npos) continue;
    for (std::sregex_iterator match(text.begin(), text.end(), key), end; match != end; ++match) {
      check(FromUtf8((*match)[1].str()));
    }
  }
  EXPECT_GT(files, 50);
  EXPECT_EQ(missing, std::set<std::string>());
}
