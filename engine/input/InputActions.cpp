/*
 * Turns the changes of a frame into events of named actions, as a document describes them. Make
 * builds the maps, their actions and one binding for each action; a binding holds the trigger, its
 * controls and how far the gesture has come. Update shows each change to the bindings of enabled
 * maps through Take, then calls Go for what depends on time, wheel or hands. Both set the actions'
 * values at once but only collect the events in the Frame, and Update raises them at the end.
 */
#include "engine/input/InputActions.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/xr/Headset.h"

#include <algorithm>
#include <array>
#include <optional>

namespace Engine {

namespace {

constexpr double TapSeconds = 0.2; // from press to release
// Shorter than a tap may last: a press of 0.18 seconds is a hold for one action and still a tap
// for another.
constexpr double HoldSeconds = 0.15;
constexpr float StillPixels = 5; // at 96 dots an inch; beyond, a press is a hold and no tap

float StillDistance() { return Runtime::Current().Screen().AtThisDensity(StillPixels); }

std::optional<Control> ControlFromName(std::string_view name) {
    constexpr std::pair<std::string_view, MouseButton> Buttons[] = {{"MouseLeft", MouseButton::Left},
                                                                    {"MouseRight", MouseButton::Right},
                                                                    {"MouseMiddle", MouseButton::Middle}};
    for (const auto& [known, button] : Buttons) {
        if (name == known)
            return Input::ControlOf(button);
    }
    // "RightTrigger" splits into the side Right and the button Trigger. "Right" alone leaves no
    // button name, so it goes on to the keys and becomes the arrow key.
    for (const HandSide side : HandSides) {
        const std::string_view sideName = NameOf(side);
        if (!name.starts_with(sideName))
            continue;
        if (const auto button = FromName<HandButton>(name.substr(sideName.size())))
            return Input::ControlOf(side, *button);
    }
    const std::optional<Key> key = FromName<Key>(name);
    return key && *key != Key::None ? std::optional(Input::ControlOf(*key)) : std::nullopt;
}

// Gives a null handle if nothing has the name, and the first one if several do.
template <class T> Handle<T> FindByName(const std::vector<std::unique_ptr<T>>& all, std::string_view name) {
    const auto found =
        std::find_if(all.begin(), all.end(), [&](const auto& one) { return one->Name() == name; });
    return found == all.end() ? nullptr : found->get();
}

} // namespace

/// How one action comes about, and how far it has come.
struct InputActions::Binding {
    InputMap* map = nullptr;
    InputAction* action = nullptr;
    Trigger trigger = Trigger::press;
    // The last two are modifiers: one that must be held and one that must not. They count only at
    // the moment of the press.
    std::optional<Control> control, with, without;
    std::optional<HandKind> hands; // down as long as the user's are of this kind

    void Take(const ControlChange& change, Frame& frame);
    /// What belongs to the frame as a whole: time, wheel, and how far the pointer has come.
    void Go(Frame& frame);

private:
    bool IsTapOfKey() const;
    bool HasModifiers(const Input& input) const;
    void Push(const Vector2& stick, Frame& frame);
    void FollowHands(Frame& frame);
    void Press(const ControlChange& change, Frame& frame);
    void Release(const ControlChange& change, Frame& frame);
    void BeginHold(const Vector2& position, Frame& frame);
    bool FollowsTap(const Vector2& position, double time) const;

    bool _isDown = false, _holds = false, _isSecond = false;
    // `_lastFrame` is still the time of the frame before while Take runs, since Go sets it
    // afterwards.
    double _pressedAt = 0, _lastFrame = 0;
    Vector2 _pressedWhere{0};
    // Set only while a first tap waits for its second.
    std::optional<double> _tappedAt;
    Vector2 _tappedWhere{0};
};

/// One frame's input, and the events that follow from it. They are raised when all bindings are done, since
/// what they call may ask for any action's value.
struct InputActions::Frame {
    struct Raised {
        Handle<InputAction> action;
        bool performed;
        InputAction::Context context;
    };

    const Input& input;
    double time;
    float stillDistance;
    std::vector<Raised> raised;

    void Perform(InputAction& action, const Vector2& value, const Vector2& position, bool isSecond = false) {
        raised.push_back({action, true, {value, position, isSecond}});
    }
    void Cancel(InputAction& action, const Vector2& position) {
        raised.push_back({action, false, {{}, position}});
    }
};

/// It may take its time, but no other control goes down meanwhile, nor does the wheel turn: that would make a
/// shortcut of both.
bool InputActions::Binding::IsTapOfKey() const {
    // An empty `control` compares as less than any value, so it is no key. The keys' numbers are
    // consecutive, which makes the range work.
    return trigger == Trigger::tap && control > Input::ControlOf(Key::None) &&
           control <= Input::ControlOf(Key::F12);
}

void InputActions::Binding::Take(const ControlChange& change, Frame& frame) {
    // With a tap on Alt, pressing Tab before Alt is released clears `_isDown`, and the release
    // then does nothing.
    const bool isForShortcut =
        (change.down && control != change.control) || frame.input.Wheel() != Vector2(0);
    if (isForShortcut && IsTapOfKey())
        _isDown = false;
    // A hand's stick can be pressed as well as pushed, both under the same control. Whether the
    // change has a `stick` tells them apart.
    if (control != change.control || change.stick.has_value() != (trigger == Trigger::stick))
        return;
    if (trigger == Trigger::movement)
        frame.Perform(*action, change.way, change.position);
    else if (change.stick)
        Push(*change.stick, frame);
    else if (change.down)
        Press(change, frame);
    else if (_isDown)
        Release(change, frame);
}

/// Sticks never come to rest in the very middle.
void InputActions::Binding::Push(const Vector2& stick, Frame& frame) {
    // A stick at (0.1, 0.1) has a length of about 0.14 and counts as zero; one at (0.2, 0) is
    // passed on unchanged.
    constexpr float Rest = 0.15f;
    const bool wasPushed = std::exchange(_isDown, glm::length(stick) > Rest);
    const Vector2 before = std::exchange(action->_value, _isDown ? stick : Vector2(0));
    // A stick that is reported again at the same place raises nothing.
    if (_isDown && before != stick)
        frame.Perform(*action, stick, frame.input.PointerPosition());
    else if (wasPushed && !_isDown)
        frame.Cancel(*action, frame.input.PointerPosition());
}

void InputActions::Binding::FollowHands(Frame& frame) {
    const bool isDown = Runtime::Current().Headset().HandsKind() == *hands;
    // The kind of hands is polled in each frame, so only a difference from the last one may raise
    // an event.
    if (std::exchange(_isDown, isDown) == isDown)
        return;
    action->_value.x = isDown ? 1 : 0;
    isDown ? frame.Perform(*action, {1, 0}, frame.input.PointerPosition())
           : frame.Cancel(*action, frame.input.PointerPosition());
}

bool InputActions::Binding::HasModifiers(const Input& input) const {
    return (!with || input.IsControlDown(*with)) && (!without || !input.IsControlDown(*without));
}

void InputActions::Binding::Press(const ControlChange& change, Frame& frame) {
    // `_isDown` stays false here, so the release of a press with the wrong modifiers is ignored
    // too.
    if (!HasModifiers(frame.input))
        return;
    _isDown = true;
    _isSecond = FollowsTap(change.position, frame.time);
    _pressedAt = frame.time;
    _pressedWhere = change.position;
    // The other triggers are decided later, by the release or by the time that passes.
    if (trigger != Trigger::press)
        return;
    action->_value.x = 1;
    frame.Perform(*action, {1, 0}, change.position, _isSecond);
}

/// It belongs to its press, whatever the modifiers are by now.
void InputActions::Binding::Release(const ControlChange& change, Frame& frame) {
    // Has to come before `_isDown` is cleared, or it would do nothing. A fast movement thus
    // performs the hold and cancels it right below.
    BeginHold(change.position, frame); // a quick flick is one too
    _isDown = false;
    action->_value.x = 0;
    // The second condition forgives slow frames: pressed in a frame at 10.0 and released in the
    // next at 10.5, it is still short, though 0.5 seconds exceed the limit.
    const bool isShort = frame.time - _pressedAt <= TapSeconds || _pressedAt == _lastFrame; // a slow one
    const bool isTap = isShort && glm::distance(_pressedWhere, change.position) <= frame.stillDistance;
    _tappedAt.reset();
    if (isTap && !_isSecond) { // a third one begins anew
        _tappedAt = frame.time;
        _tappedWhere = change.position;
    }
    // For a press and for a hold that has begun, the release is the end of something performed.
    // For the others it is what performs them, if they ask for no more than was done.
    if (trigger == Trigger::press || std::exchange(_holds, false))
        frame.Cancel(*action, change.position);
    else if (trigger == Trigger::release || IsTapOfKey() || (trigger == Trigger::tap && isTap) ||
             (trigger == Trigger::doubleTap && isTap && _isSecond))
        frame.Perform(*action, {1, 0}, change.position, _isSecond);
}

bool InputActions::Binding::FollowsTap(const Vector2& position, double time) const {
    // The time runs from the release of the first tap to the new press.
    return _tappedAt && time - *_tappedAt <= DoubleTap::Seconds &&
           glm::distance(_tappedWhere, position) <=
               Runtime::Current().Screen().AtThisDensity(DoubleTap::Pixels);
}

void InputActions::Binding::BeginHold(const Vector2& position, Frame& frame) {
    if (trigger != Trigger::hold || !_isDown || _holds)
        return;
    // Either is enough to begin: the time has passed, or the pointer has left the place of the
    // press.
    if (frame.time - _pressedAt < HoldSeconds &&
        glm::distance(_pressedWhere, position) <= frame.stillDistance)
        return;
    _holds = true;
    action->_value.x = 1;
    frame.Perform(*action, {1, 0}, position);
}

void InputActions::Binding::Go(Frame& frame) {
    // Must stay after the frame's calls of Take, since Release compares the press with the frame
    // before.
    _lastFrame = frame.time;
    if (hands)
        return FollowHands(frame);
    switch (trigger) {
    case Trigger::hold:
        return BeginHold(frame.input.PointerPosition(), frame);
    case Trigger::wheel:
        action->_value = frame.input.Wheel();
        break;
    case Trigger::movement:
        // Only the value is set, as the sum of the frame's movements; Take has already raised an
        // event for each of them.
        action->_value = frame.input.PointerDelta();
        return;
    case Trigger::tap:
        // The wheel makes no change of its own, so in a frame without other changes Take isn't
        // called and can't notice it.
        if (IsTapOfKey() && frame.input.Wheel() != Vector2(0))
            _isDown = false;
        return;
    default:
        return;
    }
    if (action->_value != Vector2(0))
        frame.Perform(*action, action->_value, frame.input.PointerPosition());
}

Handle<InputAction> InputMap::Find(std::string_view name) const { return FindByName(_actions, name); }
Handle<InputMap> InputActions::Find(std::string_view name) const { return FindByName(_maps, name); }

InputActions::InputActions() = default;
InputActions::~InputActions() = default;

Result<std::unique_ptr<InputActions>> InputActions::Make(const Record& record) {
    std::unique_ptr<InputActions> actions(new InputActions);
    actions->_name = record.name;
    for (const MapRecord& mapRecord : record.map) {
        // Maps and actions are allocated one by one, so the pointers in the bindings stay valid
        // while the vectors grow.
        InputMap& map = *actions->_maps.emplace_back(std::make_unique<InputMap>(mapRecord.name));
        for (const ActionRecord& actionRecord : mapRecord.action) {
            map._actions.push_back(std::make_unique<InputAction>(actionRecord.name));
            Binding& binding = actions->_bindings.emplace_back();
            binding.map = &map;
            binding.action = map._actions.back().get();
            // One bad action makes the whole document fail; what was built so far is freed with
            // `actions`.
            if (const Result<> bound = Bind(binding, actionRecord); !bound)
                return Error("The action \"" + actionRecord.name + "\": " + bound.Why());
        }
    }
    return actions;
}

Result<> InputActions::Bind(Binding& binding, const ActionRecord& record) {
    binding.trigger = record.on;
    // Kinds of hands are tried before the names of controls. They have no control that goes down,
    // so FollowHands watches them instead.
    if (const auto kind = FromName<HandKind>(record.control); kind && *kind != HandKind::None) {
        binding.hands = kind;
        return record.on == Trigger::press ? Result<>() : Error("hands can only be pressed");
    }
    for (auto [name, control] : {std::pair(&record.control, &binding.control),
                                 {&record.with, &binding.with},
                                 {&record.without, &binding.without}}) {
        // An empty name is skipped and leaves its control unset; whether the main one may be
        // missing is decided below.
        if (!name->empty() && !(*control = ControlFromName(*name)))
            return Error("there is no control \"" + *name + "\"");
    }
    // Wheel and movement are sources themselves, so naming a control with them is refused, just as
    // leaving it out is with the rest.
    const bool needsControl = record.on != Trigger::wheel && record.on != Trigger::movement;
    if (needsControl != binding.control.has_value())
        return Error(needsControl ? "it needs a control" : "it takes no control");
    return {};
}

void InputActions::Update(const Input& input, const std::vector<ControlChange>& changes, double time) {
    Frame frame{input, time, StillDistance(), {}};
    // Changes are the outer loop, so that events come in the order of the input, not in that of
    // the bindings.
    for (const ControlChange& change : changes) {
        for (Binding& binding : _bindings) {
            if (binding.map->IsEnabled())
                binding.Take(change, frame);
        }
    }
    for (Binding& binding : _bindings) {
        if (binding.map->IsEnabled())
            binding.Go(frame);
    }
    // The values are already those of the frame's end: a press and release within one frame raise
    // both events, but the action's value is 0 in both callbacks. The context still carries the 1
    // of the press.
    for (const Frame::Raised& one : frame.raised)
        (one.performed ? one.action->OnPerformed : one.action->OnCanceled)(one.context);
}

} // namespace Engine
