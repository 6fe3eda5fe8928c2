/*
 * Colours four arrow icons after the stick of one hand and shows them in the modules that have a
 * model. OnStarted hooks theme and module changes; FollowModule then decides on visibility and on
 * when the stick callbacks go to InputManager. From there a push reaches ShowStick, which hands
 * one icon to HighLight, and a release puts all four back to the normal colour.
 */
#include "ui/headset/VRControllerUIController.h"

#include "core/ModuleSwitch.h"
#include "core/input/InputManager.h"
#include "ui/themes/ThemeManager.h"

#include <utility>

using namespace Engine;
using namespace Brantor;
using Brantor::Input::InputManager;

void VRControllerUIController::OnStarted() {
    ThemeManager::Instance()->AddThemeAction(*this, [this](const UITheme& theme) { ResetIcons(theme); });
    ModuleSwitch& modules = ModuleSwitch::Current();
    modules.OnModuleChanged.Add(*this, [this](AppModule module) { FollowModule(module); });
    // Applies the module that is open already, without waiting for a change.
    FollowModule(modules._AppModule);
}

void VRControllerUIController::FollowModule(AppModule module) {
    const bool hasModel = module == AppModule::Anatomy || module == AppModule::Dicom ||
                          module == AppModule::Ultrasound || module == AppModule::Quiz;
    SetControllerVisible(hasModel);
    // Going from Anatomy to Quiz keeps the flag and registers nothing; after a visit to the Lobby
    // the next module with a model registers again.
    if (module == AppModule::Login || module == AppModule::Lobby)
        _controlsAreSet = false; // nobody hears the hands any longer
    if (hasModel && !std::exchange(_controlsAreSet, true))
        SetControls();
}

void VRControllerUIController::SetControls() {
    // The callbacks hold a handle and test it, since the component may be gone when the stick
    // moves.
    const auto push = [self = Handle(this)](const InputAction::Context& event) {
        if (self)
            self->ShowStick(event.vector);
    };
    const auto release = [self = Handle(this)](const InputAction::Context&) {
        if (self)
            self->ResetIcons();
    };
    if (IsRight) {
        InputManager::SetThumbStickRightStartedAction(push);
        InputManager::SetThumbStickRightStopedAction(release);
    } else {
        InputManager::SetThumbStickLeftStartedAction(push);
        InputManager::SetThumbStickLeftStopedAction(release);
    }
    ResetIcons();
}

void VRControllerUIController::ShowStick(const Vector2& stick) {
    constexpr float Pushed = 0.5f;
    // Each match repaints all four icons, so the last one remains: (0.8, 0.6) lights up, then
    // right. Within 0.5 on both axes nothing matches, and the icon lit before stays lit until the
    // release.
    if (stick.y < -Pushed)
        HighLightDownIcon();
    if (stick.y > Pushed)
        HighLightUpIcon();
    if (stick.x < -Pushed) // on a diagonal the sides win
        HighLightLeftIcon();
    if (stick.x > Pushed)
        HighLightRightIcon();
}

void VRControllerUIController::HighLight(const Icon& icon) {
    const ColorStates& colors = ThemeManager::Instance()->_CurrentTheme._ButtonColors;
    for (const Icon& each : Icons())
        each->SetColor(each == icon ? colors.pressed : colors.normal);
}

void VRControllerUIController::ResetIcons() { ResetIcons(ThemeManager::Instance()->_CurrentTheme); }

void VRControllerUIController::ResetIcons(const UITheme& theme) {
    for (const Icon& icon : Icons())
        icon->SetColor(theme._ButtonColors.normal);
}

void VRControllerUIController::SetControllerVisible(bool isVisible) {
    for (const Icon& icon : Icons())
        icon->Object().SetActive(isVisible);
}

void VRControllerUIController::SetUiTheme(const UITheme& theme) {
    PanelBase::SetUiTheme(theme);
    Repaint(_GesturesColoredElements);
}
