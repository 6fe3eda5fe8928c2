#include "authoring/drawing/shapes/Distance.h"

namespace Drawing {

float Polygon(vec2 p, const std::vector<vec2>& corners) {
    float nearest = 1e9f, side = 1;
    for (size_t i = 0, before = corners.size() - 1; i < corners.size(); before = i++) {
        const vec2 edge = corners[before] - corners[i], way = p - corners[i];
        const vec2 apart = way - edge * Saturate(dot(way, edge) / dot(edge, edge));
        nearest = min(nearest, dot(apart, apart));
        const bool isAbove = p.y >= corners[i].y,
                   isBelow = p.y<corners[before].y, isLeft = edge.x * way.y> edge.y * way.x;
        if (isAbove == isBelow && isBelow == isLeft)
            side = -side;
    }
    return side * std::sqrt(nearest);
}

vec3 TurnX(vec3 p, float degrees) {
    const float c = std::cos(glm::radians(degrees)), s = std::sin(glm::radians(degrees));
    return {p.x, c * p.y - s * p.z, s * p.y + c * p.z};
}

vec3 TurnY(vec3 p, float degrees) {
    const float c = std::cos(glm::radians(degrees)), s = std::sin(glm::radians(degrees));
    return {c * p.x + s * p.z, p.y, -s * p.x + c * p.z};
}

vec3 TurnZ(vec3 p, float degrees) {
    const float c = std::cos(glm::radians(degrees)), s = std::sin(glm::radians(degrees));
    return {c * p.x - s * p.y, s * p.x + c * p.y, p.z};
}

} // namespace Drawing
