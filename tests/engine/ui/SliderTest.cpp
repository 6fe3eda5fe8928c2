/*
 * Moves sliders by pointer, keys, code and finger, and compares their values with the events they
 * send. Those worked by pointer are 200 wide with a range of 10, so the value is x / 20, rounded
 * to a whole number and kept within the range. Taking the events out with std::exchange lets a
 * check see just those since the one before.
 */
#include "engine/ui/Slider.h"
#include "engine/ui/ScrollView.h"

#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;
using Values = std::vector<float>;

TEST_F(ToolkitTest, ASliderFollowsPointerAndKeys) {
    Build(R"(
        <Object name="Slider" anchors="0 0" pivot="0 0" size="200 20">
            <Image/><Slider max="10" wholeNumbers="true" handle="Handle" filled="Filled"/>
            <Object name="Filled"><Image/></Object>
            <Object name="Handle" size="20 0"><Image/></Object>
        </Object>)");
    const Handle<Slider> slider = Find<Slider>("Slider");
    Values values;
    slider->OnValueChanged.Add([&](float value) { values.push_back(value); });

    // 100 / 20 gives 5, 141 / 20 = 7.05 gives 7, and 500 lies beyond the end and gives 10.
    Press({100, 10});
    MoveTo({141, 10});
    MoveTo({500, 10});
    Release({500, 10});
    EXPECT_EQ(std::exchange(values, {}), (Values{5, 7, 10}));

    slider->SetValue(5);
    // Rounds to the 5 that is already there, so no event follows.
    slider->SetValue(5.2f);
    slider->SetValueWithoutNotify(6);
    EXPECT_EQ(std::exchange(values, {}), (Values{5}));
    EXPECT_EQ(Find<AnchoredRect>("Slider/Filled")->AnchorMax().x, 0.6f);

    Press({125, 10}); // beside the handle's middle, which is at 120
    EXPECT_EQ(slider->Value(), 6);
    MoveTo({146, 10});
    Release({146, 10});
    EXPECT_EQ(std::exchange(values, {}), (Values{7}));

    // The slider was pressed last, so the key reaches it and 7 becomes 6. The new range then cuts
    // 6 to 4, which is told as a change.
    PressKeys({Key::Left});
    slider->SetRange(0, 4);
    EXPECT_EQ(std::exchange(values, {}), (Values{6, 4}));
    slider->SetInteractable(false);
    Click({10, 10});
    EXPECT_EQ(slider->Value(), 4);
}

TEST_F(ToolkitTest, ASliderWhoseValueGrowsToTheLeftIsFilledUpToItsHandleToo) {
    Build(R"(
        <Object name="Slider" anchors="0 0" pivot="0 0" size="200 20">
            <Slider value="0.75" direction="RightToLeft" filled="Filled"/><Object name="Filled"/>
        </Object>)");
    const Handle<AnchoredRect> filled = Find<AnchoredRect>("Slider/Filled");
    // Counted from the right, 0.75 puts the handle at 1 - 0.75 = 0.25 from the left.
    EXPECT_EQ(Vector2(filled->AnchorMin().x, filled->AnchorMax().x), Vector2(0, 0.25f));
}

TEST_F(ToolkitTest, AFingersFirstDirectionTellsWhetherItSlidesOrScrolls) {
    Build(R"(
        <Object name="List" anchors="0 0" pivot="0 0" size="200 200">
            <Image/><ScrollView content="Column"/>
            <Object name="Column" anchors="0 1 1 1" pivot="0.5 1" size="0 400">
                <Object name="Slider" anchors="0 1" pivot="0 1" at="0 -100" size="200 20">
                    <Image/><Slider max="10" wholeNumbers="true" handle="Handle"/>
                    <Object name="Handle" size="20 0"><Image/></Object>
                </Object>
            </Object>
        </Object>)");
    const Handle<Slider> slider = Find<Slider>("List/Column/Slider");
    const Handle<ScrollView> list = Find<ScrollView>("List");
    // A way starts at {100, 90}: {60, 59} ends at x = 160, which is 8, though the finger has by
    // then left the slider's height of 80 to 100.
    const struct {
        const char* what;
        Vector2 way;
        float value;
        bool scrolls;
    } cases[] = {
        {"a tap", {0, 0}, 5, false},
        {"across", {10, 60}, 0, true},
        {"along", {40, 10}, 7, false},
        {"along, and then across", {60, 59}, 8, false},
    };
    using Kind = InputEvent::Kind;
    for (const auto& [what, way, value, scrolls] : cases) {
        SCOPED_TRACE(what);
        slider->SetValue(0);
        list->SetPosition({0, 1});
        const Vector2 from{100, 90};
        Feed({.kind = Kind::TouchDown, .position = from});
        // A finger just set down may be about to scroll, so the value waits.
        EXPECT_EQ(slider->Value(), 0);
        for (int step = 1; step <= 8; ++step)
            Feed({.kind = Kind::TouchMoved, .position = from + way * (float(step) / 8)});
        Feed({.kind = Kind::TouchUp, .position = from + way});
        EXPECT_EQ(slider->Value(), value);
        EXPECT_EQ(list->Position().y < 0.9f, scrolls);
        // A thrown list comes to rest here, or it would roll on into the next case.
        RunFor(5);
    }
}
