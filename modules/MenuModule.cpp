#include "modules/MenuModule.h"

#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Assets.h"
#include "engine/Runtime.h"
#include "ui/factory/AppUIManager.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

namespace Brantor {

using namespace Engine;

void MenuModule::OnStarted() {
    if (enlistsItself)
        Scheduling::Coroutines::CoroutineInvoker::Instance()->EnlistSequenceFeature(InitializeFeature());
}

Routine MenuModule::Begin() {
    const Platform& platform = Platform::Current();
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
    if (module != AppModule::Dicom) // that one is entered without darkness
        ScreenTransitionUIManager::Instance()->TurnScreenOn(0.5f);
}

Routine MenuModule::End() {
    co_await MenuUIController::Instance()->DestroyFeature();
    Object().Destroy();
    co_await NextFrame();
}

void MenuModule::CreateMenu(const MenuCanvas& canvas) {
    const Handle<AppUIManager> factory = AppUIManager::Instance();
    const UIInitializationSettings& data = UIData();
    const Handle<MenuUIController> settings = MenuUIController::Instance();
    const auto followTheme = [](UIInfoBase& element) {
        ThemeManager::Instance()->AddThemeAction(element,
                                                 [&element](const UITheme&) { element._OnChangeTheme(); });
    };
    factory->CreateMenuToggle(
        data._MenuToggleTemplate, *canvas.settingsPlace->Parent(), "I0065", "HN19", ItemStatus::Active,
        [settings](bool on) { settings->SetPanelActive(on, true); }, canvas.settingsPlace,
        [&](MenuToggleInfo& toggle) {
            followTheme(toggle);
            settings->OnCloseButtonClicked = [toggle = Handle<MenuToggleInfo>(toggle)] {
                toggle->_Toggle->SetIsOn(false);
            };
        });
    factory->CreateMenuButton(
        data._MenuButtonTemplate, *canvas.exitPlace->Parent(), "I0015", "QX0034", ItemStatus::Active,
        [this] { AskToLeave(); }, canvas.exitPlace, followTheme);
}

void MenuModule::AskToLeave() {
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "Exit to Lobby?", [module = module] { ModuleSwitch::Current().Close(module); });
}

} // namespace Brantor
