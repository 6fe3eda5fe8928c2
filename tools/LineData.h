#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <vector>

namespace Brantor::Tools {

/// A line that was drawn over the view. Its points lie in the world, far behind the model.
struct LineData {
    Engine::Color _LineColor;
    float _LineWidth = 0; // the brush's size
    std::vector<Engine::Vector3> _LinePoints;
    RECORD(LineData, _LineColor, _LineWidth, _LinePoints)
};

} // namespace Brantor::Tools
