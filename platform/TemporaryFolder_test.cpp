#include "platform/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <optional>
#include <thread>

namespace dtm {

TEST(TemporaryFolder, IsGoneWhenASignalEndsTheTest) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a process of its own
  const TemporaryFolder folder;
  setenv("TMPDIR", folder.Path().c_str(), 1);
  EXPECT_EXIT(raise(SIGTERM), testing::KilledBySignal(SIGTERM), "");
  while (!std::filesystem::is_empty(folder.Path())) std::this_thread::yield();
}

// Such as the log of a DTM that did not end.
TEST(TemporaryFolder, EndsWhileSomebodyStillWritesThere) {
  for (int i = 0; i < 50; ++i) {
    std::optional<TemporaryFolder> folder(std::in_place);
    const std::jthread writer([path = folder->Path()](const std::stop_token& end) {
      for (int file = 0; !end.stop_requested(); ++file) std::ofstream(path / std::to_string(file));
    });
    while (std::filesystem::is_empty(folder->Path())) std::this_thread::yield();
    folder.reset();
  }
}

}  // namespace dtm
