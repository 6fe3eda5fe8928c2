/*
 * Watches each frame which windows of the tools are open and asks ModelUIManager for room when
 * they come, or gives it back when the last one goes. Changes are found by comparing with the
 * previous frame's values, so every late update has to refresh them. After that it hides the
 * column while another window is in sight in the same place, and shows the path only where nothing
 * covers it.
 */
#include "anatomy_ui/shell/ToolWindowsPlace.h"

#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/shell/SidePanel.h"
#include "core/Platform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/ArManager.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tools/GenericToolsManager.h"
#include "ui/windows/ViewBesideWindows.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Platform;
using Brantor::Anatomy::ModelUIManager;
using Brantor::Anatomy::ToolsIds;
using Brantor::Anatomy::WorkSpaceSceneManager;
using Brantor::Tools::GenericToolsManager;

namespace {

// A side panel that has slid out is still active, so being active isn't enough.
bool IsInSight(const Handle<PanelBase>& window) {
    const auto slides = window->Object().Get<SidePanel>();
    return window->IsPanelActive() && (!slides || slides->IsShown());
}

Rect AreaOf(const Handle<PanelBase>& window) {
    // For a side panel the part that slides counts, if it has one yet.
    const auto slides = window->Object().Get<SidePanel>();
    return AreaOnScreen(slides && slides->Window() ? slides->Window()->Object() : window->Object());
}

void MakeRoom(bool isNeeded) {
    ModelUIManager& windows = *ModelUIManager::s_Instance();
    // These functions are switched off to make room, but not on again when it is given back.
    for (const char* function : {"Scenes", "Menu"}) {
        if (isNeeded)
            windows.Switch(function, false);
    }
    const bool coverHalf = Platform::Current().WindowsCoverModel();
    // Where windows cover the model, both sides are needed (1 | 2 = 3), otherwise only the left.
    windows.MakeRoom("ToolWindows", ModelUIManager::Left | (coverHalf ? ModelUIManager::Right : 0), isNeeded);
}

} // namespace

// With isAny, the web's pages and the spread window count too. Without it they don't, so a change
// of tool with only the spread window open asks for no room.
int ToolWindowsPlace::OpenWindows(bool isAny) const {
    const Handle<PanelBase> spread = CanvasUIReferencesHolder::s_Instance()->_ExplodeToolPanel;
    const std::size_t pages = _Pages && isAny ? _Pages->Children().size() : 0;
    return int(pages + std::ranges::count_if(_Column->Children(), [&](const Engine::Transform* child) {
                   const auto window = child->Object().Get<PanelBase>();
                   return window && window->IsPanelActive() && (isAny || window != spread);
               }));
}

/// The model makes no room for it.
bool ToolWindowsPlace::IsPathCovered() const {
    std::vector<Rect> lines;
    for (const Engine::Transform* line : _Path->Children())
        lines.push_back(AreaOnScreen(line->Object()));
    const auto covers = [&lines](const Rect& area) {
        return std::ranges::any_of(lines, [&](const Rect& line) { return WindowOrder::Covers(area, line); });
    };
    const auto isOther = [&](const Handle<PanelBase>& window) {
        return IsInSight(window) && covers(AreaOf(window));
    };
    const auto isOfTools = [&](const Engine::Transform* window) {
        const std::optional<Sight> sight = SightOf(window->Object());
        return sight && covers(sight->area);
    };
    // Without lines nothing can be covered, and the windows needn't be looked at.
    if (lines.empty())
        return false;
    if (std::ranges::any_of(_Others, isOther) || std::ranges::any_of(_Column->Children(), isOfTools))
        return true;
    // The body counts as well, with the areas it has at rest.
    const auto view = Canvas::Of(Transform())->Object().Get<ViewBesideWindows>();
    return view && std::ranges::any_of(view->BodyAtRest(), covers);
}

/// Windows leave its place free in any case, so nothing moves with it.
void ToolWindowsPlace::ShowPath() const {
    const bool isCovered = IsPathCovered();
    for (const Engine::Transform* line : _Path->Children()) {
        const Handle<GroupFade> fade = line->Object().Get<GroupFade>();
        fade->SetAlpha(isCovered ? 0 : 1);
        // While invisible it must not catch clicks meant for what lies there.
        fade->SetBlocksRays(!isCovered);
    }
}

void ToolWindowsPlace::OnLateUpdate(float) {
    const Handle<WorkSpaceSceneManager> scenes = WorkSpaceSceneManager::Instance();
    // The exchange gives the previous frame's state, so windows that come with a loaded scene
    // don't push others away, even in the first frame after loading.
    const bool isSavedScene = std::exchange(_wasLoading, scenes && scenes->_isLoading()); // with its tools
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    const ToolsIds tool = tools ? tools->CurrentTool : ToolsIds::none;
    // The exchange stands first, so that _tool is updated even when no window is open.
    const bool isAnother = std::exchange(_tool, tool) != tool && OpenWindows(false) > 0;
    const int open = OpenWindows(true), before = std::exchange(_open, open);
    // The user's own room needs the same place, and gives it back when he leaves it.
    const bool isInRoom = Platform::Current().WindowsCoverModel() && ArManager::s_IsArEnabled();
    const bool hasLeftRoom = std::exchange(_wasInRoom, isInRoom) && !isInRoom;
    // One more window, another tool or the return from the room claims the place again, even if it
    // was claimed before.
    if ((open > before || isAnother || (hasLeftRoom && open > 0)) && !isSavedScene)
        MakeRoom(true);
    else if (open == 0 && before > 0 && !isInRoom)
        MakeRoom(false);
    _Column->Object().SetActive(std::ranges::none_of(_Others, IsInSight));
    // The window in _BelowPages may stay in sight together with the pages.
    if (_Pages)
        _Pages->Object().SetActive(std::ranges::none_of(_Others, [this](const Handle<PanelBase>& window) {
            return window != _BelowPages && IsInSight(window);
        }));
    if (_Path)
        ShowPath();
}
