#pragma once

#include <functional>

namespace dtm {

// Runs the function on a thread of its own, which is an apartment, and returns at once. What the function raises is
// logged. Returns false when the function is empty or no thread can be started.
bool InvokeAsync(std::function<void()> function);

}  // namespace dtm
