#include "interaction/panels/GestureHints.h"

#include "core/ModuleSwitch.h"

using namespace Engine;
using namespace Brantor;

void GestureHints::OnStarted() {
    const Handle<GesturesController> gestures = Object().Get<GesturesController>();
    using Hint = GestureUIController;
    const struct {
        Event<>& gesture;
        Handle<Hint> hint;
        void (Hint::*show)();
    } rows[] = {
        {gestures->LeftHandUpAction, _left, &Hint::HighLightUpIcon},
        {gestures->LeftHandLeftAction, _left, &Hint::HighLightLeftIcon},
        {gestures->LeftHandRightAction, _left, &Hint::HighLightRightIcon},
        {gestures->LeftHandDownAction, _left, &Hint::HighLightDownIcon},
        {gestures->LeftHandNoAction, _left, &Hint::ClosePanel},
        {gestures->RightHandUpAction, _right, &Hint::HighLightUpIcon},
        {gestures->RightHandLeftAction, _right, &Hint::HighLightLeftIcon},
        {gestures->RightHandRightAction, _right, &Hint::HighLightRightIcon},
        {gestures->RightHandDownAction, _right, &Hint::HighLightDownIcon},
        {gestures->RightHandNoAction, _right, &Hint::ClosePanel},
    };
    for (const auto& [gesture, hint, show] : rows)
        gesture.Add(*hint, [hint, show] {
            if (hint->Object().IsSwitchedOn()) // else there is no model
                ((*hint).*show)();
        });
    ModuleSwitch& modules = ModuleSwitch::Current();
    modules.OnModuleChanged.Add(*this, [this](AppModule module) { FollowModule(module); });
}

void GestureHints::FollowModule(AppModule module) {
    if (module != AppModule::Anatomy) {
        _left->SetControllerVisible(false);
        _right->SetControllerVisible(false);
        return;
    }
    _left->Initialize(true);
    _right->Initialize(false);
}
