#include "anatomy/CoverUntilDone.h"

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
    Cover(true);
    return [onComplete] {
        Cover(false);
        onComplete();
    };
}

} // namespace Brantor::Anatomy
