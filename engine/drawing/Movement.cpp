/*
 * Reads movements from JSON and plays them on the objects below a component. `Read` lets through
 * only tracks that `Between` can look up without further checks. `SetMovement` finds each track's
 * object and keeps its place at rest; from then on each change of time goes through `SetTime` to
 * `Pose`, which works from that place and not from the previous pose, so errors don't add up.
 */
#include "engine/drawing/Movement.h"

#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/files/Json.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

/// So many numbers for each of at least two moments, or none at all.
bool IsWhole(const std::vector<float>& numbers, std::size_t count) {
    // With a count of 3, six numbers pass as two moments, while three or seven fail.
    return numbers.empty() ||
           (numbers.size() % count == 0 && numbers.size() >= 2 * count &&
            std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); }));
}

/// Where a time between 0 and 1 lies among a track's moments.
struct Between {
    const float *before, *after;
    float share;

    Between(const std::vector<float>& numbers, std::size_t count, double time) {
        // Five moments at time 0.6 give 2.4: moment 2, with a share of 0.4 towards moment 3. At
        // time 1 the limit keeps `first` at 3 with a share of 1, so that `after` stays within the
        // numbers. Fewer than two moments would make the subtraction wrap around.
        const double at = time * double(numbers.size() / count - 1);
        const std::size_t first = std::min(std::size_t(at), numbers.size() / count - 2);
        before = &numbers[first * count];
        after = before + count;
        share = float(at - double(first));
    }

    Vector3 Vector() const {
        return glm::mix(Vector3(before[0], before[1], before[2]), Vector3(after[0], after[1], after[2]),
                        share);
    }
    Quaternion Turn() const {
        // The numbers hold w last, but the constructor takes it first.
        return glm::slerp(glm::normalize(Quaternion(before[3], before[0], before[1], before[2])),
                          glm::normalize(Quaternion(after[3], after[0], after[1], after[2])), share);
    }
};

} // namespace

Result<MovementRef> Movement::Read(std::string_view text) {
    Result<Movement> movement = FromJson<Movement>(text);
    if (!movement)
        return Error(movement.Why());
    // Written as a negation so that NaN is refused too; `OnUpdate` divides by this.
    if (!(movement->seconds > 0) || !std::isfinite(movement->seconds))
        return Error("The movement takes no time");
    for (const MovementTrack& track : movement->tracks) {
        if (!IsWhole(track.positions, 3) || !IsWhole(track.rotations, 4) || !IsWhole(track.scales, 3))
            return Error("The movement of \"" + track.path + "\" isn't whole");
    }
    return std::make_shared<const Movement>(std::move(*movement));
}

void MovementPlayer::SetMovement(MovementRef movement) {
    // Must come before the new places are noted, or a pose of the old movement would be taken for
    // rest.
    for (const Moved& moved : _moved) {
        if (!moved.object)
            continue;
        moved.object->SetLocalPosition(moved.position);
        moved.object->SetLocalRotation(moved.rotation);
        moved.object->SetLocalScale(moved.scale);
    }
    _moved.clear();
    _movement = std::move(movement);
    _speed = 0;
    if (_movement) {
        for (const MovementTrack& track : _movement->tracks) {
            const Handle<Engine::Transform> object = Transform().Find(track.path);
            if (!object)
                Log::Error("A movement finds no \"" + track.path + "\"", this);
            // A track without an object still gets an entry, because `Pose` pairs entries and
            // tracks by index.
            _moved.push_back(
                object ? Moved{object, object->LocalPosition(), object->LocalScale(), object->LocalRotation()}
                       : Moved{});
        }
    }
    SetTime(0);
}

void MovementPlayer::SetSpeed(float speed) {
    _speed = speed;
    ResumeUpdates();
}

void MovementPlayer::SetTime(double time) {
    _time = time;
    Pose();
}

void MovementPlayer::OnUpdate(float seconds) {
    if (!_movement || _speed == 0)
        return Component::OnUpdate(seconds);
    // Half a second at speed 2 in a movement of 4 seconds adds 0.25.
    SetTime(_time + double(seconds * _speed / _movement->seconds));
}

void MovementPlayer::Pose() {
    // Whole times above 0 show the end, not the start: 2 becomes 1, while 1.5 becomes 0.5 and
    // -0.25 becomes 0.75.
    const double time = _time > 0 && _time == std::floor(_time) ? 1 : _time - std::floor(_time);
    for (std::size_t i = 0; i < _moved.size(); ++i) {
        const MovementTrack& track = _movement->tracks[i];
        const Moved& moved = _moved[i];
        if (!moved.object)
            continue;
        if (!track.positions.empty())
            moved.object->SetLocalPosition(moved.position + Between(track.positions, 3, time).Vector());
        if (!track.rotations.empty())
            moved.object->SetLocalRotation(moved.rotation * Between(track.rotations, 4, time).Turn());
        if (!track.scales.empty())
            moved.object->SetLocalScale(moved.scale * Between(track.scales, 3, time).Vector());
    }
    Scene().MarkVisibleChange();
}

} // namespace Engine
