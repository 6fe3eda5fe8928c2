#include "engine/files/LargeArray.h"

#include <cstdint>
#include <cstdlib>

#include <sys/mman.h>

namespace Engine {

void* ClearMemory(std::size_t bytes) {
    constexpr std::uintptr_t Page = 2 * 1024 * 1024;
    void* memory = std::calloc(bytes, 1);
    const auto begin = reinterpret_cast<std::uintptr_t>(memory);
    const std::uintptr_t first = (begin + Page - 1) / Page * Page, end = (begin + bytes) / Page * Page;
    if (memory && end > first) // small pages would take longer than the work on them; a mere wish
        madvise(reinterpret_cast<void*>(first), end - first, MADV_HUGEPAGE);
    return memory;
}

void FreeMemory(void* memory) { std::free(memory); }

} // namespace Engine
