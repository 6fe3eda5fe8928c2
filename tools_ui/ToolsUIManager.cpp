#include "tools_ui/ToolsUIManager.h"

#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "engine/Runtime.h"
#include "interaction/PartToolsManager.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/ScreenNoteManager.h"
#include "tools_ui/ToolsPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/CanvasUIReferencesHolder.h"

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ModelModes;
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
    {"Draw", "I0014", "QX214", &ToolsUIManager::OpenPaintToolListener},
    {"Growth", "I0025", "QX198", &ToolsUIManager::OpenGrowthToolListener},
    {"Spur", "I0071", "QX199", &ToolsUIManager::OpenSpurToolListener},
    {"Pain", "I0046", "QX200", &ToolsUIManager::OpenPainToolListener},
    {"Dissolve", "I0113", "QX201", &ToolsUIManager::OpenDissolveToolListener},
    {"Explode", "I0016", "QX0402", &ToolsUIManager::OpenExplodeToolListener},
    {"Notes", "I0045", "QX084", &ToolsUIManager::OpenScreenNoteToolListener},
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

void ToolsUIManager::FollowSelection() {
    PartToolsManager::s_SelectionController()->OnMultiSelectionSwitched.Add(
        *this, [this](bool status) { _tools["Multiselect"]->SetIsOnWithoutNotify(status); });
}

void ToolsUIManager::FollowModel() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    module->_OnModeChange.Add(*this, [this](ModelModes mode) { OnModeChanged(mode); });
    module->_ResetToolsUI.Add(*this, [this] { ResetToolsUI(); });
}

void ToolsUIManager::OpenMultiselectListener(bool status) {
    PartToolsManager::s_Instance()->SwitchMultiSelection(status);
}

static void Open(Anatomy::ToolsIds tool, bool status) {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    status ? tools->OpenTool(tool) : tools->CloseTool(tool);
}
void ToolsUIManager::OpenPaintToolListener(bool status) { Open(Anatomy::ToolsIds::Paint, status); }
void ToolsUIManager::OpenGrowthToolListener(bool status) { Open(Anatomy::ToolsIds::Growth, status); }
void ToolsUIManager::OpenSpurToolListener(bool status) { Open(Anatomy::ToolsIds::Spur, status); }
void ToolsUIManager::OpenPainToolListener(bool status) { Open(Anatomy::ToolsIds::Pain, status); }
void ToolsUIManager::OpenDissolveToolListener(bool status) { Open(Anatomy::ToolsIds::Dissolve, status); }
void ToolsUIManager::OpenExplodeToolListener(bool status) {
    const Handle<Explode> explode = GenericToolsManager::s_Instance()->Find<Explode>();
    explode->UpdateExplosionLevelFromUI(0.5f);
    explode->UpdateExplosionStatus(status);
}

void ToolsUIManager::OpenScreenNoteToolListener(bool status) {
    const Handle<ScreenNoteManager> notes = ScreenNoteManager::Instance();
    notes->SetActiveNodes(status);
    if (status && notes->_ScreenNotes().empty())
        notes->CreateNewNote();
}

void ToolsUIManager::SetUsable(const std::string& tool, bool isUsable) {
    const auto* toggle = _tools.Find(tool);
    if (!toggle)
        return;
    if (!isUsable)
        (*toggle)->_Toggle->SetIsOn(false);
    (*toggle)->_Toggle->SetInteractable(isUsable);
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
}

void ToolsUIManager::Paint() { Repaint(_ToolsColoredElements); }

} // namespace Brantor::Tools
