#pragma once

#include "engine/Component.h"
#include "engine/input/Hand.h"
#include "engine/picking/MeshCollider.h"
#include "interaction/hands/CarriedByHand.h"

/// On the volume, in headsets: the trigger takes what it points at, the grip what cuts the volume, wherever
/// the hand points. So the volume moves while no tool is on, and else the plane or the box. Where it points
/// at nothing, the trigger takes what cuts, too; bare hands, whose fist moves the model, pinch for that.
class HandsOnVolume : public Engine::Component, public IGrabbable {
public:
    RECORD(HandsOnVolume)

    bool _IsGrabed() const override { return _held && _held->_IsGrabed(); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnUpdate(float seconds) override;
    void OnDisabled() override { OnGrabRelease(); }

private:
    void ShareVolume();
    void FollowGrips();
    void Grip(Engine::HandSide side);
    void Pinch(Engine::HandSide side);

    Engine::Handle<Engine::MeshCollider> _collider;
    Engine::Handle<CarriedByHand> _volume; // its holder
    Engine::Handle<CarriedByHand> _held;
};
