#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/xr/TrackedHand.h"
#include "interaction/pointer/Hovering.h"
#include "interaction/pointer/IGrabbable.h"

/// Lets a `TrackedHand` on its object point at parts, select them with the trigger, and hold them as long as
/// that stays pulled.
class Vit_VRInteractorController : public Engine::Component, public Brantor::Manager {
public:
    RECORD(Vit_VRInteractorController)

    /// That which the user has now; null outside VR.
    static Engine::Handle<Vit_VRInteractorController> Of(Engine::HandSide side);

    bool _IsGrabbing() const { return _held && _held->_IsGrabed(); }
    void ForceGrabEnd();
    /// Until the trigger is let go. True when it is held then.
    bool Grab(Engine::Handle<IGrabbable> grabbable);
    /// Of the model and what lies on it. Null where a window is before that.
    Engine::Handle<Engine::SceneObject> Pointed() const;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnDisabled() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// This one is in use, and nothing keeps it from the model.
    bool CanInteract() const;
    void PullTrigger();
    void HoldTrigger();

    Engine::Handle<Engine::TrackedHand> _hand;
    Hovering _hovering;
    Engine::Handle<IGrabbable> _held;
    bool _isInitialized = false;
};
