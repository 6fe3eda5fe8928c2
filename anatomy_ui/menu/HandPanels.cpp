/*
 * Builds the bar at the user's hand and keeps its toggles in step with the windows they open.
 * Create has to run first; CreateTools and CreateSearch bind listeners to the left panel's toggles
 * and to the model's mode, and OnUpdate adjusts each frame what no listener here reports. The left
 * panel's "Tools" toggle leads: the bar's toggle follows it, and the search follows the bar's.
 */
#include "anatomy_ui/menu/HandPanels.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "interaction/panels/HandBar.h"
#include "interaction/panels/VrOnHandUiPanelsController.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/GenericToolsManager.h"
#include "tools_ui/HandToolsPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ToolToggleWithOptions.h"
#include "ui/windows/WindowHeader.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

ModelUIManager& Windows() { return *ModelUIManager::s_Instance(); }

Handle<Tools::GenericToolsManager> Hub() { return Tools::GenericToolsManager::s_Instance(); }

// Both change together, so the panel stays on the hand opposite the tools, as Create has arranged
// it.
void SwitchHands() {
    Hub()->SwitchControllers();
    VrOnHandUiPanelsController::ChangeToolsPanelHand();
}

} // namespace

void HandPanels::Create() {
    if (VrOnHandUiPanelsController::s_Handiness() == Hub()->CurrentHand()) // left from the last time
        VrOnHandUiPanelsController::ChangeToolsPanelHand();
    _vrMainPanelToggle =
        AddToHandBar(_VrToolsTogglePosition, "I0127", "PinnedMenu",
                     [holder = _VrPinedPanelsHolder](bool status) { holder->SetActive(status); });
    _vrMainPanelToggle->Object().SetActive(false);
    // CreateSearch listens to the toggle that CreateTools makes, so it has to come second.
    CreateTools();
    CreateSearch();
    AddOtherHand(_VrToolsTogglePosition, SwitchHands);
}

void HandPanels::CreateTools() {
    const auto* entry = Windows()._LeftPanelToggles.Find("Tools");
    const auto tools = PanelOf<HandToolsPanel>(CanvasUIReferencesHolder::s_Instance()->_ToolsPanel);
    // _toolsToggle then stays null, which OnUpdate checks.
    if (!entry || !tools)
        return;
    const Handle<Toggle> inMenu = *entry;
    _toolsToggle = AddToHandBar(_VrToolsTogglePosition, "I0077", "Tools",
                                [inMenu](bool status) { inMenu->SetIsOn(status); });
    // The way back: whoever switches the menu's toggle, the bar's toggle follows. Only opening
    // calls the panel into sight.
    inMenu->OnValueChanged.Add(*this, [this](bool status) {
        _toolsToggle->SetIsOn(status);
        if (const auto onHand = Object().FindInParents<VrOnHandUiPanelsController>(); onHand && status)
            onHand->ComeIntoSight();
    });
    // Opening the settings closes the tools; closing them doesn't bring the tools back.
    if (const auto* settings = Windows()._LeftPanelToggles.Find("Menu"))
        (*settings)->OnValueChanged.Add(*this, [inMenu](bool areOpen) {
            if (areOpen)
                inMenu->SetIsOn(false);
        });
    SetUpHeader(*tools, {tools->_TitleRect, tools->_CloseRect}, "QX0120",
                [inMenu] { inMenu->SetIsOn(false); });
}

void HandPanels::CreateSearch() {
    const Handle<PanelBase> search = CanvasUIReferencesHolder::s_Instance()->_SearchPanel;
    const auto tools = PanelOf<ToolsPanel>(CanvasUIReferencesHolder::s_Instance()->_ToolsPanel);
    if (!search || !tools)
        return;
    const auto row = tools->_ToolToggleWithOptionsTemplate.Instantiate<ToolToggleWithOptions>(
        Scene(), tools->_ToolsToggleContentHolder.Get());
    // The last callback captures by reference, so it has to run before this method returns, and
    // the listeners below copy the toggle it stores.
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, row->Transform(), "I0062", "QX0009", ItemStatus::Active,
        [search](bool status) { search->SetPanelActive(status, true); }, row->_TogglePosition,
        [&](MenuToggleInfo& toggle) {
            toggle._Toggle->SetGroup(tools->_ArtifactToolsToggleGroup);
            KeepPainted(toggle);
            _searchCurrentToggleVR = toggle._Toggle;
        });
    // Closing the tools also closes the search that was opened from them.
    _toolsToggle->OnValueChanged.Add(*this, [toggle = _searchCurrentToggleVR](bool areOpen) {
        if (!areOpen)
            toggle->SetIsOn(false);
    });
    // The toggle goes off before its row is hidden, so that the search window closes with it.
    const auto follow = [row, toggle = _searchCurrentToggleVR](ModelModes mode) {
        if (mode != ModelModes::Model)
            toggle->SetIsOn(false);
        row->Object().SetActive(mode == ModelModes::Model);
    };
    AnatomyModule::Instance()->_OnModeChange.Add(*this, follow);
    // The listener hears only later changes, so the present mode is applied once by hand.
    follow(AnatomyModule::Instance()->ModelMode());
}

void HandPanels::OnUpdate(float) {
    if (_toolsToggle)
        _toolsToggle->SetInteractable(!NetworkManager::Instance()->IsLockedInAnatomy("Tools") &&
                                      AnatomyModule::Instance()->ModelMode() != ModelModes::Diagram);
    // Without notification, since this only mirrors the window's state and must not open or close
    // it.
    if (_searchCurrentToggleVR) // the window has a button of its own to close it
        _searchCurrentToggleVR->SetIsOnWithoutNotify(
            CanvasUIReferencesHolder::s_Instance()->_SearchPanel->IsPanelActive());
}

} // namespace Brantor::Anatomy
