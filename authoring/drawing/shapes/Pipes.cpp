#include "authoring/drawing/shapes/Pipes.h"

namespace Drawing {

namespace {

/// A course in straight pieces, with the ball around it.
struct Pieces {
    std::vector<vec4> points;
    vec3 middle{0};
    float radius = 0;

    /// `narrower` than the course, as far as it is wide enough to be followed.
    Pieces(const Curve& course, float narrower) {
        constexpr float Narrowest = 0.14f;
        const int count = 6 * int(course.points.size());
        for (int i = 0; i <= count; ++i) {
            const vec4 point = course.At(float(i) / float(count)) - vec4(0, 0, 0, narrower);
            if (narrower > 0 && point.w < Narrowest)
                break;
            points.push_back(point);
        }
        for (const vec4& point : points)
            middle += vec3(point) / float(points.size());
        for (const vec4& point : points)
            radius = max(radius, length(vec3(point) - middle) + point.w);
    }

    float Distance(vec3 p) const {
        const float away = length(p - middle) - radius;
        if (away > 2)
            return away;
        float nearest = 1e9f;
        for (std::size_t i = 1; i < points.size(); ++i)
            nearest =
                min(nearest, Rod(p, vec3(points[i - 1]), vec3(points[i]), points[i - 1].w, points[i].w));
        return nearest;
    }
};

Bounds RoomFor(const std::vector<Pieces>& courses) {
    constexpr float Margin = 0.3f;
    Bounds room{vec3(1e9f), vec3(-1e9f)};
    for (const Pieces& course : courses) {
        for (const vec4& point : course.points) {
            room.low = glm::min(room.low, vec3(point) - point.w - Margin);
            room.high = glm::max(room.high, vec3(point) + point.w + Margin);
        }
    }
    return room;
}

float Distance(const std::vector<Pieces>& courses, vec3 p) {
    constexpr float Softness = 0.35f;
    float pipes = 1e9f;
    for (const Pieces& course : courses)
        pipes = Join(pipes, course.Distance(p), Softness);
    return pipes;
}

} // namespace

Mesh Pipes(const std::vector<Curve>& courses, float wall, const std::vector<Curve>& onwards,
           const std::vector<Curve>& before) {
    std::vector<Pieces> outer, inner;
    for (const Curve& course : courses) {
        outer.emplace_back(course, 0.0f);
        if (Pieces lumen(course, wall); lumen.points.size() > 1)
            inner.push_back(std::move(lumen));
    }
    std::vector<Pieces> openings;
    for (const Curve& course : onwards)
        openings.emplace_back(course, wall);
    for (const Curve& course : before)
        openings.emplace_back(course, 0.0f);
    constexpr float Rounding = 0.12f; // without it, slivers would stay along the openings
    const vec4 start = courses.front().points.front();
    const vec3 inwards = courses.front().Direction(0);
    const auto shape = [&](vec3 p) {
        const vec3 way = p - vec3(start);
        const float inside = max(dot(way, inwards), length(way) - 2 * start.w);
        const float pipe = max(max(Distance(outer, p), -inside), -Distance(inner, p));
        return openings.empty() ? pipe : Carve(pipe, Distance(openings, p), Rounding);
    };
    const float cell = wall * 0.5f; // none reaches from one face of the wall to the other
    Mesh mesh = Polygonise(shape, RoomFor(outer), cell, 1.6f);
    mesh.DropCrumbs();
    mesh.Polish(2);
    return mesh;
}

} // namespace Drawing
