#include "authoring/drawing/shapes/Pipes.h"

namespace Drawing {

namespace {

constexpr float Narrowest = 0.14f; // that is still hollow

/// What lies behind it, up to two radii away, is cut off.
struct Cut {
    vec4 place;
    vec3 inwards;
    float rounding; // of its edge, which would be jagged

    float Distance(vec3 p) const {
        const vec3 way = p - vec3(place);
        return min(-dot(way, inwards), 2 * place.w - length(way));
    }
};

/// A course in straight pieces, with the ball around it.
struct Pieces {
    std::vector<vec4> points;
    std::vector<Cut> cuts;
    vec3 middle{0};
    float radius = 0;

    /// `narrower` than the course, as far as it is wide enough to be followed.
    Pieces(const Curve& course, float narrower) {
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
        for (const Cut& cut : cuts)
            nearest = Overlap(nearest, cut.Distance(p), cut.rounding);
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

bool IsInOther(vec4 end, const Curve& own, const std::vector<Curve>& courses) {
    return std::ranges::any_of(courses, [&](const Curve& course) {
        return &course != &own && Around(vec3(end), course, 6 * int(course.points.size())) < 0;
    });
}

} // namespace

Mesh Pipes(const std::vector<Curve>& courses, float wall, const std::vector<Curve>& onwards,
           const std::vector<Curve>& before) {
    const float edge = 0.4f * wall;
    std::vector<Pieces> outer, inner;
    for (const Curve& course : courses) {
        outer.emplace_back(course, 0.0f);
        if (Pieces lumen(course, wall); lumen.points.size() > 1)
            inner.push_back(std::move(lumen));
        for (const bool isStart : {true, false}) {
            const vec4 end = isStart ? course.points.front() : course.points.back();
            const bool isFree = end.w - wall >= Narrowest && !IsInOther(end, course, courses) &&
                                !IsInOther(end, course, onwards) && !IsInOther(end, course, before);
            if (isFree || (isStart && &course == &courses.front()))
                outer.back().cuts.push_back(
                    {end, course.Direction(isStart ? 0 : 1) * (isStart ? 1.0f : -1.0f), edge});
        }
    }
    std::vector<Pieces> openings;
    for (const Curve& course : onwards)
        openings.emplace_back(course, wall);
    for (const Curve& course : before)
        openings.emplace_back(course, 0.0f);
    constexpr float Rounding = 0.12f; // without it, slivers would stay along the openings
    const auto shape = [&](vec3 p) {
        const float pipe = Carve(Distance(outer, p), Distance(inner, p), edge);
        return openings.empty() ? pipe : Carve(pipe, Distance(openings, p), Rounding);
    };
    const float cell = wall * 0.5f; // none reaches from one face of the wall to the other
    Mesh mesh = Polygonise(shape, RoomFor(outer), cell, 1.6f);
    mesh.DropCrumbs();
    mesh.Polish(2);
    return mesh;
}

} // namespace Drawing
