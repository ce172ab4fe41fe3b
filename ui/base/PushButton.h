#pragma once

#include <functional>
#include <string_view>

class QPushButton;
class QWidget;

namespace dtm {

// A button that is pressed with the mouse, the space bar or Return. Return presses it when the key comes up again.
QPushButton* MakePushButton(std::u16string_view text, QWidget* parent, std::function<void()> on_pressed);

}  // namespace dtm
