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

Curve Eased(const Curve& course, int pieces) {
    constexpr float Faithfulness = 0.2f; // 1: through its points, 0: as smooth as can be
    const int last = int(course.points.size()) - 1;
    if (last < 2)
        return course;
    std::vector<vec4> guides = course.points;
    for (int i = 1; i < last; ++i) {
        const vec4 *point = &course.points[std::size_t(i)], bend = point[-1] - 2.0f * point[0] + point[1];
        guides[std::size_t(i)] -= bend * Faithfulness / 6.0f;
    }
    guides.insert(guides.begin(), 2.0f * guides[0] - guides[1]);
    guides.push_back(2.0f * guides[std::size_t(last) + 1] - guides[std::size_t(last)]);
    Curve eased;
    for (int i = 0; i < last; ++i) {
        const vec4* guide = &guides[std::size_t(i)];
        for (int piece = 0; piece < pieces; ++piece) {
            const float f = float(piece) / float(pieces), g = 1 - f;
            eased.points.push_back((g * g * g * guide[0] + (3 * f * f * f - 6 * f * f + 4) * guide[1] +
                                    (3 * g * g * g - 6 * g * g + 4) * guide[2] + f * f * f * guide[3]) /
                                   6.0f);
        }
    }
    eased.points.push_back(course.points.back());
    return eased;
}

Curve CurveAcross(const std::vector<Curve>& lines, float along) {
    Curve across;
    for (const Curve& line : lines)
        across.points.push_back(line.At(along));
    return across;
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
