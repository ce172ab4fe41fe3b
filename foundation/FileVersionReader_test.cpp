/*
 * Tests the reader on the running test program, which carries a package note of its own and is
 * read by path, by an address inside it and by a registered class.
 */
#include "foundation/FileVersionReader.h"

#include <gtest/gtest.h>

#include "platform/TemporaryFolder.h"
#include "platform/com/ClassRegistry.h"

namespace dtm {

namespace {

// The note as a package's build puts it into each program.
struct Note {
  std::uint32_t owner_size, size, type;
  char owner[4], text[80];
};
// The two sizes must match the arrays: 4 bytes of owner with its zero, and 80 of text. The uneven
// spaces and the comma in the version are there to be coped with.
[[gnu::section(".note.package"), gnu::used, gnu::aligned(4)]] const Note note = {
    4, 80, 0xCAFE1A7E, "FDO", "{\"type\":\"deb\", \"name\" : \"plant-tool\",\"version\":\"2,1-3\"}"};

}  // namespace

TEST(FileVersionReader, KnowsTheProductOfAProgram) {
  const TemporaryFolder folder;
  ClassRegistry::SetFile(folder.Path() / "classes.txt");
  constexpr Guid kClass{0x5B1C5E21, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};
  const auto program = std::filesystem::read_symlink("/proc/self/exe");
  ClassRegistry::Add({kClass, u"Some.Class", program});

  CFileVersionReader reader;
  EXPECT_TRUE(reader.ReadFromFile(program));
  EXPECT_EQ(reader.GetProductName(), u"plant-tool");
  EXPECT_EQ(reader.GetProductVersion(), u"2.1-3");
  EXPECT_TRUE(reader.ReadFromModule(&note));
  EXPECT_TRUE(reader.ReadFromClassId(kClass));
  const auto cut = folder.Write("cut",
                                "\x7F"
                                "ELF and then nothing");
  // The reader still holds the program's note, so the empty name shows that a failed read drops
  // it.
  for (const auto& other : {cut, folder.Path(), std::filesystem::path()}) {
    EXPECT_FALSE(reader.ReadFromFile(other)) << other;
    EXPECT_EQ(reader.GetProductName(), u"");
  }
}

}  // namespace dtm
