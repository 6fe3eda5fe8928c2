#include "anatomy_ui/WindowManagers.h"

#include "anatomy_ui/AnatomyDataUIManager.h"
#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/PartToolsUIManager.h"
#include "anatomy_ui/SystemsUIManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/menu/MenuUIController.h"

#include <algorithm>
#include <iterator>

using namespace Engine;

namespace Brantor::Anatomy::WindowManagers {

namespace {

/// The kinds of build that differ in their windows.
enum Build : unsigned { Desktop = 1, Phone = 2, Tablet = 4, Web = 8, Vr = 16, VrWeb = 32 };
constexpr unsigned AllFlat = Desktop | Phone | Tablet | Web, NotWeb = Desktop | Phone | Tablet | Vr,
                   All = AllFlat | Vr | VrWeb;

Build BuildOf(const Platform& platform) {
    if (platform._IsVR())
        return platform._IsWeb() ? VrWeb : Vr;
    return platform._IsWeb() ? Web : platform._IsPhone() ? Phone : platform._IsTablet() ? Tablet : Desktop;
}

/// Each opening of the module has managers of its own.
template <class T> Routine StartNew() {
    Runtime::Current().Drop<T>();
    return Runtime::Current().Single<T>()->InitializeFeature();
}

template <class T> Routine StopOne() { return Runtime::Current().Single<T>()->DestroyFeature(); }

Routine StartSettings() {
    const Handle<MenuUIController> settings = MenuUIController::Instance();
    settings->BelongTo("Anatomy", *ModelUIManager::s_Instance()->_Canvas->Get<AnchoredRect>());
    co_await settings->InitializeFeature();
}

Routine StopSettings() { return MenuUIController::Instance()->DestroyFeature(); }

/// One without routines keeps the place of windows that don't exist yet.
struct Manager {
    using Step = Routine (*)();

    const char* name;
    unsigned builds; // that have it
    int stop;        // its place among the stops
    Step start = nullptr, end = nullptr;
};

constexpr Manager Managers[] = {
    {"ViewportUIListeners", AllFlat, 18},
    {"AnatomyDataUIManager", All, 16, StartNew<AnatomyDataUIManager>, StopOne<AnatomyDataUIManager>},
    {"SystemsUIManager", All, 15, StartNew<SystemsUIManager>, StopOne<SystemsUIManager>},
    {"RegionalUIManager", All, 14},
    {"ActionsUIManager", All, 13},
    {"SearchUIManager", All & ~Phone, 12},
    {"MicroscopicUIManager", All, 11},
    {"ToolsUIManager", All, 8, StartNew<Tools::ToolsUIManager>, StopOne<Tools::ToolsUIManager>},
    {"PartToolsUIManager", All, 9, StartNew<PartToolsUIManager>, StopOne<PartToolsUIManager>},
    {"FeatureMappingUIManager", All, 10},
    {"WorkSpaceSceneUIManager", NotWeb, 6},
    {"AnatomyQuestionUIManager", 0, 7}, // nobody may write questions yet
    {"WorkSpaceSceneSequenceUIManager", NotWeb, 5},
    {"Topographic", All, 4},
    {"TreeDiagramUIManager", All, 17},
    {"LeftPanelVRUIManager", Vr | VrWeb, 3},
    {"NetworkUIManager", NotWeb, 2},
    {"MenuUIController", All, 1, StartSettings, StopSettings},
};

std::vector<Manager> ManagersOfBuild() {
    const Build build = BuildOf(Platform::Current());
    std::vector<Manager> managers;
    std::ranges::copy_if(Managers, std::back_inserter(managers),
                         [build](const Manager& manager) { return bool(manager.builds & build); });
    return managers;
}

} // namespace

std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (const Manager& manager : ManagersOfBuild())
        names.push_back(manager.name);
    return names;
}

Routine Start() {
    for (const Manager& manager : ManagersOfBuild()) {
        if (manager.start)
            co_await manager.start().Named(manager.name);
    }
}

Routine Stop() {
    std::vector<Manager> managers = ManagersOfBuild();
    std::ranges::sort(managers, {}, &Manager::stop);
    for (const Manager& manager : managers) {
        if (manager.end)
            co_await manager.end().Named(manager.name);
    }
}

} // namespace Brantor::Anatomy::WindowManagers
