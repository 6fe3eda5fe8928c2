#pragma once

#include <functional>

namespace Drawing {

/// Calls `work` with 0 to `count` - 1 on all cores, in no particular order.
void Parallel(int count, const std::function<void(int)>& work);

} // namespace Drawing
