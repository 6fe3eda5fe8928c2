/*
 * Fills a window with a label, an optional close button and a toggle for each system function that
 * isn't marked Missing. A toggle writes its system's state to the DissolveController, and the
 * controller's event carries changes back to the toggles. Initialize subscribes at once, so the
 * tools manager and its controller must exist before it is called.
 */
#include "tools_ui/DissolveSettingsPanel.h"

#include "tools/DissolveController.h"
#include "tools/GenericToolsManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Anatomy::DissolveController;

static Handle<DissolveController> Cuts() {
    return Brantor::Tools::GenericToolsManager::s_Instance()->Find<DissolveController>();
}

void DissolveSettingsPanel::Initialize(Action<> onClose, const char* closeIcon) {
    AppUIManager& elements = *AppUIManager::Instance();
    elements.CreateTextLabel(UIData()._LabelTemplate, *_labelRect->Parent(), "", UIData()._HeaderTextSettings,
                             _labelRect, "QX0408", KeepPainted, true);
    if (onClose)
        elements.CreateIconButton(UIData()._MenuButtonTemplate, *_ClosePanelRect->Parent(), closeIcon, "",
                                  ItemStatus::Active, std::move(onClose), _ClosePanelRect, KeepPainted);
    for (const FunctionData& system : UIData()._SystemFunctions) {
        if (system._FunctionStatus != ItemStatus::Missing)
            CreateSystem(system._FunctionID, system._IconID, system._FunctionStatus);
    }
    Cuts()->OnSystemsChosen.Add(*this, [this] { // by others or a saved scene, too
        // Set without notifying, or each refreshed toggle would run its callback and write the
        // same state to the controller again.
        for (const auto& [system, toggle] : _dissolveSystemToggles)
            toggle->SetIsOnWithoutNotify(Cuts()->IsSystemSlicable(system));
    });
}

void DissolveSettingsPanel::CreateSystem(const std::string& system, const std::string& icon,
                                         ItemStatus status) {
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *_systemToggleHolder, icon, "", status,
        [system](bool isCut) { Cuts()->SetSystemSlicable(system, isCut); }, _systemToggle,
        [&](MenuToggleInfo& toggle) {
            // This setup captures by reference, so it has to run before CreateSystem returns. The
            // toggle's own callback outlives the call and holds a copy of the id.
            _dissolveSystemToggles[system] = toggle;
            AppUIManager::ShowAsTile(toggle);
            toggle.SetIsOnWithoutNotify(true);
        });
}
