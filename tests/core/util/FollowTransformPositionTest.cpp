/*
 * Places a follower and its target by template and checks when the follower moves. The paths lead
 * from the follower to its sibling, and distance and angle have thresholds of their own.
 */
#include "core/util/FollowTransformPosition.h"
#include "engine/Template.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, AFollowerSetsOffOnceItsTargetIsFarEnoughAway) {
    RegisterComponents<FollowTransformPosition>();
    const Result<Template> room = Template::Parse(R"(
        <Object name="Room">
            <Object name="Target" position="0.5 0 0"/>
            <Object name="Follower">
                <FollowTransformPosition matchWorldPosition="true" thresholdDistance="0.5"
                    targetTransformToMatchPosition="../Target" matchWorldRotation="true" thresholdAngle="1"
                    targetTransformToMatchRotation="../Target"/>
            </Object>
        </Object>)",
                                                  "room");
    ASSERT_TRUE(room);
    Transform& place = room->Instantiate(Scene()).Transform();
    Transform& target = *place.Find("Target");
    Transform& follower = *place.Find("Follower");

    // The target is 0.5 away, exactly the threshold, which isn't enough to set off.
    RunFor(1);
    EXPECT_EQ(follower.Position(), Vector3(0));

    target.SetPosition({4, 0, 0});
    target.SetLocalEuler({0, 90, 0});
    RunFor(1);
    // Coming within the threshold is enough: 4 - 0.5 = 3.5, and it mustn't run past 4.
    EXPECT_GE(follower.Position().x, 3.5f);
    EXPECT_LE(follower.Position().x, 4);
    EXPECT_NEAR(follower.LocalEuler().y, 90, 1);
}
