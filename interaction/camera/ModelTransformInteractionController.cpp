/*
 * Moves the model's holder at once or in glides, and keeps its pose in step with the others in a
 * room. A turn around a point runs as one routine whose goal is remembered, so that later requests
 * can be checked against it; other changes glide place and rotation separately. Incoming actions
 * end in the same smooth methods, or in a stored view if they concern a model that isn't shown.
 * Places are converted on their way to and from the room, while rotations go as they are.
 */
#include "interaction/camera/ModelTransformInteractionController.h"

#include "anatomy/AnatomyModule.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Cause.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartInSight.h"
#include "multiuser/bus/RoomActions.h"

#include <cmath>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::KeptView;
using Brantor::Anatomy::ModelModes;
using Brantor::Anatomy::ModelView;

ModelHolderNonVRTransformValues ModelTransformInteractionController::GetModelHolderTransformValues() const {
    // Brings running glides to their end first, so asking for the pose may itself move the model.
    Gliding::End(Transform());
    return {Transform().Position(), Transform().Rotation(), Transform().LocalScale()};
}

void ModelTransformInteractionController::SetModelHolderTransformValues(
    const ModelHolderNonVRTransformValues& values) {
    // In AR a reset has no effect either, as it comes through here.
    if (ArManager::s_IsArEnabled()) // it stands in the user's room
        return;
    Transform().SetPosition(values._Position);
    Transform().SetRotation(values._Rotation);
    Transform().SetLocalScale(values._Scale);
}

void ModelTransformInteractionController::SmoothTurnAround(Vector3 middle, Quaternion targetRotation,
                                                           float duration) {
    Engine::Transform& model = Transform();
    if (_turn.HasEnded())
        Gliding::End(model); // an earlier turn goes around the same point
    // The rotation that leads from the present pose to the target; applied to the arm from the
    // middle, it gives the final place. With the middle at (1, 0, 0), the model at (3, 0, 0) and a
    // quarter turn around y, the arm (2, 0, 0) becomes (0, 0, -2) and the model ends at (1, 0,
    // -2).
    const Quaternion turn = targetRotation * glm::inverse(model.Rotation());
    _turnsInto = targetRotation;
    _turnsTo = middle + turn * (model.Position() - middle);
    _turn = Scene().Routines().Start(LerpFunctions::LerpAround(model, middle, targetRotation, duration));
    // The rotation has to go out before the place: receivers note when it came, and so recognise
    // the place as part of the turn.
    ShareAction(RoomActions::BodyRotation, _turnsInto, ModelView::ShownModel());
    SharePlace(_turnsTo);
}

void ModelTransformInteractionController::SharePlace(const Vector3& place) const {
    ShareAction(RoomActions::BodyPosition, PlaceInRoom(place), ModelView::ShownModel(),
                ModelView::ShownMiddle());
}

void ModelTransformInteractionController::SmoothMoveObject(Vector3 targetPosition, float duration) {
    // A different place breaks off the turn, but its rotation is still carried to the end by a
    // glide of its own.
    const bool isTurning = !_turn.HasEnded();
    if (isTurning && AlmostEqual(targetPosition, _turnsTo))
        return; // on its way there, in a better line
    GlideTo(targetPosition, isTurning ? std::optional(_turnsInto) : std::nullopt, duration);
}

void ModelTransformInteractionController::SmoothRotObject(Quaternion targetRotation, float duration) {
    const bool isTurning = !_turn.HasEnded();
    // A quaternion and its negative are the same rotation, hence the absolute value. The limit
    // lets pass a difference of about half a degree.
    if (isTurning && std::abs(glm::dot(targetRotation, _turnsInto)) > 0.99999f)
        return;
    GlideTo(isTurning ? std::optional(_turnsTo) : std::nullopt, targetRotation, duration);
}

void ModelTransformInteractionController::GlideTo(const std::optional<Vector3>& place,
                                                  const std::optional<Quaternion>& rotation, float duration) {
    // Stopped first, or the turn would go on writing to the same transform as the glides. What is
    // left empty gets no new glide.
    _turn.Stop();
    Scheduler& routines = Scene().Routines(); // also while it is hidden
    if (place)
        routines.Start(
            LerpFunctions::LerpWorldPosition(Transform(), *place, duration, {}, LerpFunctions::Even));
    if (rotation)
        routines.Start(LerpFunctions::LerpWorldRotation(Transform(), *rotation, duration));
}

void ModelTransformInteractionController::TellPose(const Wire::Player& to) const {
    // Reading the pose ends the glides, so the player is told where the model comes to rest and
    // not a point on the way.
    const ModelHolderNonVRTransformValues now = GetModelHolderTransformValues();
    SendActionTo(&to, RoomActions::BodyPosition, PlaceInRoom(now._Position), ModelView::ShownModel(), {});
    SendActionTo(&to, RoomActions::BodyRotation, now._Rotation, ModelView::ShownModel());
}

void ModelTransformInteractionController::FollowRoom() {
    constexpr float Duration = 0.3f;
    constexpr double Together = 0.1; // seconds: a turn tells its rotation first, then the place
    // Whoever was just turning it has it elsewhere than all others.
    NetworkManager::Instance()->OnActingEnded.Add(*this, [this](const Player& player) {
        // One member of the room answers, so the player doesn't get the pose from everybody.
        if (NetworkManager::State().isTrueMaster)
            TellPose(player);
    });
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance()) {
        // Steps not yet shared go out while the old mode still holds, as they belong to its model.
        module->OnModeLeaves.Add(*this, [this](ModelModes) {
            const Cause::Scope byHand(nullptr); // whoever has chosen another one
            ShareRest();
        });
    }
    FollowAction(*this, RoomActions::BodyPosition,
                 [this](const Vector3& position, const auto& model, const auto& middle) {
                     // The model meant may not be the one shown; then its stored pose changes and
                     // the one on screen stays put.
                     if (KeptView* away = ModelView::Away(model)) {
                         away->model._Position = PlaceHere(position);
                         return;
                     }
                     ModelView::MeanWhole();
                     const std::optional<Vector3> other =
                         middle ? ModelView::PlaceUnlessAbout(*middle) : std::nullopt;
                     SmoothMoveObject(other.value_or(PlaceHere(position)), Duration);
                     // A place that comes 0.03 seconds after a rotation belongs to that turn and
                     // isn't told as a move; one that comes after half a second is. The initial -1
                     // lets a place count that no rotation preceded.
                     if (Runtime::Current().Time() - _turnedByOthers > Together)
                         PartInSight::Tell(PartInSight::MovedBy::Others);
                 });
    FollowAction(*this, RoomActions::BodyRotation, [this](const Quaternion& rotation, const auto& model) {
        if (KeptView* away = ModelView::Away(model)) {
            away->model._Rotation = rotation;
            return;
        }
        ModelView::MeanWhole();
        SmoothRotObject(rotation, Duration);
        // Read by the handler for places, to tell a turn from a move.
        _turnedByOthers = Runtime::Current().Time();
    });
}
