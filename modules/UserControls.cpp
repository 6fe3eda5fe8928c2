/*
 * Switches on what the user handles a module's model with, and switches it off again. Start keeps
 * the model, wakes the player's features, adds the one controller that suits the platform to the
 * model, and looks up the pivot controller that TurnAround uses later. Stop relies on the model
 * that Start kept, so it must not run first.
 */
#include "modules/UserControls.h"

#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/FeaturesInitializer.h"
#include "interaction/camera/ModelTransformInteractionControllerMobile.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "interaction/pointer/Vit_InteractorController.h"

namespace Brantor {

using namespace Engine;
using Scheduling::Coroutines::IFeature;

namespace {

SceneObject& Player() { return *Session::Current()._PlayerController; }

void AddControl(SceneObject& model, std::function<bool()> isBlocked) {
    if (Platform::Current()._IsVR())
        model.Add<ModelTransformInteractionControllerVR>()._IsInteractionBlocked = std::move(isBlocked);
    else if (Platform::Current()._IsMobile())
        model.Add<ModelTransformInteractionControllerMobile>();
    else
        model.Add<ModelTransformInteractionControllerPC>()._IsInteractionBlocked = std::move(isBlocked);
}

} // namespace

Routine UserControls::Start(Handle<SceneObject> model, Module module) {
    _model = model;
    // Awaited before anything else, so that the interactor and the pivot controller are looked up
    // under a player whose features have started.
    co_await Player().FindInChildren<FeaturesInitializer>()->InitializeFeature();
    if (const auto interactor = Player().FindInChildren<Vit_InteractorController>())
        interactor->OnForceDeselect = module.onForceDeselect;
    AddControl(*_model, module.isInteractionBlocked);
    // Asked for by interface, so this line needn't know which of the three controllers AddControl
    // chose.
    if (const Handle<IFeature> control = _model->Get<IFeature>())
        co_await control->InitializeFeature();
    _pivotController = Player().FindInChildren<PivotController>();
    if (_pivotController)
        _pivotController->_interactionControllerNonVrBase =
            ModelTransformInteractionControllerNonVrBase::Current();
}

Routine UserControls::Stop() {
    co_await Player().FindInChildren<FeaturesInitializer>()->DestroyFeature();
    if (const Handle<IFeature> control = _model->Get<IFeature>())
        co_await control->DestroyFeature();
}

void UserControls::TurnAround(ISelectable& part) const {
    // Without a pivot controller, as before Start, the call does nothing.
    if (_pivotController)
        _pivotController->Follow(part);
}

} // namespace Brantor
