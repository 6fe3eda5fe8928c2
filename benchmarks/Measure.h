#pragma once

#include "benchmarks/Yardstick.h"

#include <cstddef>
#include <functional>
#include <string>

/// The most that something may take, in milliseconds of a quiet machine with eight cores. On any other one, a
/// yardstick tells what these are worth at the moment, so that a mark is missed for a reason.
struct Mark {
    Mark(double milliseconds, Yardstick yardstick = Yardstick::Thread)
        : milliseconds(milliseconds), yardstick(yardstick) {}
    double milliseconds;
    Yardstick yardstick;
};

/// Runs `once` many times and prints how long it usually takes, and whether that keeps within the mark.
/// Skipped when the name doesn't hold the word that was asked for.
void Measure(const std::string& name, const Mark& most, const std::function<void()>& once);

/// The same for what is only a part of a longer run: `once` says how long it took, on the yardstick's clock.
void MeasurePart(const std::string& name, const Mark& most, int count, const std::function<double()>& once);

/// Runs two things by turns and prints how many times as long as `base` the other one usually takes, beside
/// the most that it may. `between` isn't counted. A base that is the work of one thread alone suffers less
/// from a busy machine, which has to be known.
void Compare(const std::string& name, double mostTimes, const std::function<void()>& between,
             const std::function<void()>& base, const std::function<void()>& other,
             Yardstick ofBase = Yardstick::Driver);

/// Runs `once` for 0, 1, ... and prints how long 99 of 100 take at most.
void MeasureEach(const std::string& name, const Mark& most, int count, const std::function<void(int)>& once);

/// Runs what measures under this name in a process of its own, whose driver draws nothing: what is left is
/// the program's own work.
void WithoutDriver(const std::string& name, const std::function<void()>& measure);

/// Prints how much memory something takes, beside the most that it may.
void Weigh(const std::string& name, double mostMegabytes, const std::function<std::size_t()>& bytes);

/// A file's measurements: `static const Measurements layouts([] { Measure(...); });`
struct Measurements {
    explicit Measurements(void (*run)());
};
