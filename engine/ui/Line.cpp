/*
 * Draws a chain of points as separate round-ended strokes. Paint turns the stored shares of the
 * rectangle into local positions, replaces them by a denser chain if a curve is wanted, and draws
 * each stretch in a space moved to its start and turned along it. The setters mark a change only
 * when the value differs.
 */
#include "engine/ui/Line.h"

#include "engine/ui/Canvas.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

namespace {

/// On a curve through the second and third of four points.
Vector2 PointBetween(const Vector2 (&points)[4], float share) {
    // A Catmull-Rom curve: share 0 gives `from` and 1 gives `to`. The direction at `from` follows
    // `to - before`, so neighbouring stretches meet without a corner.
    const auto& [before, from, to, after] = points;
    const Vector2 bend = 3.0f * (from - to) + after - before;
    const Vector2 slope = 2.0f * before - 5.0f * from + 4.0f * to - after;
    return from + 0.5f * share * (to - before + share * (slope + share * bend));
}

// Needs at least one point, as the last one is read in any case.
std::vector<Vector2> CurveThrough(const std::vector<Vector2>& points) {
    constexpr float Piece = 8; // short enough to look round
    std::vector<Vector2> curve;
    const int last = int(points.size()) - 1;
    // The ends have no outer neighbour, so the first and last point stand in for it.
    const auto at = [&](int i) { return points[std::size_t(std::clamp(i, 0, last))]; };
    for (int i = 0; i < last; ++i) {
        // A distance of 50 gives 1 + 6 = 7 pieces; however long the stretch, there are at most 21.
        const int pieces = 1 + int(std::min(glm::distance(at(i), at(i + 1)) / Piece, 20.0f));
        for (int piece = 0; piece < pieces; ++piece)
            curve.push_back(
                PointBetween({at(i - 1), at(i), at(i + 1), at(i + 2)}, float(piece) / float(pieces)));
    }
    // Each stretch leaves out its end, which the next one begins with, so the very last point is
    // added here.
    curve.push_back(at(last));
    return curve;
}

} // namespace

void Line::SetThickness(float thickness) {
    if (std::exchange(_thickness, thickness) != thickness)
        MarkChanged();
}

void Line::SetPoints(std::vector<Vector2> points) {
    if (points == _points)
        return;
    _points = std::move(points);
    MarkChanged();
}

void Line::Paint(Painter& painter) const {
    const Rect area = Area().LocalRect();
    std::vector<Vector2> points;
    for (const Vector2& point : _points)
        points.push_back(area.Position() + point * area.Size());
    if (_isCurved && points.size() > 2)
        points = CurveThrough(points);
    const Matrix4 space = painter.Space();
    // What a camera sees is moved and scaled with its picture, and a thin line would fall between the pixels.
    const auto place = Canvas::Of(Transform())->Space() == CanvasSpace::Overlay ? Painter::Place::OnPixels
                                                                                : Painter::Place::Between;
    Engine::Sprite stroke; // with round ends, so that they join
    stroke.radius = _thickness / 2;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Vector2 way = points[i] - points[i - 1];
        const Matrix4 moved = glm::translate(space, Vector3(points[i - 1], 0));
        painter.SetSpace(glm::rotate(moved, std::atan2(way.y, way.x), Vector3(0, 0, 1)), place);
        const float half = _thickness / 2;
        // The stroke reaches half a thickness beyond both points, which centres its round ends on
        // them: thickness 4 and length 30 cover -2 to 32.
        painter.Draw(stroke, {-half, -half, glm::length(way) + _thickness, _thickness}, ShownColor(),
                     SpriteFit::Stretched);
    }
    // The painter keeps the last space it was given, so the one found at the start is put back.
    painter.SetSpace(space);
}

} // namespace Engine
