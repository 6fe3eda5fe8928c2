/*
 * Changes the model's pose at once for the controls of a flat screen and notes what the room has
 * yet to learn. The point to turn around is kept in the model's space, so it follows each move
 * without being updated. Turning and moving set flags, and sharing clears them and sends the pose
 * at rest; deriving classes decide how often that happens. The controller in use is registered
 * with the runtime, and registering another replaces it.
 */
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"

#include "core/util/Gliding.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/ZoomController.h"
#include "multiuser/bus/RoomActions.h"

#include <utility>

using namespace Engine;
using Brantor::Anatomy::KeptView;
using Brantor::Anatomy::ModelView;

namespace {

// One for the whole runtime, shared by the controllers of all modules.
struct InUse : Tracked {
    Handle<ModelTransformInteractionControllerNonVrBase> controller;
};

/// Of what one sees of it: a part's own place may lie beside that.
Vector3 MiddleOf(const Engine::Transform& thing) {
    const Box seen = BoundsOf(thing.Object());
    // Something without a visible extent is represented by its own place.
    return seen.IsEmpty() ? thing.Position() : seen.Center();
}

/// Under the pointer, as far along the camera's view as the point.
Vector3 AsFarAs(const Vector3& point, const ModelPointer& pointer) {
    const Vector3 view =
        CameraController::s_Instance()->_CameraRef->Transform().Rotation() * Vector3(0, 0, 1);
    const Ray ray = pointer.Ray();
    // Meets the plane through the point that faces the camera. From the origin with the view (0,
    // 0, 1), a point at (1, 0, 4) and the direction (0.6, 0, 0.8) give a length of 4 / 0.8 = 5 and
    // so the place (3, 0, 4). The sign of the view cancels out.
    return ray.origin + ray.direction * (glm::dot(point - ray.origin, view) / glm::dot(ray.direction, view));
}

} // namespace

Handle<ModelTransformInteractionControllerNonVrBase> ModelTransformInteractionControllerNonVrBase::Current() {
    return Runtime::Current().Single<InUse>()->controller;
}

void ModelTransformInteractionControllerNonVrBase::BecomeCurrent() {
    Runtime::Current().Single<InUse>()->controller = this;
    PartInSight::Forget(); // how others had moved the last module's model
}

void ModelTransformInteractionControllerNonVrBase::SetTargetPosition(Handle<Engine::Transform> target) {
    // Noted even though the point stays, since deriving classes may turn with another strength
    // then.
    NullTarget = !target;
    if (target)
        SetPositionToRotateAround(MiddleOf(*target));
}

void ModelTransformInteractionControllerNonVrBase::SetTransformToRotateAround(
    Handle<Engine::Transform> target) {
    // Null returns to the model's own up axis, but leaves the point of the last target.
    _transformToRotateAround = target;
    if (target)
        SetPositionToRotateAround(MiddleOf(*target));
}

void ModelTransformInteractionControllerNonVrBase::TurnInPlace(const Vector3& up) {
    // Stays set for as long as this controller exists.
    _turnsInPlace = true;
    _up = up;
}

void ModelTransformInteractionControllerNonVrBase::Move(const Vector2& way) {
    constexpr float StrengthForVolumes = 0.1f;
    if (way == Vector2(0))
        return;
    ModelView::MeanWhole();
    // A volume moves by a fixed measure: 10 to the right are 1 unit along the world's x axis.
    // Elsewhere the zoom decides how far a pixel leads.
    const float strength = _turnsInPlace ? StrengthForVolumes : ZoomController::s_ZoomMultiplier();
    Transform().SetPosition(Transform().Position() + Vector3(way, 0) * strength);
    _hasMoved = true;
    PartInSight::Tell(PartInSight::MovedBy::User);
}

Vector3 ModelTransformInteractionControllerNonVrBase::PointUnder(const ModelPointer& pointer) const {
    if (const std::optional<PickHit> hit = pointer.Hit())
        return hit->point;
    // Beside the model there is no hit, so the depth of the point it turns around has to do.
    return AsFarAs(_turnsInPlace ? Transform().Position() : positionToRotateAround(), pointer);
}

bool ModelTransformInteractionControllerNonVrBase::Bring(const Vector3& point, const ModelPointer& pointer) {
    constexpr float Near = 1e-5f;
    // Both places lie in one plane across the view, so the distance in depth stays the same.
    const Vector3 place = Transform().PointToWorld(point), way = AsFarAs(place, pointer) - place;
    // Keeps resting fingers from marking the model as moved and sending steps to the room.
    if (glm::length(way) < Near)
        return false;
    ModelView::MeanWhole();
    Transform().SetPosition(Transform().Position() + way);
    _hasMoved = true;
    PartInSight::Tell(PartInSight::MovedBy::User);
    return true;
}

void ModelTransformInteractionControllerNonVrBase::Turn(float aroundUp, float aroundRight) {
    if (aroundUp == 0 && aroundRight == 0)
        return;
    ModelView::MeanWhole();
    Engine::Transform& axis = _transformToRotateAround ? *_transformToRotateAround : Transform();
    // Worked out once, before the pose changes, so both turns go around exactly the same point.
    const Vector3 middle = _turnsInPlace ? Transform().Position() : positionToRotateAround();
    const auto turnBy = [&](float degrees, const Vector3& around) {
        const Quaternion turn = glm::angleAxis(glm::radians(degrees), glm::normalize(around));
        // Place and rotation must change together, or the middle would drift away from the point
        // that stays fixed. Normalizing keeps rounding errors from adding up over many small
        // turns.
        const Vector3 arm = Transform().Position() - middle;
        Transform().SetPosition(middle + turn * arm);
        Transform().SetRotation(glm::normalize(turn * Transform().Rotation()));
    };
    // The up axis is read before the second turn tilts the model.
    turnBy(aroundUp, axis.Rotation() * _up);
    turnBy(aroundRight, {1, 0, 0});
    _hasTurned = true;
    // A volume turns around its own place, so only its rotation is new to the room.
    if (_turnsInPlace)
        return;
    _hasMoved = true; // around something else
    PartInSight::TellTurn();
}

/// Where it comes to rest, if somebody else has just moved it, too.
void ModelTransformInteractionControllerNonVrBase::ShareMove() {
    // Clears the flag as it reads it, so calling this twice sends the place once.
    if (!std::exchange(_hasMoved, false))
        return;
    Gliding::End(Transform());
    SharePlace(Transform().Position());
}

void ModelTransformInteractionControllerNonVrBase::ShareTurn() {
    // The rotation goes first, as receivers expect of a turn. If there was just a move, the place
    // alone is sent.
    if (std::exchange(_hasTurned, false)) {
        Gliding::End(Transform());
        ShareAction(RoomActions::BodyRotation, Transform().Rotation(), ModelView::ShownModel());
    }
    ShareMove();
}

void ModelTransformInteractionControllerNonVrBase::FollowRoom() {
    // The base's method isn't virtual and is hidden by this one, so it has to be called by name.
    ModelTransformInteractionController::FollowRoom();
    FollowAction(*this, RoomActions::Zoom, [](const Vector3& velocity, const auto& way, const auto& model) {
        const auto zoom = ZoomController::Current();
        // Zooming in on a model that isn't shown changes its stored view; without a zoom
        // controller, the action for a shown one is dropped.
        if (KeptView* away = ModelView::Away(model))
            away->Zoom(velocity, way);
        else if (zoom)
            zoom->ZoomListener(velocity, way);
    });
}
