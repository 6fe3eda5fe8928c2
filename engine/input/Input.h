#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "engine/input/Hand.h"
#include "engine/input/InputActions.h"
#include "engine/picking/Ray.h"

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class Key {
    None,
    Enter,
    Escape,
    Tab,
    Space,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    Shift,
    Control,
    Alt,
    Command,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Digit0,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12
};
ENUMERATION(Key, None, Enter, Escape, Tab, Space, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp,
            PageDown, Shift, Control, Alt, Command, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S,
            T, U, V, W, X, Y, Z, Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8,
            Digit9, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12)

enum class MouseButton { Left, Right, Middle };

/// What a device reports. Positions are pixels from the lower left corner, y up: whoever makes events
/// converts.
struct InputEvent {
    enum class Kind {
        PointerMoved,
        ButtonDown,
        ButtonUp,
        Wheel,
        TouchDown,
        TouchMoved,
        TouchUp,
        HandMoved,
        HandPressed,
        HandReleased,
        HandLost, // it points no longer
        HandStick,
        KeyDown,
        KeyUp,
        Text,
        Composing
    };
    Kind kind = Kind::PointerMoved;
    Vector2 position{
        0}; // of pointer, touches and a hand's stick; of the wheel the steps, +1 away from the user
    MouseButton button = MouseButton::Left;
    int finger = 0; // stays the same from TouchDown to TouchUp
    HandSide hand = HandSide::Right;
    HandButton handButton = HandButton::Trigger; // the one that presses what the hand points at
    Ray ray;                                     // along which it points
    Key key = Key::None;
    bool repeated = false;
    std::string text; // entered, or being composed by an input method
};

struct Touch {
    int finger = 0;
    Vector2 position{0};
    Vector2 delta{0}; // in this frame
};

/// Devices on one side, polled state and named actions on the other.
class Input {
public:
    Input();
    ~Input();

    /// From the window or from a script; nothing downstream can tell. Taken in with the next `Update`.
    void Feed(InputEvent event);
    /// What was fed of a mouse since the last `Update`. Nobody else hears of it.
    std::vector<InputEvent> TakeMouse();
    /// Once a frame, before everything else: state first, then the actions raise their events.
    void Update(double time);
    /// What arrived in this frame, in order.
    const std::vector<InputEvent>& Events() const { return _events; }

    /// Mouse or first finger.
    const Vector2& PointerPosition() const { return _pointer; }
    const Vector2& PointerDelta() const { return _pointerDelta; }
    /// In the order in which they came down.
    const std::vector<Touch>& Touches() const { return _touches; }
    /// Now, or for a moment of this frame.
    bool IsDown(MouseButton button) const { return IsControlDown(ControlOf(button)); }
    bool IsDown(Key key) const { return IsControlDown(ControlOf(key)); }
    bool IsDown(HandSide side, HandButton button) const { return IsControlDown(ControlOf(side, button)); }
    /// Went down in this frame.
    bool WasPressed(Key key) const { return _pressed[std::size_t(ControlOf(key))]; }
    /// Steps of this frame, +1 away from the user.
    const Vector2& Wheel() const { return _wheel; }
    /// The same as the axis "Mouse ScrollWheel", which counts a step as 0.1.
    float WheelAxis() const { return _wheel.y * 0.1f; }

    /// From now on the mouse's left button is a finger, as on a device without a mouse.
    void ReplaceMouseByFinger() { _mouseIsFinger = true; }

    /// Reads a document under `content/`, once.
    Result<Handle<InputActions>> LoadActions(const std::string& document);

    static Control ControlOf(MouseButton button) { return Control(button); }
    static Control ControlOf(Key key) { return 3 + Control(key); }
    static Control ControlOf(HandSide side, HandButton button) {
        return KeyControls + Control(side) * Control(EnumeratorsOf(button).size()) + Control(button);
    }
    bool IsControlDown(Control control) const {
        return _down[std::size_t(control)] || _pressed[std::size_t(control)];
    }

private:
    static constexpr Control KeyControls = 3 + Control(EnumeratorsOf(Key()).size());
    static constexpr std::size_t ControlCount = KeyControls + 2 * EnumeratorsOf(HandButton()).size();

    bool TurnIntoFinger(InputEvent& event);
    void TakeIn(const InputEvent& event);
    void TakeInTouch(const InputEvent& event);
    void TakeInHand(const InputEvent& event);
    void Change(Control control, bool down);
    void MovePointer(const Vector2& position);

    std::vector<InputEvent> _fed, _events;
    std::vector<Touch> _touches;
    std::map<std::string, std::unique_ptr<InputActions>> _actions; // by document
    std::vector<ControlChange> _changes;                           // in this frame
    std::array<bool, ControlCount> _down{}, _pressed{};
    Vector2 _pointer{0}, _pointerDelta{0}, _wheel{0};
    std::optional<int> _firstFinger; // the one that is the pointer
    bool _mouseIsFinger = false;
};

} // namespace Engine
