#pragma once

#include "interaction/camera/ModelTransformInteractionController.h"
#include "interaction/pointer/ModelLock.h"
#include "interaction/pointer/ModelPointer.h"

/// Turns and moves the model on a flat screen: around which point, and what the others in a room see of it.
class ModelTransformInteractionControllerNonVrBase : public ModelTransformInteractionController {
public:
    /// That of the open module; null in VR and while none is open.
    static Engine::Handle<ModelTransformInteractionControllerNonVrBase> Current();

    // What follows from the locks that are held.
    static bool _CanRotate() { return !ModelLock::IsLocked(ModelControl::Turn); }
    static bool _CanMove() { return !ModelLock::IsLocked(ModelControl::Move); }
    /// For a volume, which stands close to the camera: it always turns around its own middle, and this
    /// direction in it stays up.
    void TurnInPlace(const Engine::Vector3& up);
    /// Whose up axis the model turns around; none: its own.
    Engine::Handle<Engine::Transform> _transformToRotateAround;
    /// In the world. It belongs to the model and moves with it.
    Engine::Vector3 positionToRotateAround() const { return Transform().PointToWorld(_middle); }
    void SetPositionToRotateAround(const Engine::Vector3& place) {
        _middle = Transform().PointToLocal(place);
    }

    /// Null keeps the point.
    void SetTargetPosition(Engine::Handle<Engine::Transform> target);
    void ResetTargetPosition() { SetTargetPosition(Transform()); }
    void SetTransformToRotateAround(Engine::Handle<Engine::Transform> target);

    /// What the pointer meets of the model, or beside that a point as far away as its middle.
    Engine::Vector3 PointUnder(const ModelPointer& pointer) const;

protected:
    ~ModelTransformInteractionControllerNonVrBase() override = default;

    /// In degrees: around the turning axis, then around the world's x axis.
    void Turn(float aroundUp, float aroundRight);
    /// In pixels, times the strength that the settings give.
    void Move(const Engine::Vector2& way);
    /// Brings a point of the model, in its own space, under the pointer, no nearer to the camera and no
    /// further away. False when it is there.
    bool Bring(const Engine::Vector3& point, const ModelPointer& pointer);
    // What the others haven't seen yet, if there is any.
    void ShareMove();
    void ShareTurn();
    void ShareRest() override { ShareTurn(); }
    void BecomeCurrent();
    /// From here on the model's pose and the camera's distance change as the room says.
    void FollowRoom();

    bool NullTarget = false; // the last target was none
    int netcounter = 0;      // steps that the others in the room haven't seen

private:
    Engine::Vector3 _middle{0}; // of turns, in the model's space
    Engine::Vector3 _up{0, 1, 0};
    bool _turnsInPlace = false;
    bool _hasMoved = false, _hasTurned = false; // since that was shared
};
