/*
 * Works out places and sizes by arithmetic alone. Arrange writes x, y and room into the caller's
 * items for one or two columns, and returns the extent; for other kinds it only measures the items
 * where they are. The order of the items decides which share a line or row. FitAreas separately
 * divides the height of a window.
 */
#include "ui/base/Layout.h"

#include <algorithm>

namespace dtm {

namespace {

constexpr int kTop = 20;
constexpr int kGapBelow = 8;
constexpr int kGapInLine = 22;
constexpr int kGapBetweenColumns = 88;

LayoutExtent Measure(std::span<const LayoutItem> items) {
  LayoutExtent extent;
  for (const auto& item : items) {
    extent.width = std::max(extent.width, item.x + item.width);
    extent.height = std::max(extent.height, item.y + item.height);
  }
  return extent;
}

LayoutExtent ArrangeSingleColumn(std::span<LayoutItem> items) {
  LayoutExtent extent{kViewMargin, kGapBelow};
  // The gap is added again for the first line, which so begins at kTop: 12 + 8 = 20.
  int line_bottom = kTop - kGapBelow;
  const LayoutItem* previous = nullptr;
  for (auto& item : items) {
    const bool joins_line = previous && item.group != 0 && item.group == previous->group;
    item.x = joins_line ? previous->x + previous->width + kGapInLine : kViewMargin;
    item.y = joins_line ? previous->y : line_bottom + kGapBelow;
    // The tallest control of a line decides where the next begins: heights 24 and 40 at y 20 end
    // at 60, so it begins at 68. A new line starts again from 0.
    line_bottom = std::max(joins_line ? line_bottom : 0, item.y + item.height);
    extent.width = std::max(extent.width, item.x + item.width);
    extent.height = std::max(extent.height, line_bottom);
    previous = &item;
  }
  // The room needs the final width, so it takes a second pass. Each new line has a greater y,
  // which shows where a line ends.
  for (std::size_t i = 0; i < items.size(); ++i) {
    const bool is_last = i + 1 == items.size() || items[i + 1].y != items[i].y;
    if (is_last) items[i].room = extent.width - items[i].x;
  }
  return extent;
}

LayoutExtent ArrangeDoubleColumn(std::span<LayoutItem> items) {
  int first_width = 0;
  // The second column's x depends on the widest control of the first, wherever that comes in the
  // list. A width of 140 puts the divider at 206 and the column at 250.
  for (const auto& item : items) {
    if (!item.is_second_column) first_width = std::max(first_width, item.width);
  }
  LayoutExtent extent{kViewMargin, kGapBelow, kViewMargin + first_width + kGapBetweenColumns / 2, 0};
  int next[] = {kTop, kTop};
  for (auto& item : items) {
    // Both columns go on from the lower one: 84 and 68 become 84 and 84.
    if (item.begins_row) next[0] = next[1] = std::max(next[0], next[1]);
    item.x = item.is_second_column ? kViewMargin + first_width + kGapBetweenColumns : kViewMargin;
    item.y = next[item.is_second_column];
    next[item.is_second_column] += item.height + kGapBelow;
    extent.width = std::max(extent.width, item.x + item.width);
    extent.height = std::max({extent.height, next[0], next[1]});
  }
  for (auto& item : items) item.room = item.is_second_column ? extent.width - item.x : first_width;
  extent.divider_height = std::max(next[0], next[1]) - kTop;
  return extent;
}

}  // namespace

LayoutExtent Arrange(LayoutKind kind, std::span<LayoutItem> items) {
  switch (kind) {
    case LayoutKind::kSingleColumn:
      return ArrangeSingleColumn(items);
    case LayoutKind::kDoubleColumn:
      return ArrangeDoubleColumn(items);
    default:
      return Measure(items);
  }
}

AreaHeights FitAreas(int height, const AreaHeights& wanted) {
  AreaHeights fitted;
  const auto take = [&height](int part) {
    const int taken = std::min(height, part);
    height -= taken;
    return taken;
  };
  // The order of these calls is the priority. From a height of 60, status takes 22, toolbar 28 and
  // actions the last 10; identification and views get 0.
  fitted.status = take(wanted.status);
  fitted.toolbar = take(wanted.toolbar);
  fitted.actions = take(wanted.actions);
  fitted.identification = take(wanted.identification);
  fitted.views = height;
  return fitted;
}

}  // namespace dtm
