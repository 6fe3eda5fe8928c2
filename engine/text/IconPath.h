#pragma once

#include "engine/Math.h"
#include "engine/Result.h"
#include "engine/text/Font.h"

#include <string_view>
#include <vector>

namespace Engine {

/// A drawing on a grid of 24, y down, as SVG's path data tells it.
struct IconPath {
    struct Step {
        enum class Kind { Move, Line, Curve, Close } kind;
        Vector2 to{0}, control1{0}, control2{0};
    };
    std::vector<Step> steps;

    static Result<IconPath> Parse(std::string_view text);

    /// Filled, or as a line with round ends where `stroke` is above 0. The origin is the grid's lower left
    /// corner.
    Coverage Draw(float stroke, int pixels) const;
};

} // namespace Engine
