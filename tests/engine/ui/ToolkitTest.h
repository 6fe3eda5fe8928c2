/*
 * Gives tests of the interface a canvas on which they build elements from a template and then work
 * them by pointer, wheel and text. The constructor registers the components, which has to happen
 * before a template names them. A test calls Build(), looks its parts up with Find() and then
 * sends events, whose pixels are canvas units since the scale is 1.
 */
#pragma once

#include "engine/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "tests/SceneTest.h"

/// A canvas with a unit a pixel, elements written as templates, and a user's hands.
class ToolkitTest : public SceneTest {
protected:
    ToolkitTest() {
        Engine::RegisterInterfaceComponents();
        canvas = Scene().CreateRect("Canvas").Add<Engine::Canvas>();
        canvas->SetScale(1);
    }

    /// On the canvas; its settings stand in a document's own words.
    Engine::AnchoredRect& Build(const std::string& document) {
        const auto parsed = Engine::Template::Parse(document, "test");
        if (!parsed)
            throw std::runtime_error(parsed.Why());
        Engine::SceneObject& object = parsed->Instantiate(Scene(), &canvas->Transform());
        // Lays the new elements out, so a caller can rely on their places.
        Frame();
        return *Engine::AsRect(&object.Transform());
    }
    // The path starts below the canvas, with the built element's own name. One that leads nowhere
    // gives a null handle.
    template <class T> Handle<T> Find(const std::string& path) {
        const auto found = canvas->Transform().Find(path);
        return found ? found->Object().Get<T>() : nullptr;
    }

    void MoveTo(const Engine::Vector2& pixel) {
        Feed({.kind = Engine::InputEvent::Kind::PointerMoved, .position = pixel});
    }
    void Press(const Engine::Vector2& pixel) {
        // The pointer has to be over the element before the button goes down.
        MoveTo(pixel);
        Feed({.kind = Engine::InputEvent::Kind::ButtonDown, .position = pixel});
    }
    void Release(const Engine::Vector2& pixel) {
        Feed({.kind = Engine::InputEvent::Kind::ButtonUp, .position = pixel});
    }
    void Click(const Engine::Vector2& pixel) {
        Press(pixel);
        Release(pixel);
    }
    /// In steps, as a hand does.
    void Drag(const Engine::Vector2& from, const Engine::Vector2& to) {
        Press(from);
        for (int step = 1; step <= 8; ++step)
            MoveTo(from + (to - from) * (float(step) / 8));
        Release(to);
    }
    // The position carries the turn and not a place, so call MoveTo() first.
    void Turn(float steps) { Feed({.kind = Engine::InputEvent::Kind::Wheel, .position = {0, steps}}); }
    void Type(const std::string& text) { Feed({.kind = Engine::InputEvent::Kind::Text, .text = text}); }

    Handle<Engine::Canvas> canvas;
};
