#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

vec3 NormalOf(const std::function<vec3(vec2)>& surface, vec2 at, bool isRing) {
    constexpr float Step = 0.02f;
    vec2 low = glm::max(at - Step, vec2(0)), high = glm::min(at + Step, vec2(1));
    if (isRing) {
        low.x = at.x - Step;
        high.x = at.x + Step;
    }
    const vec3 across = surface({high.x, at.y}) - surface({low.x, at.y}),
               along = surface({at.x, high.y}) - surface({at.x, low.y});
    const vec3 normal = cross(across, along);
    return length(normal) > 1e-9f ? normalize(normal) : vec3(0);
}

/// A ring's last column is its first one.
Mesh Span(const std::function<vec3(vec2)>& surface, float thickness, int columns, int rows, bool isRing) {
    Mesh mesh;
    const uint32_t wide = uint32_t(columns) + (isRing ? 0 : 1), high = uint32_t(rows) + 1, all = wide * high;
    for (const float side : {0.5f, -0.5f}) {
        for (uint32_t i = 0; i < all; ++i) {
            const vec2 at(float(i % wide) / float(columns), float(i / wide) / float(rows));
            mesh.points.push_back(surface(at) + NormalOf(surface, at, isRing) * thickness * side);
        }
    }
    const auto addSquare = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        mesh.triangles.push_back({a, b, c});
        mesh.triangles.push_back({a, c, d});
    };
    for (uint32_t y = 0; y + 1 < high; ++y) {
        for (uint32_t x = 0; x < uint32_t(columns); ++x) {
            const uint32_t row = y * wide, a = row + x, b = row + (x + 1) % wide, c = b + wide, d = a + wide;
            addSquare(a, b, c, d);
            addSquare(all + a, all + d, all + c, all + b);
        }
    }
    const auto addRim = [&](uint32_t from, uint32_t to) { addSquare(to, from, all + from, all + to); };
    const uint32_t last = all - wide;
    for (uint32_t x = 0; x < uint32_t(columns); ++x) {
        addRim(x, (x + 1) % wide);
        addRim(last + (x + 1) % wide, last + x);
    }
    for (uint32_t y = 0; y + 1 < high && !isRing; ++y) {
        addRim((y + 1) * wide, y * wide);
        addRim(y * wide + wide - 1, (y + 1) * wide + wide - 1);
    }
    mesh.Polish(0);
    return mesh;
}

} // namespace

Mesh Leaf(const std::function<vec3(vec2)>& surface, float thickness, int columns, int rows) {
    return Span(surface, thickness, columns, rows, false);
}

Mesh RingLeaf(const std::function<vec3(vec2)>& surface, float thickness, int columns, int rows) {
    return Span(surface, thickness, columns, rows, true);
}

} // namespace Drawing
