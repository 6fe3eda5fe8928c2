/*
 * Checks that HalfAtEdge widens the spacing of a row that is too long, so that the view ends in
 * the middle of a button and one can see that the row goes on.
 */
#include "ui/widgets/HalfAtEdge.h"

#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;

TEST_F(ToolkitTest, ARowThatGoesOnEndsInHalfAButton) {
    RegisterComponents<HalfAtEdge>();
    Build(R"(
        <Object name="View" anchors="0 0" pivot="0 0" size="300 80">
            <ScrollView content="Row" horizontal="true" vertical="false"/><HalfAtEdge/>
            <Object name="Row" anchors="0 0 0 1" pivot="0 0.5" size="0 0">
                <HorizontalLayout spacing="4" controlsWidth="false" controlsHeight="false"/><SizeFitter horizontal="Preferred"/>
                <Object name="A" size="100 80"/><Object name="B" size="100 80"/><Object name="Line" size="17 48"/>
                <Object name="C" size="100 80"/><Object name="D" size="100 80"/>
            </Object>
        </Object>)");
    const Handle<AnchoredRect> view = Find<AnchoredRect>("View");
    const auto cutAt = [&](float width) { // the button in whose middle the view ends
        view->SetSizeDelta({width, 80});
        Frame();
        std::string cut;
        for (const std::string name : {"A", "B", "Line", "C", "D"}) {
            const AnchoredRect& button = *Find<AnchoredRect>("View/Row/" + name);
            // The view begins at x = 0, so its width is also the position of its right edge.
            if (std::abs(button.PointToWorld(Vector3(button.LocalRect().Center(), 0)).x - width) < 0.01f)
                cut += name;
        }
        return cut;
    };
    EXPECT_EQ(cutAt(200), "B");
    // A spacing of 5.75 would put the middle of Line at 220, but B is taken, with a spacing of 70.
    EXPECT_EQ(cutAt(220), "B") << "not the line";
    EXPECT_EQ(cutAt(300), "C");
    // With the layout's own spacing of 4, the middle of D lies at 383, beyond 365. The spacing
    // would have to shrink to cut D there, so C is cut instead.
    EXPECT_EQ(cutAt(365), "C") << "of D, one would only see an empty edge";
    EXPECT_EQ(cutAt(432), "D");
    // The four gaps of 4 and the widths add up to exactly 433, so the row fits and keeps its
    // spacing.
    EXPECT_EQ(cutAt(433), "") << "all are seen";
    EXPECT_EQ(Find<HorizontalLayout>("View/Row")->Spacing(), 4);
}
