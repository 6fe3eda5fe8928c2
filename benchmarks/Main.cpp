#include "benchmarks/Measure.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <vector>

namespace {

using Clock = std::chrono::steady_clock;

std::string wanted;

std::vector<void (*)()>& AllMeasurements() {
    static std::vector<void (*)()> all;
    return all;
}

double Milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

} // namespace

Measurements::Measurements(void (*run)()) { AllMeasurements().push_back(run); }

void Measure(const std::string& name, double mostMilliseconds, const std::function<void()>& once) {
    if (name.find(wanted) == std::string::npos)
        return;
    once(); // caches fill
    std::vector<double> times;
    const Clock::time_point begin = Clock::now();
    while (times.size() < 11 || (times.size() < 2001 && Milliseconds(Clock::now() - begin) < 500)) {
        const Clock::time_point start = Clock::now();
        once();
        times.push_back(Milliseconds(Clock::now() - start));
    }
    std::nth_element(times.begin(), times.begin() + long(times.size() / 2), times.end());
    const double usual = times[times.size() / 2];
    fmt::print("{:<50} {:>9.4f} ms  of {:g}{}\n", name, usual, mostMilliseconds,
               usual > mostMilliseconds ? "  TOO SLOW" : "");
}

int main(int count, char** words) {
    if (count > 1)
        wanted = words[1];
    for (void (*run)() : AllMeasurements())
        run();
}
