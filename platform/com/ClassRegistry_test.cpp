#include "platform/com/ClassRegistry.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/TemporaryFolder.h"
#include "platform/Text.h"

namespace dtm {

namespace {

constexpr Guid kFirst{1};
constexpr Guid kSecond{2};
constexpr Guid kOther{3};
constexpr Guid kDevices{4};
constexpr Guid kTools{5};
constexpr Guid kPart{6};

class Registry : public testing::Test {
 protected:
  Registry() { ClassRegistry::SetFile(folder_.Path() / "new/classes.txt"); }

  TemporaryFolder folder_;
};

}  // namespace

TEST_F(Registry, FindsClassesByNameWithAndWithoutVersion) {
  ClassRegistry::Add({kSecond, u"Some.Class.12", "/second.so"});
  ClassRegistry::Add({kFirst, u"Some.Class.2", "/a library/first.so"});
  ClassRegistry::Add({kOther, u"Some.Class.Other", "/other.so"});
  ClassRegistry::Add({kPart, u"Some.Class.2.1", "/part.so"});
  const std::pair<const char16_t*, Guid> cases[] = {{u"Some.Class.2", kFirst},
                                                    {u"Some.Class.12", kSecond},
                                                    {u"Some.Class", kSecond},
                                                    {u"Some.Class.Other", kOther},
                                                    {u"Some", {}},
                                                    {u"Some.Clas", {}},
                                                    {u"Some.Class.", {}}};
  for (const auto& [prog_id, class_id] : cases) {
    EXPECT_EQ(ClassRegistry::Find(prog_id).value_or(ClassEntry()).class_id, class_id) << ToUtf8(prog_id);
  }
  ClassRegistry::Remove(kSecond);
  EXPECT_EQ(ClassRegistry::Find(u"Some.Class")->library, "/a library/first.so");
}

TEST_F(Registry, ListsTheClassesOfACategory) {
  ClassRegistry::Add({kFirst, u"First", "/first.so", {kTools, kDevices}});
  ClassRegistry::Add({kSecond, u"Second", "/second.so", {kDevices}});
  ClassRegistry::Add({kOther, u"Other", "/other.so"});
  ClassRegistry::Add({kFirst, u"First", "/first.so", {kDevices}});
  EXPECT_EQ(ClassRegistry::FindCategory(kDevices).size(), 2u);
  EXPECT_TRUE(ClassRegistry::FindCategory(kTools).empty()) << "the class was registered anew without it";
}

TEST_F(Registry, LosesNothingWhenProcessesWriteAtTheSameTime) {
  constexpr std::uint16_t kProcesses = 4;
  constexpr std::uint16_t kClasses = 25;
  for (std::uint16_t process = 0; process < kProcesses; ++process) {
    if (fork() != 0) continue;
    for (std::uint16_t i = 0; i < kClasses; ++i)
      ClassRegistry::Add({{0, process, i}, u"Class", "library.so", {kTools}});
    _exit(0);
  }
  while (wait(nullptr) > 0) {
  }
  EXPECT_EQ(ClassRegistry::FindCategory(kTools).size(), std::size_t{kProcesses} * kClasses);
}

}  // namespace dtm
