#pragma once

#include "engine/ui/Graphic.h"

#include <vector>

namespace Engine {

/// Joins points, which are shares of its rectangle from the lower left.
class Line : public Graphic {
public:
    RECORD_ON(Graphic, Line, _thickness, _isCurved)

    void SetPoints(std::vector<Vector2> points);
    void SetThickness(float thickness);

    void Paint(Painter& painter) const override;

private:
    std::vector<Vector2> _points;
    float _thickness = 2;
    bool _isCurved = false; // leads through the points without corners
};

} // namespace Engine
