/*
 * Checks which of two nested lists a drag moves. The outer list scrolls vertically and the inner
 * one horizontally, and both lie under the pointer. A drag across the inner list's direction has
 * to be passed on to the outer one.
 */
#include "ui/widgets/NestedChildScrollRect.h"

#include "engine/Template.h"
#include "engine/ui/Components.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, AListInAListMovesAlongItsWayAndTheOuterOneAcross) {
    RegisterInterfaceComponents();
    RegisterComponents<NestedChildScrollRect>();
    // Both contents are larger than their views, leaving the outer list 400 units to scroll and
    // the inner one 600.
    const auto lists = Template::Parse(R"(
        <Object name="Canvas" size="0 0">
            <Canvas scaling="Constant"/>
            <Object name="Outer" size="200 200">
                <ScrollView content="Column"/>
                <Object name="Column" size="200 600">
                    <Image/>
                    <Object name="Inner" size="200 600">
                        <NestedChildScrollRect content="Row" horizontal="true" vertical="false"/>
                        <Object name="Row" size="800 600"><Image/></Object>
                    </Object>
                </Object>
            </Object>
        </Object>)",
                                       "test");
    ASSERT_TRUE(lists);
    SceneObject& canvas = lists->Instantiate(Scene());
    const auto outer = canvas.FindInChildren<ScrollView>();
    const auto inner = canvas.FindInChildren<NestedChildScrollRect>();
    Frame();

    const auto drag = [&](const Vector2& way) {
        using Kind = InputEvent::Kind;
        // Positions are compared with those at the start of this drag, since the lists stay where
        // the last drag left them.
        const Vector2 before[] = {outer->Position(), inner->Position()};
        const auto feed = [&](Kind kind, int steps) {
            runtime->Input().Feed({.kind = kind, .position = Vector2(640, 360) + way * float(steps)});
            Frame();
        };
        // The pointer returns to the start with the button up; otherwise the way back from the
        // last drag would count as part of this one.
        feed(Kind::PointerMoved, 0);
        feed(Kind::ButtonDown, 0);
        // The way is covered in four steps, a frame each, so {4, 15} ends 16 across and 60 along.
        for (int step = 1; step <= 4; ++step)
            feed(Kind::PointerMoved, step);
        feed(Kind::ButtonUp, 4);
        RunFor(3); // until it has come to rest
        return std::string(outer->Position() != before[0] ? "outer" : "") +
               (inner->Position() != before[1] ? "inner" : "");
    };
    EXPECT_EQ(drag({4, 15}), "outer");
    EXPECT_EQ(drag({-15, 4}), "inner");
    // At equal parts the inner list wins. This drag goes against the one before, so the row has
    // room to move back.
    EXPECT_EQ(drag({15, 15}), "inner");
}
