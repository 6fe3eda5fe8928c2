/*
 * Runs a controller read from markup on a rectangle and follows it by the rectangle's horizontal
 * place, first in a repeating state, then in one entered by a trigger.
 */
#include "engine/ui/Animator.h"

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, AControllerMovesByItselfAndByTriggers) {
    const auto controller = Authored::ReadDocument<AnimationController>(R"(
        <Controller begins="Drift">
            <states name="Drift" repeats="true">
                <values value="at" from="0 0" to="8 0" seconds="2" easing="None"/>
                <values value="at" from="8 0" to="0 0" delay="2" seconds="2" easing="None"/>
            </states>
            <states name="Gone"><values value="at" to="100 0" seconds="0.5"/></states>
            <triggers name="Hover" state="Gone"/>
        </Controller>)");
    ASSERT_TRUE(controller) << controller.Why();
    SceneObject& object = Scene().CreateRect("Picture");
    const Handle<Animator> animator = object.Add<Animator>();
    const auto x = [&] { return AsRect(&object.Transform())->AnchoredPosition().x; };

    animator->SetController(*controller);
    // A round takes 4 seconds, two out to 8 and two back, so x is 4 after 1 second and again after
    // 3. At 403 seconds, 100 rounds and 3 seconds have passed.
    RunFor(1);
    EXPECT_FLOAT_EQ(x(), 4);
    RunFor(2);
    EXPECT_FLOAT_EQ(x(), 4);
    RunFor(400); // still in step after a hundred rounds
    EXPECT_NEAR(x(), 4, 0.01f);

    animator->Trigger("Hover");
    RunFor(1);
    EXPECT_FLOAT_EQ(x(), 100);
}
