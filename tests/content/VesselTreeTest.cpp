/*
 * Checks the meshes that MakeTrees builds from curves, whose points are a position and a radius.
 * Each mesh point is measured with a distance function: from a trunk, from the wall of a hollow
 * trunk, and from the skin of both sexes.
 */
#include "authoring/drawing/body/VesselTree.h"
#include "authoring/drawing/body/Skin.h"

#include <gtest/gtest.h>

using namespace Drawing;

TEST(VesselTree, BranchesGrowOutOfTheVesselTheyBeginBeside) {
    const Curve trunk{{{1, 110, 2, 0.4f}, {1, 100, 2, 0.4f}}};
    const Curve branch{{{1.8f, 105, 2, 0.1f}, {4, 104, 2, 0.1f}}},
        other{{{4, 108, 2, 0.1f}, {6, 107, 2, 0.1f}}};
    const VesselTree trees[] = {{"trunk", Tissue::Artery, Sides::One, {trunk}},
                                {"branch", Tissue::Artery, Sides::One, {branch}},
                                {"other", Tissue::Artery, Sides::One, {other}}};
    // The indices below need one part for each tree, in the order of the trees.
    const Parts parts = MakeTrees(trees);
    ASSERT_EQ(parts.size(), 3u);
    const auto nearest = [&](std::size_t part) {
        float distance = 1e9f;
        for (const vec3& p : parts[part].mesh.points)
            distance = min(distance, Rod(p, {1, 110, 2}, {1, 100, 2}, 0.4f));
        return distance;
    };
    // The branch's curve begins 0.8 from the trunk's axis, so 0.4 outside its surface, and must
    // have been led into it. The other begins 3 away and stays there: 3 - 0.4 - 0.1 leaves about
    // 2.5.
    EXPECT_LT(nearest(1), 0);
    EXPECT_GT(nearest(2), 2);
}

TEST(VesselTree, HollowTrunksHoldNothingOfTheirBranches) {
    const auto fromWall = [](vec3 p) { return Rod(p, {1, 112, 0}, {1, 104, 0}, 0.9f, 0.9f); };
    for (const vec3& towards : {vec3(6, 108, 1), vec3(4, 104, 2), vec3(1, 105, 5)}) { // straight and aslant
        const VesselTree trees[] = {
            {"branch", Tissue::Artery, Sides::One, {{{{1, 108, 0, 0.3f}, vec4(towards, 0.2f)}}}}};
        const Parts parts = MakeTrees(trees, nullptr, fromWall);
        float nearest = 1e9f;
        for (const vec3& p : parts.front().mesh.points)
            nearest = min(nearest, fromWall(p));
        // The curve begins on the trunk's axis, 0.9 within the wall. The nearest point must be at
        // the wall itself: clearly below zero, the branch would show inside the hollow, and
        // clearly above, there would be a gap.
        EXPECT_NEAR(nearest, 0, 0.05f) << towards.x;
    }
}

TEST(VesselTree, NothingComesOutOfTheSkinOfEitherSex) {
    const VesselTree trees[] = {
        {"thigh", Tissue::Vein, Sides::One, {{{{9, 90, 14, 0.2f}, {12, 80, 14, 0.2f}, {10, 60, 14, 0.2f}}}}},
        {"arm", Tissue::Nerve, Sides::Both, {{{{21, 130, 8, 0.1f}, {23, 118, 8, 0.1f}, {28, 98, 8, 0.1f}}}}}};
    for (const Part& part : MakeTrees(trees)) {
        for (const vec3& p : part.mesh.points) {
            EXPECT_LT(Skin(p, Sex::Male), 0) << part.id;
            EXPECT_LT(Skin(p, Sex::Female), 0) << part.id;
        }
    }
}
