/*
 * Links the scene manager with the menu of tools and with the window that takes share codes.
 * ToolsForScene supplies the state of the tools for a scene, and after loading ShowTools brings
 * back those that ComesBack admits. A code from the share window goes to Import, which announces
 * the received file as saved, asks whether to show it and then takes the same way as Open. The
 * bindings are made in Begin, so they must stand before a scene is to bring its tools along.
 */
#include "anatomy_ui/scenes/SceneOpener.h"

#include "accounts/files/CloudTransfers.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/util/AnalyticsManager.h"
#include "engine/Runtime.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools_ui/ShareToolPanel.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/windows/WindowManagers.h"

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;
using Brantor::Tools::Explode;
using Brantor::Tools::GenericToolsManager;
using Brantor::Tools::ToolsUIManager;
using Brantor::Tools::ToolsUISceneElement;

namespace {

WorkSpaceSceneManager& Scenes() { return *WorkSpaceSceneManager::Instance(); }
ToolsUIManager& ToolsMenu() { return *Runtime::Current().Single<ToolsUIManager>(); }

void Tell(const std::string& textId) {
    ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(textId, 1);
}

// Reached only through the callbacks that Begin binds once the share window is found, so it takes
// that window for granted.
void CloseImport() {
    CanvasUIReferencesHolder::s_Instance()->_ShareToolPanel->Object().Get<ShareToolPanel>()->ClearCode();
    ToolsMenu().GetUITool(ToolsIds::Share)->ToggleTool(false);
}

std::vector<ToolsUISceneElement> ToolsForScene() {
    std::vector<ToolsUISceneElement> tools;
    // Not every id needs to have a tool in the menu; those without one are left out, as is none.
    for (const auto& [name, id] : EnumeratorsOf(ToolsIds())) {
        if (const auto* tool = id == ToolsIds::none ? nullptr : ToolsMenu().GetUITool(id))
            tools.push_back({id, tool->_IsActive(), tool->_IsVisible(), tool->_IsSettingsOpen()});
    }
    return tools;
}

/// Where fingers or hands work, the next tap would do what somebody has done with a tool long ago, instead of
/// choosing a part. There only what the scene shows needs its window: spread parts, and in headsets the cut,
/// which hands carry.
bool ComesBack(ToolsIds tool) {
    if (tool == ToolsIds::Multiselect) // scenes don't keep what is selected, so its window would be empty
        return false;
    const Builds::Build build = Builds::Present();
    const auto areSpread = [] {
        // Read from the tool itself, not from the saved list, so the scene must have set the value
        // before ShowTools runs.
        return GenericToolsManager::s_Instance()->Find<Explode>()->_currentExplodeValue() > 0;
    };
    // On a phone, Explode returns with a value of 0.4 but not with 0, and Dissolve doesn't return
    // at all; on the desktop both do.
    return build & (Builds::Desktop | Builds::Web) || (tool == ToolsIds::Explode && areSpread()) ||
           (tool == ToolsIds::Dissolve && build & (Builds::Vr | Builds::VrWeb));
}

void ShowTools(const std::vector<ToolsUISceneElement>& tools) {
    const bool isHandheld = Builds::Present() & (Builds::Phone | Builds::Tablet);
    for (const ToolsUISceneElement& saved : tools) {
        auto* tool = saved._ToolId == ToolsIds::none ? nullptr : ToolsMenu().GetUITool(saved._ToolId);
        if (!tool)
            continue;
        if (ComesBack(saved._ToolId)) {
            if (saved._IsActive && !isHandheld) // there their list would take the model's room
                ModelUIManager::s_Instance()->Switch("Tools", true);
            tool->ToggleTool(saved._IsActive);
            tool->ToggleSettings(saved._IsSettingsOpen);
        }
        // Visibility doesn't depend on ComesBack: a tool whose window stays as it is still gets
        // hidden or shown as saved.
        if (tool->_IsVisible() != saved._IsVisible)
            tool->ToggleVisibility(saved._IsVisible);
    }
}

} // namespace

Routine SceneOpener::Begin() {
    // A single slot, not an event; the free function holds nothing of this object and so may
    // outlive it.
    Scenes().GetToolsForScene = ToolsForScene;
    Scenes().OnSceneLoadedNotifyUI.Add(*this, ShowTools);
    // Without this window only the codes fall away, as the tools of scenes are bound already.
    if (const auto panel = PanelOf<ShareToolPanel>(CanvasUIReferencesHolder::s_Instance()->_ShareToolPanel))
        panel->SetUp(CloseImport, [this](const std::string& code) { Import(code); });
    co_await NextFrame();
}

Routine SceneOpener::End() {
    Runtime::Current().Drop<SceneOpener>(); // with what it has bound
    co_await NextFrame();
}

void SceneOpener::Open(const std::string& sceneName) {
    AnalyticsManager::RegisterEntry("Anatomy/Scenes/LocalLoad");
    Scenes().LoadScene(sceneName, [windows = ModelUIManager::s_Instance()](const Result<>& result) {
        if (!windows)
            return;
        // A failure without a reason passes silently and leaves the window of scenes as it is.
        if (result)
            windows->Switch("Scenes", false);
        else if (!result.Why().empty())
            DialogueUIManager::Instance()->OpenOkDialogue("QX0346");
    });
}

void SceneOpener::Import(const std::string& code) {
    if (code.empty())
        return Tell("QX0483");
    CloudTransfers::Import(code, [self = Handle(this)](const AssetFile& file) {
        if (!self)
            return; // the module has been left meanwhile
        AnalyticsManager::RegisterEntry("Anatomy/Tools/Share/" + file._FileType);
        // Comes before the check of the kind, so a file of another kind also ends the input and
        // only the message remains.
        CloseImport();
        if (file._FileType != WorkSpaceSceneManager::_currentFileType())
            return Tell("QX0447");
        // Announced before the question, so that the window of scenes lists the file even if the
        // user doesn't open it now.
        Scenes().onFileSaved(file._Name);
        // The question can stay open while the module is left, hence the second look at self.
        DialogueUIManager::Instance()->OpenYesNoDialogue("QX0480", [self, name = file._Name] {
            if (self)
                Open(name);
        });
    });
}
