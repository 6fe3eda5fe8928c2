#pragma once

#include <cstddef>

namespace Engine {

/// Has an object come from memory while other work goes on. A loop over thousands of scattered ones mostly
/// waits for them otherwise.
template <class T> void Prefetch(const T* object) {
    constexpr std::size_t CacheLine = 64;
    for (std::size_t at = 0; at < sizeof(T); at += CacheLine)
        __builtin_prefetch(reinterpret_cast<const char*>(object) + at);
}

} // namespace Engine
