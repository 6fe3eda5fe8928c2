#pragma once

#include <cstddef>
#include <vector>

namespace Engine {

/// Has the system give this memory in large pages where it can: the first use of hundreds of megabytes then
/// takes half as long.
void UseLargePages(void* begin, std::size_t bytes);

/// As its own `reserve`.
template <class T> void ReserveLarge(std::vector<T>& values, std::size_t count) {
    values.reserve(count);
    UseLargePages(values.data(), count * sizeof(T));
}

} // namespace Engine
