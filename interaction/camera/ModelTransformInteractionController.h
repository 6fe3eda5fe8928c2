#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"
#include "interaction/camera/ModelHolderNonVRTransformValues.h"

#include <cstdint>
#include <optional>

namespace Wire {
struct Player;
}

/// On the model's holder: where that stands, and how it follows the others in a room. The user's own way to
/// move it depends on the device.
class ModelTransformInteractionController : public Engine::Component {
public:
    /// At rest.
    ModelHolderNonVRTransformValues GetModelHolderTransformValues() const;
    void ResetModelHolderTransformValues() { SetModelHolderTransformValues({}); }
    void SetModelHolderTransformValues(const ModelHolderNonVRTransformValues& values);
    /// Or where its turn leads.
    Engine::Vector3 PlaceAfterTurn() const { return _turn.HasEnded() ? Transform().Position() : _turnsTo; }

    void SmoothMoveObject(Engine::Vector3 targetPosition, float duration);
    void SmoothRotObject(Engine::Quaternion targetRotation, float duration);
    /// Around a point in the world, which stays where it is. The others in the room learn where that leads.
    void SmoothTurnAround(Engine::Vector3 middle, Engine::Quaternion targetRotation, float duration);

    /// How far this screen has the model from where desktops have it: rooms tell places as these have them.
    void StandBesideDesktops(const Engine::Vector3& way) { _fromDesktops = way; }
    Engine::Vector3 PlaceInRoom(const Engine::Vector3& place) const { return place - _fromDesktops; }
    Engine::Vector3 PlaceHere(const Engine::Vector3& placeInRoom) const {
        return placeInRoom + _fromDesktops;
    }

protected:
    ~ModelTransformInteractionController() override = default;

    /// From here on the model's pose changes as the room says.
    void FollowRoom();
    /// Of the model, in this screen's world.
    void SharePlace(const Engine::Vector3& place) const;
    /// What the others haven't seen yet of how the user moves it.
    virtual void ShareRest() = 0;
    /// As it stands here.
    virtual void TellPose(const Wire::Player& to) const;

private:
    /// In place of a turn around a point, of which either may go on.
    void GlideTo(const std::optional<Engine::Vector3>& place,
                 const std::optional<Engine::Quaternion>& rotation, float duration);

    Engine::Running _turn; // around a point
    Engine::Vector3 _turnsTo{0};
    Engine::Quaternion _turnsInto{1, 0, 0, 0};
    double _turnedByOthers = -1; // when
    Engine::Vector3 _fromDesktops{0};
};
