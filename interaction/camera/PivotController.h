#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/selection/ISelectable.h"

/// Lets the model turn around the part that was pressed last.
class PivotController : public Engine::Component, public Brantor::Manager {
public:
    RECORD(PivotController)

    Engine::Handle<ModelTransformInteractionControllerNonVrBase> _interactionControllerNonVrBase;

    /// The part tells when it was pressed.
    void Follow(ISelectable& part);
    void SelectTransformToRotateAround(Engine::Transform& target) { Notify(target); }
    void DeselectTransformToRotateAround(Engine::Transform& target) { Notify(target); }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void Notify(Engine::Transform& target) {
        if (_interactionControllerNonVrBase)
            _interactionControllerNonVrBase->SetTargetPosition(target);
    }
};
