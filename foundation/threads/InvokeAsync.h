#pragma once

#include <functional>

namespace dtm {

// Runs the function on a thread of its own, which is an apartment, and returns at once. What it raises is logged. False
// when there is no function or no thread.
bool InvokeAsync(std::function<void()> function);

}  // namespace dtm
