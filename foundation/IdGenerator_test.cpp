#include <gtest/gtest.h>

#include "foundation/IdGenerator.h"

TEST(IdGenerator, NeverGivesTheSameTwice) {
  const auto first = CIdGenerator::GetId();
  EXPECT_NE(first, 0u);
  EXPECT_EQ(CIdGenerator::GetId(), first + 1);
  EXPECT_EQ(CIdGenerator::GetGuid().size(), 36u);
  EXPECT_NE(CIdGenerator::GetGuid(), CIdGenerator::GetGuid());
}
