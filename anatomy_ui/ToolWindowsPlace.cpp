/*
 * Compares the current tool and the number of open windows in the column with those of the frame
 * before. The model's windows are asked to make room when the number grows or the tool changes,
 * and may return once it falls to 0.
 */
#include "anatomy_ui/ToolWindowsPlace.h"

#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/SidePanel.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tools/GenericToolsManager.h"
#include "ui/windows/CanvasUIReferencesHolder.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Anatomy::ModelUIManager;
using Brantor::Anatomy::ToolsIds;
using Brantor::Anatomy::WorkSpaceSceneManager;
using Brantor::Tools::GenericToolsManager;

namespace {

bool IsInSight(const Handle<PanelBase>& window) {
    // A sliding panel can be active and still be out of sight.
    const auto slides = window->Object().Get<SidePanel>();
    return window->IsPanelActive() && (!slides || slides->IsShown());
}

} // namespace

// With `isAny` false the explode panel isn't counted.
int ToolWindowsPlace::OpenWindows(bool isAny) const {
    const Handle<PanelBase> spread = CanvasUIReferencesHolder::s_Instance()->_ExplodeToolPanel;
    return int(std::ranges::count_if(_Column->Children(), [&](const Engine::Transform* child) {
        const auto window = child->Object().Get<PanelBase>();
        return window && window->IsPanelActive() && (isAny || window != spread);
    }));
}

void ToolWindowsPlace::OnLateUpdate(float) {
    const Handle<WorkSpaceSceneManager> scenes = WorkSpaceSceneManager::Instance();
    // The exchange gives the state of the frame before, so the first frame after loading still
    // counts as part of it.
    const bool isSavedScene = std::exchange(_wasLoading, scenes && scenes->_isLoading()); // with its tools
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    const ToolsIds tool = tools ? tools->CurrentTool : ToolsIds::none;
    // The exchange stands first, so the tool is remembered even when no window is open.
    const bool isAnother = std::exchange(_tool, tool) != tool && OpenWindows(false) > 0;
    const int open = OpenWindows(true), before = std::exchange(_open, open);
    if ((open > before || isAnother) && !isSavedScene)
        ModelUIManager::s_Instance()->MakeRoomForTools(true);
    else if (open == 0 && before > 0)
        ModelUIManager::s_Instance()->MakeRoomForTools(false);
    _Column->Object().SetActive(std::ranges::none_of(_Others, IsInSight));
}
