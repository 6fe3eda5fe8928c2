#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "interaction/pointer/IGrabbable.h"

/// What a hand can carry through the room, as if it were fixed to it. Others in a room may carry it, too.
class CarriedByHand : public Engine::Component, public IGrabbable {
public:
    RECORD(CarriedByHand, _pause)

    /// Now and then while the user carries it, and once when it is let go.
    Engine::Event<> OnMoved;
    /// In seconds, between two of these.
    void SetPause(float pause) { _pause = pause; }

    bool _IsGrabed() const override { return bool(_hand); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;
    // Somebody else has brought it there, in the world or in what it belongs to. The user's own hand goes
    // first.
    void GlideTo(const Engine::Vector3& position, const Engine::Quaternion& rotation);
    void GlideWithin(const Engine::Vector3& position, const Engine::Quaternion& rotation);

protected:
    void OnUpdate(float seconds) override;
    void OnDisabled() override { OnGrabRelease(); }

private:
    bool MayGlide() const { return !_hand && IsActive(); }

    Engine::Handle<Engine::Transform> _hand;
    Engine::Vector3 _position{0}; // on the hand
    Engine::Quaternion _rotation{1, 0, 0, 0};
    float _pause = 0.2f, _sinceMoved = 0;
};
