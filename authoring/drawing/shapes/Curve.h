#pragma once

#include "authoring/drawing/shapes/Distance.h"

#include <vector>

namespace Drawing {

/// A smooth line through its points; `w` is the radius there.
struct Curve {
    std::vector<vec4> points;

    /// `t` runs from 0 to 1.
    vec4 At(float t) const;
    vec3 Direction(float t) const;

    Curve Mirrored() const;
};

/// The same course without sharp bends: it passes beside a point where it turns much. Has so many points for
/// each piece.
Curve Eased(const Curve& course, int pieces);

/// Across these lines, so far along each of them: all such curves make a smooth surface.
Curve CurveAcross(const std::vector<Curve>& lines, float along);

/// A smooth line through these corners, as an outline.
std::vector<vec2> Rounded(const std::vector<vec2>& corners);

/// The distance to the curve's surface, which is followed in straight pieces.
float Around(vec3 p, const Curve& curve, int pieces);

/// The same for a curve that is asked often: its pieces are worked out once.
class Wire {
public:
    Wire(const Curve& curve, int pieces);

    float Distance(vec3 p) const;

private:
    struct Piece {
        vec4 from, way;
        float squaredLength;
    };
    std::vector<Piece> _pieces;
};

} // namespace Drawing
