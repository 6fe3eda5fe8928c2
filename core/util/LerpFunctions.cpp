/*
 * Moves values frame by frame, with transforms taking a shared path and plain numbers or vectors a
 * simple loop. For a transform, `Move` or `LerpAround` builds a function that sets it to a share
 * of the way, and `Glide` calls that once per frame. `Glide` watches the transform's set counts to
 * notice other writers, and registers with `Gliding` so that others can make it arrive early.
 * World targets are turned into local ones before they join this path.
 */
#include "core/util/LerpFunctions.h"

#include "core/util/Gliding.h"
#include "engine/Runtime.h"

using namespace Engine;

namespace {

Vector3 Between(const Vector3& start, const Vector3& target, float share) {
    return start + (target - start) * share;
}

Quaternion Between(const Quaternion& start, const Quaternion& target, float share) {
    // A quaternion and its negative are the same rotation; a negative dot product means the blend
    // would go the long way.
    const Quaternion nearer = glm::dot(start, target) < 0 ? -target : target; // the shorter way round
    return glm::normalize(start * (1 - share) + nearer * share);
}

/// How often somebody has set what a routine changes.
using Count = int (*)(const TimesSet& timesSet);

/// What a routine changes of a transform.
template <class Value> struct Aspect {
    const Value& (Transform::*read)() const;
    void (Transform::*write)(const Value&);
    Count count;
};
constexpr Aspect<Vector3> Position{&Transform::LocalPosition, &Transform::SetLocalPosition,
                                   [](const TimesSet& set) -> int { return set.position; }};
constexpr Aspect<Quaternion> Rotation{&Transform::LocalRotation, &Transform::SetLocalRotation,
                                      [](const TimesSet& set) -> int { return set.rotation; }};
constexpr Aspect<Vector3> Scale{&Transform::LocalScale, &Transform::SetLocalScale,
                                [](const TimesSet& set) -> int { return set.scale; }};

/// `put` brings it to a share of its way, until somebody else sets what `count` looks at.
Routine Glide(Handle<Transform> transform, Action<float> put, Count count, float duration,
              LerpFunctions::Pace pace, Action<> onComplete = {}) {
    int own = count(transform->TimesSet());
    const auto isLost = [&] { return !transform || count(transform->TimesSet()) != own; };
    // The routine's own writes raise the count as well, so it is read again after each. If a step
    // takes it from 4 to 5, then 5 is expected next frame, and 6 means somebody else has set it.
    const auto goTo = [&](float share) {
        put(share);
        own = count(transform->TimesSet());
    };
    // Runs either through `Gliding` or at the end of the time. If the transform is gone or taken
    // over, neither the last step nor `onComplete` happens.
    const auto arrive = [&] {
        if (isLost())
            return;
        goTo(1);
        onComplete();
    };
    {
        // `arrive` refers to this routine's locals, so the registration is held only within this
        // block. It is gone before the last `arrive`, whose `onComplete` may itself end movements.
        const Gliding gliding(*transform, arrive);
        // A duration of 0 skips the loop, so nothing is divided by it and `arrive` sets the target
        // at once.
        for (float elapsed = 0; elapsed < duration; elapsed += Runtime::Current().FrameSeconds()) {
            goTo(pace(elapsed / duration));
            co_await NextFrame();
            if (isLost() || gliding.HasArrived())
                co_return;
        }
    }
    arrive();
}

template <class Value>
Routine Move(Handle<Transform> transform, Aspect<Value> aspect, Value target, float duration,
             LerpFunctions::Pace pace, Action<> onComplete = {}) {
    if (!transform)
        co_return;
    // The start is read once, when this routine begins to run. A share of 1 writes the target
    // itself, free of rounding from the blend.
    const auto put = [transform, aspect, target, start = ((*transform).*aspect.read)()](float share) {
        ((*transform).*aspect.write)(share < 1 ? Between(start, target, share) : target);
    };
    co_await Glide(transform, put, aspect.count, duration, pace, std::move(onComplete));
}

} // namespace

Routine LerpFunctions::LerpLocalPosition(Handle<Transform> transform, Vector3 targetPosition, float duration,
                                         Action<> oncomplete, Pace pace) {
    return Move(transform, Position, targetPosition, duration, pace, std::move(oncomplete));
}

Routine LerpFunctions::LerpLocalRotation(Handle<Transform> transform, Quaternion targetRotation,
                                         float duration) {
    return Move(transform, Rotation, targetRotation, duration, Even);
}

Routine LerpFunctions::LerpLocalScale(Handle<Transform> transform, Vector3 targetScale, float duration) {
    return Move(transform, Scale, targetScale, duration, Slowing);
}

Routine LerpFunctions::LerpWorldPosition(Handle<Transform> transform, Vector3 targetPosition, float duration,
                                         Action<> oncomplete, Pace pace) {
    if (transform && transform->Parent()) {
        // The parent must be at rest before the conversion, or the local target would be worked
        // out from a place it is about to leave.
        Gliding::End(*transform->Parent());
        targetPosition = transform->Parent()->PointToLocal(targetPosition);
    }
    co_await LerpLocalPosition(transform, targetPosition, duration, std::move(oncomplete), pace);
}

Routine LerpFunctions::LerpWorldRotation(Handle<Transform> transform, Quaternion targetRotation,
                                         float duration) {
    if (transform && transform->Parent()) {
        Gliding::End(*transform->Parent());
        // Takes the parent's turn out: with the parent at 30 degrees and a target of 90 about the
        // same axis, 60 remain.
        targetRotation = glm::inverse(transform->Parent()->Rotation()) * targetRotation;
    }
    co_await LerpLocalRotation(transform, targetRotation, duration);
}

Routine LerpFunctions::LerpAround(Handle<Transform> transform, Vector3 middle, Quaternion targetRotation,
                                  float duration) {
    if (!transform)
        co_return;
    const Quaternion start = transform->Rotation();
    // The arm from the middle is kept in the object's own frame, so turning it by the current
    // rotation gives the place. At share 0 this is the starting position.
    const auto put = [=, arm = glm::inverse(start) * (transform->Position() - middle)](float share) {
        const Quaternion rotation = glm::slerp(start, targetRotation, share);
        transform->SetRotation(rotation);
        transform->SetPosition(middle + rotation * arm);
    };
    // Both are written here, so a foreign change to either has to end the routine.
    const Count count = [](const TimesSet& set) { return set.position + set.rotation; };
    co_await Glide(transform, put, count, duration, Slowing);
}

Routine LerpFunctions::LerpFloat(float startValue, float endValue, float duration,
                                 Action<float> actionOnFloatLerp, Action<> onCompleteLerp) {
    // Doesn't register with `Gliding`, so `Gliding::EndAll` won't finish it. From 10 to 20 in 2
    // seconds, 0.5 seconds give 10 + 0.25 * 10 = 12.5.
    for (float elapsed = 0; elapsed < duration; elapsed += Runtime::Current().FrameSeconds()) {
        actionOnFloatLerp(startValue + elapsed / duration * (endValue - startValue));
        co_await NextFrame();
    }
    actionOnFloatLerp(endValue);
    onCompleteLerp();
}

Routine LerpFunctions::LerpVector3(Vector3 startVector, Vector3 targetVector, float duration,
                                   Action<Vector3> actionOnVector3) {
    for (float elapsed = 0; elapsed < duration; elapsed += Runtime::Current().FrameSeconds()) {
        // Half the time gives 1 - 0.5 * 0.5 = 0.75 of the way.
        actionOnVector3(Between(startVector, targetVector, Slowing(elapsed / duration)));
        co_await NextFrame();
    }
    actionOnVector3(targetVector);
}
