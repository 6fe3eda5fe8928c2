/*
 * Sends a pointer's events to a list that holds a strip scrolling sideways, and reads positions
 * back. Positions run from 0 to 1, and a list at its top stands at y = 1. The column is 400 high
 * in a window of 200, so 200 units of travel make up that range; the strip's row has 600 - 200 =
 * 400.
 */
#include "engine/ui/ScrollView.h"

#include "engine/ui/Button.h"
#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;

namespace {

/// 200 x 200 on the lower left: a column of 400, in whose uppermost 100 lies a row of 600.
class ScrollViewTest : public ToolkitTest {
protected:
    ScrollViewTest() {
        Build(R"(
            <Object name="List" anchors="0 0" pivot="0 0" size="200 200">
                <Image/><ScrollView content="Column" verticalBar="Bar"/>
                <Object name="Column" anchors="0 1 1 1" pivot="0.5 1" size="0 0">
                    <VerticalLayout expandsWidth="true" controlsHeight="false"/><SizeFitter vertical="Preferred"/>
                    <Object name="Strip" size="0 100">
                        <Image/><ScrollView content="Row" horizontal="true" vertical="false"/>
                        <Object name="Row" anchors="0 0 0 1" pivot="0 0.5" size="600 0"/>
                    </Object>
                    <Object name="Rest" size="0 300"><Image/><Button/></Object>
                </Object>
                <Object name="Bar" anchors="1 0 1 1" pivot="1 0.5" size="10 0">
                    <Image/><Scrollbar handle="Handle"/><Object name="Handle" fill="0"><Image/></Object>
                </Object>
            </Object>)");
        list = Find<ScrollView>("List");
        strip = Find<ScrollView>("List/Column/Strip");
    }
    Handle<ScrollView> list, strip;
};

} // namespace

TEST_F(ScrollViewTest, ADragMovesTheViewThatGoesItsWay) {
    const Vector2 onStrip{100, 150};
    EXPECT_EQ(list->Position(), Vector2(0, 1));
    // Goes halfway first, so the first move already shows the direction: {-30, 10} goes to the
    // strip, {10, 25} to the list. The button stays down; letting go is left to the caller.
    const auto pull = [&](const Vector2& way) {
        Press(onStrip);
        MoveTo(onStrip + way / 2.0f);
        MoveTo(onStrip + way);
    };
    pull({-60, 20});
    EXPECT_EQ(list->Position().y, 1);
    EXPECT_NEAR(strip->Position().x, 60 / 400.0f, 1e-4f);
    Release(onStrip);
    strip->SetPosition({0, 0});

    pull({20, 50});
    EXPECT_EQ(strip->Position().x, 0);
    EXPECT_NEAR(list->Position().y, 1 - 50 / 200.0f, 1e-4f);
}

TEST_F(ScrollViewTest, ADragThatBeginsOnAButtonScrollsAndDoesntClick) {
    const Handle<Button> button = Find<Button>("List/Column/Rest");
    int clicks = 0;
    button->OnClicked.Add([&] { ++clicks; });
    // 60 units upwards are 60 / 200 = 0.3 of the travel, and the pointer ends on the same button.
    Drag({100, 20}, {100, 80});
    EXPECT_LT(list->Position().y, 0.8f);
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(button->CurrentState(), Selectable::State::Highlighted);
    RunFor(5);
    Click({100, 80});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollViewTest, RollsOutAndStopsAtTheEnd) {
    Press({100, 10});
    for (int y = 10; y <= 100; y += 15)
        MoveTo({100, float(y)});
    Release({100, 100});
    const float released = list->Position().y;
    RunFor(5);
    EXPECT_LT(list->Position().y, released - 0.2f);
    EXPECT_GE(list->Position().y, 0);

    // A hand that has stopped before it lets go throws nothing.
    list->SetPosition({0, 1});
    Press({100, 10});
    MoveTo({100, 60});
    // Half a second without a move takes the speed out of the drag, which would otherwise throw
    // the list on as above.
    RunFor(0.5f);
    const float held = list->Position().y;
    Release({100, 60});
    RunFor(1);
    EXPECT_NEAR(list->Position().y, held, 0.01f);
}

TEST_F(ScrollViewTest, WheelBarAndShowFollowEachOther) {
    const Handle<Scrollbar> bar = Find<Scrollbar>("List/Bar");
    EXPECT_EQ(bar->Value(), 1);
    // Half of the column is visible, so the handle takes half of the bar's 200.
    EXPECT_EQ(bar->HandleArea()->Height(), 100);
    MoveTo({100, 150}); // the strip can't turn that way
    Turn(-1);
    EXPECT_NEAR(list->Position().y, 1 - 60 / 200.0f, 1e-4f);
    EXPECT_NEAR(bar->Value(), 0.7f, 1e-4f);
    // At 0.7 the handle reaches from 70 to 170, so 120 takes it by its middle. Only 70 are left
    // below it, so the way of 120 ends at 0.
    Drag({195, 120}, {195, 0});
    EXPECT_EQ(list->Position().y, 0);

    list->Show(*Find<AnchoredRect>("List/Column/Strip"));
    EXPECT_EQ(list->Position().y, 1);

    // The column is now 150 high, less than the window. The next frame lays it out, hides the bar
    // and puts the content at the top.
    Find<AnchoredRect>("List/Column/Rest")->SetHeight(50);
    Frame();
    EXPECT_FALSE(bar->Object().IsActive());
    EXPECT_EQ(list->Content()->AnchoredPosition().y, 0);
}
