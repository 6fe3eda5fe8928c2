#pragma once

#include <cstddef>
#include <string_view>

/// How much hands leave in a volume at most: far beyond what a lesson needs, and little enough that the
/// program goes on. What comes from a room beyond that is left out, and no scene with more is opened.
namespace Brantor::Tools::VolumeLimits {

constexpr std::size_t Pins = 500, TextOfPin = 1000; // bytes
constexpr std::size_t Distances = 500;
constexpr std::size_t Lines = 2000, LinePoints = 100'000; // of all lines

/// For what a scene holds of all tools.
bool AreExceeded(std::string_view toolData);

} // namespace Brantor::Tools::VolumeLimits
