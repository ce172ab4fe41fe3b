/*
 * Picks one of three paths from the command line: write a page, show the window, or write readings
 * when `ShowWindow` returns false. An optional number of seconds goes to the last two. An
 * exception from any path ends in the handler of `main`, which writes it to stderr and returns 1.
 */
#include <charconv>
#include <cstdio>
#include <string_view>
#include <vector>

#include "foundation/errors/BaseException.h"
#include "frame/Programs_main.h"
#include "platform/Text.h"

// A small frame application. Where there is no screen, it writes what the detector measures.

using namespace dtm;

namespace {

constexpr char kUsage[] =
    "usage: ./run                  opens a small frame application with a simulated detector\n"
    "       ./run 10               closes it after 10 seconds\n"
    "       ./run print page.html  writes the printout of the detector's values\n";

std::optional<Clock::milliseconds> ReadSeconds(std::string_view text) {
  std::uint32_t seconds = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), seconds);
  // The whole text must be the number: "10" gives ten seconds, while "10s", "-1", an empty text or
  // a number beyond 32 bits gives no value.
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return std::chrono::seconds(seconds);
}

}  // namespace

int main(int count, char** arguments) try {
  const std::vector<std::string_view> wanted(arguments + 1, arguments + count);
  if (wanted.size() == 2 && wanted[0] == "print") {
    WritePage(wanted[1]);
    return 0;
  }
  const auto duration = wanted.size() == 1 ? ReadSeconds(wanted[0]) : std::nullopt;
  if (!wanted.empty() && !duration) {
    std::fputs(kUsage, stderr);
    return wanted[0] == "--help" ? 0 : 1;
  }
  if (!ShowWindow(duration)) ShowReadings(duration);
  return 0;
} catch (...) {
  const auto error = Caught(HERE);
  std::fprintf(stderr, "%s %s\n", ToUtf8(error.GetErrorText()).c_str(), ToUtf8(error.GetDetails()).c_str());
  return 1;
}
