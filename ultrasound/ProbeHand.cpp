#include "ultrasound/ProbeHand.h"

#include "core/input/InputManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Pointing.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/Eye.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;

namespace Brantor::Ultrasound {

namespace {

constexpr float MostTilt = 60;

/// The shortest way from one direction to another.
Quaternion Between(const Vector3& from, const Vector3& to) {
    const float cosine = glm::dot(from, to);
    if (cosine < -0.9999f) // on the body's back, which lies on the bed
        return Quaternion(0, glm::normalize(glm::cross(from, Vector3(from.y, from.z, from.x))));
    return glm::normalize(Quaternion(1 + cosine, glm::cross(from, to)));
}

/// How far a point lies beside a ray, for each metre along it.
Vector2 Beside(const Ray& ray, const Vector3& point) {
    const Vector3 seen = glm::inverse(LookAlong(ray.direction)) * (point - ray.origin);
    return Vector2(seen) / seen.z;
}

float AngleBetween(const Vector2& from, const Vector2& to) {
    const Vector2 way = to - from;
    return glm::degrees(std::atan2(way.y, way.x));
}

/// Of two ways: none when one goes up and the other down, as of fingers that turn.
float InCommon(float one, float other) {
    return one * other > 0 ? std::copysign(std::min(std::abs(one), std::abs(other)), one) : 0;
}

/// Between -180 and 180.
float Wrapped(float degrees) { return std::remainder(degrees, 360.0f); }

/// The share of its way that something goes in this time when it slows down near its end.
float ShareIn(float seconds) {
    constexpr float Delay = 0.055f;
    return 1 - std::exp(-seconds / Delay);
}

} // namespace

void ProbeHand::OnStarted() {
    _probe = Object().Get<UltraProbeController>();
    _probe->OnTakenAway.Add(*this, [this] { _isHeld = _isMoving = _isDragging = false; });
    if (!CameraController::s_Instance())
        return; // a hand holds it
    InputManager::SetLeftMousePressDownAction(CallOn(*this, &ProbeHand::Press));
    InputManager::SetPointerMoveAction(CallOn(*this, &ProbeHand::Move));
    InputManager::SetLeftMousePressUpAction(CallOn(*this, &ProbeHand::Release));
}

/// On any skin the feet are on the same side, as far as possible; it turns most where nobody gets to, on the
/// back.
Quaternion ProbeHand::Upright(const Vector3& outward) const {
    const Vector3 front = Front(), feet = Feet();
    const glm::mat3 onFront(glm::cross(feet, front), feet, front);
    return Between(front, outward) * glm::quat_cast(onFront);
}

Quaternion ProbeHand::HeldAt(const Vector3& outward, const Grip& grip) const {
    return Upright(outward) * glm::angleAxis(glm::radians(grip.turn), Vector3(0, 0, 1)) *
           glm::angleAxis(glm::radians(grip.tilt), Vector3(1, 0, 0));
}

void ProbeHand::TakeHold() {
    _probe->IsSettling = false;
    if (_isHeld)
        return;
    const Vector3 place = Transform().Position(), outward = Transform().Rotation() * Vector3(0, 0, 1);
    _at = Skin::Near(place, outward).value_or(SkinContact{place, outward});
    const Quaternion own = glm::inverse(Upright(_at.outward)) * Transform().Rotation();
    const Vector3 right = own * Vector3(1, 0, 0);
    _grip.turn = glm::degrees(std::atan2(right.y, right.x));
    const Vector3 up = glm::angleAxis(glm::radians(-_grip.turn), Vector3(0, 0, 1)) * (own * Vector3(0, 0, 1));
    _grip.tilt = std::clamp(glm::degrees(std::atan2(-up.y, up.z)), -MostTilt, MostTilt);
    _aim = _at;
    _wanted = _grip;
    _isHeld = true;
}

/// It leans only as the user has tilted it.
void ProbeHand::TakeHoldUpright() {
    const bool wasHeld = _isHeld;
    TakeHold();
    if (!wasHeld)
        _wanted.tilt = 0;
}

void ProbeHand::Settle(Action<> onEnd) {
    TakeHoldUpright();
    _onSettled = std::move(onEnd);
    _isMoving = _probe->IsSettling = true;
}

Quaternion ProbeHand::UprightAt(const Vector3& place) {
    TakeHold();
    const std::optional<SkinContact> skin = Skin::Around(place);
    return skin ? HeldAt(skin->outward, {.turn = _wanted.turn}) : Transform().Rotation();
}

void ProbeHand::OnUpdate(float seconds) {
    if (!UltraProbeController::CanMove()) {
        _isDragging = _isMoving = false;
        return;
    }
    if (CameraController::s_Instance())
        FollowHands(seconds);
    FollowPointer();
    if (_isMoving)
        Approach(seconds);
}

/// Where windows leave no room for the whole body, one sees what lies around the probe.
void ProbeHand::OnLateUpdate(float) {
    constexpr Rect Body{-0.4f, -0.93f, 0.8f, 1.86f};
    constexpr float Around = 0.3f;
    const Handle<CameraController> controller = CameraController::s_Instance();
    if (!controller)
        return;
    const Camera& camera = *controller->_CameraRef;
    const Vector3 place = Eye(camera, camera.Transform().Position()).See(Transform().Position());
    const Rect area{place.x - Around, place.y - Around, 2 * Around, 2 * Around};
    Subject::Current()->selected = {area.Intersection(Body)};
    Subject::Current()->isMovedByHand = false;
}

void ProbeHand::FollowHands(float seconds) {
    if (Runtime::Current().Input().Touches().size() > 1)
        FollowFingers();
    else
        _fingers.reset();
    FollowWheel();
    FollowKeys(seconds);
}

/// Its handle stands above the place where it rests. A click beside it calls it there.
bool ProbeHand::IsOnProbe(const ModelPointer& pointer) const {
    constexpr float Handle = 0.13f;
    const Vector2 foot = Beside(pointer.Ray(), Transform().Position());
    const Vector2 along = Beside(pointer.Ray(), Transform().PointToWorld({0, 0, Handle})) - foot;
    const float length = std::max(glm::dot(along, along), 1e-9f);
    const float share = std::clamp(glm::dot(-foot, along) / length, 0.0f, 1.0f);
    return glm::length(foot + along * share) < pointer.Spread();
}

/// Beside the body that is its edge, on the way there.
std::optional<SkinContact> ProbeHand::SkinAt(const Ray& ray) {
    if (const std::optional<SkinContact> skin = Skin::Under(ray)) {
        _lastOnSkin = ray;
        return skin;
    }
    if (!_lastOnSkin)
        return std::nullopt;
    Ray on = *_lastOnSkin, beside = ray;
    std::optional<SkinContact> edge;
    for (int i = 0; i < 8; ++i) {
        const Ray middle{(on.origin + beside.origin) / 2.0f, glm::normalize(on.direction + beside.direction)};
        const std::optional<SkinContact> skin = Skin::Under(middle);
        (skin ? on : beside) = middle;
        if (skin)
            edge = skin;
    }
    _lastOnSkin = on;
    return edge;
}

void ProbeHand::Press(const ModelPointer& pointer) {
    if (!UltraProbeController::CanMove() || pointer.IsOnWindow())
        return;
    const Ray ray = pointer.Ray();
    const bool isOnProbe = IsOnProbe(pointer);
    _isDragging = isOnProbe || Skin::Under(ray);
    if (!_isDragging)
        return;
    _beside = isOnProbe ? Between(ray.direction, glm::normalize(Transform().Position() - ray.origin))
                        : Quaternion(1, 0, 0, 0);
    _lastOnSkin.reset();
    _pointer.reset();
    _touched.reset();
    if (isOnProbe)
        SkinAt({ray.origin, _beside * ray.direction}); // from where it may leave the body
    else if (pointer.IsFinger())
        _touched = ray; // a second one may follow, to turn it where it is
    else
        AimAt(ray);
}

void ProbeHand::Release() {
    FollowPointer();
    if (_isDragging && _touched)
        AimAt(*_touched);
    _isDragging = false;
}

void ProbeHand::FollowPointer() {
    const std::optional<Ray> ray = std::exchange(_pointer, std::nullopt);
    if (!ray || !_isDragging || (_touched && !HasFingerMoved(*ray)))
        return;
    _touched.reset();
    AimAt(*ray);
}

/// It trembles.
bool ProbeHand::HasFingerMoved(const Ray& ray) const {
    constexpr float Tremble = 0.005f; // about 12 pixels of a phone
    return glm::distance(ray.direction, _touched->direction) > Tremble;
}

void ProbeHand::AimAt(const Ray& ray) {
    TakeHoldUpright();
    if (const std::optional<SkinContact> skin = SkinAt({ray.origin, _beside * ray.direction})) {
        _aim = *skin;
        _isMoving = true;
    }
}

void ProbeHand::FollowFingers() {
    const std::vector<Touch>& touches = Runtime::Current().Input().Touches();
    const Vector2 first = touches[0].position, second = touches[1].position;
    const float angle = AngleBetween(first, second);
    const Engine::Transform& eye = CameraController::s_Instance()->_CameraRef->Transform();
    _isDragging = false; // the finger that stays doesn't take it anywhere
    if (!_fingers) {
        const Vector3 tilting = Transform().Rotation() * Vector3(0, -1, 0), up(0, 1, 0);
        if (!HelperFunctions::IsPointerOverUIElement())
            _fingers = {.heights = {first.y, second.y},
                        .angle = angle,
                        .up = glm::dot(tilting, eye.Rotation() * up) < 0 ? -1.0f : 1.0f};
        return;
    }
    constexpr float TiltOverScreen = 240;
    const float together = InCommon(first.y - _fingers->heights[0], second.y - _fingers->heights[1]);
    const float tilted = together / Runtime::Current().Screen().Size().y * TiltOverScreen * _fingers->up;
    const float turn = Wrapped(angle - std::exchange(_fingers->angle, angle));
    const float tilt = tilted - std::exchange(_fingers->tilt, tilted);
    if (turn == 0 && tilt == 0)
        return;
    TakeHold();
    const bool isSkinSeen = glm::dot(eye.Position() - _at.point, _at.outward) > 0;
    _wanted.turn += isSkinSeen ? -turn : turn; // it counts clockwise for who looks at the skin
    _wanted.tilt = std::clamp(_wanted.tilt + tilt, -MostTilt, MostTilt);
    _isMoving = true;
}

void ProbeHand::FollowWheel() {
    constexpr float TurnOfStep = 6, TiltOfStep = 3;
    const Engine::Input& input = Runtime::Current().Input();
    const float steps = input.Wheel().y + input.Wheel().x; // with Shift some systems turn it sideways
    if (steps == 0 || HelperFunctions::IsPointerOverUIElement())
        return;
    TakeHold();
    if (input.IsDown(Key::Shift))
        _wanted.tilt = std::clamp(_wanted.tilt + steps * TiltOfStep, -MostTilt, MostTilt);
    else
        _wanted.turn += steps * TurnOfStep;
    _isMoving = true;
}

void ProbeHand::FollowKeys(float seconds) {
    constexpr float Pause = 0.35f, Between = 0.05f; // while a key is held
    const Vector3 feet = Feet(), aside = glm::cross(feet, Front());
    const struct {
        Key key;
        Vector3 direction;
    } keys[] = {{Key::Up, -feet}, {Key::Down, feet}, {Key::Left, -aside}, {Key::Right, aside}};
    const Engine::Input& input = Runtime::Current().Input();
    const auto held = std::ranges::find_if(keys, [&](const auto& key) { return input.IsDown(key.key); });
    if (held == std::end(keys) || Runtime::Current().Pointing().Focused()) {
        _keySeconds = 0;
        return;
    }
    if (input.WasPressed(held->key))
        _keySeconds = -Pause;
    else if ((_keySeconds += seconds) < Between)
        return;
    else
        _keySeconds = 0;
    Step(held->direction);
}

void ProbeHand::Step(const Vector3& direction) {
    constexpr float Length = 0.002f;
    TakeHold();
    const Vector3 along = direction - _aim.outward * glm::dot(direction, _aim.outward);
    if (glm::length(along) < 0.1f)
        return;
    if (const auto skin = Skin::Near(_aim.point + glm::normalize(along) * Length, _aim.outward)) {
        _aim = *skin;
        _isMoving = true;
    }
}

/// Over the skin, not through the body, wherever the way leads.
void ProbeHand::SlideTowardsAim(float share) {
    const Vector3 place = glm::mix(_at.point, _aim.point, share);
    const Vector3 outward = glm::normalize(glm::mix(_at.outward, _aim.outward, share) + 1e-4f * Front());
    const float reach = 0.04f + glm::distance(_at.point, _aim.point) / 2; // the skin bends around the body
    _at = Skin::Near(place, outward, reach).value_or(SkinContact{place, outward});
}

void ProbeHand::Approach(float seconds) {
    constexpr float Near = 0.0002f, NearDegrees = 0.05f, Fastest = 2; // metres in a second
    const float share = ShareIn(seconds), way = glm::distance(_at.point, _aim.point);
    if (way < Near)
        _at = _aim;
    else
        SlideTowardsAim(std::min(share, Fastest * seconds / way));
    if (glm::distance(_at.point, _aim.point) >= way)
        _at = _aim; // a fold, as that below the chin, would hold it back for ever
    _grip.turn += (_wanted.turn - _grip.turn) * share;
    _grip.tilt += (_wanted.tilt - _grip.tilt) * share;
    const bool isThere = _at.point == _aim.point && std::abs(_wanted.turn - _grip.turn) < NearDegrees &&
                         std::abs(_wanted.tilt - _grip.tilt) < NearDegrees;
    if (isThere)
        _grip = _wanted;

    const Quaternion wanted = HeldAt(_at.outward, _grip);
    const Vector3 along = wanted * Vector3(1, 0, 0);
    const Vector3 place = _at.point - _at.outward * Skin::Press(_at, along, _halfWidth);
    const Quaternion rotation = glm::slerp(Transform().Rotation(), wanted, share);
    const bool isTurned = std::abs(glm::dot(rotation, wanted)) > 1 - 1e-6f;
    Transform().SetPosition(place);
    Transform().SetRotation(isTurned ? wanted : rotation);
    _isMoving = !(isThere && isTurned);
    if (!_isMoving && _probe->IsSettling)
        std::exchange(_onSettled, {})();
}

} // namespace Brantor::Ultrasound
