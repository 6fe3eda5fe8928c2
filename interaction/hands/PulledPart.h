#pragma once

#include "anatomy/PartState.h"
#include "engine/Routine.h"
#include "engine/Transform.h"

#include <string>

/// Lets a hand pull something out of the model. Let go near its place it glides back, elsewhere it stays.
class PulledPart {
public:
    /// It belongs below its present parent, and there to this place.
    void Initialize(Engine::Transform& part, const Engine::Vector3& position,
                    const Engine::Quaternion& rotation);
    /// From now on the others in the room see it move. The state remembers where it was left; there may be
    /// none.
    void Share(const std::string& id, Engine::Handle<Brantor::Anatomy::PartState> state);

    bool IsHeld() const { return bool(_hand); }
    void Take(Engine::Transform& hand);
    void LetGo();
    void GoHome();
    /// The others in the room see it go, too.
    void SendHome();
    /// Goes home or stays, by where it is. True for the first. In an enlarged model, what is near counts
    /// less.
    bool Settle(float enlarged = 1);

private:
    /// Among the others, which may be spread.
    Engine::Vector3 Home() const;

    Engine::Handle<Engine::Transform> _part, _parent, _hand;
    Engine::Vector3 _homePosition{0};
    Engine::Quaternion _homeRotation{1, 0, 0, 0};
    std::string _id; // empty: not shared
    Engine::Handle<Brantor::Anatomy::PartState> _state;
};
