/*
 * Picks from a module's table the rows meant for the present build and runs their routines one
 * after another, starting them in table order and ending them in the order of their stop numbers.
 */
#include "ui/windows/WindowManagers.h"

#include "core/Platform.h"
#include "ui/menu/MenuUIController.h"

#include <algorithm>
#include <iterator>

using namespace Engine;

namespace Brantor {

Builds::Build Builds::Present() {
    const Platform& platform = Platform::Current();
    if (platform._IsVR())
        return platform._IsWeb() ? VrWeb : Vr;
    return platform._IsWeb() ? Web : platform._IsPhone() ? Phone : platform._IsTablet() ? Tablet : Desktop;
}

Routine StartSettings(std::string module, Handle<AnchoredRect> canvas) {
    const Handle<MenuUIController> settings = MenuUIController::Instance();
    settings->BelongTo(module, *canvas);
    co_await settings->InitializeFeature();
}

Routine StopSettings() { return MenuUIController::Instance()->DestroyFeature(); }

std::vector<WindowManager> ManagersOfBuild(std::span<const WindowManager> all) {
    const Builds::Build build = Builds::Present();
    std::vector<WindowManager> managers;
    // A row stays if its mask has the bit of this build: AllFlat is 15, so a tablet (4) passes and
    // Vr (16) doesn't.
    std::ranges::copy_if(all, std::back_inserter(managers),
                         [build](const WindowManager& manager) { return bool(manager.builds & build); });
    return managers;
}

Routine StartManagers(std::vector<WindowManager> managers, Action<const WindowManager&> onStarted) {
    for (const WindowManager& manager : managers) {
        if (manager.start)
            co_await manager.start().Named(manager.name);
        onStarted(manager);
    }
}

Routine StopManagers(std::vector<WindowManager> managers) {
    // Rows with equal stop numbers may end in either order, as this sort isn't stable. It reorders
    // the routine's own copy.
    std::ranges::sort(managers, {}, &WindowManager::stop);
    for (const WindowManager& manager : managers) {
        if (manager.end)
            co_await manager.end().Named(manager.name);
    }
}

} // namespace Brantor
