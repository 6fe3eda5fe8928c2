#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"
#include "interaction/camera/ModelHolderNonVRTransformValues.h"

/// On the model's holder: where that stands, and how it follows the others in a room. The user's own way to
/// move it depends on the device.
class ModelTransformInteractionController : public Engine::Component {
public:
    /// At rest.
    ModelHolderNonVRTransformValues GetModelHolderTransformValues() const;
    void ResetModelHolderTransformValues() { SetModelHolderTransformValues({}); }
    void SetModelHolderTransformValues(const ModelHolderNonVRTransformValues& values);

    void SmoothMoveObject(Engine::Vector3 targetPosition, float duration);
    void SmoothRotObject(Engine::Quaternion targetRotation, float duration);

protected:
    ~ModelTransformInteractionController() override = default;

    /// From here on the model's pose changes as the room says.
    void FollowRoom();
};
