/*
 * Computes the colour and opacity of one ray step for 2048 values, then sums them up into a
 * texture from which the mean over any stretch follows by one subtraction. Colours are multiplied
 * by their opacity first, so that clear ones don't tint the mean.
 */
#include "dicom/drawing/StepColors.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

using namespace Engine;

StepColors::StepColors(const std::vector<Vector4>& columns, float steps, float lowest, float highest) {
    constexpr float UsualSteps = 512, FewestSteps = 16;
    // Light that passes is multiplied from step to step, hence a power: with 256 steps the
    // exponent is 2, and an opacity of 0.5 becomes 1 - 0.5 * 0.5 = 0.75.
    const float exponent = UsualSteps / std::max(steps, FewestSteps);
    _colors.reserve(Count);
    for (int i = 0; i < Count; ++i) {
        // The value 1 is reached at 2046 and stands again at 2047, so even the highest value has
        // an entry behind it. There must be at least two columns, as `left` and its neighbour are
        // mixed.
        const float value = std::min(float(i) / (Count - 2), 1.0f), place = value * float(columns.size() - 1);
        const std::size_t left = std::min(std::size_t(place), columns.size() - 2);
        const Vector4 color = glm::mix(columns[left], columns[left + 1], place - float(left));
        const bool isSeen = value >= lowest && value <= highest;
        const float opacity = isSeen ? 1 - std::pow(1 - color.a, exponent) : 0;
        _colors.emplace_back(Vector3(color) * opacity, opacity);
    }
}

TextureRef StepColors::Texture() const {
    std::vector<Vector4> pixels;
    pixels.reserve(Count);
    glm::dvec4 sum(0);
    for (int i = 0; i < Count; ++i) {
        // Entry b less entry a, divided by b - a, is the mean between them. The sum is kept in
        // doubles, as small additions to a large float would be rounded away.
        pixels.emplace_back(sum);
        if (i + 1 < Count)
            sum += 0.5 * glm::dvec4(_colors[std::size_t(i)] + _colors[std::size_t(i + 1)]);
    }
    auto texture = std::make_shared<Engine::Texture>(Count, 1, Engine::Texture::Format::Floats);
    texture->Write(0, 0, Count, 1, reinterpret_cast<const std::uint8_t*>(pixels.data()));
    return texture;
}

std::vector<bool> StepColors::Visible() const {
    std::vector<bool> visible;
    visible.reserve(_colors.size());
    for (const Vector4& color : _colors)
        visible.push_back(color.a > 0);
    return visible;
}
