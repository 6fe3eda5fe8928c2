/*
 * Gathers device events between frames and turns them into state that can be polled and into
 * changes for the named actions. Feed only queues; Update clears what belongs to the last frame,
 * takes the queue in event by event, and then lets each loaded document's actions work through the
 * changes. Mouse, first finger, keys and hands share one numbering of controls, so Change can
 * record all their buttons alike. The first finger also acts as pointer and left mouse button.
 */
#include "engine/input/Input.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/files/Assets.h"

#include <algorithm>

namespace Engine {

using Kind = InputEvent::Kind;

namespace {

constexpr int MouseFinger = 1000; // beyond what a touch screen counts to

// Relies on Shift, Control, Alt and Command standing side by side in the enumeration.
bool IsModifier(Key key) { return key >= Key::Shift && key <= Key::Command; }

} // namespace

Input::Input() = default;
Input::~Input() = default;

void Input::Feed(InputEvent event) { _fed.push_back(std::move(event)); }

std::vector<InputEvent> Input::TakeMouse() {
    // Relies on the mouse's kinds coming first in the enumeration, with Wheel as their last. Both
    // groups keep their order.
    const auto others = std::ranges::stable_partition(
        _fed, [](const InputEvent& event) { return event.kind <= Kind::Wheel; });
    std::vector<InputEvent> mouse(std::make_move_iterator(_fed.begin()),
                                  std::make_move_iterator(others.begin()));
    _fed.erase(_fed.begin(), others.begin());
    return mouse;
}

void Input::Update(double time) {
    _events.clear();
    _changes.clear();
    _pressed.fill(false);
    _wheel = _pointerDelta = Vector2(0);
    for (Touch& touch : _touches)
        touch.delta = Vector2(0);
    // The queue is emptied first, so what is fed while this runs, say by an action's callback,
    // waits for the next Update.
    for (InputEvent& event : std::exchange(_fed, {})) {
        if (_mouseIsFinger && !TurnIntoFinger(event))
            continue;
        TakeIn(event);
        _events.push_back(std::move(event));
    }
    for (const auto& [document, actions] : _actions)
        actions->Update(*this, _changes, time);
}

/// False for what a finger can't do.
bool Input::TurnIntoFinger(InputEvent& event) {
    const bool touches = std::any_of(_touches.begin(), _touches.end(),
                                     [](const Touch& touch) { return touch.finger == MouseFinger; });
    switch (event.kind) {
    case Kind::PointerMoved:
        event.kind = Kind::TouchMoved;
        break;
    case Kind::ButtonDown:
        if (event.button != MouseButton::Left)
            return false;
        event.kind = Kind::TouchDown;
        break;
    case Kind::ButtonUp:
        if (!touches) // it went down while the mouse was still one
            return true;
        event.kind = Kind::TouchUp;
        break;
    case Kind::Wheel:
        return false;
    default:
        return true;
    }
    event.finger = MouseFinger;
    // A finger can't hover, so movement counts only between press and release.
    return touches || event.kind == Kind::TouchDown;
}

void Input::TakeIn(const InputEvent& event) {
    switch (event.kind) {
    case Kind::PointerMoved:
        return MovePointer(event.position);
    case Kind::ButtonDown:
    case Kind::ButtonUp:
        // Comes first, so that the button's change carries the new position.
        MovePointer(event.position);
        return Change(ControlOf(event.button), event.kind == Kind::ButtonDown);
    case Kind::Wheel:
        _wheel += event.position;
        return;
    case Kind::TouchDown:
    case Kind::TouchMoved:
    case Kind::TouchUp:
        return TakeInTouch(event);
    case Kind::KeyDown:
    case Kind::KeyUp:
        if (event.key == Key::None || event.repeated)
            return;
        Change(ControlOf(event.key), event.kind == Kind::KeyDown);
        if (IsModifier(event.key)) // it was held for those that went down before it in a slow frame
            _pressed[std::size_t(ControlOf(event.key))] = true;
        // Only the change is withheld from the actions; the key still counts as down when polled.
        // Releases are passed on, so an action that began before the text entry can still end.
        if (event.kind == Kind::KeyDown && event.key < Key::F1 && // those from there on type nothing
            Runtime::Current().Screen().IsEnteringText())
            _changes.pop_back(); // a letter, not an action
        return;
    case Kind::HandPressed:
    case Kind::HandReleased:
    case Kind::HandLost:
    case Kind::HandStick:
        return TakeInHand(event);
    case Kind::HandMoved:
    case Kind::Text:
    case Kind::Composing:
        return; // nothing to be polled
    }
}

void Input::TakeInTouch(const InputEvent& event) {
    auto touch = std::find_if(_touches.begin(), _touches.end(),
                              [&](const Touch& known) { return known.finger == event.finger; });
    if (event.kind == Kind::TouchDown) {
        if (touch == _touches.end())
            _touches.push_back({event.finger, event.position});
        // Only a finger that comes down alone becomes the pointer. If 1 and 2 are down, 1 lifts
        // and 3 comes down, neither 2 nor 3 takes over until all have lifted.
        if (_touches.size() > 1)
            return;
        _firstFinger = event.finger;
        _pointer = event.position; // not a movement: there was nothing before
        return Change(ControlOf(MouseButton::Left), true);
    }
    if (touch == _touches.end())
        return;
    touch->delta += event.position - touch->position;
    touch->position = event.position;
    // Has to be known before the touch is erased, which makes the iterator invalid.
    const bool isPointer = _firstFinger == event.finger;
    if (isPointer)
        MovePointer(event.position);
    if (event.kind == Kind::TouchMoved)
        return;
    _touches.erase(touch);
    if (isPointer) {
        _firstFinger.reset();
        Change(ControlOf(MouseButton::Left), false);
    }
}

void Input::TakeInHand(const InputEvent& event) {
    const HandSide side = event.hand;
    if (event.kind == Kind::HandPressed || event.kind == Kind::HandReleased)
        return Change(ControlOf(side, event.handButton), event.kind == Kind::HandPressed);
    const bool isLost = event.kind == Kind::HandLost;
    // A lost hand reports no releases any more, so they are made up here for what it still held;
    // its stick goes back to the middle below.
    for (const auto& [name, button] : EnumeratorsOf(HandButton())) {
        if (isLost && _down[std::size_t(ControlOf(side, button))])
            Change(ControlOf(side, button), false);
    }
    _changes.push_back({.control = ControlOf(side, HandButton::Stick),
                        .position = _pointer,
                        .stick = isLost ? Vector2(0) : event.position});
}

void Input::Change(Control control, bool down) {
    _down[std::size_t(control)] = down;
    // Stays until the next Update, so a press and release within one frame can still be seen by
    // polling.
    if (down)
        _pressed[std::size_t(control)] = true;
    _changes.push_back({.control = control, .down = down, .position = _pointer});
}

void Input::MovePointer(const Vector2& position) {
    const Vector2 way = position - _pointer;
    if (way == Vector2(0))
        return;
    _pointerDelta += way;
    _pointer = position;
    // Has no control, which is how bindings for movement recognize it.
    _changes.push_back({.position = position, .way = way});
}

Result<Handle<InputActions>> Input::LoadActions(const std::string& document) {
    if (const auto known = _actions.find(document); known != _actions.end())
        return Handle<InputActions>(known->second.get());
    const auto record = Runtime::Current().Assets().Read<InputActions::Record>(document);
    if (!record)
        return Error(record.Why());
    auto actions = InputActions::Make(*record);
    if (!actions)
        return Error(document + ": " + actions.Why());
    // The map owns the actions, and the handle points at them. Failures aren't kept, so a later
    // call reads the document again.
    return Handle<InputActions>((_actions[document] = std::move(*actions)).get());
}

} // namespace Engine
