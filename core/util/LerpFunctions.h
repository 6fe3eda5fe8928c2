#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/Transform.h"

/// Routines that bring something from where it is to where it shall be, in `duration` seconds; none at all
/// sets it at once. Places and vectors slow down towards the end, rotations and numbers go evenly.
class LerpFunctions {
public:
    static Engine::Routine LerpLocalPosition(Engine::Handle<Engine::Transform> transform,
                                             Engine::Vector3 targetPosition, float duration,
                                             Engine::Action<> oncomplete = {});
    static Engine::Routine LerpWorldPosition(Engine::Handle<Engine::Transform> transform,
                                             Engine::Vector3 targetPosition, float duration);
    static Engine::Routine LerpLocalRotation(Engine::Handle<Engine::Transform> transform,
                                             Engine::Quaternion targetRotation, float duration);
    static Engine::Routine LerpWorldRotation(Engine::Handle<Engine::Transform> transform,
                                             Engine::Quaternion targetRotation, float duration);
    static Engine::Routine LerpFloat(float startValue, float endValue, float duration,
                                     Engine::Action<float> actionOnFloatLerp,
                                     Engine::Action<> onCompleteLerp = {});
    static Engine::Routine LerpVector3(Engine::Vector3 startVector, Engine::Vector3 targetVector,
                                       float duration, Engine::Action<Engine::Vector3> actionOnVector3);
};
