#include "authoring/drawing/shapes/Column.h"

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

constexpr float Step = 0.5f, Squareness = 2.2f;

float PlaceOf(const Curve& curve, float height) {
    float below = 0, above = 1;
    for (int i = 0; i < 16; ++i) {
        const float middle = (below + above) / 2;
        (curve.At(middle).y < height ? below : above) = middle;
    }
    return below;
}

} // namespace

Column::Column(std::span<const Level> levels) : _lowest(levels.front().height) {
    Curve sizes, middles;
    for (const Level& level : levels) {
        sizes.points.push_back({level.halfWidth, level.height, level.halfDepth, 0});
        middles.points.push_back({level.middle.x, level.height, level.middle.y, 0});
    }
    const int count = int((levels.back().height - _lowest) / Step) + 2;
    for (int i = 0; i < count; ++i) {
        const float t = PlaceOf(sizes, _lowest + float(i) * Step);
        const vec4 size = sizes.At(t), middle = middles.At(t);
        _outlines.push_back({size.x, size.z, middle.x, middle.z});
    }
}

float Column::Distance(vec3 p) const {
    const float place = clamp((p.y - _lowest) / Step, 0.0f, float(_outlines.size()) - 1.01f);
    const std::size_t i = std::size_t(place);
    const vec4 here = mix(_outlines[i], _outlines[i + 1], place - float(i));
    const vec2 q(std::abs(p.x - here.z) / here.x, std::abs(p.z - here.w) / here.y);
    const float around = std::pow(std::pow(q.x, Squareness) + std::pow(q.y, Squareness), 1 / Squareness);
    return (around - 1) * min(here.x, here.y);
}

} // namespace Drawing
