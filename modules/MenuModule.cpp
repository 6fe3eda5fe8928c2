/*
 * Builds the canvas of a module that has only a menu, and takes it down again. The canvas stays
 * hidden while the settings start and the buttons are made, and the theme and the screen
 * transition follow once it is shown. The settings are stopped before the object is destroyed.
 */
#include "modules/MenuModule.h"

#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Assets.h"
#include "engine/Runtime.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

namespace Brantor {

using namespace Engine;

void MenuModule::OnStarted() {
    // Without the flag nothing is enlisted here, and the start is left to whoever calls
    // InitializeFeature.
    if (enlistsItself)
        Scheduling::Coroutines::CoroutineInvoker::Instance()->EnlistSequenceFeature(InitializeFeature());
}

Routine MenuModule::Begin() {
    const Platform& platform = Platform::Current();
    // The suffix completes the template's name: a phone gets "ModuleCanvasPhone", and where none
    // of the three tests holds it is plain "ModuleCanvas".
    const std::string variant = platform._IsVR()       ? "VR"
                                : platform._IsPhone()  ? "Phone"
                                : platform._IsTablet() ? "Tablet"
                                                       : "";
    SceneObject& canvas =
        Runtime::Current().Assets().Template("ModuleCanvas" + variant).Instantiate(Scene(), &Transform());
    canvas.SetActive(false); // until it is whole
    const Handle<MenuUIController> settings = MenuUIController::Instance();
    settings->BelongTo(std::string(NameOf(module)), *canvas.Get<AnchoredRect>());
    co_await settings->InitializeFeature();
    CreateMenu(*canvas.Get<MenuCanvas>());
    canvas.SetActive(true);
    ThemeManager::Instance()->InitializeTheme();
    ScreenTransitionUIManager::Instance()->TurnScreenOn(0.5f);
}

Routine MenuModule::End() {
    co_await MenuUIController::Instance()->DestroyFeature();
    Object().Destroy();
    co_await NextFrame();
}

void MenuModule::CreateMenu(const MenuCanvas& canvas) {
    AddSettings();
    AddExit(module);
    CreateFunctionsMenu(UIData()._ButtonFunctions(), [&canvas](const FunctionData& function) {
        // Only "Exit" has a place of its own; any other function lands at the place of the
        // settings.
        const bool isExit = function._FunctionID == "Exit";
        const Handle<AnchoredRect> place = isExit ? canvas.exitPlace : canvas.settingsPlace;
        return Place{*place->Parent(), place};
    });
}

} // namespace Brantor
