/*
 * Moves the flat camera nearer to the model or away from it, by glides that die out exponentially
 * or at once under the user's fingers. Zoom and Follow turn input into a way: WayOf weighs it
 * against the steps taken before, Allowed cuts it to the limits, and Advance shifts the camera,
 * for a glide bit by bit through Decelerate. Share tells the room, where ZoomListener goes the
 * same way without asking Allowed. `_way` sums up what this camera has gone, so that differences
 * can be made up. FindWhole must run before a way is worked out, since limits and line depend on
 * it.
 */
#include "interaction/camera/ZoomController.h"

#include "anatomy/AnatomyModule.h"
#include "core/settings/ZelqSettingsManager.h"
#include "engine/SceneObject.h"
#include "engine/Transform.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ModelModes;
using Brantor::Anatomy::ModelView;
using Brantor::Anatomy::ShownThing;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

// Speed falls by exp(-Deceleration * seconds), so a glide leads velocity / Deceleration in all. A
// velocity of 5.45 leads 1 m, of which 0.42 m are done after 0.1 s.
constexpr float Deceleration = 5.45f;

/// How far along the world's z axis a surface lies on the camera's way. One sees through glass.
std::optional<float> SurfaceAhead(const Vector3& eye, const Vector3& forward) {
    // The result is the z of the place that was hit, not a distance from the eye.
    const auto hit = Runtime::Current().Single<Picking>()->Cast({eye, forward}, Picking::AllLayers,
                                                                Picking::Endless, &MeshRenderer::IsFaded);
    return hit ? std::optional(hit->point.z) : std::nullopt;
}

/// How far it is from something in the head, an arm or a leg to the air beside that, in the model's space.
/// None from within the trunk, and upwards or downwards, where the body goes on.
std::optional<float> WayIntoAir(const Vector3& from, const Vector3& direction) {
    // The line is tried every 5 mm. What is still inside its limb after 0.2 m counts as having no
    // way out. The start itself lies within the limb, so a way that is found is at least one step
    // long.
    constexpr float Endless = std::numeric_limits<float>::infinity(), Step = 0.005f, Far = 0.2f;
    struct Limb {
        float lowest, highest;
        Box all, wider; // of the right half, in metres
    };
    static constexpr Limb Limbs[] = {
        // arm and shoulder
        {-Endless,
         Endless,
         {{0.17f, -Endless, -0.1f}, {0.4f, Endless, 0.1f}},
         {{0.09f, 0.5f, -0.1f}, {0.3f, 0.62f, 0.1f}}},
        // leg and foot
        {-Endless,
         -0.1f,
         {{0.01f, -Endless, -0.11f}, {0.19f, Endless, 0.1f}},
         {{0.01f, -Endless, -0.11f}, {0.19f, -0.8f, 0.2f}}},
        // head
        {0.6f, Endless, {{-0.1f, -Endless, -0.12f}, {0.1f, Endless, 0.15f}}, {}},
    };
    // The side is taken once, from where the line starts, and x is mirrored by it, so that one set
    // of boxes serves both halves. A line from one leg across the middle gets a negative x there
    // and so counts as having left the leg.
    const auto isWithin = [side = std::copysign(1.0f, from.x)](const Limb& limb, Vector3 place) {
        place.x *= side;
        return std::ranges::any_of(std::array{limb.all, limb.wider}, [&](const Box& piece) {
            return glm::all(glm::lessThan(piece.low, place)) && glm::all(glm::lessThan(place, piece.high));
        });
    };
    const auto limb = std::ranges::find_if(Limbs, [&](const Limb& one) {
        return from.y > one.lowest && from.y < one.highest && isWithin(one, from);
    });
    for (float way = 0; limb != std::end(Limbs) && way < Far; way += Step) {
        if (!isWithin(*limb, from + way * direction))
            return way;
    }
    return std::nullopt;
}

} // namespace

Handle<ZoomController> ZoomController::Current() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    return camera ? camera->Object().Get<ZoomController>() : nullptr;
}

float ZoomController::s_ZoomMultiplier() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera)
        return 1;
    const float start = camera->_CameraStartPos().z;
    const Handle<ZoomController> zoom = Current();
    if (const std::optional<Box> thing = zoom ? zoom->Thing() : std::nullopt)
        return std::min(zoom->DistanceTo(*thing) / start, 1.0f); // it keeps to the pointer
    const float threshold =
        ZelqSettingsManager::s_PlayerControllerSettings()._PcPlayerControllerSettings._ZoomThreshold;
    const float share = camera->Transform().Position().z / start;
    return std::clamp(threshold + 4 * share * share, 0.0f, 1.0f);
}

void ZoomController::ZoomListener(const Vector3& ZoomVelocity, std::optional<float> way) {
    const Vector3 still(0);
    if (ZoomVelocity.z < 0)
        ModelView::MeanWhatIsLeft();
    // This has to look at the old velocity before Glide overwrites it. Follow sends a velocity of
    // 0, so a still message to a still camera means fingers.
    FindWhole(ZoomVelocity == still && _currentZoomVelocity == still ? By::Fingers : By::Wheel);
    if (way) {
        const float wayHere = *way * _timesAsFar;
        // The first way that comes is only taken as the common start. From then on the difference
        // is made up: with 0.3 gone here and 0.5 told, the camera first advances 0.2.
        if (std::exchange(_isInStep, true))
            Advance(wayHere - _way);
        // Set to the sender's way even if Advance was stopped by a limit, so that the next
        // difference counts from the same number on both sides.
        _way = wayHere;
    }
    Glide(ZoomVelocity * _timesAsFar);
}

float ZoomController::RestOf(const Vector3& velocity) { return velocity.z / Deceleration; }

void ZoomController::Glide(const Vector3& velocity) {
    _currentZoomVelocity = velocity;
    // With endless seconds Decelerate covers all that is left and stops, so the glide can also be
    // brought to its end at once.
    _glide.emplace(Transform(), [this] { Decelerate(std::numeric_limits<float>::infinity()); });
    ResumeUpdates();
}

void ZoomController::Zoom(const Vector3& velocity, float steps) {
    if (velocity.z < 0 && ModelView::MeanWhatIsLeft())
        ModelView::Instance()->TellFlight();
    FindWhole(By::Wheel);
    // Without a thing the distance is the one to the origin.
    const std::optional<Box> thing = Thing();
    const float distance = DistanceTo(thing.value_or(Box{Vector3(0), Vector3(0)})),
                left = RestOf(_currentZoomVelocity); // of the last step's way
    steps = std::copysign(steps, velocity.z);
    float kept = left;
    if (!thing && steps * _run.steps > 0) { // then it begins from where the last one has come
        // Takes back what the last glide hasn't gone yet, as far as it belongs to the run. At a
        // distance of 2 with -0.2 left the rest is -0.105; if the run's share is -0.3, all of it
        // is dropped, -0.195 stays in the run and `kept` is 0.
        const float rest = std::log1p(left / distance),
                    dropped = std::clamp(rest, std::min(_run.share, 0.0f), std::max(_run.share, 0.0f));
        _run.share -= dropped;
        kept = distance * std::expm1(rest - dropped);
        BeginSteps();
    }
    // Keeps the logarithm finite when a velocity would lead up to the origin or past it.
    constexpr float Furthest = -0.99f;
    const float share = thing // each step changes its size by the same one
                            ? std::copysign(glm::length(velocity) / Deceleration / distance, velocity.z)
                            : std::log1p(std::max(RestOf(velocity) / distance, Furthest));
    // The new share is applied where the kept glide would end, hence distance + kept. One glide
    // then covers both ways, with the velocity that leads exactly so far.
    const float way = kept + WayOf(steps, share, distance + kept, kept);
    Glide({0, 0, way * Deceleration});
    _isInStep = true; // the others go by this one's way
    Share();
}

// Shares are logarithms so that they add up and cancel: going by -0.1 and then by 0.1 ends at the
// same distance, which equal lengths relative to the distance wouldn't do.
float ZoomController::WayOf(float steps, float share, float distance, float left) {
    constexpr float Rounding = 1e-4f;
    float back = 0;
    if (steps * _run.steps < 0) {
        // Fewer steps than the run has only undo their part of it. After a run of -4 steps with a
        // share of -0.4, one step back gives 0.1 and leaves -3 steps with -0.3; the step's own
        // share doesn't count.
        if (std::abs(steps) + Rounding < std::abs(_run.steps)) {
            back = _run.share * steps / _run.steps;
            _run.share += back;
            _run.steps += std::exchange(steps, 0);
            share = 0;
        } else {
            // The whole run is undone and only the steps beyond it count with their own share: 3
            // steps against a run of -1 keep two thirds of it and begin a new run of 2. The 0
            // catches counts that differ by rounding.
            const Run run = std::exchange(_run, {});
            back = -run.share;
            share *= std::max(1 + run.steps / steps, 0.0f);
            steps += run.steps;
        }
    }
    // Allowed measures from where the camera is now, so what is left of the glide goes in and is
    // taken off again.
    const float way = Allowed(left + distance * std::expm1(back + share)) - left;
    if (std::abs(steps) > Rounding) {
        _run.steps += steps;
        // The share that was really gone is noted, not the one asked for. Steps that a limit has
        // cut short therefore lead back just as far as they had led.
        _run.share += std::log1p(way / distance) - back;
    }
    return way;
}

void ZoomController::BeginSteps() {
    constexpr float Nowhere = 0.01f;
    if (std::abs(_run.share) < Nowhere)
        _run = {};
}

void ZoomController::Share() const {
    ShareAction(RoomActions::Zoom, ZoomVelocity(), Way(), ModelView::ShownModel());
}

void ZoomController::LookFrom(float nearest, float strength) {
    _nearest = nearest;
    _ZoomStrength = strength;
}

void ZoomController::LookAt(const std::optional<ShownThing>& thing) {
    _thing = thing;
    _whole.reset();
    _run = {};
}

/// Parts may have come since.
void ZoomController::FindWhole(By by) {
    // Kept for Line and ShowsWhole, which go by the last kind of input.
    _by = by;
    _whole = _thing ? ModelView::Instance()->PlaceBeforeWhole() : std::nullopt;
}

ZoomController::Unseen ZoomController::UnseenBefore(const Vector3& eye, const Matrix4& turn) const {
    constexpr Vector3 Body{0.35f, 0.9f, 0.2f};    // half of it, in metres
    constexpr float Least = 0.002f, Most = 0.03f; // of what lies on the thing; it would hide a small one
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    if (!_thing || !model)
        return {};
    // `turn` is applied to the model as it stands now, so thing and eye are compared as they will
    // be after it.
    const Matrix4 toWorld = turn * model->Transform().WorldMatrix(), toModel = glm::inverse(toWorld);
    const Box thing = BoundsOf(_thing->Bounds(), toWorld);
    const Vector3 half = thing.HalfSize(), inModel(toModel * Vector4(eye, 1));
    if (!glm::all(glm::lessThan(glm::abs(inModel), Body)) || !ModelView::Instance()->PlaceBeforeWhole())
        return {};
    if (const auto open = WayIntoAir(_thing->middle, toModel * Vector4(0, 0, 1, 0))) {
        const float air = thing.Center().z + *open;
        // Picking meets the model as it still stands, so the ray is turned back instead. It goes
        // from the eye away from the thing: if nothing is met before the air, the eye is already
        // in the open and the way comes out as 0.
        const Matrix4 now = glm::inverse(turn);
        const Ray back{now * Vector4(eye, 1), now * Vector4(0, 0, 1, 0)};
        if (air < eye.z || !Runtime::Current().Single<Picking>()->Cast(back, Picking::AllLayers, air - eye.z,
                                                                       &MeshRenderer::IsFaded))
            return {std::max(eye.z - std::max(air, thing.high.z), 0.0f), false};
    }
    // Some tissue stays before the thing, by its largest half size: 0.04 m leaves 0.01 m, 0.02 m
    // the least of 0.002 m, and 0.06 m or more the full 0.03 m.
    const float way =
        eye.z - thing.high.z - std::clamp(std::max({half.x, half.y, half.z}) - Most, Least, Most);
    return {std::max(way, 0.0f), way > 0};
}

bool ZoomController::ShowsWhole() const {
    constexpr float Nearly = 0.9f; // of the way there
    const float from = _thing ? _thing->camera.z : 0;
    return _whole && _by == By::Wheel &&
           Object().Get<CameraController>()->GetCurrentCameraPosition().z > glm::mix(from, _whole->z, Nearly);
}

bool ZoomController::IsWholeAtEnd() const {
    constexpr float Near = 0.01f;
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    return module && module->ModelMode() == ModelModes::Model && (_whole || !_thing) &&
           Object().Get<CameraController>()->GetCurrentCameraPosition().z > Furthermost() - Near;
}

/// The whole body is seen as large as at the start then. What is shown alone may get smaller.
float ZoomController::Furthermost() const {
    const float start = Object().Get<CameraController>()->_CameraStartPos().z;
    return _whole ? _whole->z : _thing ? Furthest : start;
}

void ZoomController::ForgetWay() {
    Stop();
    // The next way from the room is then only a new start and moves nothing by itself.
    _isInStep = false;
    _run = {};
}

void ZoomController::ForgetModel() {
    Stop();
    _nearest = NearestToBody;
    _timesAsFar = 1;
    _thing.reset();
    _whole.reset();
}

void ZoomController::Stop() {
    _glide.reset();
    _currentZoomVelocity = Vector3(0);
}

void ZoomController::Follow(float share, float distance) {
    constexpr float Least = 0.001f;
    FindWhole(By::Fingers);
    Stop();
    // Fingers have no steps, so their share serves as the count too. Stop has ended the glide
    // before, which is why nothing is left over.
    const float way = WayOf(share, share, std::max(distance, Least), 0);
    if (!std::exchange(_isInStep, true))
        Share(); // the others measure the way from here
    Advance(way);
    Share();
}

void ZoomController::Decelerate(float seconds) {
    constexpr float Slowest = 0.002f;
    if (!_glide)
        return;
    // All that is left of the way when it hardly moves any more, so that it is the same with long frames.
    const float left = std::exp(-Deceleration * seconds);
    const bool isOver = glm::length(_currentZoomVelocity) * left < Slowest;
    // Goes the way of this time, the integral of the falling speed, and so needs the velocity from
    // before it is reduced.
    Advance(_currentZoomVelocity.z * (isOver ? 1 : 1 - left) / Deceleration);
    _currentZoomVelocity *= left;
    if (isOver)
        Stop();
}

std::optional<Box> ZoomController::Thing() const {
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    return _thing && model ? std::optional(BoundsOf(_thing->Bounds(), model->Transform().WorldMatrix()))
                           : std::nullopt;
}

float ZoomController::DistanceTo(const Box& thing) const {
    constexpr float Least = 0.001f;
    return std::max(Object().Get<CameraController>()->GetCurrentCameraPosition().z - thing.Center().z, Least);
}

float ZoomController::Allowed(float way) const {
    constexpr float ShareOfSize = 0.6f, Most = 0.1f; // metres
    const std::optional<Box> thing = Thing();
    const Vector3 eye = Object().Get<CameraController>()->GetCurrentCameraPosition();
    // The bounds never exclude 0. With a nearest of 0.2 an eye at 0.5 may go -0.3, while one at
    // 0.1 may go no nearer but isn't pushed back either.
    if (!thing)
        return std::clamp(way, std::min(_nearest - eye.z, 0.0f), std::max(Furthermost() - eye.z, 0.0f));
    const Vector3 size = thing->Size(), forward = Line(-1);
    // Looks for obstacles only from behind what is unseen, or hidden tissue would stop the camera.
    // If nothing is met, the thing's own front counts.
    const float front = std::max(
        thing->high.z, SurfaceAhead(eye + UnseenBefore(eye).way * forward, forward).value_or(thing->high.z));
    // The gap grows with the thing up to a limit: 0.03 m for a size of 0.05 m, and 0.1 m for a
    // large one.
    const float nearest = front + std::min(ShareOfSize * std::max({size.x, size.y, size.z}), Most);
    return std::clamp(way, std::min(nearest - eye.z, 0.0f), std::max(Furthermost() - eye.z, 0.0f));
}

Vector3 ZoomController::Line(float way) const {
    const Vector3 eye = Object().Get<CameraController>()->GetCurrentCameraPosition();
    return _thing ? _thing->WayBack(eye, way, _by == By::Wheel ? _whole : std::nullopt) : Vector3(0, 0, way);
}

void ZoomController::Advance(float way) {
    const Handle<CameraController> camera = Object().Get<CameraController>();
    const float before = camera->GetCurrentCameraPosition().z;
    // Members go as far as the one who leads them: their model may still be on its way.
    const std::optional<Box> thing = Thing();
    // A camera that is already nearer than the limit may stay there.
    const float nearest = std::min(before, thing ? thing->Center().z : _nearest);
    const float allowed = std::clamp(before + way, nearest, Furthest) - before;
    _way += allowed;
    camera->Shift(Line(allowed));
    // Worked out after the shift, since the area is that in the moved camera's picture.
    if (_thing)
        Subject::Current()->area =
            ShowsWhole() ? std::nullopt : std::optional(_thing->Area(*camera->_CameraRef));
}
