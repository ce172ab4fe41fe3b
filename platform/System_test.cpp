/*
 * Checks that ShowPage escapes a difficult path and adds the id, with a script in place of
 * xdg-open that notes its first argument.
 */
#include "platform/System.h"

#include <cstdlib>
#include <gtest/gtest.h>

#include "platform/TemporaryFolder.h"

namespace dtm {

TEST(System, ShowsAPageWhateverTheNameOfItsFolder) {
  const TemporaryFolder folder;
  const auto page = folder.Write("Müller's 100% (#1)/Help.html", "");
  const auto browser = folder.Write("xdg-open", "#!/bin/sh\necho \"$1\" >> \"$0.txt\"");
  std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
  const std::string path = std::getenv("PATH");
  // The folder becomes the whole PATH, so the shell finds no other xdg-open.
  setenv("PATH", folder.Path().c_str(), 1);
  EXPECT_TRUE(ShowPage(page, "7"));
  setenv("PATH", path.c_str(), 1);
  EXPECT_EQ(folder.Read("xdg-open.txt"),
            "file://" + folder.Path().string() + "/M%C3%BCller%27s%20100%25%20%28%231%29/Help.html#7\n");
}

}  // namespace dtm
