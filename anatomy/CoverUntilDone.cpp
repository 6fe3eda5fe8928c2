/*
 * Puts the loading screen up around a piece of work by wrapping its completion action, and passes
 * progress on to that screen.
 */
#include "anatomy/CoverUntilDone.h"

#include "multiuser/bus/NetworkManager.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

void Cover(bool isCovered) {
    LoadingUIManager::TryRunInstanceMethod(
        [isCovered](LoadingUIManager& screen) { screen.EnableLoadingScreen(isCovered); });
}

} // namespace

Action<> CoverUntilDone(Action<> onComplete) {
    if (NetworkManager::SentFromNet())
        return onComplete;
    ShowProgress(0); // not that of what was loaded before
    Cover(true);
    // Nothing else here takes the screen down, so the caller has to run this action on failure
    // too.
    return [onComplete] {
        Cover(false);
        onComplete();
    };
}

void ShowProgress(float share) {
    LoadingUIManager::TryRunInstanceMethod(
        [share](LoadingUIManager& screen) { screen.LoadingPercent(share); });
}

} // namespace Brantor::Anatomy
