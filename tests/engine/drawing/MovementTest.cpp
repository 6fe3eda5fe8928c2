/*
 * Plays a looping movement on a child bone, checks the pose it adds to the bone's own position,
 * and checks that incomplete movement data is refused.
 */
#include "engine/drawing/Movement.h"

#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, AMovementPlaysAgainAndAgainAndLeavesNoTrace) {
    auto player = Add<MovementPlayer>("Player");
    Transform& bone = runtime->Scene().Create("Bone", &player->Transform()).Transform();
    bone.SetLocalPosition({1, 0, 0});
    const auto movement = Movement::Read(
        R"({"seconds": 2, "tracks": [{"path": "Bone", "positions": [0,0,0, 0,4,0], "rotations": [], "scales": []}]})");
    ASSERT_TRUE(movement) << movement.Why();
    player->SetMovement(*movement);
    player->SetSpeed(2);
    for (int frame = 0; frame < 30; ++frame)
        runtime->Step(0.05f);
    EXPECT_NEAR(player->Time(), 1.5, 0.06);
    // From the second position at 1 back to the first at 2 the bone sinks by 4 a second, so the
    // 0.06 allowed for the time are 0.24 here.
    EXPECT_NEAR(bone.LocalPosition().y, 2, 0.3);
    player->SetSpeed(0);
    player->SetTime(1);
    // The track says x is 0, yet the bone keeps the 1 it rests at.
    EXPECT_EQ(bone.LocalPosition(), Vector3(1, 4, 0));
    player->SetMovement(nullptr);
    EXPECT_EQ(bone.LocalPosition(), Vector3(1, 0, 0));
}

TEST(Movement, RefusesWhatIsNotWhole) {
    for (
        const char* text :
        {"", "{}[", R"({"seconds": 0, "tracks": []})",
         R"({"seconds": 1, "tracks": [{"path": "B", "positions": [0,0], "rotations": [], "scales": []}]})",
         R"({"seconds": 1, "tracks": [{"path": "B", "positions": [0,0,0], "rotations": [], "scales": []}]})"})
        EXPECT_FALSE(Movement::Read(text)) << text;
}
