/*
 * Drags windows with pointer events and checks where they end and how they are ordered among their
 * siblings. Tests work in canvas units: Rectangle places things from the lower left corner, and
 * Drag doubles its positions into screen pixels and runs a frame after each event, so that each
 * one is handled before the next.
 */
#include "ui/windows/WindowDragger.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

/// A canvas of 640 x 360 units on a screen of twice as many pixels.
struct DragTest : SceneTest {
    DragTest() {
        canvas = Rectangle("Canvas", nullptr, {0, 0, 0, 0});
        canvas->Object().Add<Canvas>().SetScale(2);
        // The canvas is created with no size, so a frame has to run before windows can be held
        // within it.
        Frame();
    }

    Handle<AnchoredRect> Rectangle(const char* name, Transform* parent, const Rect& area) {
        auto& rect = static_cast<AnchoredRect&>(Scene().CreateRect(name, parent).Transform());
        // With anchors and pivot at the lower left, AnchoredPosition is the corner and SizeDelta
        // the size, so tests can compare plain numbers.
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetAnchoredPosition(area.Position());
        rect.SetSizeDelta(area.Size());
        return rect;
    }
    /// In canvas units.
    void Drag(const Vector2& from, const Vector2& to) {
        using Kind = InputEvent::Kind;
        const auto feed = [this](Kind kind, const Vector2& at) {
            runtime->Input().Feed({.kind = kind, .position = at * 2.0f});
            Frame();
        };
        feed(Kind::PointerMoved, from);
        feed(Kind::ButtonDown, from);
        feed(Kind::PointerMoved, from + Vector2(0, 20)); // a drag begins where the pointer has left its place
        // The goal is raised by the same 20 as the start, so the window moves by exactly to -
        // from.
        feed(Kind::PointerMoved, to + Vector2(0, 20));
        feed(Kind::ButtonUp, to + Vector2(0, 20));
    }

    Handle<AnchoredRect> canvas;
};

} // namespace

// A window 100 wide stops at 640 - 100 = 540. With a header only that has to stay visible: it lies
// 80 above the window's lower edge, so the window may sink to -80. The header does not limit where
// one can take hold, as the pointer goes down below it.
TEST_F(DragTest, AWindowOrItsHeaderStaysOnTheScreen) {
    const struct {
        Vector2 by, place;
        bool onlyHeader;
    } cases[] = {
        {{50, 30}, {250, 130}, false},
        {{1000, 0}, {540, 100}, false},
        {{0, -500}, {200, 0}, false},
        {{0, -500}, {200, -80}, true}, // the header is 20 high at its upper end
    };
    for (const auto& [by, place, onlyHeader] : cases) {
        const Handle<AnchoredRect> window = Rectangle("Window", canvas.Get(), {200, 100, 100, 100});
        window->Object().Add<Image>();
        WindowDragger& dragger = window->Object().Add<WindowDragger>();
        if (onlyHeader)
            dragger.HeaderOveride = Rectangle("Header", window.Get(), {0, 80, 100, 20});
        Drag({250, 150}, Vector2(250, 150) + by);
        EXPECT_EQ(window->AnchoredPosition(), place) << place.x << " " << place.y;
        window->Object().Destroy();
    }
}

TEST_F(DragTest, ADraggedWindowComesToTheFrontButForTheLastOne) {
    const Handle<AnchoredRect> window = Rectangle("Window", canvas.Get(), {200, 100, 100, 100});
    window->Object().Add<Image>();
    const Handle<WindowDragger> dragger = window->Object().Add<WindowDragger>();
    // Equal ends still make a real drag and leave the window where it was, ready for the next one.
    Drag({250, 150}, {250, 150}); // alone
    EXPECT_EQ(window->SiblingIndex(), 0);
    Rectangle("Other", canvas.Get(), {0, 0, 10, 10});
    Rectangle("Menu", canvas.Get(), {0, 0, 10, 10});
    Drag({250, 150}, {250, 150});
    // Of the indices 0 to 2 the last stays with Menu, unless the window itself is _AlwaysLast.
    EXPECT_EQ(window->SiblingIndex(), 1);
    dragger->_AlwaysLast = true;
    Drag({250, 150}, {250, 150});
    EXPECT_EQ(window->SiblingIndex(), 2);
}
