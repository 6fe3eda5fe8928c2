/*
 * Turns tables of vessels, written as places with a radius at both ends, into the trees of curves
 * that are drawn later. TreesOf converts a whole table and TrunkOf picks one trunk from it.
 * TreesInSkull and KeepBesideOrgans then move points that would lie too near the skull's outer
 * face or inside organs, after easing the curves so that the stretches between places are moved
 * too.
 */
#include "authoring/drawing/body/VesselTables.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/body/Lungs.h"
#include "authoring/drawing/body/Skull.h"

namespace Drawing {

namespace {

Curve CourseOf(const ThinningBranch& branch) {
    Curve course;
    // Needs at least two places, as one alone would give 0 / 0. The radius changes evenly by
    // place, not by length: three places from 0.4 to 0.2 get 0.4, 0.3 and 0.2.
    const float last = float(branch.places.size() - 1);
    for (const vec3& place : branch.places) {
        const float way = float(course.points.size()) / last;
        course.points.push_back(vec4(place, mix(branch.startRadius, branch.endRadius, way)));
    }
    return course;
}

} // namespace

std::vector<vec3> WithEnd(std::vector<vec3> course, std::span<const vec3> end, bool isOnRight) {
    for (const vec3& place : end)
        course.push_back(isOnRight ? place * vec3(-1, 1, 1) : place);
    return course;
}

std::vector<VesselTree> TreesOf(std::span<const Vessel> table, Tissue tissue) {
    std::vector<VesselTree> trees;
    for (const Vessel& vessel : table) {
        VesselTree tree{vessel.id, tissue, vessel.sides, {}};
        tree.bones = vessel.bones;
        for (const ThinningBranch& branch : vessel.branches)
            tree.branches.push_back(CourseOf(branch));
        trees.push_back(std::move(tree));
    }
    return trees;
}

Curve TrunkOf(std::span<const Vessel> table, std::string_view id) {
    // The id must be in the table, since the result is used unchecked.
    return CourseOf(std::ranges::find(table, id, &Vessel::id)->branches.front());
}

void KeepBesideOrgans(VesselTree& tree) {
    constexpr int PiecesBetweenPlaces = 6;
    const auto organs = [](vec3 p) { return min(min(LungSurface(p), HeartSurface(p)), BellyRoom(p)); };
    for (Curve& branch : tree.branches) {
        branch = Eased(branch, PiecesBetweenPlaces);
        for (vec4& point : branch.points) {
            // Keeps one radius between the middle and the organ, so the vessel's surface just
            // touches it.
            if (organs(vec3(point)) < point.w)
                point = vec4(Onto(organs, vec3(point), point.w), point.w);
        }
    }
}

std::vector<VesselTree> TreesInSkull(std::span<const Vessel> table, Tissue tissue, float depth) {
    constexpr int PiecesBetweenPlaces = 3;
    std::vector<VesselTree> trees = TreesOf(table, tissue);
    for (VesselTree& tree : trees) {
        // Otherwise MakeTrees would push the vessels out of the skull's bone.
        tree.bones = Bones::Through;
        for (Curve& branch : tree.branches) {
            Curve inside;
            for (const vec4& point : Eased(branch, PiecesBetweenPlaces).points) {
                const vec3 place = vec3(point) - HeadAt;
                // The wall counts too: with a depth of 0.3 and a radius of 0.1 the middle stays
                // 0.4 inside.
                const float least = depth + point.w;
                const vec3 within = Braincase(place) > -least ? Onto(Braincase, place, -least) : place;
                inside.points.push_back(vec4(HeadAt + within, point.w));
            }
            branch = std::move(inside);
        }
    }
    return trees;
}

} // namespace Drawing
