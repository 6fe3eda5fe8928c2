#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

vec4 Curve::At(float t) const {
    const int count = int(points.size());
    if (count == 1)
        return points.front();
    const float place = Saturate(t) * (count - 1);
    const int i = min(int(place), count - 2);
    const float f = place - i;
    const vec4 b = points[i], c = points[i + 1];
    const vec4 a = i > 0 ? points[i - 1] : b * 2.0f - c, d = i + 2 < count ? points[i + 2] : c * 2.0f - b;
    return 0.5f * (2.0f * b + (c - a) * f + (2.0f * a - 5.0f * b + 4.0f * c - d) * f * f +
                   (3.0f * b - a - 3.0f * c + d) * f * f * f);
}

vec3 Curve::Direction(float t) const {
    constexpr float Step = 0.004f;
    return normalize(vec3(At(min(t + Step, 1.0f))) - vec3(At(max(t - Step, 0.0f))));
}

Curve Curve::Mirrored() const {
    Curve other = *this;
    for (vec4& point : other.points)
        point.x = -point.x;
    return other;
}

std::vector<vec2> Rounded(const std::vector<vec2>& corners) {
    Curve curve;
    for (const vec2& corner : corners)
        curve.points.push_back({corner, 0, 0});
    const int pieces = int(corners.size()) * 4;
    std::vector<vec2> line;
    for (int i = 0; i <= pieces; ++i)
        line.push_back(vec2(curve.At(float(i) / float(pieces))));
    return line;
}

float Around(vec3 p, const Curve& curve, int pieces) {
    float nearest = 1e9f;
    vec4 from = curve.At(0);
    for (int i = 1; i <= pieces; ++i) {
        const vec4 to = curve.At(i / float(pieces));
        nearest = min(nearest, Rod(p, vec3(from), vec3(to), from.w, to.w));
        from = to;
    }
    return nearest;
}

Wire::Wire(const Curve& curve, int pieces) {
    for (int i = 0; i < pieces; ++i) {
        const vec4 from = curve.At(float(i) / float(pieces)),
                   way = curve.At(float(i + 1) / float(pieces)) - from;
        _pieces.push_back({from, way, dot(vec3(way), vec3(way))});
    }
}

float Wire::Distance(vec3 p) const {
    float nearest = 1e9f;
    for (const auto& [from, way, squaredLength] : _pieces) {
        const vec3 apart = p - vec3(from);
        const float along = Saturate(dot(apart, vec3(way)) / squaredLength);
        nearest = min(nearest, length(apart - vec3(way) * along) - from.w - way.w * along);
    }
    return nearest;
}

} // namespace Drawing
