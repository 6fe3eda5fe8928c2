#pragma once

#include "engine/Math.h"
#include "engine/Text.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>

namespace Brantor::Anatomy {

/// A plane in the body. Of a part, only what lies on its positive side is shown. In documents it is
/// "RightHalf" or "Cut 0 0 -1 0.05".
struct SavedCut {
    static constexpr std::string_view Median = "RightHalf", Any = "Cut ";

    static std::optional<Engine::Vector4> Read(std::string_view text) {
        if (text == Median)
            return Engine::Vector4(1, 0, 0, 0);
        if (!text.starts_with(Any))
            return std::nullopt;
        const std::vector<std::string_view> numbers = Engine::Split(text.substr(Any.size()), ' ');
        Engine::Vector4 plane(0);
        for (std::size_t i = 0; i < std::min<std::size_t>(4, numbers.size()); ++i)
            plane[int(i)] = Engine::ParseFloat(numbers[i]).value_or(0);
        return Engine::Vector3(plane) == Engine::Vector3(0) ? std::nullopt : std::optional(plane);
    }

    static std::string ToText(const Engine::Vector4& plane) {
        if (plane == Engine::Vector4(1, 0, 0, 0))
            return std::string(Median);
        std::string text(Any);
        for (int i = 0; i < 4; ++i) // a tenth of a millimetre is enough, and 0 has no sign
            text += (i > 0 ? " " : "") + Engine::ToText(std::round(plane[i] * 1e4f) / 1e4f + 0.0f);
        return text;
    }
};

} // namespace Brantor::Anatomy
