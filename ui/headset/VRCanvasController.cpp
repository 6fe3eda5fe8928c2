/*
 * Blocks a canvas while the loading screen is on and frees it afterwards.
 */
#include "ui/headset/VRCanvasController.h"

#include "engine/SceneObject.h"
#include "ui/services/LoadingUIManager.h"

void VRCanvasController::OnCreated() {
    LoadingUIManager::TryRunInstanceMethod([this](LoadingUIManager& screen) {
        screen._OnLoadingStarted.Add(*this, [this] { DisableCanvasInteraction(); });
        screen._OnLoadingFinished.Add(*this, [this] { EnableCanvasInteraction(); });
        // A screen that is already on may have raised its start event before this subscription.
        if (screen.Object().IsSwitchedOn())
            DisableCanvasInteraction();
    });
}
