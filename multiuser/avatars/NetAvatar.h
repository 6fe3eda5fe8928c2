#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

#include <string>
#include <vector>

/// Somebody else in a room of headsets. Its parts glide from each place that they are told to the next one.
class NetAvatar : public Engine::Component {
public:
    RECORD(NetAvatar)

    std::string AvatarID; // the head's model
    /// In the order in which their places come.
    std::vector<Engine::Handle<Engine::Transform>> AvatarObjects;

    /// Once shown again it begins where its user is then.
    void Show(bool visible);
    /// In the world.
    void SyncObjectMoveListener(std::vector<Engine::Vector3> positions,
                                std::vector<Engine::Quaternion> rotations, float duration);

protected:
    void OnUpdate(float seconds) override;

private:
    void ShowParts(bool areKnown);

    std::vector<Engine::Vector3> _startPos, TargetPos; // none before the first
    std::vector<Engine::Quaternion> _startRot, TargetRot;
    float OverTime = 0, _elapsed = 0;
};
