/*
 * Brings a vessel tree into the body's space, keeps its branches beneath the skin and adds them as
 * a single part, or as a mirrored pair.
 */
#include "content/drawing/body/VesselTree.h"

#include "content/drawing/body/Skin.h"

namespace Drawing {

namespace {

vec4 BelowSkin(vec4 point) {
    constexpr float Depth = 0.2f;
    vec3 at(point);
    for (int i = 0; i < 6; ++i) {
        // A point of radius 0.3 has to lie 0.5 deep. If it lies 0.1 deep, it moves inwards by 0.4
        // and is measured again, as one step may not be enough on a curved surface.
        if (const float above = Skin(at, Sex::Male) + point.w + Depth; above > 0)
            at -= OutOfSkin(at) * above;
    }
    return vec4(at, point.w);
}

} // namespace

void AppendTree(Parts& parts, VesselTree tree, const mat4& toBody) {
    Mesh mesh;
    for (Curve& branch : tree.branches) {
        for (vec4& point : branch.points)
            point = BelowSkin(vec4(vec3(toBody * vec4(vec3(point), 1)), point.w));
        mesh.Append(Tube(branch, max(40, 14 * int(min(branch.points.size(), std::size_t(12)))), 14));
    }
    const Part part{std::move(mesh), tree.tissue, tree.id};
    if (tree.sides == Sides::Both)
        AppendPair(parts, part);
    else
        parts.push_back(part);
}

} // namespace Drawing
