#pragma once

#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// `content/input.xml` names what a user can do, in maps:
//
//     <InputActions name="Actions">
//         <map name="Mouse">
//             <action name="Hide" on="press" control="Delete"/>
//             <action name="Frame" on="hold" control="MouseLeft" with="Control"/>
//         </map>
//     </InputActions>
//
// `on` is one of the triggers below. `control` is a `Key` or MouseLeft, MouseRight, MouseMiddle; the first
// finger on a touch screen is MouseLeft too. For hands it is a `HandSide` with a `HandButton`, as RightGrip;
// the trigger "stick" tells where a RightStick or LeftStick is pushed to. `with` and `without` name keys that
// must or mustn't be held when the control goes down.

namespace Engine {

class Input;

enum class Trigger { press, release, tap, doubleTap, hold, wheel, movement, stick };
ENUMERATION(Trigger, press, release, tap, doubleTap, hold, wheel, movement, stick)

/// What makes two taps one double tap: from the first to the next press, at most so long and so far.
struct DoubleTap {
    static constexpr double Seconds = 0.3;
    static constexpr float Pixels = 20; // at 96 dots an inch: the second one hits no better than the first
};

/// A named thing that a user can do, whatever device it comes from.
class InputAction : public Tracked {
public:
    struct Context {
        Vector2 vector{0};     // wheel steps, movement in pixels, a stick's place; x is 1 for buttons
        Vector2 position{0};   // of the pointer at that moment, in pixels from the lower left
        bool isSecond = false; // its press follows a tap there so soon that both are one double tap
    };

    explicit InputAction(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    /// Movement or wheel steps of this frame, or 1 and 0 for a button.
    const Vector2& Value() const { return _value; }

    Event<const Context&> OnPerformed;
    /// The end of a press, or of a hold that had begun.
    Event<const Context&> OnCanceled;

private:
    friend class InputActions;
    std::string _name;
    Vector2 _value{0};
};

class InputMap : public Tracked {
public:
    explicit InputMap(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    void Enable() { _enabled = true; }
    void Disable() { _enabled = false; }
    bool IsEnabled() const { return _enabled; }
    Handle<InputAction> Find(std::string_view name) const;

private:
    friend class InputActions;
    std::string _name;
    std::vector<std::unique_ptr<InputAction>> _actions;
    bool _enabled = false;
};

/// A button or key, as the number that `Input` counts it by.
using Control = int;

/// A control that went down or up, a stick that was moved, or a movement of the pointer.
struct ControlChange {
    std::optional<Control> control; // none: it has moved
    bool down = false;
    Vector2 position{0}; // of the pointer
    Vector2 way{0};      // that it went
    std::optional<Vector2> stick;
};

/// The maps of one document. They sleep until they are enabled.
class InputActions : public Tracked {
public:
    struct ActionRecord {
        std::string name;
        Trigger on = Trigger::press;
        std::string control, with, without;
        RECORD(ActionRecord, name, on, control, with, without)
    };
    struct MapRecord {
        std::string name;
        std::vector<ActionRecord> action;
        RECORD(MapRecord, name, action)
    };
    struct Record {
        std::string name;
        std::vector<MapRecord> map;
        RECORD(Record, name, map)
    };

    static Result<std::unique_ptr<InputActions>> Make(const Record& record);
    ~InputActions() override;

    const std::string& Name() const { return _name; }
    Handle<InputMap> Find(std::string_view name) const;

    /// Raises what this frame's changes, and the time that has passed, amount to.
    void Update(const Input& input, const std::vector<ControlChange>& changes, double time);

private:
    struct Binding;
    struct Frame;

    InputActions();
    static Result<> Bind(Binding& binding, const ActionRecord& record);

    std::string _name;
    std::vector<std::unique_ptr<InputMap>> _maps;
    std::vector<Binding> _bindings;
};

} // namespace Engine
