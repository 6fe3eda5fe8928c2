#include "benchmarks/Measure.h"
#include "engine/FileLock.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <vector>

namespace {

using Clock = std::chrono::steady_clock;

std::string wanted;

std::vector<void (*)()>& AllMeasurements() {
    static std::vector<void (*)()> all;
    return all;
}

double Milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

double TimeOf(const std::function<void()>& once) {
    const Clock::time_point start = Clock::now();
    once();
    return Milliseconds(Clock::now() - start);
}

double Median(std::vector<double> times) {
    std::nth_element(times.begin(), times.begin() + long(times.size() / 2), times.end());
    return times[times.size() / 2];
}

void Print(const std::string& name, double milliseconds, double most) {
    fmt::print("{:<50} {:>9.4f} ms  of {:g}{}\n", name, milliseconds, most,
               milliseconds > most ? "  TOO SLOW" : "");
}

} // namespace

Measurements::Measurements(void (*run)()) { AllMeasurements().push_back(run); }

void Measure(const std::string& name, double mostMilliseconds, const std::function<void()>& once) {
    if (name.find(wanted) == std::string::npos)
        return;
    once(); // caches fill
    std::vector<double> times;
    const Clock::time_point begin = Clock::now();
    while (times.size() < 11 || (times.size() < 2001 && Milliseconds(Clock::now() - begin) < 500))
        times.push_back(TimeOf(once));
    Print(name, Median(times), mostMilliseconds);
}

void MeasurePart(const std::string& name, double mostMilliseconds, int count,
                 const std::function<double()>& once) {
    if (name.find(wanted) == std::string::npos)
        return;
    once(); // caches fill
    std::vector<double> times;
    while (times.size() < std::size_t(count))
        times.push_back(once());
    Print(name, Median(times), mostMilliseconds);
}

void Compare(const std::string& name, double mostTimes, const std::function<void()>& between,
             const std::function<void()>& base, const std::function<void()>& other) {
    if (name.find(wanted) == std::string::npos)
        return;
    std::vector<double> baseTimes, otherTimes;
    for (int round = 0; round < 12; ++round) {
        const double baseTime = TimeOf(base);
        between();
        const double otherTime = TimeOf(other);
        between();
        if (round == 0) // caches fill
            continue;
        baseTimes.push_back(baseTime);
        otherTimes.push_back(otherTime);
    }
    const double usual = Median(otherTimes), times = usual / Median(baseTimes);
    fmt::print("{:<50} {:>9.4f} ms, {:.2f} times  of {:g}{}\n", name, usual, times, mostTimes,
               times > mostTimes ? "  TOO SLOW" : "");
}

void MeasureEach(const std::string& name, double mostMilliseconds, int count,
                 const std::function<void(int)>& once) {
    if (name.find(wanted) == std::string::npos)
        return;
    std::vector<double> times;
    for (int round = 0; round < 4; ++round) {
        if (round == 1) // caches are full
            times.clear();
        for (int i = 0; i < count; ++i)
            times.push_back(TimeOf([&] { once(i); }));
    }
    std::ranges::sort(times);
    const double most = times[times.size() * 99 / 100];
    fmt::print("{:<50} {:>9.4f} ms  of {:g} for 99 of 100, usually {:.4f}{}\n", name, most, mostMilliseconds,
               times[times.size() / 2], most > mostMilliseconds ? "  TOO SLOW" : "");
}

void Weigh(const std::string& name, double mostMegabytes, const std::function<std::size_t()>& bytes) {
    if (name.find(wanted) == std::string::npos)
        return;
    const double megabytes = double(bytes()) / 1e6;
    fmt::print("{:<50} {:>9.1f} MB  of {:g}{}\n", name, megabytes, mostMegabytes,
               megabytes > mostMegabytes ? "  TOO LARGE" : "");
}

int main(int count, char** words) {
    if (count > 1)
        wanted = words[1];
    // Two at a time would slow each other down and share their folders.
    const Engine::FileLock onlyOne(std::filesystem::temp_directory_path() / "vitrane-bench.lock",
                                   Engine::FileLock::Kind::Alone);
    for (void (*run)() : AllMeasurements())
        run();
}
