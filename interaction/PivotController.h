/*
 * Passes the transform of a pressed part on to the model's interaction controller as its target
 * position. Selecting and deselecting take the same path through Notify, so deselecting does not
 * clear the pivot. The interaction controller has to be set from outside first.
 */
#pragma once

#include "core/scheduling/IFeature.h"
#include "interaction/ModelTransformInteractionControllerNonVrBase.h"

/// Lets the model turn around the part that was pressed last.
class PivotController : public Engine::Component,
                        public Brantor::Scheduling::Coroutines::IFeatureOf<PivotController> {
public:
    RECORD(PivotController)

    Engine::Handle<ModelTransformInteractionControllerNonVrBase> _interactionControllerNonVrBase;

    void SelectTransformToRotateAround(Engine::Transform& target) { Notify(target); }
    void DeselectTransformToRotateAround(Engine::Transform& target) { Notify(target); }

    /// Calls only `actionOnSelf`.
    Engine::Routine InitializeFeature(Engine::Action<Engine::Handle<PivotController>> actionOnSelf = {},
                                      Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {},
                                      std::vector<std::any> parameters = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

private:
    // While no interaction controller is set, the target is dropped. It is not kept for later, so
    // a part has to be passed again once the controller is there.
    void Notify(Engine::Transform& target) {
        if (_interactionControllerNonVrBase)
            _interactionControllerNonVrBase->SetTargetPosition(target);
    }
};
