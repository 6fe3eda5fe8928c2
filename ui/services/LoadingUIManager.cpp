#include "ui/services/LoadingUIManager.h"

#include "engine/SceneObject.h"

using namespace Engine;

namespace {

Handle<LoadingUIManager> s_instance;

} // namespace

Handle<LoadingUIManager> LoadingUIManager::Instance() { return s_instance; }

void LoadingUIManager::TryRunInstanceMethod(const Action<LoadingUIManager&>& method) {
    if (s_instance)
        method(*s_instance);
}

void LoadingUIManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void LoadingUIManager::OpenLoadingScreen(bool hasSplashScreen, const std::string& totalProgress,
                                         const std::string& description) {
    EnableLoadingScreen(true);
    SetTotalProgress(totalProgress);
    SetProgressDescription(description);
    ShowSplash(hasSplashScreen);
}

void LoadingUIManager::CloseLoadingScreen() {
    EnableLoadingScreen(false);
    SetTotalProgress("");
    SetProgressDescription("");
    ShowSplash(false);
}

void LoadingUIManager::EnableLoadingScreen(bool status) {
    (status ? _OnLoadingStarted : _OnLoadingFinished)();
    Object().SetActive(status);
}

void LoadingUIManager::LoadingPercent(float percent) { _ProgressBar->SetFillAmount(percent); }

void LoadingUIManager::SetTotalProgress(const std::string& progress) { _TotalProgress->SetText(progress); }

void LoadingUIManager::SetProgressDescription(const std::string& message) {
    _ProgressDescription->SetText(message);
}

void LoadingUIManager::ShowSplash(bool shown) {
    if (_LoadingSplashScreen)
        _LoadingSplashScreen->SetActive(shown);
}
