#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "multiuser/wire/WireForm.h"

#include <vector>

namespace Brantor::Tools {

/// A line that was drawn over the view. Its points lie in the world, far behind the model.
struct LineData {
    Engine::Color _LineColor;
    float _LineWidth = 0; // the brush's size
    std::vector<Engine::Vector3> _LinePoints;
    RECORD(LineData, _LineColor, _LineWidth, _LinePoints)
    WIRE_FORM(253, 4)

    /// Two lines that meet; none for one without a point between its ends.
    std::vector<LineData> Halves() const {
        if (_LinePoints.size() < 3)
            return {};
        const auto middle = _LinePoints.begin() + long(_LinePoints.size() / 2);
        return {{_LineColor, _LineWidth, {_LinePoints.begin(), middle + 1}},
                {_LineColor, _LineWidth, {middle, _LinePoints.end()}}};
    }
};

} // namespace Brantor::Tools
