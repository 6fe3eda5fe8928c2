/*
 * Turns the lymph vessel table into trees and strings a bean-shaped node on each inner point of
 * their branches before the meshes are made. Two trees keep their vessels but get no nodes.
 */
#include "authoring/drawing/body/LymphNodes.h"

#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/VesselTables.h"

namespace Drawing {

namespace {

/// Like a bean that lies along its vessel, and finds room between bone and skin as a whole.
Curve Node(const Curve& vessel, std::size_t place) {
    // The place needs a neighbour on both sides, since these give the direction.
    constexpr float Gap = 0.1f, Cover = 0.25f;
    const vec3 drawn(vessel.points[place]);
    const vec3 along = normalize(vec3(vessel.points[place + 1]) - vec3(vessel.points[place - 1]));
    const float size = 0.27f + 0.05f * std::sin(drawn.y * 3.1f + drawn.z);
    // The node's own size is added to both margins, so the whole bean is moved, not just its
    // middle.
    const vec3 at = MovedBelowSkin(MovedOutOfBones(drawn, size + Gap), size + Cover);
    // With a size of 0.3 it reaches 0.45 each way, and its middle bulges aside by 0.12.
    const vec3 reach = along * size * 1.5f, bend = normalize(cross(along, vec3(0.3f, 0.2f, 1))) * size * 0.4f;
    return {{vec4(at - reach, size * 0.3f), vec4(at - reach * 0.7f, size * 0.72f), vec4(at + bend, size),
             vec4(at + reach * 0.7f, size * 0.72f), vec4(at + reach, size * 0.3f)}};
}

bool HasNodes(const std::string& id) { return id != "06330010" && id != "06430010"; }

} // namespace

Parts MakeLymphNodes() {
    std::vector<VesselTree> trees = TreesOf(LymphVessels(), Tissue::Organ);
    for (VesselTree& tree : trees) {
        if (!HasNodes(tree.id))
            continue;
        for (const Curve& vessel : tree.branches) {
            // Written as a sum because size() - 1 would wrap around for an empty vessel.
            for (std::size_t i = 1; i + 1 < vessel.points.size(); ++i)
                tree.nodes.push_back(Node(vessel, i));
        }
    }
    return MakeTrees(trees);
}

} // namespace Drawing
