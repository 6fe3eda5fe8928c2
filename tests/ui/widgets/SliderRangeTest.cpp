/*
 * Takes a slider with two handles through presses, drags and keys, and checks its values, events
 * and layout. Make builds the scene, sets both values and only then listens, so that changes holds
 * what a test itself brings about, low and high in one sequence. Drag takes places as shares of
 * the slider's length, and At turns them into pixels for the direction at hand.
 */
#include "ui/widgets/SliderRange.h"

#include "engine/Template.h"
#include "tests/engine/ui/ToolkitTest.h"

#include <cmath>

using namespace Engine;

namespace {

class SliderRangeTest : public ToolkitTest {
protected:
    struct Change {
        char end; // 'l' or 'h'
        float value;
        friend bool operator==(const Change&, const Change&) = default;
    };

    SliderRangeTest() { RegisterComponents<SliderRange>(); }

    /// 200 pixels long, on the screen's left or lower edge.
    SliderRange& Make(Direction direction, float low, float high) {
        const bool isUpright = AxisOf(direction) == 1;
        // A handle is 10 long along the slider and 0 across it, where it is stretched to the full
        // breadth of 20.
        const std::string size = isUpright ? "20 200" : "200 20", handle = isUpright ? "0 10" : "10 0";
        Build("<Object name=\"Range\" anchors=\"0 0\" pivot=\"0 0\" size=\"" + size +
              "\"><Image/>"
              "<SliderRange m_FillRect=\"Track/Fill\" m_HandleRect=\"Track/Low\" "
              "m_HandleMaxRect=\"Track/High\"/>"
              "<Object name=\"Track\" fill=\"0\">"
              "<Object name=\"Fill\" size=\"0 0\"><Image/></Object>"
              "<Object name=\"Low\" size=\"" +
              handle +
              "\"><Image/></Object>"
              "<Object name=\"High\" size=\"" +
              handle + "\"><Image/></Object></Object></Object>");
        SliderRange& slider = *Find<SliderRange>("Range");
        slider.SetDirection(direction);
        slider.SetMax(high);
        slider.Set(low);
        slider.onValueChanged.Add([this](float value) { changes.push_back({'l', value}); });
        slider.onValueMaxChanged.Add([this](float value) { changes.push_back({'h', value}); });
        Frame();
        return slider;
    }
    // The fixed 10 is the middle of the slider's breadth. The other coordinate is a share of its
    // 200 pixels, so place 0.3 is x = 60 for LeftToRight.
    static Vector2 At(Direction direction, float place) {
        const float way = 200 * AlongDirection(direction, place);
        return AxisOf(direction) == 1 ? Vector2(10, way) : Vector2(way, 10);
    }
    // Equal places make it a plain click. The pointer jumps to its goal in one step, so no values
    // in between are told.
    void Drag(Direction direction, float from, float to) {
        Press(At(direction, from));
        MoveTo(At(direction, to));
        Release(At(direction, to));
    }

    std::vector<Change> changes;
};

} // namespace

// What is hit decides what moves. Taken at 0.28, between handles that are 0.05 long, the range
// follows the pointer by 0.1, from 0.2 and 0.4 to 0.3 and 0.5, with one event for each value. It
// keeps its width at the end: a pointer at 2 gives 0.8 and 1. A handle stops at the other one, so
// the low one dragged to 0.7 ends at 0.4.
TEST_F(SliderRangeTest, EveryPartCanBeTakenHoldOfInAllDirections) {
    const struct {
        const char* what;
        float low, high, from, to, newLow, newHigh;
        int events;
    } cases[] = {
        {"below the range", 0.2f, 0.4f, 0.1f, 0.1f, 0.1f, 0.4f, 1},
        {"above the range", 0.2f, 0.4f, 0.9f, 0.9f, 0.2f, 0.9f, 1},
        {"between the handles", 0.2f, 0.4f, 0.3f, 0.3f, 0.2f, 0.4f, 0},
        {"the range", 0.2f, 0.4f, 0.28f, 0.38f, 0.3f, 0.5f, 2},
        {"the range past the end", 0.2f, 0.4f, 0.3f, 2, 0.8f, 1, 2},
        {"the low handle past the high one", 0.2f, 0.4f, 0.21f, 0.7f, 0.4f, 0.4f, 1},
        {"the high handle past the low one", 0.2f, 0.4f, 0.39f, 0.1f, 0.2f, 0.2f, 1},
        {"all of it", 0, 1, 0.5f, 0.9f, 0, 1, 0},
        {"a range that code has turned around", 0.6f, 0.4f, 0.95f, 0.95f, 0.6f, 0.95f, 1},
    };
    for (const Direction direction :
         {Direction::LeftToRight, Direction::RightToLeft, Direction::BottomToTop, Direction::TopToBottom}) {
        for (const auto& [what, low, high, from, to, newLow, newHigh, events] : cases) {
            SliderRange& slider = Make(direction, low, high);
            Drag(direction, from, to);
            EXPECT_NEAR(slider.value(), newLow, 0.0001f) << NameOf(direction) << ": " << what;
            EXPECT_NEAR(slider.valueMax(), newHigh, 0.0001f) << NameOf(direction) << ": " << what;
            // The exchange also empties the record, so that the next case counts only its own
            // events.
            EXPECT_EQ(int(std::exchange(changes, {}).size()), events) << NameOf(direction) << ": " << what;
            const Handle<AnchoredRect> fill = Find<AnchoredRect>("Range/Track/Fill");
            const int axis = AxisOf(direction);
            EXPECT_NEAR(fill->AnchorMax()[axis] - fill->AnchorMin()[axis], newHigh - newLow, 0.0001f);
            // The next case builds another object of the same name, and Find goes by names.
            slider.Object().Destroy();
        }
    }
}

// The first drag ends at 2.5, which becomes 2, the second at 3.5, which becomes 4. The second
// starts at 0.2 because the low handle now stands at 2 of 10.
TEST_F(SliderRangeTest, WholeNumbersAreNearestWithHalvesToTheEvenOne) {
    SliderRange& slider = Make(Direction::LeftToRight, 0, 1);
    slider.SetBounds(0, 10);
    slider.SetWholeNumbers(true);
    // The high value is still 1 from Make and would stop the low handle there.
    slider.SetMax(10);
    changes.clear();
    Drag(Direction::LeftToRight, 0, 0.25f);
    Drag(Direction::LeftToRight, 0.2f, 0.35f);
    EXPECT_EQ(changes, (std::vector<Change>{{'l', 2}, {'l', 4}}));
}

TEST_F(SliderRangeTest, ItTellsOnlyWhatIsNew) {
    SliderRange& slider = Make(Direction::LeftToRight, 0.2f, 0.4f);
    slider.Set(0.2f);
    // Not a number is ignored rather than stored or told.
    slider.Set(std::nanf(""));
    slider.SetMinValueWithoutNotify(0.3f);
    slider.SetInteractable(false);
    Drag(Direction::LeftToRight, 0.9f, 0.8f);
    EXPECT_TRUE(changes.empty());
    slider.SetInteractable(true);
    // The low value, set silently to 0.3, is pushed up to the new bound, which is the first event.
    // The press at 0.9 then brings the high value to about 0.35 + 0.9 * 0.65 = 0.935.
    slider.SetBounds(0.35f, 1);
    Press(At(Direction::LeftToRight, 0.9f));
    Release(At(Direction::LeftToRight, 0.9f));
    PressKeys({Key::Right}); // moves the low value, whichever was touched last
    ASSERT_EQ(changes.size(), 3u);
    EXPECT_EQ(changes[0], (Change{'l', 0.35f}));
    EXPECT_EQ(changes[1].end, 'h');
    // A key moves the value by a tenth of the distance between the bounds: 0.35 + 0.065.
    EXPECT_NEAR(changes[2].value, 0.415f, 0.0001f);
}

TEST_F(SliderRangeTest, ItsLayoutTurnsWithItsDirection) {
    SliderRange& slider = Make(Direction::LeftToRight, 0.2f, 0.4f);
    slider.SetDirection(Direction::BottomToTop, true);
    Frame();
    EXPECT_EQ(Find<AnchoredRect>("Range")->Size(), Vector2(20, 200));
    EXPECT_EQ(Find<AnchoredRect>("Range/Track/Low")->Size(), Vector2(20, 10));
    Drag(Direction::BottomToTop, 0.2f, 0.3f);
    EXPECT_NEAR(slider.value(), 0.3f, 0.0001f);

    AnchoredRect& fill = *Find<AnchoredRect>("Range/Track/Fill");
    AnchoredRect& label = *AsRect(&Scene().CreateRect("Label", &slider.Transform()).Transform());
    label.SetAnchors({0, 0}, {1, 0.25f});
    // Turning the layout mirrors other children too: the label's 0 to 0.25 becomes 0.75 to 1. The
    // low value of 0.3 now counts from the top, so the fill's upper end is at 1 - 0.3.
    slider.SetDirection(Direction::TopToBottom, true);
    EXPECT_EQ(label.AnchorMin(), Vector2(0, 0.75f));
    EXPECT_NEAR(fill.AnchorMax().y, 0.7f, 0.0001f);
}
