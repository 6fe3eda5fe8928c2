#include "engine/ui/Line.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

void Line::SetPoints(std::vector<Vector2> points) {
    if (points == _points)
        return;
    _points = std::move(points);
    MarkChanged();
}

void Line::Paint(Painter& painter) const {
    const Rect area = Area().LocalRect();
    const Matrix4 space = painter.Space();
    Engine::Sprite stroke; // with round ends, so that they join
    stroke.radius = _thickness / 2;
    for (std::size_t i = 1; i < _points.size(); ++i) {
        const Vector2 from = area.Position() + _points[i - 1] * area.Size();
        const Vector2 way = area.Position() + _points[i] * area.Size() - from;
        const Matrix4 moved = glm::translate(space, Vector3(from, 0));
        painter.SetSpace(glm::rotate(moved, std::atan2(way.y, way.x), Vector3(0, 0, 1)));
        const float half = _thickness / 2;
        painter.Draw(stroke, {-half, -half, glm::length(way) + _thickness, _thickness}, ShownColor(),
                     SpriteFit::Stretched);
    }
    painter.SetSpace(space);
}

} // namespace Engine
