#include "anatomy_ui/WindowManagers.h"

#include "anatomy_ui/diagram/TreeDiagramUIManager.h"
#include "anatomy_ui/menu/HandPanels.h"
#include "anatomy_ui/menu/MainMenuUIManager.h"
#include "anatomy_ui/parts/AnatomyDataUIManager.h"
#include "anatomy_ui/parts/FeatureMappingUIManager.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "anatomy_ui/parts/SearchUIManager.h"
#include "anatomy_ui/scenes/AnatomyQuestionUIManager.h"
#include "anatomy_ui/scenes/SceneOpener.h"
#include "anatomy_ui/scenes/WorkSpaceSceneUIManager.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/views/ActionsUIManager.h"
#include "anatomy_ui/views/MicroscopicUIManager.h"
#include "anatomy_ui/views/RegionalUIManager.h"
#include "anatomy_ui/views/SystemsUIManager.h"
#include "anatomy_ui/views/TopographicUIManager.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "tools_ui/ToolsUIManager.h"
#include "tools_ui/ViewportUIListeners.h"
#include "ui/windows/WindowManagers.h"

using namespace Engine;

namespace Brantor::Anatomy::WindowManagers {

namespace {

using namespace Builds;

Routine StartSettingsHere() {
    return StartSettings("Anatomy", ModelUIManager::s_Instance()->_Canvas->Get<AnchoredRect>());
}

Routine StartMainPanel() {
    const Handle<SceneObject> canvas = ModelUIManager::s_Instance()->_Canvas;
    const auto panel = canvas->FindInChildren<LeftPanelVRUIManager>(Inactive::Include);
    const auto onHand = canvas->FindInChildren<HandPanels>(Inactive::Include);
    if (onHand)
        onHand->Create();
    if (panel)
        co_await panel->InitializeFeature({}, onHand ? onHand->MainPanelToggle() : nullptr);
}

/// One of them opens scenes.
Routine StartTools() {
    co_await StartNew<Tools::ToolsUIManager>();
    co_await StartNew<SceneOpener>();
}
Routine StopTools() {
    co_await StopOne<SceneOpener>();
    co_await StopOne<Tools::ToolsUIManager>();
}

Routine StartViews() { return ViewportUIListeners::instance()->InitializeFeature(); }
Routine StopViews() { return ViewportUIListeners::instance()->DestroyFeature(); }

constexpr const char* Questions = "AnatomyQuestionUIManager";

constexpr WindowManager Managers[] = {
    {"MainMenuUIManager", All, 19, StartNew<MainMenuUIManager>, StopOne<MainMenuUIManager>},
    {"ViewportUIListeners", AllFlat, 18, StartViews, StopViews},
    {"AnatomyDataUIManager", All, 16, StartNew<AnatomyDataUIManager>, StopOne<AnatomyDataUIManager>},
    {"SystemsUIManager", All, 15, StartNew<SystemsUIManager>, StopOne<SystemsUIManager>},
    {"RegionalUIManager", All, 14, StartNew<RegionalUIManager>, StopOne<RegionalUIManager>},
    {"ActionsUIManager", All, 13, StartNew<ActionsUIManager>, StopOne<ActionsUIManager>},
    {"SearchUIManager", All & ~Phone, 12, StartNew<SearchUIManager>, StopOne<SearchUIManager>},
    {"MicroscopicUIManager", All, 11, StartNew<MicroscopicUIManager>, StopOne<MicroscopicUIManager>},
    {"ToolsUIManager", All, 8, StartTools, StopTools},
    {"PartToolsUIManager", All, 9, StartNew<PartToolsUIManager>, StopOne<PartToolsUIManager>},
    {"FeatureMappingUIManager", All, 10, StartNew<FeatureMappingUIManager>, StopOne<FeatureMappingUIManager>},
    {"WorkSpaceSceneUIManager", NotWeb, 6, StartNew<WorkSpaceSceneUIManager>,
     StopOne<WorkSpaceSceneUIManager>},
    {Questions, NotWeb, 7, StartNew<AnatomyQuestionUIManager>, StopOne<AnatomyQuestionUIManager>},
    {"WorkSpaceSceneSequenceUIManager", NotWeb, 5},
    {"TopographicUIManager", All, 4, StartNew<TopographicUIManager>, StopOne<TopographicUIManager>},
    {"TreeDiagramUIManager", All, 17, StartNew<TreeDiagramUIManager>, StopOne<TreeDiagramUIManager>},
    {"LeftPanelVRUIManager", Vr | VrWeb, 3, StartMainPanel},
    {"NetworkUIManager", NotWeb, 2},
    {"MenuUIController", All, 1, StartSettingsHere, StopSettings},
};

std::vector<WindowManager> Present() {
    std::vector<WindowManager> managers = ManagersOfBuild(Managers);
    if (!AnatomyQuestionManager::IsOffered())
        std::erase_if(managers, [](const WindowManager& manager) { return manager.name == Questions; });
    return managers;
}

} // namespace

std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (const WindowManager& manager : Present())
        names.push_back(manager.name);
    return names;
}

Routine Start() { return StartManagers(Present()); }

Routine Stop() {
    ModelUIManager::s_Instance()->_Canvas->SetActive(false);
    return StopManagers(Present());
}

} // namespace Brantor::Anatomy::WindowManagers
