/*
 * Moves the parts of another user's avatar smoothly between the poses that arrive.
 * SyncObjectMoveListener records where the parts are and where they should go, and OnUpdate blends
 * between the two. An empty TargetPos means that no pose has come since the avatar was last shown
 * or hidden.
 */
#include "multiuser/avatars/NetAvatar.h"

#include "engine/SceneObject.h"

#include <algorithm>
#include <utility>

using namespace Engine;

void NetAvatar::Show(bool visible) {
    if (visible == Object().IsSwitchedOn())
        return;
    TargetPos.clear();
    ShowParts(false);
    Object().SetActive(visible);
}

void NetAvatar::ShowParts(bool areKnown) {
    for (const Handle<Engine::Transform>& part : AvatarObjects)
        part->Object().SetActive(areKnown);
}

void NetAvatar::SyncObjectMoveListener(std::vector<Vector3> positions, std::vector<Quaternion> rotations,
                                       float duration) {
    // OnUpdate indexes all lists by the number of parts, so other lengths are refused.
    if (positions.size() != AvatarObjects.size() || rotations.size() != AvatarObjects.size())
        return;
    if (positions == TargetPos && rotations == TargetRot)
        return; // somebody at rest, who is there or on the way
    const bool isFirst = TargetPos.empty();
    TargetPos = std::move(positions);
    TargetRot = std::move(rotations);
    _startPos.clear();
    _startRot.clear();
    // Starts from where the parts are now, so a glide that is cut short goes on without a jump.
    for (const Handle<Engine::Transform>& part : AvatarObjects) {
        _startPos.push_back(part->Position());
        _startRot.push_back(part->Rotation());
    }
    OverTime = isFirst ? 0 : duration;
    _elapsed = 0;
    if (isFirst)
        ShowParts(true);
}

void NetAvatar::OnUpdate(float seconds) {
    // Must be greater, not equal: the first pose has a duration of 0 and still needs one update to
    // be set.
    if (TargetPos.empty() || _elapsed > OverTime)
        return;
    _elapsed += seconds;
    const float done = _elapsed < OverTime ? _elapsed / OverTime : 1;
    for (std::size_t i = 0; i < AvatarObjects.size(); ++i) {
        // A quaternion and its negative are the same rotation; the nearer one avoids the long way
        // round.
        const Quaternion nearer = glm::dot(_startRot[i], TargetRot[i]) < 0 ? -TargetRot[i] : TargetRot[i];
        AvatarObjects[i]->SetPosition(glm::mix(_startPos[i], TargetPos[i], done));
        AvatarObjects[i]->SetRotation(glm::normalize(_startRot[i] * (1 - done) + nearer * done));
    }
}
