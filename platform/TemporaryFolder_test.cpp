#include "platform/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <thread>

namespace dtm {

TEST(TemporaryFolder, IsGoneWhenASignalEndsTheTest) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a process of its own
  const TemporaryFolder folder;
  setenv("TMPDIR", folder.Path().c_str(), 1);
  EXPECT_EXIT(raise(SIGTERM), testing::KilledBySignal(SIGTERM), "");
  while (!std::filesystem::is_empty(folder.Path())) std::this_thread::yield();
}

}  // namespace dtm
