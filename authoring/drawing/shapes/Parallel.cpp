#include "authoring/drawing/shapes/Parallel.h"

#include <atomic>
#include <thread>
#include <vector>

namespace Drawing {

void Parallel(int count, const std::function<void(int)>& work) {
    std::atomic<int> next = 0;
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1u); ++i) {
        threads.emplace_back([&] {
            for (int job = next++; job < count; job = next++)
                work(job);
        });
    }
}

} // namespace Drawing
