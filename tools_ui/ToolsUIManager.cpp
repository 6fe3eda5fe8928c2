#include "tools_ui/ToolsUIManager.h"

#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "engine/Runtime.h"
#include "interaction/PartToolsManager.h"
#include "tools_ui/ToolsPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::Anatomy::AnatomyModuleManager;
using Brantor::Anatomy::ModelModes;
using Brantor::Anatomy::ModelUIManager;
using Brantor::Anatomy::PartToolsManager;
using Brantor::Anatomy::SelectionController;

namespace Brantor::Tools {

/// An entry of the window. All of them are for the body, so they are hidden while something else is shown.
struct ToolsUIManager::Tool {
    const char *name, *icon, *label;
    void (ToolsUIManager::*use)(bool);
};

const ToolsUIManager::Tool ToolsUIManager::Tools[] = {
    {"Multiselect", "I0044", "QX0003", &ToolsUIManager::OpenMultiselectListener},
};

Routine ToolsUIManager::Begin() {
    const Handle<PanelBase> panel = CanvasUIReferencesHolder::s_Instance()->_ToolsPanel;
    toolsPanel = panel ? panel->Object().Get<ToolsPanel>() : nullptr;
    if (!toolsPanel)
        co_return;
    if (!Platform::Current()._IsPhone())
        toolsPanel->_TogglePosition->SetHeight(UIData()._VerticalItemSize);
    for (const Tool& tool : Tools)
        CreateTool(tool);
    CreateCloseButton();
    FollowSelection();
    FollowModel();
    co_await NextFrame();
}

Routine ToolsUIManager::End() {
    Runtime::Current().Drop<ToolsUIManager>(); // with what it has bound
    co_await NextFrame();
}

void ToolsUIManager::CreateTool(const Tool& tool) {
    const auto use = [this, &tool](bool status) {
        if (status)
            AnalyticsManager::RegisterEntry(std::string("Anatomy/Tools/") + tool.name);
        (this->*tool.use)(status);
    };
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *toolsPanel->_ToolsToggleContentHolder, tool.icon, tool.label,
        ItemStatus::Active, use, toolsPanel->_TogglePosition, [&](MenuToggleInfo& toggle) {
            _tools[tool.name] = toggle;
            _ToolsColoredElements.push_back(toggle);
        });
}

void ToolsUIManager::CreateCloseButton() {
    const Handle<PanelBase> panel = CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel;
    const PartToolsPanel::Rect place = panel->Object().Get<PartToolsPanel>()->_ClosePanelButtonRect;
    const auto close = [this] {
        if (SelectionController::s_MultiSelectionEnabled())
            _tools["Multiselect"]->_Toggle->SetIsOn(false);
        else
            PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    };
    AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *place->Parent(), "I0120", "", ItemStatus::Active, close, place,
        [this](MenuButtonInfo& button) { _ToolsColoredElements.push_back(button); });
}

void ToolsUIManager::FollowSelection() {
    PartToolsManager::s_SelectionController()->OnMultiSelectionSwitched.Add(
        *this, [this](bool status) { _tools["Multiselect"]->SetIsOnWithoutNotify(status); });
    const Handle<ModelUIManager> menu = ModelUIManager::s_Instance();
    menu->SetMultiselectOff.Add(*this, [this] { _tools["Multiselect"]->_Toggle->SetIsOn(false); });
    menu->SetMultiselectOffWithoutNotify.Add(
        *this, [] { PartToolsManager::s_Instance()->ToggleMultiSelection(false); });
    menu->SetMultiselectInteractable.Add(
        *this, [this](bool status) { _tools["Multiselect"]->_Toggle->SetInteractable(status); });
}

void ToolsUIManager::FollowModel() {
    const Handle<AnatomyModuleManager> module = AnatomyModuleManager::Instance();
    module->_OnModeChange.Add(*this, [this](ModelModes mode) { OnModeChanged(mode); });
    module->_ResetToolsUI.Add(*this, [this] { ResetToolsUI(); });
}

void ToolsUIManager::OpenMultiselectListener(bool status) {
    PartToolsManager::s_Instance()->SwitchMultiSelection(status);
}

void ToolsUIManager::OnModeChanged(ModelModes mode) {
    for (const auto& [name, tool] : _tools) {
        if (mode != ModelModes::Model)
            tool->_Toggle->SetIsOn(false);
        tool->Object().SetActive(mode == ModelModes::Model);
    }
}

void ToolsUIManager::ResetToolsUI() {
    for (const auto& [name, tool] : _tools)
        tool->_Toggle->SetIsOn(false);
    if (const auto* menu = ModelUIManager::s_Instance()->_LeftPanelToggles.Find("Tools"))
        (*menu)->SetIsOn(false);
}

void ToolsUIManager::Paint() { Repaint(_ToolsColoredElements); }

} // namespace Brantor::Tools
