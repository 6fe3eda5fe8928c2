#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/input/Input.h"
#include "engine/input/InputActions.h"

#include <optional>
#include <string>
#include <vector>

namespace Brantor::Input {

using ActionCallback = Engine::Action<const Engine::InputAction::Context&>;

/// Calls a member function, as long as its object lives.
template <class Owner>
ActionCallback CallOn(Owner& owner, void (Owner::*handler)(const Engine::InputAction::Context&)) {
    return [owner = Engine::Handle<Owner>(owner), handler](const Engine::InputAction::Context& event) {
        if (owner)
            (owner.Get()->*handler)(event);
    };
}
template <class Owner> ActionCallback CallOn(Owner& owner, void (Owner::*handler)()) {
    return [owner = Engine::Handle<Owner>(owner), handler](const Engine::InputAction::Context&) {
        if (owner)
            (owner.Get()->*handler)();
    };
}

/// One subscription; empty after a refused one.
struct ActionHolder {
    bool _Performed = false; // else: canceled
    Engine::Handle<Engine::InputAction> _InputAction;
    ActionCallback _GivenAction;
    friend bool operator==(const ActionHolder&, const ActionHolder&) = default;
};

/// A finger on the screen, by the order in which they came down.
struct TouchData {
    int _FingerIndex = 0;
    bool _IsPressent() const;
    std::optional<Engine::Touch> _Finger() const;
};

/// The one place where features subscribe to what a user does. The mouse's operations are for all builds but
/// VR, the hands' for VR; the others refuse, log it, and return an empty holder. A callback stays until it is
/// removed or until the next return to the sign-in or the lobby, so it captures handles to what may go
/// earlier.
class InputManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<InputManager> s_Instance();

    static ActionHolder SetLeftMouseTapAction(ActionCallback action);
    static ActionHolder SetLeftMouseDoubleTapAction(ActionCallback action);
    static ActionHolder SetLeftMousePressDownAction(ActionCallback action);
    static ActionHolder SetLeftMousePressUpAction(ActionCallback action);
    static ActionHolder SetLeftMouseHoldStartedAction(ActionCallback action);
    static ActionHolder SetLeftMouseHoldStopedAction(ActionCallback action);
    static ActionHolder SetMiddleMouseHoldStartedAction(ActionCallback action);
    static ActionHolder SetMiddleMouseHoldStopedAction(ActionCallback action);
    static ActionHolder SetRightMousePressDownAction(ActionCallback action);
    static ActionHolder SetRightMousePressUpAction(ActionCallback action);
    static ActionHolder SetRightMouseHoldStartedAction(ActionCallback action);
    static ActionHolder SetRightMouseHoldStopedAction(ActionCallback action);
    static ActionHolder SetCtrlAndLeftMousePressDownAction(ActionCallback action);
    static ActionHolder SetCtrlAndLeftMousePressUpAction(ActionCallback action);
    static ActionHolder SetCtrlPressDownAction(ActionCallback action);
    static ActionHolder SetDeletePressDownAction(ActionCallback action);
    /// With each step of the mouse or the first finger.
    static ActionHolder SetPointerMoveAction(ActionCallback action);
    /// The context's `vector.y` is the number of steps.
    static ActionHolder SetMouseWeelAxisAction(ActionCallback action);

    /// The context's `vector` is where it is pushed to, each time that changes.
    static ActionHolder SetThumbStickLeftStartedAction(ActionCallback action);
    static ActionHolder SetThumbStickLeftStopedAction(ActionCallback action);
    static ActionHolder SetThumbStickRightStartedAction(ActionCallback action);
    static ActionHolder SetThumbStickRightStopedAction(ActionCallback action);
    static ActionHolder SetTriggerLeftPressDownAction(ActionCallback action);
    static ActionHolder SetTriggerLeftPressUpAction(ActionCallback action);
    static ActionHolder SetTriggerLeftHoldStartedAction(ActionCallback action);
    static ActionHolder SetTriggerLeftHoldStopedAction(ActionCallback action);
    static ActionHolder SetTriggerRightPressDownAction(ActionCallback action);
    static ActionHolder SetTriggerRightPressUpAction(ActionCallback action);
    static ActionHolder SetTriggerRightHoldStartedAction(ActionCallback action);
    static ActionHolder SetTriggerRightHoldStopedAction(ActionCallback action);
    static ActionHolder SetSelectLeftPressDownAction(ActionCallback action);
    static ActionHolder SetSelectLeftHoldAction(ActionCallback action);
    static ActionHolder SetSelectLeftPressUpAction(ActionCallback action);
    static ActionHolder SetSelectRightPressDownAction(ActionCallback action);
    static ActionHolder SetSelectRightHoldAction(ActionCallback action);
    static ActionHolder SetSelectRightPressUpAction(ActionCallback action);
    /// When the user's hands are bare from now on, or hold controllers.
    static ActionHolder SetOnHandTrackedAction(ActionCallback action);
    static ActionHolder SetOnControllerTrackedAction(ActionCallback action);

    static void RemoveAction(const ActionHolder& actionHolder);
    static void ClearSubscribedActions();
    /// Whoever keeps actions of his own kind drops them then, too.
    Engine::Event<> OnClearSubscribedActions;

    /// Mouse or first finger, in pixels from the lower left.
    static Engine::Vector2 s_PointerPos();
    /// Its value is the pointer's movement in this frame.
    static Engine::Handle<Engine::InputAction> s_PointerDelta();
    static constexpr TouchData s_Touch1{0}, s_Touch2{1}, s_Touch3{2};

private:
    Engine::Routine Begin() override;

    enum class Phase { Performed, Canceled };
    using Map = Engine::Handle<Engine::InputMap> InputManager::*;

    static ActionHolder Subscribe(Map map, const char* action, ActionCallback callback,
                                  Phase phase = Phase::Performed);

    Engine::Handle<Engine::InputMap> _mouseInputMap, _LeftVRControllerInputMap, _RightVRControllerInputMap,
        _XrTrackingMap;
    Engine::Handle<Engine::InputAction> _pointerDelta;
    std::vector<ActionHolder> _actionsHolder;
};

} // namespace Brantor::Input
