/*
 * Turns mouse events into a headset's report with a head and two controllers. Update queues the
 * events of the frame and passes them to Take one by one; what Take declines is fed back to Input
 * as the mouse's own. Take also notes looks, buttons and pushes of the wheel, from which Update
 * writes the head, PushSticks the sticks and Aim the hands. The head has to be written before Aim,
 * which reads it from the report.
 */
#include "engine/xr/MouseHand.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/HeadsetRig.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

using Kind = InputEvent::Kind;

namespace {

constexpr float EyeHeight = 1.6f;

/// What lies under a pixel of the screen.
Handle<SceneObject> ElementAt(const Vector2& pixel) {
    const std::vector<Pointing::Hit> hits = Runtime::Current().Pointing().HitsAt(pixel);
    return hits.empty() ? nullptr : hits.front().object;
}

bool IsOnScreen(const Handle<SceneObject>& element) {
    return element && Canvas::Of(element->Transform())->Space() == CanvasSpace::Overlay;
}

bool TakesWheel(const Handle<SceneObject>& element) {
    // The handler may sit on a parent of the element that was hit.
    for (const Transform* at = element ? &element->Transform() : nullptr; at; at = at->Parent()) {
        if (std::ranges::any_of(at->Object().Components(), [](const Component* component) {
                return dynamic_cast<const WheelHandler*>(component) != nullptr;
            }))
            return true;
    }
    return false;
}

} // namespace

void MouseHand::Update(HeadsetReport& report) {
    Input& input = Runtime::Current().Input();
    // Clearing the flag lets the takeover run once; in later frames the eyes and the look are this
    // hand's own.
    if (std::exchange(report.hasHandsInSight, false))
        TakeOver(report.head);
    report.isHeard = true;
    for (const HandSide side : HandSides)
        report.HandAt(side).kind = HandKind::Controller;
    for (InputEvent& event : input.TakeMouse())
        _waiting.push_back(std::move(event));
    while (!_waiting.empty()) {
        const InputEvent event = _waiting.front();
        const bool wasDown = _isDown[event.button];
        _waiting.pop_front();
        if (!Take(event, report))
            input.Feed(event);
        // Ends the frame's share after one change of a button. A press and a release that arrive
        // together thus give trigger 1 in this frame and 0 in the next.
        if (_isDown[event.button] != wasDown)
            break;
    }
    report.head = {_eyes, FromEuler({_looked.y, _looked.x, 0})};
    PushSticks(report);
    Aim(report);
}

/// From where a headset was taken off, if there was one.
void MouseHand::TakeOver(const Pose& head) {
    const Vector3 ahead = head.Ahead().direction;
    _eyes = head.position == Vector3(0) ? Vector3(0, EyeHeight, 0) : head.position;
    // Yaw and pitch, the pitch growing downwards: ahead (1, 0, 0) gives (90, 0). The clamp keeps
    // asin from returning NaN when rounding takes y beyond 1.
    _looked =
        glm::degrees(Vector2(std::atan2(ahead.x, ahead.z), -std::asin(glm::clamp(ahead.y, -1.0f, 1.0f))));
}

/// False for what is still the mouse's: the pointer's place, and all that lies on the screen itself.
bool MouseHand::Take(const InputEvent& event, HeadsetReport& report) {
    if (event.kind == Kind::Wheel) {
        if (TakesWheel(ElementAt(_pointer)))
            return false;
        constexpr double Push = 0.1; // seconds for a step
        const Input& input = Runtime::Current().Input();
        const bool isRight = input.IsDown(Key::Control) || input.IsDown(Key::Alt);
        const bool isAcross = input.IsDown(Key::Shift) || input.IsDown(Key::Control);
        // For the wheel, the position holds the step and not a pixel, which is why `_pointer`
        // isn't set from it. Only the sign counts, and 0 goes as 1.
        const float way = event.position.y < 0 ? -1.0f : 1.0f;
        _push = {isRight ? HandSide::Right : HandSide::Left, isAcross ? Vector2(way, 0) : Vector2(0, way),
                 Runtime::Current().Time() + Push};
        return true;
    }
    const Vector2 way = event.position - _pointer;
    _pointer = event.position;
    if (event.kind == Kind::PointerMoved) {
        constexpr float Degrees = 0.15f; // a pixel
        // 100 pixels to the right turn the view by 15 degrees. The pitch ends at 80 either way,
        // short of straight up or down, where the view would tip over.
        if (_isDown[MouseButton::Right])
            _looked = {_looked.x + way.x * Degrees, std::clamp(_looked.y - way.y * Degrees, -80.0f, 80.0f)};
        return false;
    }
    const bool isDown = event.kind == Kind::ButtonDown;
    // A release goes where its press went, wherever the pointer is by then. Otherwise a trigger
    // pulled in the world would stay pulled when the button is let go above an element of the
    // screen.
    if (event.button == MouseButton::Left && (isDown ? IsOnScreen(ElementAt(_pointer)) : _isOnScreen)) {
        _isOnScreen = isDown;
        return false;
    }
    _isDown[event.button] = isDown;
    HandReport& hand = report.HandAt(HandSide::Right);
    hand.trigger = _isDown[MouseButton::Left] ? 1 : 0;
    hand.squeeze = _isDown[MouseButton::Middle] ? 1 : 0;
    return true;
}

void MouseHand::PushSticks(HeadsetReport& report) {
    for (const HandSide side : HandSides) {
        const bool isPushed = side == _push.side && Runtime::Current().Time() < _push.until;
        report.HandAt(side).stick = isPushed ? _push.to : Vector2(0);
    }
}

/// Away from the eye through the pixel, so that it meets what one sees there.
void MouseHand::Aim(HeadsetReport& report) const {
    constexpr float BeforeEye = 0.1f; // where a tool at the hand's tip is still seen
    const Handle<HeadsetRig> rig = HeadsetRig::Current();
    const Handle<Camera> camera = rig ? rig->Eyes() : nullptr;
    if (!camera)
        return;
    const Pose head = rig->InWorld(report.head);
    // ScreenToRay belongs to the camera, which may still stand where the last frame left it, so it
    // is moved to the new head first.
    camera->Transform().SetPosition(head.position);
    camera->Transform().SetRotation(head.rotation);
    const Ray ray = camera->ScreenToRay(_pointer);
    HandReport& hand = report.HandAt(HandSide::Right);
    // Reports are in the headset's space, so the ray found in the world is led back there; the
    // rig's InWorld undoes that when the hands follow.
    hand.aim = hand.grip = rig->FromWorld({ray.At(BeforeEye), LookAlong(ray.direction)});
    HandReport& other = report.HandAt(HandSide::Left); // hangs down
    other.aim = other.grip = report.head * Pose{{-0.25f, -0.7f, 0.1f}, FromEuler({90, 0, 0})};
}

} // namespace Engine
