/*
 * Lets features attach callbacks to the actions that the input document holds. `Begin` loads the
 * document and enables the maps of one kind of build, VR or not, and subscriptions depend on the
 * handles that it fills. Each `Set...` function is a line of the table below and ends in
 * `Subscribe`, which adds the callback to the action's event and keeps a holder in
 * `_actionsHolder`. `RemoveAction` undoes both for one holder, `ClearSubscribedActions` for the
 * whole list. `TouchData` stands apart and reads the current touches directly.
 */
#include "core/input/InputManager.h"

#include "core/Platform.h"
#include "engine/Log.h"
#include "engine/Runtime.h"

#include <algorithm>

namespace Brantor::Input {

using namespace Engine;

namespace {

constexpr const char* ActionDocument = "input.xml";

} // namespace

// Index 1 needs at least two touches. A negative index turns into a huge unsigned number, so it
// counts as absent.
bool TouchData::_IsPressent() const {
    return Runtime::Current().Input().Touches().size() > std::size_t(_FingerIndex);
}

// Asks first, so that an absent finger gives an empty optional instead of a read past the end of
// the touches.
std::optional<Touch> TouchData::_Finger() const {
    return _IsPressent() ? std::optional(Runtime::Current().Input().Touches()[std::size_t(_FingerIndex)])
                         : std::nullopt;
}

Handle<InputManager> InputManager::s_Instance() { return Runtime::Current().Single<InputManager>(); }
Vector2 InputManager::s_PointerPos() { return Runtime::Current().Input().PointerPosition(); }
// Empty in VR and until `Begin` has run, as only the branch for the mouse fills it.
Handle<InputAction> InputManager::s_PointerDelta() { return s_Instance()->_pointerDelta; }

Routine InputManager::Begin() {
    Engine::Input& input = Runtime::Current().Input();
    const Result<Handle<InputActions>> actions = input.LoadActions(ActionDocument);
    // The maps stay empty then, so later subscriptions are refused with a log entry and an empty
    // holder.
    if (!actions) {
        Log::Error(actions.Why());
        co_return;
    }
    const auto enable = [&](const char* name) {
        const Handle<InputMap> map = (*actions)->Find(name);
        Require(bool(map), "All maps that features subscribe to are authored");
        map->Enable();
        return map;
    };
    const Handle<Platform> device = Runtime::Current().Single<Platform>();
    // Only one side's maps are ever filled. `Subscribe` relies on that when it tests the handle.
    if (device->_IsVR()) {
        _LeftVRControllerInputMap = enable("XRI LeftHand Interaction");
        _RightVRControllerInputMap = enable("XRI RightHand Interaction");
        _XrTrackingMap = enable("XRI Tracking");
    } else {
        // On touch devices the first finger stands in for the mouse, so the mouse's subscriptions
        // need no variant of their own.
        if (!device->_IsDesktop() && !device->_IsWebGL())
            input.ReplaceMouseByFinger();
        _mouseInputMap = enable("MouseInput");
        _pointerDelta = _mouseInputMap->Find("MousePos");
    }
    co_await NextFrame();
}

// `map` is a pointer to a member, so the handle is read from the manager at the time of the call
// and not when the table below was written. The returned holder equals the one kept in the list,
// which is how `RemoveAction` finds it again.
ActionHolder InputManager::Subscribe(Map map, const char* action, ActionCallback callback, Phase phase) {
    const Handle<InputManager> manager = s_Instance();
    // Every map but the mouse's counts as one for VR; another map for the other builds has to be
    // named here too.
    const bool isForVR = map != &InputManager::_mouseInputMap;
    // Comes before the map is used below. The handle is empty before `Begin`, after a document
    // that failed to load, and for the maps of the other kind of build.
    if (!((*manager).*map)) {
        Log::Error("You are trying to subscribe an action but its Null. Are you Initializing InputManager?");
        return {};
    }
    if (isForVR != Platform::Current()._IsVR()) {
        Log::Error(isForVR ? "You are trying to subscribe to a VR Action but the app version is not VR."
                           : "You are trying to subscribe to a NonVR Action but the app version is VR.");
        return {};
    }
    // The names in the table below must match the document's. A missing one is an authoring
    // mistake, not a refusal that gives an empty holder.
    const Handle<InputAction> found = ((*manager).*map)->Find(action);
    Require(bool(found), "All actions that features subscribe to are authored");
    // The callback is moved into the holder, so from here on only `_GivenAction` has it. The same
    // value is added to the event and later given to `Remove`.
    ActionHolder holder{phase == Phase::Performed, found, std::move(callback)};
    manager->_actionsHolder.push_back(holder);
    (holder._Performed ? found->OnPerformed : found->OnCanceled).Add(holder._GivenAction);
    return holder;
}

// Defines one public function for each line. A hold uses one action in two phases: "LeftMouseHold"
// performed is its start, canceled its stop. Down and up are two actions instead, "LeftMouseDown"
// and "LeftMouseUp", and both listen to performed.
#define SUBSCRIPTION(Name, map, action, phase)                                                               \
    ActionHolder InputManager::Name(ActionCallback callback) {                                               \
        return Subscribe(&InputManager::map, action, std::move(callback), Phase::phase);                     \
    }
// clang-format off
SUBSCRIPTION(SetLeftMouseTapAction, _mouseInputMap, "LeftMouseTap", Performed)
SUBSCRIPTION(SetLeftMouseDoubleTapAction, _mouseInputMap, "LeftDoubleTap", Performed)
SUBSCRIPTION(SetLeftMousePressDownAction, _mouseInputMap, "LeftMouseDown", Performed)
SUBSCRIPTION(SetLeftMousePressUpAction, _mouseInputMap, "LeftMouseUp", Performed)
SUBSCRIPTION(SetLeftMouseHoldStartedAction, _mouseInputMap, "LeftMouseHold", Performed)
SUBSCRIPTION(SetLeftMouseHoldStopedAction, _mouseInputMap, "LeftMouseHold", Canceled)
SUBSCRIPTION(SetMiddleMouseHoldStartedAction, _mouseInputMap, "MiddleMouseHold", Performed)
SUBSCRIPTION(SetMiddleMouseHoldStopedAction, _mouseInputMap, "MiddleMouseHold", Canceled)
SUBSCRIPTION(SetRightMousePressDownAction, _mouseInputMap, "RightMouseDown", Performed)
SUBSCRIPTION(SetRightMousePressUpAction, _mouseInputMap, "RightMouseUp", Performed)
SUBSCRIPTION(SetRightMouseHoldStartedAction, _mouseInputMap, "RightMouseHold", Performed)
SUBSCRIPTION(SetRightMouseHoldStopedAction, _mouseInputMap, "RightMouseHold", Canceled)
SUBSCRIPTION(SetCtrlAndLeftMousePressDownAction, _mouseInputMap, "CtrlLeftMousePressDown", Performed)
SUBSCRIPTION(SetCtrlAndLeftMousePressUpAction, _mouseInputMap, "CtrlLeftMousePressUp", Performed)
SUBSCRIPTION(SetCtrlPressDownAction, _mouseInputMap, "CtrlHold", Performed)
SUBSCRIPTION(SetDeletePressDownAction, _mouseInputMap, "DelDown", Performed)
SUBSCRIPTION(SetPointerMoveAction, _mouseInputMap, "MousePos", Performed)
SUBSCRIPTION(SetMouseWeelAxisAction, _mouseInputMap, "WheelAxis", Performed)
SUBSCRIPTION(SetThumbStickLeftStartedAction, _LeftVRControllerInputMap, "Thumbstick", Performed)
SUBSCRIPTION(SetThumbStickLeftStopedAction, _LeftVRControllerInputMap, "Thumbstick", Canceled)
SUBSCRIPTION(SetTriggerLeftPressDownAction, _LeftVRControllerInputMap, "Trigger Down", Performed)
SUBSCRIPTION(SetTriggerLeftPressUpAction, _LeftVRControllerInputMap, "Trigger Up", Performed)
SUBSCRIPTION(SetTriggerLeftHoldStartedAction, _LeftVRControllerInputMap, "Trigger Hold", Performed)
SUBSCRIPTION(SetTriggerLeftHoldStopedAction, _LeftVRControllerInputMap, "Trigger Hold", Canceled)
SUBSCRIPTION(SetThumbStickRightStartedAction, _RightVRControllerInputMap, "Thumbstick", Performed)
SUBSCRIPTION(SetThumbStickRightStopedAction, _RightVRControllerInputMap, "Thumbstick", Canceled)
SUBSCRIPTION(SetTriggerRightPressDownAction, _RightVRControllerInputMap, "Trigger Down", Performed)
SUBSCRIPTION(SetTriggerRightPressUpAction, _RightVRControllerInputMap, "Trigger Up", Performed)
SUBSCRIPTION(SetTriggerRightHoldStartedAction, _RightVRControllerInputMap, "Trigger Hold", Performed)
SUBSCRIPTION(SetTriggerRightHoldStopedAction, _RightVRControllerInputMap, "Trigger Hold", Canceled)
SUBSCRIPTION(SetSelectLeftPressDownAction, _LeftVRControllerInputMap, "Select Down", Performed)
SUBSCRIPTION(SetSelectLeftHoldAction, _LeftVRControllerInputMap, "Select Hold", Performed)
SUBSCRIPTION(SetSelectLeftPressUpAction, _LeftVRControllerInputMap, "Select Up", Performed)
SUBSCRIPTION(SetSelectRightPressDownAction, _RightVRControllerInputMap, "Select Down", Performed)
SUBSCRIPTION(SetSelectRightHoldAction, _RightVRControllerInputMap, "Select Hold", Performed)
SUBSCRIPTION(SetSelectRightPressUpAction, _RightVRControllerInputMap, "Select Up", Performed)
SUBSCRIPTION(SetOnHandTrackedAction, _XrTrackingMap, "Hand Tracked", Performed)
SUBSCRIPTION(SetOnControllerTrackedAction, _XrTrackingMap, "Controller Tracked", Performed)
// clang-format on
#undef SUBSCRIPTION

namespace {

// Must choose between the two events just as `Subscribe` does, or the callback would stay
// attached. The list of holders is left to the callers.
void Detach(const ActionHolder& holder) {
    if (holder._InputAction)
        (holder._Performed ? holder._InputAction->OnPerformed : holder._InputAction->OnCanceled)
            .Remove(holder._GivenAction);
}

} // namespace

void InputManager::RemoveAction(const ActionHolder& actionHolder) {
    if (!actionHolder._InputAction)
        return Log::Error(
            "You tried to remove an action but the 'ActionHolder._InputAction' parameter is empty, this "
            "could've happen if you tried to remove an action that is not yet subscribed, you should "
            "null check 'ActionHolder._InputAction' before trying to remove the action. You can "
            "continue, this error is informative and won't break the app");
    Detach(actionHolder);
    std::vector<ActionHolder>& holders = s_Instance()->_actionsHolder;
    // At most one entry goes. None is found if `ClearSubscribedActions` has already emptied the
    // list.
    if (const auto found = std::find(holders.begin(), holders.end(), actionHolder); found != holders.end())
        holders.erase(found);
}

void InputManager::ClearSubscribedActions() {
    // The list is emptied before the first callback is detached, so the loop walks a vector that
    // nothing else can reach.
    for (const ActionHolder& holder : std::exchange(s_Instance()->_actionsHolder, {}))
        Detach(holder);
    // Comes last: what a listener subscribes in answer goes into the new list and stays.
    s_Instance()->OnClearSubscribedActions();
}

} // namespace Brantor::Input
