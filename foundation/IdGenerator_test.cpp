/*
 * Checks that numbers follow one another and that GUID texts differ and have 36 characters.
 */
#include "foundation/IdGenerator.h"

#include <gtest/gtest.h>

namespace dtm {

TEST(IdGenerator, NeverGivesTheSameTwice) {
  const auto first = CIdGenerator::GetId();
  EXPECT_NE(first, 0u);
  EXPECT_EQ(CIdGenerator::GetId(), first + 1);
  EXPECT_EQ(CIdGenerator::GetGuid().size(), 36u);
  EXPECT_NE(CIdGenerator::GetGuid(), CIdGenerator::GetGuid());
}

}  // namespace dtm
