/*
 * Lays out small trees of rectangles and compares where the elements end up. Trees are mostly
 * parsed from markup, laid out by an explicit call without a runtime or frames, and read back as
 * short strings of left, top, width and height. The tests go from single groups to nested ones
 * whose sizes depend on their content, then to text, whose height depends on its width. The last
 * one counts how often groups are placed, to show that unchanged parts cost nothing.
 */
#include "engine/ui/Layout.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/ui/Components.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace Engine;

namespace {

class LayoutTest : public testing::Test {
protected:
    // Parsing needs the layout components to be known, so they are registered before a test builds
    // anything.
    LayoutTest() { RegisterInterfaceComponents(); }

    AnchoredRect& Build(const std::string& document) {
        const Result<Template> parsed = Template::Parse(document, "test");
        // Throws because an ASSERT can't leave a function that returns a value, and a faulty
        // document must not be instantiated.
        if (!parsed)
            throw std::runtime_error(parsed.Why());
        return *AsRect(&parsed->Instantiate(scene).Transform());
    }

    Scene scene;
};

/// Left, distance from the parent's top, width and height of an element.
std::string PlaceOf(const AnchoredRect& element) {
    // Local y grows upwards, so the distance from the top is a difference of upper edges. If the
    // parent spans -150 to 150 and an element at -95 spans -25 to 25, its left is -95 - 25 + 150 =
    // 30.
    const Rect outer = element.ParentRect()->LocalRect(), own = element.LocalRect();
    const Vector3& at = element.LocalPosition();
    return fmt::format("{:g} {:g} {:g} {:g}", at.x + own.x - outer.x, outer.Top() - (at.y + own.Top()),
                       own.width, own.height);
}

std::string PlacesIn(const AnchoredRect& group) {
    std::string places;
    // Inactive and ignored children are listed as well, so the cases also show that a group left
    // them where they were.
    for (Transform* child : group.Children())
        places += (places.empty() ? "" : ", ") + PlaceOf(*AsRect(child));
    return places;
}

} // namespace

TEST_F(LayoutTest, GroupsPlaceTheirChildren) {
    // The group is 300 by 100. With wishes of 60 and 60, 180 is left over and split 1 to 2 into
    // 120 and 180. Wishes of 300 and 200 are 200 too many, so both give up 100. Least sizes of 300
    // and 80 can't shrink, so the second child begins at 300, outside the group. In the column
    // with sizes of their own, 60 of height is left over, each cell gets 30 of it, and the second
    // one starts at 10 + 30 = 40.
    const struct {
        const char *group, *children, *places;
    } cases[] = {
        {R"(<HorizontalLayout spacing="8"><padding left="10" top="5"/></HorizontalLayout>)",
         R"(<Object><LayoutElement width="50" height="20"/></Object><Object><LayoutElement width="30" height="40"/></Object>)",
         "10 5 50 20, 68 5 30 40"},
        {R"(<HorizontalLayout alignment="MiddleRight"/>)",
         R"(<Object><LayoutElement width="50" height="20"/></Object><Object><LayoutElement width="30" height="40"/></Object>)",
         "220 40 50 20, 270 30 30 40"},
        // What is left over goes to those that want more, by their shares.
        {R"(<HorizontalLayout/>)",
         R"(<Object><LayoutElement width="60" flexibleWidth="1"/></Object><Object><LayoutElement width="60" flexibleWidth="2"/></Object>)",
         "0 0 120 0, 120 0 180 0"},
        // Too little room: all shrink alike, but not below their least size.
        {R"(<HorizontalLayout/>)",
         R"(<Object><LayoutElement minWidth="100" width="300"/></Object><Object><LayoutElement minWidth="0" width="200"/></Object>)",
         "0 0 200 0, 200 0 100 0"},
        {R"(<HorizontalLayout/>)",
         R"(<Object><LayoutElement minWidth="300" width="300"/></Object><Object><LayoutElement minWidth="80"/></Object>)",
         "0 0 300 0, 300 0 80 0"},
        // Sizes of their own, in the middle of cells that fill the group.
        {R"(<VerticalLayout controlsWidth="false" controlsHeight="false" expandsHeight="true" alignment="UpperCenter"/>)",
         R"(<Object size="40 10"/><Object size="60 30"/>)", "130 0 40 10, 120 40 60 30"},
        {R"(<VerticalLayout expandsWidth="true"/>)",
         R"(<Object><LayoutElement height="20"/></Object><Object active="false"><LayoutElement height="20"/></Object><Object><LayoutElement height="20"/></Object>)",
         "0 0 300 20, 100 0 100 100, 0 20 300 20"},
        {R"(<VerticalLayout/>)",
         R"(<Object size="20 20" anchors="0 1" pivot="0 1" at="7 -9"><LayoutElement ignored="true"/></Object><Object><LayoutElement width="5" height="20"/></Object>)",
         "7 9 20 20, 0 0 5 20"},
        {R"(<GridLayout cell="90 30" spacing="10 5"/>)", R"(<Object/><Object/><Object/><Object/>)",
         "0 0 90 30, 100 0 90 30, 200 0 90 30, 0 35 90 30"},
        {R"(<GridLayout cell="90 30" columns="2" alignment="LowerRight"/>)", R"(<Object/><Object/><Object/>)",
         "120 40 90 30, 210 40 90 30, 120 70 90 30"},
    };
    // Three grid cells of 90 with gaps of 10 need 290 and fit into 300, so the fourth starts a row
    // at 30 + 5 = 35. With two columns at the lower right, the block is 180 by 60 and begins at
    // 120, 40; its last row is still filled from the left.
    for (const auto& [group, children, places] : cases) {
        AnchoredRect& built =
            Build(std::string(R"(<Object size="300 100">)") + group + children + "</Object>");
        LayOutNow(built);
        EXPECT_EQ(PlacesIn(built), places) << group << children;
    }
}

TEST_F(LayoutTest, NestedGroupsAndFittersGrowWithTheirContent) {
    AnchoredRect& list = Build(R"(
        <Object size="200 0" anchors="0 1" pivot="0 1">
            <VerticalLayout spacing="4" expandsWidth="true"><padding top="6" bottom="6"/></VerticalLayout>
            <SizeFitter vertical="Preferred"/>
            <Object name="Row">
                <HorizontalLayout spacing="2"/>
                <Object name="Icon"><LayoutElement width="24" height="24"/></Object>
                <Object name="Column"><VerticalLayout/><LayoutElement flexibleWidth="1"/>
                    <Object name="First"><LayoutElement height="15"/></Object>
                    <Object name="Second"><LayoutElement height="15"/></Object>
                </Object>
            </Object>
            <Object name="Last"><LayoutElement height="10"/></Object>
        </Object>)");
    LayOutNow(list);
    // The row is as high as its tallest child, the column of 15 + 15. The sum is the upper
    // padding, the row, the spacing, the last element and the lower padding, 56 in all.
    EXPECT_EQ(list.Size(), Vector2(200, 6 + 30 + 4 + 10 + 6));
    EXPECT_EQ(PlacesIn(list), "0 6 200 30, 0 40 200 10");
    // The icon takes 24 and the gap 2, which leaves 174 of the 200 to the one child that is
    // flexible.
    EXPECT_EQ(PlaceOf(*AsRect(list.Find("Row/Column").Get())), "26 0 174 30");

    // The column grows to 15 + 45 = 60, which makes the list 6 + 60 + 4 + 10 + 6 = 86 high and
    // moves the last element to 70.
    list.Find("Row/Column/Second")->Object().Get<LayoutElement>()->SetPreferred({-1, 45});
    LayOutNow(*AsRect(list.Find("Row/Icon").Get())); // where one asks doesn't matter
    EXPECT_EQ(list.Height(), 86);
    EXPECT_EQ(PlaceOf(*AsRect(list.Find("Last").Get())), "0 70 200 10");

    // The destroyed row must stop counting at once, and its spacing with it: 6 + 10 + 6 is 22.
    list.Find("Row")->Object().Destroy();
    LayOutNow(list);
    EXPECT_EQ(list.Height(), 22);
}

TEST_F(LayoutTest, ATextsHeightFollowsFromTheWidthThatItGets) {
    AnchoredRect& card = Build(R"(
        <Object size="120 0">
            <VerticalLayout expandsWidth="true"/><SizeFitter vertical="Preferred"/>
            <Object name="Text"><Label text="Musculus gluteus maximus" size="20" lineHeight="1"/></Object>
        </Object>)");
    LayOutNow(card);
    // Lines are 20 high, from a size of 20 and a line height of 1, so the card's height gives
    // their number.
    const auto lines = [&] { return card.Height() / 20; };
    EXPECT_EQ(lines(), 3);
    card.SetWidth(1000);
    LayOutNow(card);
    EXPECT_EQ(lines(), 1);
    const Handle<Label> label = card.Find("Text")->Object().Get<Label>();
    // Exactly the width that the text asks for must be enough for one line; the slightest loss on
    // the way down would wrap the last word.
    card.SetWidth(label->PreferredWidth());
    LayOutNow(card);
    EXPECT_EQ(lines(), 1);
}

TEST_F(LayoutTest, WorksUnderInactiveParentsToo) {
    AnchoredRect& window = Build(R"(
        <Object size="300 300" active="false">
            <VerticalLayout controlsHeight="false" expandsWidth="true"/>
            <Object name="Row" size="10 40">
                <Object name="Hidden" active="false" fill="0">
                    <HorizontalLayout expandsWidth="true" expandsHeight="true"/>
                    <Object name="Label"><Label text="Femur"/></Object>
                </Object>
            </Object>
        </Object>)");
    const Handle<Label> label = window.Find("Row/Hidden/Label")->Object().Get<Label>();
    // Begins at the innermost element, below two inactive objects. The row is widened from 10 to
    // 300 but keeps its own height of 40, and the label gets both through the filling object
    // between them.
    LayOutNow(label->Area());
    EXPECT_EQ(label->Area().Size(), Vector2(300, 40));
    EXPECT_GT(label->PreferredWidth(), 20);
}

TEST_F(LayoutTest, OnlyChangesCauseWork) {
    // Stands in for a real group: it moves nothing and wishes for no size, so the count depends
    // just on how often the layout calls it.
    struct Counting : LayoutGroup {
        int placed = 0;
        void Place(int) override { ++placed; }
        bool Sizes(int) const override { return false; }
        Extent Measure(int) const override { return {}; }
    };
    AnchoredRect& top = *AsRect(&scene.CreateRect("Top").Transform());
    SceneObject& left = scene.CreateRect("Left", &top);
    SceneObject& right = scene.CreateRect("Right", &top);
    SceneObject& element = scene.CreateRect("Element", &left.Transform());
    const Handle<Counting> first = left.Add<Counting>(), second = right.Add<Counting>();
    // Lays out and returns the calls since the last time, setting both counts back to 0, so each
    // expectation covers the changes just before it.
    const auto placed = [&] {
        LayOutBelow(top);
        return std::pair(std::exchange(first->placed, 0), std::exchange(second->placed, 0));
    };
    constexpr std::pair Both{2, 2}, Left{2, 0}, None{0, 0}; // once along each axis
    EXPECT_EQ(placed(), Both);
    EXPECT_EQ(placed(), None);
    AsRect(&element.Transform())->SetWidth(7);
    EXPECT_EQ(placed(), Left);
    element.Add<Image>().SetColor(Color::Black());
    // Adding the image may cause work, which is used up here. The colour and the position changed
    // next affect no group's sizes and must cost nothing.
    placed();
    element.Get<Image>()->SetColor(Color::White());
    AsRect(&element.Transform())->SetAnchoredPosition({5, 5});
    EXPECT_EQ(placed(), None);

    left.SetActive(false);
    // The change is made while the group is inactive. It costs nothing then but has to be caught
    // up when the group is active again.
    AsRect(&element.Transform())->SetWidth(8);
    EXPECT_EQ(placed(), None);
    left.SetActive(true);
    EXPECT_EQ(placed(), Left);
    // Now the right group's size follows its parent, while the left one keeps its own. Resizing
    // the parent must therefore reach the right one alone.
    AsRect(&right.Transform())->Fill();
    placed();
    top.SetSize({900, 900});
    EXPECT_EQ(placed(), (std::pair{0, 2}));
}
