#include "authoring/drawing/body/VesselTree.h"

#include "authoring/drawing/body/Skin.h"

namespace Drawing {

void AppendTree(Parts& parts, VesselTree tree, const mat4& toBody) {
    constexpr float Cover = 0.2f; // of skin
    Mesh mesh;
    for (Curve& branch : tree.branches) {
        for (vec4& point : branch.points)
            point = vec4(MovedBelowSkin(toBody * vec4(vec3(point), 1), point.w + Cover), point.w);
        mesh.Append(Tube(branch, max(40, 14 * int(min(branch.points.size(), std::size_t(12)))), 14));
    }
    const Part part{std::move(mesh), tree.tissue, tree.id};
    if (tree.sides == Sides::Both)
        AppendPair(parts, part);
    else
        parts.push_back(part);
}

} // namespace Drawing
