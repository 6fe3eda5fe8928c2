#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/Transform.h"

/// Routines that bring something from where it is to where it shall be, in `duration` seconds; none at all
/// sets it at once. Places and vectors slow down towards the end, rotations and numbers go evenly.
///
/// A transform's place, rotation and scale are each moved by the last one who has set them: another such
/// routine, a hand, or whoever puts it somewhere at once. The routines before end there, without
/// `oncomplete`. `Gliding::End` has them arrive.
class LerpFunctions {
public:
    /// Which share of the way lies behind after a share of the time.
    using Pace = float (*)(float share);
    static float Slowing(float share) { return 1 - (share - 1) * (share - 1); }
    static float Even(float share) { return share; }

    static Engine::Routine LerpLocalPosition(Engine::Handle<Engine::Transform> transform,
                                             Engine::Vector3 targetPosition, float duration,
                                             Engine::Action<> oncomplete = {}, Pace pace = Slowing);
    static Engine::Routine LerpLocalRotation(Engine::Handle<Engine::Transform> transform,
                                             Engine::Quaternion targetRotation, float duration);
    static Engine::Routine LerpLocalScale(Engine::Handle<Engine::Transform> transform,
                                          Engine::Vector3 targetScale, float duration);
    // What it is in comes to rest first, and carries it along when that moves later.
    static Engine::Routine LerpWorldPosition(Engine::Handle<Engine::Transform> transform,
                                             Engine::Vector3 targetPosition, float duration,
                                             Engine::Action<> oncomplete = {}, Pace pace = Slowing);
    static Engine::Routine LerpWorldRotation(Engine::Handle<Engine::Transform> transform,
                                             Engine::Quaternion targetRotation, float duration);
    /// Turns it around a point in the world, which stays where it is. Slows down.
    static Engine::Routine LerpAround(Engine::Handle<Engine::Transform> transform, Engine::Vector3 middle,
                                      Engine::Quaternion targetRotation, float duration);

    static Engine::Routine LerpFloat(float startValue, float endValue, float duration,
                                     Engine::Action<float> actionOnFloatLerp,
                                     Engine::Action<> onCompleteLerp = {});
    static Engine::Routine LerpVector3(Engine::Vector3 startVector, Engine::Vector3 targetVector,
                                       float duration, Engine::Action<Engine::Vector3> actionOnVector3);
};
