#pragma once

#include <functional>
#include <string_view>

class QPushButton;
class QWidget;

namespace dtm {

// A button that is pressed by mouse, space bar, or Return, when that key comes up again.
QPushButton* MakePushButton(std::u16string_view text, QWidget* parent, std::function<void()> on_pressed);

}  // namespace dtm
