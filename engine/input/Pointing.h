#pragma once

#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/input/Aim.h"
#include "engine/input/Input.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace Engine {

class AnchoredRect;

/// A mouse, finger or hand over the interface. Only the left button presses here; the others belong to the
/// scene.
struct PointerEvent {
    MouseButton button = MouseButton::Left;
    Aim aim, pressAim; // now, and where the press began
    Vector2 wheel{0};
    int clicks = 0; // 2 for the second of a double click
    bool dragging = false;
    bool byFinger = false;
    Handle<SceneObject> hit;     // the front-most element under the pointer
    Handle<SceneObject> pressed; // what took the press

    /// Where it meets an element, in that one's own space; nothing where it can't.
    std::optional<Vector2> PointOn(const AnchoredRect& element) const;
    /// Where it did when the press began.
    std::optional<Vector2> PressPointOn(const AnchoredRect& element) const;
    /// The user drags something else over it.
    bool DragsFromBeside(const AnchoredRect& element) const;
};

// What a component implements to take part. Enter and exit reach the hit element and all above it; each other
// event goes to the nearest one, from the hit element upwards, that implements it.

struct PointerEnterHandler {
    virtual void OnPointerEnter(const PointerEvent& event) = 0;

protected:
    virtual ~PointerEnterHandler() = default;
};
struct PointerExitHandler {
    virtual void OnPointerExit(const PointerEvent& event) = 0;

protected:
    virtual ~PointerExitHandler() = default;
};
struct PointerDownHandler {
    virtual void OnPointerDown(const PointerEvent& event) = 0;

protected:
    virtual ~PointerDownHandler() = default;
};
struct PointerUpHandler {
    virtual void OnPointerUp(const PointerEvent& event) = 0;

protected:
    virtual ~PointerUpHandler() = default;
};
struct ClickHandler {
    virtual void OnClick(const PointerEvent& event) = 0;

protected:
    virtual ~ClickHandler() = default;
};
struct DragHandler {
    virtual void OnDragBegin(const PointerEvent& event) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnd(const PointerEvent& event) {}
    /// With the first movement. Others wait until it can't be a click any more.
    virtual bool DragsAtOnce(const PointerEvent& press) const { return false; }

protected:
    virtual ~DragHandler() = default;
};
struct WheelHandler {
    virtual void OnWheel(const PointerEvent& event) = 0;

protected:
    virtual ~WheelHandler() = default;
};
/// Keyboard and text go to the focused element.
struct FocusHandler {
    virtual void OnFocused(bool byKeys) {}
    virtual void OnFocusLost() {}
    /// Enter or Space. False lets others have it.
    virtual bool OnSubmit() { return false; }
    /// All keys and texts, before anybody else sees them. True when it was for this element.
    virtual bool OnKey(const InputEvent& event) { return false; }

protected:
    virtual ~FocusHandler() = default;
};

/// The same events for those who add them from outside. They never keep them from anybody: neither from the
/// element that takes them, nor from one further up when nothing nearer does.
class PointerHooks : public Component, public PointerEnterHandler, public PointerExitHandler {
public:
    RECORD(PointerHooks)
    Event<const PointerEvent&> OnEnter, OnExit, OnPressed, OnReleased, OnClicked, OnDragged, OnFocused;

    void OnPointerEnter(const PointerEvent& event) override { OnEnter(event); }
    void OnPointerExit(const PointerEvent& event) override { OnExit(event); }
};

/// Brings input to the interface: what lies under the pointer, presses, clicks, drags, focus.
class Pointing {
public:
    Pointing(Scene& scene, Input& input);
    ~Pointing();

    /// Once a frame, after the input has been taken in.
    void Update(double time);

    struct Hit {
        Handle<SceneObject> object;
        Vector2 position; // in the element's own space
    };
    /// Everything there that takes rays, front to back.
    std::vector<Hit> HitsAt(const Aim& aim) const;
    /// It points at nothing until it moves again, unless it is pressed.
    void LetMouseRest();
    /// The front-most element under the mouse, or else under a finger or a hand.
    Handle<SceneObject> Hovered() const;
    /// The element on which a press began that isn't over yet, wherever the pointer has gone since. Null for
    /// none, and for one beside all elements.
    Handle<SceneObject> Pressed() const;

    Handle<SceneObject> Focused() const { return _focused; }
    /// Null takes the focus away. Only a focus that came by keys can be seen, and only that one submits.
    void Focus(Handle<SceneObject> object, bool byKeys = false);

    /// Keys that went down and that nobody with the focus wanted; windows listen here (Enter accepts, Escape
    /// declines).
    Event<const InputEvent&> OnFreeKey;

private:
    struct Pointer;

    Pointer& PointerOf(int id);
    void End(Pointer& pointer);
    void TakePointer(const InputEvent& event);
    void TakeKey(const InputEvent& event);
    bool MoveFocus(Key key);
    bool Submit();

    Handle<SceneObject> FrontAt(const Aim& aim) const;
    void MoveTo(Pointer& pointer, const Aim& aim);
    void Hover(Pointer& pointer, Handle<SceneObject> hit);
    bool MeansWhatIsGone(const Pointer& pointer);
    void Press(Pointer& pointer);
    void LetGo(Pointer& pointer);
    void Release(Pointer& pointer);
    void Click(Pointer& pointer);
    void Drag(Pointer& pointer);
    void TurnWheel(const Vector2& steps);

    Scene& _scene;
    Input& _input;
    std::vector<std::unique_ptr<Pointer>> _pointers; // the mouse first, once it has been heard of
    Handle<SceneObject> _focused;
    bool _focusedByKeys = false;
    Handle<SceneObject> _clicked;
    double _clickedAt = 0;
    Aim _clickedPlace;
    int _clicks = 0; // on that place, in quick succession
    struct Tap {
        double at;
        Vector2 where;
        bool isBesideAll;            // it met no element
        Handle<SceneObject> clicked; // what took it, if anything
    };
    std::optional<Tap> _tap; // the last one, if it can become a double tap
    std::uint64_t _seenChanges = 0;
    double _time = 0;
};

} // namespace Engine
