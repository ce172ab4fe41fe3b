#pragma once

#include <span>

namespace dtm {

// Where the parts of the user interface stand, in pixels. Nothing here needs a window.

constexpr int kViewMargin = 22;  // in front of a view's first column

// A control of a view: its size goes in, its place comes out.
struct LayoutItem {
  int width = 0;
  int height = 0;
  int group = 0;  // neighbours of the same group share a line; 0 is none
  bool begins_row = true;
  bool is_second_column = false;
  int x = 0;
  int y = 0;
  int room = 0;  // up to the end of the column, for the last control in a line
};

// The size over which a view scrolls, and the line between its columns.
struct LayoutExtent {
  int width = 0;
  int height = 0;
  int divider_x = 0;
  int divider_height = 0;
};

enum class LayoutKind { kAsPlaced, kSingleColumn, kDoubleColumn };

LayoutExtent Arrange(LayoutKind kind, std::span<LayoutItem> items);

// The heights of the areas of a control's window, from top to bottom.
struct AreaHeights {
  int identification = 0;
  int toolbar = 0;
  int views = 0;  // gets what is left
  int actions = 0;
  int status = 0;
};

// Heights that do not fit are cut from the views first, then from identification, actions, toolbar and status.
AreaHeights FitAreas(int height, const AreaHeights& wanted);

}  // namespace dtm
