/*
 * Checks the language table in two ways: that a text exists for each key the first test collects,
 * and that selected texts carry the expected placeholders in the expected order. The keys come
 * from the detector's description, the error code list and a scan of the C++ sources, and one
 * lambda gathers those that have no text. Both tests rely on a fixture that has loaded the table
 * before their bodies run.
 */
#include <fstream>
#include <gtest/gtest.h>
#include <regex>
#include <set>

#include "DtmSpecific/DetectorDescription.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/BaseException.h"
#include "platform/System.h"
#include "platform/Text.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

class LanguageTexts : public testing::Test {
 protected:
  // GoogleTest builds a new fixture for each test, so both tests load the file afresh and share no
  // state.
  LanguageTexts() {
    language.SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
  }

  CLanguageSupport language;
};

}  // namespace

// Every key that the code or the detector's tables hand to the language table has a text.
TEST_F(LanguageTexts, AreThereForEveryKey) {
  std::set<std::string> missing;
  // Empty keys pass, because an entry without a label, help or unit has nothing to look up. The
  // set reports a key used in several places only once.
  const auto check = [&](std::u16string_view key) {
    if (!key.empty() && !language.FindText(key)) missing.insert(ToUtf8(key));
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
  for (const auto& method : device.methods) {
    check(method.label);
    check(method.help);
  }
  for (const auto& command : device.commands.GetTable().commands) {
    for (const auto& code : command.response_codes) check(code.description);
  }

// The list expands CODE for its entries, so a new error code is checked without a change here.
// Only the number matters; name and text are dropped.
#define CODE(name, number, text) check(GetErrorKey(number));
  ERROR_CODES(CODE)
#undef CODE

  // A key may reach Translate through a variable or a table, so every text that looks like a key is checked. Only the
  // log's settings and an item that controls ask for look like keys and are none. The keys of the device's methods also
  // have small letters.
  const std::regex key(
      R"(u"((?!LOG_|ABOUT_VIEW_URL)[A-Z][A-Z0-9]*(_[A-Z0-9]+)+|METHOD_\w+_\d)\"|(?:Translate|GetText)\(u"(\w+)\")");
  int files = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_FOLDER)) {
    const auto path = entry.path();
    const auto name = path.string();
    // Test sources are left out, so a key that appears only in a test needs no text.
    if ((path.extension() != ".cpp" && path.extension() != ".h") || name.find("/build/") != name.npos ||
        name.ends_with("_test.cpp"))
      continue;
    ++files;
    std::ifstream file(path);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    for (std::sregex_iterator match(text.begin(), text.end(), key), end; match != end; ++match) {
      // Only one alternative matches at a time and the other's group gives an empty string, so
      // joining groups 1 and 3 yields the key. A bare u"ERROR_CONNECTED_DEVICE" fills group 1,
      // while GetText(u"Abc") fills group 3. Group 2 is the repeated inner part and holds just its
      // last piece, here _DEVICE. A new group in the pattern shifts these numbers.
      check(FromUtf8((*match)[1].str() + (*match)[3].str()));
    }
  }
  // A scan that finds no sources would add nothing to the set and let the comparison below pass
  // unnoticed.
  EXPECT_GT(files, 50);
  EXPECT_EQ(missing, std::set<std::string>());
}

TEST_F(LanguageTexts, HaveThePlaceholdersThatTheCodeFills) {
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"EDMERROR_ENGINEERING_VALUE_OUT_OF_RANGE_FORMATTED", "%s%s"},
      {u"EDMERROR_ENGINEERING_VALUE_STRING_LENGTH_EXCEEDED", "%d"},
      {u"PARAMETER_ID_DUPLICATE", "%d"},
      {u"PARAMETER_ID_NOT_FOUND", "%d"},
      {u"ERROR_MISMATCH_COMMAND_0", "%d%d%d%d%d%d"},
      {u"COMMUNICATION_SERVICE_ERROR_READING_PARAM", "%s"},
      {u"COMMUNICATION_SERVICE_PARAM_NOT_EXIST", "%d"},
      {u"ERROR_CONNECTED_DEVICE", "%s"},
      {u"EXPORT_SERVICE_ERROR_SETTING_PARAM", "%s%s"},
      {u"UPLOAD_SERVICE_ERROR_READING_PARAM", "%s"},
      {u"UPLOAD_SERVICE_FAILED", "%s"},
      {u"DOWNLOAD_SERVICE_ERROR_WRITING_PARAM", "%s"},
      {u"DOWNLOAD_SERVICE_FAILED", "%s%s"},
      {u"DOWNLOAD_SERVICE_NOT_CONFIRMED", "%s%s"},
      {u"DOWNLOAD_SERVICE_OTHER_DEVICE", "%s%d"},
      {u"DOWNLOAD_SERVICE_NEWER_SETTINGS", "%s"},
      {u"TRANSFER_DEVICE", "%s%d"},
      {u"ERROR_WRITING_PARAM", "%s"},
      {u"ERROR_WRITING_ENTRY", "%s%s"},
      {u"ERROR_WRITING_NOT_CONFIRMED", "%s"},
      {u"DEVICE_HAS_OTHER_VALUE", "%s%s"},
      {u"ERROR_WRITING_OTHER_UNIT", "%s"},
      {u"WRITING_PARAM_UNIT_CHANGED", "%s%s"},
      {u"COMMUNICATION_HART_RETRIES_EXCEEDED", "%d%d"},
      {u"METHOD_DELAY", "%d"},
      {u"METHOD_SENSOR_MAY_NOT_MEASURE", "%d%s%s"},
      {u"METHOD_SENSOR_WAITS", "%d%s%s%s"},
      {u"METHOD_SENSOR_OF_SOMEBODY", "%d%s%s%s"},
      {u"METHOD_SENSOR_MEASURES", "%d"},
      {u"METHOD_SENSOR_IS_OFF", "%d"},
      {u"METHOD_SENSOR_CALIBRATION_ENDED", "%d"},
      {u"METHOD_LOG_SENSOR", "%d"},
      {u"METHOD_LOG_CALIBRATION", "%d%s%d"},
      {u"METHOD_LOG_SENSOR_FAULT", "%d%s"},
      {u"METHOD_LOG_FAULT", "%s"},
      {u"METHOD_LOG_RESTART", "%X"},
      {u"HART_COMMUNICATION_SERVICE_RESPONSE_CODE_MESSAGE", "%d%d%d%s"},
  };
  for (const auto& [key, expected] : cases) {
    const auto text = ToUtf8(language.GetText(key));
    std::string placeholders;
    // Takes two characters at each % and resumes behind them, so "Sensor %d: %s" gives "%d%s". A
    // literal %% is collected too and a width such as %5d gives %5, so either fails the
    // comparison. For a lone % at the end, substr returns that one character and the next find
    // starts past the end, which stops the loop.
    for (auto at = text.find('%'); at != text.npos; at = text.find('%', at + 2)) placeholders += text.substr(at, 2);
    EXPECT_EQ(placeholders, expected) << text;
  }
}

}  // namespace dtm
