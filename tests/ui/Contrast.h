/*
 * Compares the brightness of two colours as a contrast ratio; a translucent colour has to go
 * through Over first, since Luminance ignores alpha.
 */
#pragma once

#include "engine/Math.h"

#include <algorithm>
#include <cmath>

inline float Luminance(const Engine::Color& color) {
    const auto linear = [](float channel) {
        return channel <= 0.04045f ? channel / 12.92f : std::pow((channel + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linear(color.r) + 0.7152f * linear(color.g) + 0.0722f * linear(color.b);
}

/// From 1, for the same colour, to 21.
inline float Contrast(const Engine::Color& a, const Engine::Color& b) {
    // Black on white gives 1.05 / 0.05 = 21; the 0.05 also keeps the divisor above zero.
    const float one = Luminance(a) + 0.05f, other = Luminance(b) + 0.05f;
    return std::max(one, other) / std::min(one, other);
}

inline Engine::Color Over(const Engine::Color& front, const Engine::Color& back) {
    return Mix(back, front, front.a).WithAlpha(1);
}
