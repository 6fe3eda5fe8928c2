#pragma once

#include "engine/ui/Graphic.h"

#include <vector>

namespace Engine {

/// Joins points, which are shares of its rectangle from the lower left.
class Line : public Graphic {
public:
    RECORD_ON(Graphic, Line, _thickness)

    void SetPoints(std::vector<Vector2> points);

    void Paint(Painter& painter) const override;

private:
    std::vector<Vector2> _points;
    float _thickness = 2;
};

} // namespace Engine
