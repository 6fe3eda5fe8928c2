#pragma once

#include "engine/Handle.h"
#include "engine/Routine.h"

#include <vector>

namespace Engine {

class Scene;
class SceneObject;
class Transform;

/// What a scene object can do. Its life: created, enabled, started, updated every frame, disabled, destroyed.
class Component : public Tracked {
public:
    SceneObject& Object() const;
    Engine::Transform& Transform() const;
    Engine::Scene& Scene() const;

    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    /// Enabled, and its object and all above it active.
    bool IsActive() const;
    /// Takes only this component away from its object.
    void Destroy();

    /// The routine ends with this component, also when the object becomes inactive. Only an active object's
    /// component can start one.
    Running Start(Routine routine);
    void StopRoutines();

protected:
    /// Inside `Instantiate` or `Add`, for inactive objects too. Siblings and children exist already.
    virtual void OnCreated() {}
    /// As soon as the object and all above it are active; again after each `OnDisabled`.
    virtual void OnEnabled() {}
    /// Once, right before the first update.
    virtual void OnStarted() {}
    virtual void OnUpdate(float seconds);
    /// After all updates and routines, right before drawing.
    virtual void OnLateUpdate(float seconds);
    virtual void OnDisabled() {}
    /// A component whose `OnUpdate` has called this class's own is no longer updated, until it asks again.
    void ResumeUpdates();
    /// At the end of the frame; handles to it answer "none" since `Destroy`.
    virtual void OnDestroyed() {}

private:
    friend class Scene;
    friend class SceneObject;

    void ForgetEndedRoutines();

    SceneObject* _object = nullptr;
    std::vector<Running> _routines;
    bool _enabled = true;
    bool _created = false;
    bool _enabledNow = false; // between OnEnabled and OnDisabled
    bool _started = false;
    bool _updates = true; // until this class's OnUpdate has been reached
    bool _lateUpdates = true;
    bool _listed = false; // in the scene's list of those to update
};

} // namespace Engine
