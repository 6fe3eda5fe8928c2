#pragma once

#include <cstddef>
#include <new>
#include <utility>
#include <vector>

namespace Engine {

/// Memory that holds zeros without having been written. Null when there isn't enough.
void* ClearMemory(std::size_t bytes);
void FreeMemory(void* memory);

template <class T> struct ClearAllocator {
    using value_type = T;

    ClearAllocator() = default;
    template <class U> ClearAllocator(const ClearAllocator<U>&) {}

    T* allocate(std::size_t count) {
        if (void* memory = ClearMemory(count * sizeof(T)))
            return static_cast<T*>(memory);
        throw std::bad_alloc();
    }
    void deallocate(T* memory, std::size_t) { FreeMemory(memory); }
    template <class U, class... Values> void construct(U* place, Values&&... values) {
        if constexpr (sizeof...(Values) > 0)
            ::new (static_cast<void*>(place)) U(std::forward<Values>(values)...);
    }
    friend bool operator==(const ClearAllocator&, const ClearAllocator&) = default;
};

/// Numbers by the million. A new one holds zeros, which nobody had to write: the tasks that fill it are the
/// first to touch its memory, each its own part.
template <class T> using LargeArray = std::vector<T, ClearAllocator<T>>;

} // namespace Engine
