/*
 * Advises the system to back a range of memory with large pages.
 */
#include "engine/LargeMemory.h"

#include <cstdint>

#include <sys/mman.h>

namespace Engine {

void UseLargePages([[maybe_unused]] void* begin, [[maybe_unused]] std::size_t bytes) {
#ifdef MADV_HUGEPAGE // browsers have none
    constexpr std::uintptr_t Page = 4096;
    // Rounded inwards, since `madvise` needs an aligned start: 10000 bytes from address 5000 give
    // 8192 to 12288.
    const auto first = (reinterpret_cast<std::uintptr_t>(begin) + Page - 1) / Page * Page;
    const auto end = (reinterpret_cast<std::uintptr_t>(begin) + bytes) / Page * Page;
    if (first < end)
        ::madvise(reinterpret_cast<void*>(first), end - first, MADV_HUGEPAGE); // only a wish
#endif
}

} // namespace Engine
