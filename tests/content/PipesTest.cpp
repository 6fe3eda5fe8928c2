/*
 * Checks that a trunk and its branch end in flat, open rings.
 */
#include "authoring/drawing/shapes/Pipes.h"

#include <gtest/gtest.h>

using namespace Drawing;

TEST(Pipes, EndFlatAndOpenWithTheirWall) {
    constexpr float Wall = 0.2f;
    // The fourth number is the radius. The branch starts inside the trunk, so it has just one free
    // end.
    const Curve trunk{{{0, 0, 0, 1}, {0, 5, 0, 1}}}, branch{{{0, 2, 0, 0.6f}, {3, 2, 0, 0.6f}}};
    const struct {
        vec3 end, outwards;
        float radius;
    } ends[] = {{{0, 0, 0}, {0, -1, 0}, 1}, {{0, 5, 0}, {0, 1, 0}, 1}, {{3, 2, 0}, {1, 0, 0}, 0.6f}};
    const Mesh mesh = Pipes({trunk, branch}, Wall);
    for (const auto& [end, outwards, radius] : ends) {
        float furthest = -1, nearestToAxis = 1;
        for (const vec3& point : mesh.points) {
            const float along = dot(point - end, outwards);
            furthest = max(furthest, along);
            // A lid would put points nearer to the trunk's axis than 1 - 0.2 = 0.8.
            if (along > -0.5f)
                nearestToAxis = min(nearestToAxis, length(point - end - along * outwards));
        }
        EXPECT_NEAR(furthest, 0, 0.05f);
        EXPECT_NEAR(nearestToAxis, radius - Wall, 0.05f);
    }
}
