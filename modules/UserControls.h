#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/SceneObject.h"
#include "interaction/camera/PivotController.h"

#include <functional>

namespace Brantor {

/// What the user points, looks and turns with while a module is open: those that the player controller's
/// template lists for it, and the one on the model itself.
class UserControls {
public:
    /// What they ask of the module.
    struct Module {
        Engine::Action<> onForceDeselect;           // a tap beside the model
        std::function<bool()> isInteractionBlocked; // nothing is there to be turned
    };

    /// They turn and move `model`.
    Engine::Routine Start(Engine::Handle<Engine::SceneObject> model, Module module = {});
    Engine::Routine Stop();
    /// The model turns around the part that was pressed last.
    void TurnAround(ISelectable& part) const;

private:
    Engine::Handle<Engine::SceneObject> _model;
    Engine::Handle<PivotController> _pivotController; // none in VR
};

} // namespace Brantor
