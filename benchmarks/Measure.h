#pragma once

#include <functional>
#include <string>

/// Runs `once` many times and prints how long it usually takes, beside the most that it may take. Skipped
/// when the name doesn't hold the word that was asked for.
void Measure(const std::string& name, double mostMilliseconds, const std::function<void()>& once);

/// A file's measurements: `static const Measurements layouts([] { Measure(...); });`
struct Measurements {
    explicit Measurements(void (*run)());
};
