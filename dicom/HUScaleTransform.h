#pragma once

/// Between Hounsfield units, or places in a rectangle, and shares of their range. Nothing is clamped.
struct HUScaleTransform {
    static constexpr float NormalizedValue(float value, float minimum, float maximum) {
        return (value - minimum) / (maximum - minimum);
    }
    static constexpr float ReverseNormalization(float value, float minimum, float maximum) {
        return (maximum - minimum) * value + minimum;
    }
};
