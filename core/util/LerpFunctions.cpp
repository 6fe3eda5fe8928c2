#include "core/util/LerpFunctions.h"

#include "core/util/Gliding.h"
#include "engine/Runtime.h"

using namespace Engine;

namespace {

Vector3 Between(const Vector3& start, const Vector3& target, float share) {
    return start + (target - start) * share;
}

Quaternion Between(const Quaternion& start, const Quaternion& target, float share) {
    const Quaternion nearer = glm::dot(start, target) < 0 ? -target : target; // the shorter way round
    return glm::normalize(start * (1 - share) + nearer * share);
}

/// What a routine changes of a transform.
template <class Value> struct Aspect {
    const Value& (Transform::*read)() const;
    void (Transform::*write)(const Value&);
    std::uint16_t TimesSet::* timesSet;
};
constexpr Aspect<Vector3> Position{&Transform::LocalPosition, &Transform::SetLocalPosition,
                                   &TimesSet::position};
constexpr Aspect<Quaternion> Rotation{&Transform::LocalRotation, &Transform::SetLocalRotation,
                                      &TimesSet::rotation};
constexpr Aspect<Vector3> Scale{&Transform::LocalScale, &Transform::SetLocalScale, &TimesSet::scale};

/// Sets one aspect, until somebody else does.
template <class Value> class Hold {
public:
    Hold(Handle<Transform> transform, Aspect<Value> aspect)
        : _transform(transform), _aspect(aspect), _timesSet(Count()) {}

    bool IsLost() const { return !_transform || Count() != _timesSet; }
    void Set(const Value& value) {
        ((*_transform).*_aspect.write)(value);
        _timesSet = Count();
    }

private:
    std::uint16_t Count() const { return _transform->TimesSet().*_aspect.timesSet; }

    Handle<Transform> _transform;
    Aspect<Value> _aspect;
    std::uint16_t _timesSet; // with its own last one
};

template <class Value>
Routine Move(Handle<Transform> transform, Aspect<Value> aspect, Value target, float duration,
             LerpFunctions::Pace pace, Action<> onComplete = {}) {
    if (!transform)
        co_return;
    const Value start = ((*transform).*aspect.read)();
    Hold<Value> hold(transform, aspect);
    const auto arrive = [&hold, &target, &onComplete] {
        if (hold.IsLost())
            return;
        hold.Set(target);
        onComplete();
    };
    {
        const Gliding gliding(*transform, arrive);
        for (float elapsed = 0; elapsed < duration; elapsed += Runtime::Current().FrameSeconds()) {
            hold.Set(Between(start, target, pace(elapsed / duration)));
            co_await NextFrame();
            if (hold.IsLost() || gliding.HasArrived())
                co_return;
        }
    }
    arrive();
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
        Gliding::End(*transform->Parent());
        targetPosition = transform->Parent()->PointToLocal(targetPosition);
    }
    co_await LerpLocalPosition(transform, targetPosition, duration, std::move(oncomplete), pace);
}

Routine LerpFunctions::LerpWorldRotation(Handle<Transform> transform, Quaternion targetRotation,
                                         float duration) {
    if (transform && transform->Parent()) {
        Gliding::End(*transform->Parent());
        targetRotation = glm::inverse(transform->Parent()->Rotation()) * targetRotation;
    }
    co_await LerpLocalRotation(transform, targetRotation, duration);
}

Routine LerpFunctions::LerpFloat(float startValue, float endValue, float duration,
                                 Action<float> actionOnFloatLerp, Action<> onCompleteLerp) {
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
        actionOnVector3(Between(startVector, targetVector, Slowing(elapsed / duration)));
        co_await NextFrame();
    }
    actionOnVector3(targetVector);
}
