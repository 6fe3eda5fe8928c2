#pragma once

#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <memory>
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
        KeyDown,
        KeyUp,
        Text,
        Composing
    };
    Kind kind = Kind::PointerMoved;
    Vector2 position{0}; // of pointer and touches; of the wheel the steps, +1 away from the user
    MouseButton button = MouseButton::Left;
    int finger = 0; // stays the same from TouchDown to TouchUp
    Key key = Key::None;
    bool repeated = false;
    std::string text; // entered, or being composed by an input method
};

struct Touch {
    int finger = 0;
    Vector2 position{0};
    Vector2 delta{0}; // in this frame
};

/// A named thing that a user can do, whatever device it comes from.
class InputAction : public Tracked {
public:
    struct Context {
        Vector2 vector{0}; // wheel steps, thumbstick, movement
    };

    explicit InputAction(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    /// Movement of this frame, thumbstick, or 1 and 0 for a button.
    const Vector2& Value() const { return _value; }

    Event<const Context&> OnPerformed;
    Event<const Context&> OnCanceled;

private:
    friend class Input;
    std::string _name;
    Vector2 _value{0};
};

class InputMap : public Tracked {
public:
    explicit InputMap(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    void Enable() { _enabled = true; }
    bool IsEnabled() const { return _enabled; }
    Handle<InputAction> Find(std::string_view name) const;

private:
    friend class Input;
    std::string _name;
    std::vector<std::unique_ptr<InputAction>> _actions;
    bool _enabled = false;
};

/// Devices on one side, polled state and named actions on the other.
class Input {
public:
    Input();
    ~Input();

    /// From the window or from a script; nothing downstream can tell. Taken in with the next `Update`.
    void Feed(InputEvent event);
    /// Once a frame, before everything else: state first, then the actions raise their events.
    void Update(double time);
    /// What arrived in this frame, in order.
    const std::vector<InputEvent>& Events() const { return _events; }

    /// Mouse or first finger.
    const Vector2& PointerPosition() const { return _pointer; }
    const Vector2& PointerDelta() const { return _pointerDelta; }
    const std::vector<Touch>& Touches() const { return _touches; }
    bool IsDown(MouseButton button) const;
    bool IsDown(Key key) const;
    bool WasPressed(Key key) const;
    const Vector2& Wheel() const { return _wheel; }

    /// Loads a document under `content/` once: its maps with their actions and bindings.
    Result<> LoadActions(const std::string& document);
    Handle<InputMap> FindMap(std::string_view name) const;

private:
    struct Bindings;

    std::vector<InputEvent> _fed, _events;
    std::vector<Touch> _touches;
    std::vector<std::unique_ptr<InputMap>> _maps;
    std::unique_ptr<Bindings> _bindings;
    std::vector<bool> _keys, _pressedKeys;
    Vector2 _pointer{0}, _pointerDelta{0}, _wheel{0};
    bool _buttons[3] = {};
};

} // namespace Engine
