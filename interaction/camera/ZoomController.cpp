#include "interaction/camera/ZoomController.h"

#include "core/settings/ZelqSettingsManager.h"
#include "engine/SceneObject.h"
#include "engine/Transform.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

using namespace Engine;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

constexpr float Deceleration = 5.45f;
constexpr float Furthest = 6;
constexpr float MostBeyond = 2; // about as much as there is between a thing's first size and its largest

/// How far along the world's z axis a surface lies on the camera's way. One sees through glass.
std::optional<float> SurfaceAhead(const Vector3& eye) {
    constexpr float Behind = 1e-4f;
    const Handle<Picking> picking = Runtime::Current().Single<Picking>();
    Ray way{eye, {0, 0, -1}};
    while (const std::optional<PickHit> hit = picking->Cast(way)) {
        const Handle<MeshRenderer> surface = hit->collider->Object().Get<MeshRenderer>();
        if (!surface || !surface->IsFaded())
            return hit->point.z;
        way.origin = hit->point + way.direction * Behind;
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
    if (way) {
        const float wayHere = *way * _timesAsFar;
        if (std::exchange(_isInStep, true))
            Advance(wayHere - _way);
        _way = wayHere;
    }
    Glide(ZoomVelocity * _timesAsFar);
}

void ZoomController::Glide(const Vector3& velocity) {
    _currentZoomVelocity = velocity;
    _glide.emplace(Transform(), [this] { Decelerate(std::numeric_limits<float>::infinity()); });
    ResumeUpdates();
}

void ZoomController::Zoom(const Vector3& velocity) {
    Vector3 wanted = velocity;
    if (const std::optional<Box> thing = Thing()) {
        // Each step changes its size by the same share, so as many lead back.
        const float distance = DistanceTo(*thing),
                    share = std::copysign(glm::length(velocity), velocity.z) / Deceleration / distance,
                    left = _currentZoomVelocity.z / Deceleration; // of the last step's way
        const float way = left + (distance + left) * std::expm1(LeadBack(share)), allowed = Allowed(way);
        _shareBeyond = std::clamp(_shareBeyond + std::log((distance + way) / (distance + allowed)),
                                  -MostBeyond, MostBeyond);
        wanted = {0, 0, allowed * Deceleration};
    }
    Glide(wanted);
    _isInStep = true; // the others go by this one's way
    Share();
}

/// Steps beyond a limit count, too: half of each step back makes up for them, so that it is seen at once.
float ZoomController::LeadBack(float share) {
    if (share * _shareBeyond >= 0)
        return share;
    const float madeUp = std::copysign(std::min(std::abs(share) / 2, std::abs(_shareBeyond)), share);
    _shareBeyond += madeUp;
    return share - madeUp;
}

void ZoomController::Share() const { ShareAction(RoomActions::Zoom, ZoomVelocity(), Way()); }

void ZoomController::LookFrom(float nearest, float strength) {
    _nearest = nearest;
    _ZoomStrength = strength;
}

void ZoomController::LookAt(const std::optional<Box>& thing) {
    _thing = thing;
    _shareBeyond = 0;
}

void ZoomController::ForgetWay() {
    Stop();
    _isInStep = false;
    _shareBeyond = 0;
}

void ZoomController::ForgetModel() {
    Stop();
    _nearest = NearestToBody;
    _timesAsFar = 1;
    _thing.reset();
}

void ZoomController::Stop() {
    _glide.reset();
    _currentZoomVelocity = Vector3(0);
}

void ZoomController::Follow(float way) {
    Stop();
    if (!std::exchange(_isInStep, true))
        Share(); // the others measure the way from here
    Advance(Allowed(way));
    Share();
}

void ZoomController::Decelerate(float seconds) {
    constexpr float Slowest = 0.002f;
    if (!_glide)
        return;
    // All that is left of the way when it hardly moves any more, so that it is the same with long frames.
    const float left = std::exp(-Deceleration * seconds);
    const bool isOver = glm::length(_currentZoomVelocity) * left < Slowest;
    Advance(_currentZoomVelocity.z * (isOver ? 1 : 1 - left) / Deceleration);
    _currentZoomVelocity *= left;
    if (isOver)
        Stop();
}

std::optional<Box> ZoomController::Thing() const {
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    return _thing && model ? std::optional(BoundsOf(*_thing, model->Transform().WorldMatrix()))
                           : std::nullopt;
}

float ZoomController::DistanceTo(const Box& thing) const {
    constexpr float Least = 0.001f;
    return std::max(Object().Get<CameraController>()->GetCurrentCameraPosition().z - thing.Center().z, Least);
}

float ZoomController::Allowed(float way) const {
    constexpr float ShareOfSize = 0.6f, Most = 0.1f; // metres
    const std::optional<Box> thing = Thing();
    if (!thing)
        return way;
    const Vector3 eye = Object().Get<CameraController>()->GetCurrentCameraPosition(), size = thing->Size();
    const float front = std::max(thing->high.z, SurfaceAhead(eye).value_or(thing->high.z));
    const float nearest = front + std::min(ShareOfSize * std::max({size.x, size.y, size.z}), Most);
    return std::clamp(way, std::min(nearest - eye.z, 0.0f), std::max(Furthest - eye.z, 0.0f));
}

void ZoomController::Advance(float way) {
    const Handle<CameraController> camera = Object().Get<CameraController>();
    const float before = camera->GetCurrentCameraPosition().z;
    // Members go as far as the one who leads them: their model may still be on its way.
    const std::optional<Box> thing = Thing();
    const float nearest = std::min(before, thing ? thing->Center().z : _nearest);
    const float allowed = std::clamp(before + way, nearest, Furthest) - before;
    _way += allowed;
    camera->Shift({0, 0, allowed});
}
