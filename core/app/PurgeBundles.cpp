/*
 * Waits for one input action and then asks the user whether to repair the application. The
 * action's map is enabled and disabled along with the component. Yes resets the remembered build
 * number through RemoteContentManager and restarts; no brings the loading screen back.
 */
#include "core/app/PurgeBundles.h"

#include "core/app/AppManager.h"
#include "core/app/RemoteContentManager.h"
#include "engine/Runtime.h"
#include "engine/input/Input.h"
#include "ui/services/DialogueUIManager.h"

namespace Brantor {

using namespace Engine;

Handle<InputMap> PurgeBundles::Map() const {
    const Result<Handle<InputActions>> actions = Runtime::Current().Input().LoadActions("input.xml");
    // One name finds the map here and the action inside it in OnStarted.
    const Handle<InputMap> map = actions ? (*actions)->Find(inputAction) : nullptr;
    Require(bool(map), "The repair has an input action of its own");
    return map;
}

void PurgeBundles::OnEnabled() { Map()->Enable(); }
void PurgeBundles::OnDisabled() { Map()->Disable(); }

void PurgeBundles::OnStarted() {
    Map()->Find(inputAction)->OnPerformed.Add(*this, [this](const InputAction::Context&) {
        PerformPurging();
    });
}

void PurgeBundles::PerformPurging() {
    const Handle<AppManager> app = AppManager::Instance();
    // Moved behind first, so that the loading screen doesn't cover the question.
    app->SwapCanvasPriority(true);
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "Do you want to repair the application? This will perform a restart ",
        [] { RemoteContentManager::Instance()->ClearRemoteContent([] { Runtime::Current().Restart(); }); },
        [app] { app->SwapCanvasPriority(false); });
}

} // namespace Brantor
