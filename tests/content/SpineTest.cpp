/*
 * Checks the distance functions of the spine's bones where neighbours meet and along the canal.
 * Points are taken from one vertebra's own space, carried into the body's by PlaceOfVertebra and
 * measured by BoneAt, which is below zero inside the bone and above zero outside.
 */
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/Sacrum.h"

#include <gtest/gtest.h>

using namespace Drawing;

namespace {

/// In the body's space.
float BoneAt(int vertebra, vec3 p) {
    // The index after the last vertebra stands for the sacrum, so the test of neighbours can ask
    // for upper + 1 at the last vertebra too.
    if (vertebra == AllVertebrae)
        return Sacrum(p);
    const vec3 own(glm::inverse(PlaceOfVertebra(vertebra)) * vec4(p, 1));
    return vertebra == 0   ? Atlas(own, FormOfVertebra(vertebra))
           : vertebra == 1 ? Axis(own, FormOfVertebra(vertebra))
                           : Vertebra(own, FormOfVertebra(vertebra));
}

} // namespace

TEST(Spine, NeighboursTouchInTheirJointsWithoutRunningThroughEachOther) {
    constexpr float Near = 0.12f;
    for (int upper = 0; upper < AllVertebrae; ++upper) {
        const FacetJoint& joint = FormOfVertebra(upper).below;
        const vec3 middle(PlaceOfVertebra(upper) * vec4(joint.middle, 1)),
            facing = normalize(vec3(PlaceOfVertebra(upper) * vec4(joint.facing, 0)));
        // One step along facing must be in the upper bone alone, one step against it in the lower
        // bone alone.
        EXPECT_LT(BoneAt(upper, middle + facing * Near), 0) << upper;
        EXPECT_LT(BoneAt(upper + 1, middle - facing * Near), 0) << upper;
        EXPECT_GT(BoneAt(upper, middle - facing * Near), 0) << upper;
        EXPECT_GT(BoneAt(upper + 1, middle + facing * Near), 0) << upper;
    }
}

TEST(Spine, HasRoomForTheCord) {
    for (int i = 0; i < AllVertebrae; ++i) {
        const VertebraForm& form = FormOfVertebra(i);
        for (const float height : {-0.8f, 0.0f, 0.8f}) {
            const vec3 inCanal(0, height * form.halfHeight, form.CanalMiddle());
            EXPECT_GT(BoneAt(i, vec3(PlaceOfVertebra(i) * vec4(inCanal, 1))), 0.4f) << i;
        }
    }
}
