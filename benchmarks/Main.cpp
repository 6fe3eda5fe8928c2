/*
 * Collects the measurements of the program, runs those that are wanted and prints each result
 * beside its mark. Objects of type Measurements register their functions before main starts, and
 * main calls them one after another. Times are set against Slowness, taken close to them, so that
 * a busy machine doesn't miss a mark by itself. Every result passes through Print, whose count of
 * misses decides the exit code. WithoutDriver may start this program again for one name, and main
 * then takes a shorter way.
 */
#include "benchmarks/Measure.h"
#include "engine/files/FileLock.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <limits>
#include <string_view>
#include <utility>
#include <vector>

namespace {

// The first word of the command line, looked for anywhere in a name. Without a word every name
// matches.
std::string wanted;
// A process started by WithoutDriver adds one at most, however many it missed itself.
int missed = 0; // marks

std::vector<void (*)()>& AllMeasurements() {
    // Inside the function, because objects in other files register before main and in no fixed
    // order among files. The first call makes the list.
    static std::vector<void (*)()> all;
    return all;
}

// Takes a copy, as nth_element reorders it. There has to be at least one value; of four, this
// gives the third smallest.
double Median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + long(values.size() / 2), values.end());
    return values[values.size() / 2];
}

double TimeOf(const std::function<void()>& once, Yardstick clock) {
    const double begin = Milliseconds(clock);
    once();
    return Milliseconds(clock) - begin;
}

/// What something took, and what that would be on a quiet machine.
class Times {
public:
    explicit Times(Yardstick yardstick) : _yardstick(yardstick), _before(Slowness(yardstick)) {}

    void Add(double milliseconds) {
        const double after = Slowness(_yardstick, milliseconds / 10); // long enough to meet what that met
        _measured.push_back(milliseconds);
        // Divided by the mean of the slowness before and after: 10 ms between 1 and 1.5 count as
        // 10 * 2 / 2.5 = 8.
        _counted.push_back(milliseconds * 2 / (_before + after));
        _before = after;
    }
    int Count() const { return int(_measured.size()); }
    double Measured() const { return Median(_measured); }
    double Counted() const { return Median(_counted); }

private:
    Yardstick _yardstick;
    double _before;
    std::vector<double> _measured, _counted;
};

void Print(const std::string& name, std::string_view result, bool isWithin) {
    missed += !isWithin;
    fmt::print("{:<58} {}{}\n", name, result, isWithin ? "" : "  MISSED");
    // Otherwise lines still held here could come out after those of a process that WithoutDriver
    // starts.
    std::fflush(stdout);
}

void Print(const std::string& name, const Times& times, const Mark& most) {
    // The median as measured is only shown. The counted one is held against the mark.
    Print(name,
          fmt::format("{:>10.4f} ms, counts {:>9.4f} of {:g}", times.Measured(), times.Counted(),
                      most.milliseconds),
          times.Counted() <= most.milliseconds);
}

} // namespace

Measurements::Measurements(void (*run)()) { AllMeasurements().push_back(run); }

void Measure(const std::string& name, const Mark& most, const std::function<void()>& once) {
    if (name.find(wanted) == std::string::npos)
        return;
    constexpr double Batch = 2, Longest = 700; // milliseconds
    once();                                    // caches fill
    // As many runs as fill about 2 ms: 200 at 0.01 ms each, one at 5 ms. The lower bound keeps a
    // time of zero from dividing, and the upper one stops at 1000.
    const int runs = int(std::clamp(Batch / std::max(TimeOf(once, most.yardstick), 1e-4), 1.0, 1000.0));
    Times times(most.yardstick);
    const double begin = Milliseconds(Yardstick::Driver);
    // At least 11 batches, however long they take, then up to 101 within 700 ms.
    while (times.Count() < 11 || (times.Count() < 101 && Milliseconds(Yardstick::Driver) - begin < Longest)) {
        const double taken = TimeOf(
            [&] {
                for (int i = 0; i < runs; ++i)
                    once();
            },
            most.yardstick);
        times.Add(taken / runs);
    }
    Print(name, times, most);
}

void MeasurePart(const std::string& name, const Mark& most, int count, const std::function<double()>& once) {
    if (name.find(wanted) == std::string::npos)
        return;
    once(); // caches fill
    Times times(most.yardstick);
    // What `once` returns is its own time, so it can prepare things that don't count.
    while (times.Count() < count)
        times.Add(once());
    Print(name, times, most);
}

void Compare(const std::string& name, double mostTimes, const std::function<void()>& between,
             const std::function<void()>& base, const std::function<void()>& other, Yardstick ofBase) {
    if (name.find(wanted) == std::string::npos)
        return;
    const bool areAlike = ofBase == Yardstick::Driver; // then the same slows down both
    const auto take = [&](const std::function<void()>& once, Yardstick yardstick) {
        // With 1 before and after, the time below stays as it was taken.
        const double before = areAlike ? 1 : Slowness(yardstick, 10), taken = TimeOf(once, yardstick);
        const double after = areAlike ? 1 : Slowness(yardstick, taken / 10);
        // After both clocks, so that tidying up counts for neither side.
        between();
        return std::pair(taken, taken * 2 / (before + after));
    };
    // The comma keeps the order: the base runs first.
    take(base, ofBase), take(other, Yardstick::Driver); // caches fill
    double before = take(base, ofBase).second;
    std::vector<double> measured, times;
    const double begin = Milliseconds(Yardstick::Driver);
    while (times.size() < 9 || (times.size() < 25 && Milliseconds(Yardstick::Driver) - begin < 4000)) {
        const auto [taken, counted] = take(other, Yardstick::Driver);
        const double after = take(base, ofBase).second;
        measured.push_back(taken);
        // Against the mean of the base runs on either side: 18 ms between 10 and 14 are 18 * 2 /
        // 24 = 1.5 times as long.
        times.push_back(counted * 2 / (before + after));
        before = after;
    }
    Print(name,
          fmt::format("{:>10.4f} ms, {:.2f} times as long of {:.2f}", Median(measured), Median(times),
                      mostTimes),
          Median(times) <= mostTimes);
}

void MeasureEach(const std::string& name, const Mark& most, int count, const std::function<void(int)>& once) {
    if (name.find(wanted) == std::string::npos)
        return;
    constexpr double Never = std::numeric_limits<double>::infinity();
    // Each index keeps its shortest time of five rounds.
    std::vector<double> least(std::size_t(count), Never); // so that nothing counts that came between
    std::vector<double> slowness;
    for (int round = 0; round < 5; ++round) {
        slowness.push_back(Slowness(most.yardstick, 10));
        for (int i = 0; i < count; ++i)
            least[std::size_t(i)] =
                std::min(least[std::size_t(i)], TimeOf([&] { once(i); }, Yardstick::Driver));
    }
    std::ranges::sort(least);
    // Of 200 this is the second longest. Below 101 it is the longest. A count of zero has no such
    // element.
    const double longest = least[least.size() * 99 / 100];
    // The shortest times come from quiet moments, so the smallest slowness goes with them.
    const double counted = longest / *std::ranges::min_element(slowness);
    Print(name,
          fmt::format("{:>10.4f} ms, counts {:>9.4f} of {:g} for 99 of 100, usually {:.4f}", longest, counted,
                      most.milliseconds, least[least.size() / 2]),
          counted <= most.milliseconds);
}

void Weigh(const std::string& name, double mostMegabytes, const std::function<std::size_t()>& bytes) {
    if (name.find(wanted) == std::string::npos)
        return;
    // A megabyte is a million bytes here.
    const double megabytes = double(bytes()) / 1e6;
    Print(name, fmt::format("{:>10.1f} MB of {:g}", megabytes, mostMegabytes), megabytes <= mostMegabytes);
}

namespace {

constexpr const char* DrawsNothing = "GALLIUM_NOOP"; // as Mesa's drivers ask

} // namespace

void WithoutDriver(const std::string& name, const std::function<void()>& measure) {
    if (name.find(wanted) == std::string::npos)
        return;
    if (std::getenv(DrawsNothing))
        return measure();
    const std::string own = std::filesystem::read_symlink("/proc/self/exe");
    // The variable is set for that command alone, and the name becomes its filter. An exit code
    // other than 0 counts as one miss.
    missed += std::system(fmt::format("{}=1 '{}' '{}'", DrawsNothing, own, name).c_str()) != 0;
}

int main(int count, char** words) {
    if (count > 1)
        wanted = words[1];
    // Has to come before the lock: the process that started this one holds it until this one ends,
    // so both would wait forever.
    if (std::getenv(DrawsNothing)) { // for another one, which waits
        for (void (*run)() : AllMeasurements())
            run();
        return missed ? EXIT_FAILURE : EXIT_SUCCESS;
    }
    // Two at a time would slow each other down and share their folders.
    const Engine::FileLock onlyOne(std::filesystem::temp_directory_path() / "vitrane-bench.lock",
                                   Engine::FileLock::Kind::Alone);
    for (void (*run)() : AllMeasurements())
        run();
    fmt::print("{}\n", missed ? fmt::format("{} MISSED", missed) : "All marks hold");
    return missed ? EXIT_FAILURE : EXIT_SUCCESS;
}
