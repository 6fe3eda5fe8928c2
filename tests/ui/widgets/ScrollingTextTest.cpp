/*
 * Checks a label that may be too long for its mask: it rests at its beginning, scrolls while
 * hovered until its end has been seen, and on a phone scrolls without being hovered. The fixture
 * builds the label inside a mask that also receives the pointer events, and the tests measure the
 * text's ends from the mask's left edge.
 */
#include "ui/widgets/ScrollingText_Legacy.h"

#include "core/Platform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectMask.h"
#include "tests/SceneTest.h"
#include "ui/widgets/HoverScrollingHandler.h"

using namespace Engine;

namespace {

/// A label inside a mask 100 units wide.
struct ScrollingTextTest : SceneTest {
    explicit ScrollingTextTest(float dotsPerInch = 96)
        : SceneTest({.dotsPerInch = dotsPerInch, .drawing = false}) {
        SceneObject& canvas = Scene().CreateRect("Canvas");
        canvas.Add<Canvas>().SetScale(1);
        SceneObject& mask = Scene().CreateRect("Mask", &canvas.Transform());
        static_cast<AnchoredRect&>(mask.Transform()).SetSizeDelta({100, 40});
        mask.Add<RectMask>();
        hover = mask.Add<HoverScrollingHandler>();
        SceneObject& object = Scene().CreateRect("Label", &mask.Transform());
        label = object.Add<Label>();
        label->SetWraps(false);
        label->Area().Fill();
        text = object.Add<ScrollingText_Legacy>();
        text->_MaskObject = mask;
        text->_TargetEventTrigger = mask;
    }

    void Show(const std::string& shown) {
        // The text is set before the adjustments, which have to work with its new width.
        label->SetText(shown);
        text->AdjustMaskRect();
        text->ConfigureTextRectTransform();
    }
    /// Where the text's ends lie, from the mask's left edge.
    float Left() const { return label->Area().LocalPosition().x + label->Area().LocalRect().x + 50; }
    float Right() const { return Left() + label->PreferredWidth(); }

    Handle<HoverScrollingHandler> hover;
    Handle<Label> label;
    Handle<ScrollingText_Legacy> text;
};

struct PhoneTextTest : ScrollingTextTest {
    // The product is set once the scene exists but before a test calls Initialize.
    PhoneTextTest() : ScrollingTextTest(300) {
        Brantor::Platform::Current().product = Brantor::ProductType::android;
    }
};

const std::string Long = "A label that is longer than its mask";

} // namespace

TEST_F(ScrollingTextTest, RestsAtItsBeginningInEveryLanguage) {
    for (const float x : {0.0f, 12.0f}) { // at the mask's edge, and at a place of its own
        label->Area().Fill();
        label->Area().SetAnchoredPosition({x, 0});
        // This keeps the label at a place of its own, here 12 units in, instead of at the mask's
        // edge.
        text->changepos = x != 0;
        text->Initialize();
        // Long and short texts alternate, so a position left over from the last text would show.
        for (const std::string& shown : {Long, std::string("Short"), Long + Long, Long}) {
            Show(shown);
            EXPECT_FLOAT_EQ(Left(), x) << shown;
        }
    }
}

TEST_F(ScrollingTextTest, ShowsItsEndWhileHoveredAndComesBack) {
    label->SetText(Long);
    text->Initialize();
    hover->HoverEnter();
    float furthest = Right();
    // The smallest right end is kept, since the label has moved back by the time the loop ends. At
    // 100 or less, the end of the text was inside the mask.
    for (int frame = 0; frame < 2000; ++frame) {
        Frame();
        furthest = std::min(furthest, Right());
    }
    EXPECT_LE(furthest, 100);
    EXPECT_FLOAT_EQ(Left(), 0);

    hover->HoverEnter();
    RunFor(1);
    EXPECT_LT(Left(), -40);
    // The label must be back at once, as no frame runs before the next check.
    hover->HoverExit();
    EXPECT_FLOAT_EQ(Left(), 0);

    // A text that fits has nothing to reveal and stays still even when hovered.
    label->SetText("Short");
    text->Initialize();
    hover->HoverEnter();
    RunFor(1);
    EXPECT_FLOAT_EQ(Left(), 0);
}

TEST_F(PhoneTextTest, MovesByItself) {
    label->SetText(Long);
    text->Initialize();
    RunFor(1.5f);
    EXPECT_FLOAT_EQ(Left(), 0); // it can be read first
    RunFor(1);
    EXPECT_LT(Left(), 0);
}
