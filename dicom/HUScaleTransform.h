#pragma once

/// Between Hounsfield units, or places in a rectangle, and shares of their range. Nothing is clamped.
struct HUScaleTransform {
    static constexpr float NormalizedValue(float value, float minimum, float maximum) {
        return (value - minimum) / (maximum - minimum);
    }
    static constexpr float NormalizedValue(float value, int minimum, int maximum) {
        return NormalizedValue(value, float(minimum), float(maximum));
    }
    static constexpr float NormalizedValue(int value, int minimum, int maximum) {
        return float(double(value) - minimum) / float(double(maximum) - minimum);
    }
    static constexpr float ReverseNormalization(float value, float minimum, float maximum) {
        return (maximum - minimum) * value + minimum;
    }
};
