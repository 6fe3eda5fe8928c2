#include "dicom/drawing/StepColors.h"

#include <glm/gtc/packing.hpp>

#include <algorithm>
#include <cmath>
#include <cstdint>

using namespace Engine;

StepColors::StepColors(const std::vector<Vector4>& columns, float steps) {
    constexpr float UsualSteps = 512, FewestSteps = 16;
    const float exponent = UsualSteps / std::max(steps, FewestSteps);
    _colors.reserve(Count);
    for (int i = 0; i < Count; ++i) {
        const float place = float(i) / (Count - 1) * float(columns.size() - 1);
        const std::size_t left = std::min(std::size_t(place), columns.size() - 2);
        const Vector4 color = glm::mix(columns[left], columns[left + 1], place - float(left));
        const float opacity = 1 - std::pow(1 - color.a, exponent);
        _colors.emplace_back(Vector3(color) * opacity, opacity);
    }
}

TextureRef StepColors::Texture() const {
    std::vector<std::uint64_t> pixels;
    pixels.reserve(_colors.size());
    for (const Vector4& color : _colors)
        pixels.push_back(glm::packHalf4x16(color));
    auto texture = std::make_shared<Engine::Texture>(Count, 1, Engine::Texture::Format::HalfFloats);
    texture->Write(0, 0, Count, 1, reinterpret_cast<const std::uint8_t*>(pixels.data()));
    return texture;
}

std::vector<bool> StepColors::VisibleWithin(int first, int last) const {
    std::vector<bool> visible;
    visible.reserve(_colors.size());
    for (int i = 0; i < Count; ++i)
        visible.push_back(i >= first && i <= last && _colors[std::size_t(i)].a > 0);
    return visible;
}
