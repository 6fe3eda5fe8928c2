/*
 * Computes gradient noise without any stored state: a hash picks one of eight slopes for each grid
 * corner, and SmoothNoise blends what the four corners around a point make of it. The same point
 * therefore gives the same height on every call.
 */
#include "ultrasound/Noise.h"

#include <cmath>
#include <cstdint>

namespace Brantor::Ultrasound {

namespace {

/// What a slope at a corner of the grid makes of the way from there.
float Slope(std::int32_t column, std::int32_t row, float x, float y) {
    constexpr float Diagonal = 0.7071f;
    constexpr float Slopes[8][2] = {{1, 0},  {Diagonal, Diagonal},   {0, 1},  {-Diagonal, Diagonal},
                                    {-1, 0}, {-Diagonal, -Diagonal}, {0, -1}, {Diagonal, -Diagonal}};
    // Unsigned products wrap around, so negative columns and rows work too. The top three bits of
    // the result choose the slope, 0 to 7.
    std::uint32_t mixed = std::uint32_t(column) * 0x9e3779b1u ^ std::uint32_t(row) * 0x85ebca77u;
    mixed = (mixed ^ mixed >> 15) * 0x2c1b3c6du;
    const auto& [across, up] = Slopes[mixed >> 29];
    return across * x + up * y;
}

// Flat at 0 and at 1, so neighbouring cells meet without a crease.
float Ease(float share) { return share * share * share * (share * (share * 6 - 15) + 10); }
float Between(float a, float b, float share) { return a + (b - a) * share; }

} // namespace

float SmoothNoise(float x, float y) {
    const float column = std::floor(x), row = std::floor(y);
    const auto i = std::int32_t(column), j = std::int32_t(row);
    const float right = x - column, up = y - row;
    const float across = Ease(right);
    // Each corner gets the way from itself, hence right - 1 for the right one. On a corner that
    // way is zero, and the result is exactly 0.5.
    const float below = Between(Slope(i, j, right, up), Slope(i + 1, j, right - 1, up), across);
    const float above =
        Between(Slope(i, j + 1, right, up - 1), Slope(i + 1, j + 1, right - 1, up - 1), across);
    return 0.5f + Between(below, above, Ease(up));
}

} // namespace Brantor::Ultrasound
