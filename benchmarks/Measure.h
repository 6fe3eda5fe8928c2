#pragma once

#include <cstddef>
#include <functional>
#include <string>

/// Runs `once` many times and prints how long it usually takes, beside the most that it may take. Skipped
/// when the name doesn't hold the word that was asked for.
void Measure(const std::string& name, double mostMilliseconds, const std::function<void()>& once);

/// The same for what is only a part of a longer run: `once` says how long it took.
void MeasurePart(const std::string& name, double mostMilliseconds, int count,
                 const std::function<double()>& once);

/// Runs two things by turns and prints how many times as long as `base` the other one usually takes, beside
/// the most that it may. `between` isn't counted.
void Compare(const std::string& name, double mostTimes, const std::function<void()>& between,
             const std::function<void()>& base, const std::function<void()>& other);

/// Runs `once` for 0, 1, ... and prints how long 99 of 100 take at most.
void MeasureEach(const std::string& name, double mostMilliseconds, int count,
                 const std::function<void(int)>& once);

/// Prints how much memory something takes, beside the most that it may.
void Weigh(const std::string& name, double mostMegabytes, const std::function<std::size_t()>& bytes);

/// A file's measurements: `static const Measurements layouts([] { Measure(...); });`
struct Measurements {
    explicit Measurements(void (*run)());
};
