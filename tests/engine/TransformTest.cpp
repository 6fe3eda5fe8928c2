/*
 * Checks how turns, places and scales combine between an object and its parent. Values are set
 * locally and read back in the world, or the other way round, and compared with results worked out
 * by hand. Reparenting is tried both ways: keeping the local values, which moves the object, and
 * keeping its place in the world.
 */
#include "engine/Transform.h"

#include "tests/SceneTest.h"

using namespace Engine;

namespace {

void ExpectNear(const Vector3& a, const Vector3& b, const std::string& what) {
    EXPECT_LT(glm::distance(a, b), 1e-4f) << what << ": " << a.x << " " << a.y << " " << a.z;
}

} // namespace

TEST_F(SceneTest, TurnsAreDegreesAboutZThenXThenY) {
    // Stays at the origin, unscaled and without a parent, so a point on one of its axes shows
    // where that axis goes.
    Transform& turned = Scene().Create("Turned").Transform();
    const struct {
        Vector3 degrees, right, up, forward; // where the object's own axes point
    } cases[] = {
        {{0, 90, 0}, {0, 0, -1}, {0, 1, 0}, {1, 0, 0}}, {{90, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
        {{0, 0, 90}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, {{90, 90, 0}, {0, 0, -1}, {1, 0, 0}, {0, -1, 0}},
        {{0, 90, 90}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
    };
    for (const auto& [degrees, right, up, forward] : cases) {
        turned.SetLocalEuler(degrees);
        ExpectNear(turned.PointToWorld({1, 0, 0}), right, "right");
        ExpectNear(turned.PointToWorld({0, 1, 0}), up, "up");
        ExpectNear(turned.PointToWorld({0, 0, 1}), forward, "forward");
    }
    turned.SetLocalEuler({-30, 370, 200});
    // Angles come back between 0 and 360: -30 as 330 and 370 as 10.
    ExpectNear(turned.LocalEuler(), {330, 10, 200}, "read back");
}

TEST_F(SceneTest, ANewParentMovesWhatKeepsItsLocalPlace) {
    Transform& parent = Scene().Create("Parent").Transform();
    parent.SetLocalPosition({1, 0, 0});
    parent.SetLocalEuler({0, 90, 0});
    parent.SetLocalScale(Vector3(2));
    Transform& child = Scene().Create("Child").Transform();
    child.SetLocalPosition({0, 0, 3});

    child.SetParent(&parent);
    // (0, 0, 3) is doubled to (0, 0, 6), turned to (6, 0, 0) and moved by 1.
    ExpectNear(child.Position(), {7, 0, 0}, "moved");
    child.SetParent(nullptr, KeepPlace::World);
    ExpectNear(child.Position(), {7, 0, 0}, "kept");
    ExpectNear(child.LocalScale(), Vector3(2), "kept");
    ExpectNear(child.LocalEuler(), {0, 90, 0}, "kept");
    EXPECT_THROW(parent.SetParent(&parent), BrokenRequirement);
}

// Below a scale of 0 no local place leads to (1, 2, 3), and dividing by the scale would leave
// infinite values for good. The place becomes 0 and the scale stays 1, which shows once the parent
// has its size again.
TEST_F(SceneTest, WhatIsScaledAwayComesBack) {
    Transform& parent = Scene().Create("Parent").Transform();
    Transform& child = Scene().Create("Child").Transform();
    parent.SetLocalScale(Vector3(0));
    child.SetLocalPosition({1, 2, 3});
    child.SetParent(&parent, KeepPlace::World);
    child.SetPosition({1, 2, 3});
    parent.SetLocalScale(Vector3(1));
    ExpectNear(child.Position(), {0, 0, 0}, "place");
    ExpectNear(child.LocalScale(), {1, 1, 1}, "scale");
}
