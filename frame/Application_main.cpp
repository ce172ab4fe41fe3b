#include <cstdio>
#include <string_view>

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "frame/Programs_main.h"
#include "platform/Text.h"

// A small frame application. Where there is no screen, it writes what the detector measures.

using namespace dtm;

int main(int count, char** arguments) try {
  if (count > 2 && std::string_view(arguments[1]) == "print") {
    WritePage(arguments[2]);
    return 0;
  }
  std::optional<Clock::milliseconds> duration;
  if (count > 1) duration = std::chrono::seconds(CConversions::ToULong(FromUtf8(arguments[1]), 10));
  if (!ShowWindow(duration)) ShowReadings(duration);
  return 0;
} catch (...) {
  const auto error = Caught(HERE);
  std::fprintf(stderr, "%s %s\nusage: ./run [seconds | print page.html]\n", ToUtf8(error.GetErrorText()).c_str(),
               ToUtf8(error.GetDetails()).c_str());
  return 1;
}
