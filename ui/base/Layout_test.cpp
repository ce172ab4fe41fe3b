/*
 * Checks Arrange and FitAreas against numbers that follow from the margins and gaps in Layout.cpp,
 * so a change to those constants changes the numbers here. Places arranges its own copy of the
 * items and hands back their x and y, with the extent through the pointer. The initializers and
 * FieldsAre go by the order of the struct's fields.
 */
#include "ui/base/Layout.h"

#include <gmock/gmock.h>

namespace dtm {

using testing::ElementsAre;
using testing::FieldsAre;
using testing::Pair;

namespace {

std::vector<std::pair<int, int>> Places(LayoutKind kind, std::vector<LayoutItem> items, LayoutExtent* extent) {
  *extent = Arrange(kind, items);
  std::vector<std::pair<int, int>> places;
  for (const auto& item : items) places.emplace_back(item.x, item.y);
  return places;
}

}  // namespace

TEST(Layout, StacksControlsAndPutsGroupsInOneLine) {
  LayoutExtent extent;
  // Each step down is the height and the gap: 20 + 24 + 8 = 52.
  EXPECT_THAT(Places(LayoutKind::kSingleColumn, {{100, 24}, {100, 24}, {100, 24}}, &extent),
              ElementsAre(Pair(22, 20), Pair(22, 52), Pair(22, 84)));
  EXPECT_THAT(extent, FieldsAre(122, 108, 0, 0));

  // Groups that another control parts don't share a line.
  EXPECT_THAT(Places(LayoutKind::kSingleColumn,
                     {{100, 24, 5}, {50, 40, 5}, {80, 24}, {60, 24, 7}, {60, 24, 7}, {60, 24, 5}}, &extent),
              ElementsAre(Pair(22, 20), Pair(144, 20), Pair(22, 68), Pair(22, 100), Pair(104, 100), Pair(22, 132)));
  // The first line is the widest, 144 + 50, and the last ends at 132 + 24.
  EXPECT_THAT(extent, FieldsAre(194, 156, 0, 0));

  // An empty view still has its margin and gap.
  EXPECT_THAT(Places(LayoutKind::kSingleColumn, {}, &extent), ElementsAre());
  EXPECT_THAT(extent, FieldsAre(22, 8, 0, 0));
}

TEST(Layout, PutsTheSecondColumnBesideTheWidestOfTheFirst) {
  LayoutExtent extent;
  // The last control begins a row, so it waits for the first column's 84 although its own is free
  // from 68.
  EXPECT_THAT(
      Places(LayoutKind::kDoubleColumn,
             {{100, 24, 0, true, false}, {70, 40, 0, false, true}, {140, 24, 0, false, false}, {70, 24, 0, true, true}},
             &extent),
      ElementsAre(Pair(22, 20), Pair(250, 20), Pair(22, 52), Pair(250, 84)));
  // The height of 116 counts the gap below the last row; the divider begins at 20 and so gets 96.
  EXPECT_THAT(extent, FieldsAre(320, 116, 206, 96));
}

TEST(Layout, LeavesControlsWhereTheyWerePlaced) {
  LayoutExtent extent;
  EXPECT_THAT(
      Places(LayoutKind::kAsPlaced, {{10, 10, 0, true, false, 5, 50}, {10, 10, 0, true, false, 90, 7}}, &extent),
      ElementsAre(Pair(5, 50), Pair(90, 7)));
  // No margin is added here: 90 + 10 and 50 + 10.
  EXPECT_THAT(extent, FieldsAre(100, 60, 0, 0));
}

TEST(Layout, CutsTheAreasOfAWindowInTheirOrder) {
  // These add up to 165, so 400 leaves 235 for the views, and 160 takes 5 from identification.
  const AreaHeights wanted{70, 28, 0, 45, 22};
  const std::pair<int, AreaHeights> cases[] = {
      {400, {70, 28, 235, 45, 22}}, {160, {65, 28, 0, 45, 22}}, {60, {0, 28, 0, 10, 22}}, {15, {0, 0, 0, 0, 15}}};
  for (const auto& [height, heights] : cases) {
    EXPECT_THAT(FitAreas(height, wanted),
                FieldsAre(heights.identification, heights.toolbar, heights.views, heights.actions, heights.status));
  }
}

}  // namespace dtm
