/*
 * Switches what surrounds the user, and keeps the camera's background and passthrough in step with
 * it. Begin restores the stored index and CycleEnvironmets moves it on; for a place both run
 * Spawn, which loads it and hands it to Keep. The index may change while a place loads, so Keep
 * compares it before taking the object. At most one place is held, and Release destroys it.
 */
#include "ui/headset/EnvironmentManager.h"

#include "accounts/settings/PlayerRegistry.h"
#include "core/Session.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "ui/headset/PassthroughReferences.h"
#include "ui/services/LateContent.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/themes/ThemeManager.h"

#include <iterator>

using namespace Engine;
using namespace Brantor;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

// The position is the index that gets stored, and the first two match Nothing and OwnRoom. A
// different order would change what a stored choice means.
constexpr const char* _environmentAddresses[] = {
    "none", "passthrought", "Assets/Environments/Outerspace_Env_05.prefab",
    "Assets/Environments/Scifi_Blue.prefab", "Assets/Environments/BigHall.prefab"};
constexpr std::int32_t Count = std::size(_environmentAddresses);

} // namespace

Handle<EnvironmentManager> EnvironmentManager::Instance() {
    return Runtime::Current().Single<EnvironmentManager>();
}

Routine EnvironmentManager::Begin() {
    const std::int32_t stored = PlayerRegistry::GetEnvironmentIndex();
    // A stored number outside the table would read past its end, so it falls back to Nothing.
    _currentEnviromentIndex = stored >= 0 && stored < Count ? stored : Nothing;
    _isRunning = true;
    ThemeManager::Instance()->AddThemeAction(*this, [this](const UITheme&) { SetBackground(); });
    SetBackground();
    SetPassthrough(_currentEnviromentIndex == OwnRoom);
    if (_currentEnviromentIndex >= FirstPlace)
        co_await Spawn({});
}

Routine EnvironmentManager::End() {
    // Cleared first, so that a place still loading is destroyed by Keep when it arrives.
    _isRunning = false;
    _currentEnviromentIndex = Nothing;
    Release();
    SetPassthrough(false);
    SetBackground();
    Runtime::Current().Drop<EnvironmentManager>(); // the next start has one of its own
    co_await NextFrame();
}

void EnvironmentManager::CycleEnvironmets() {
    // After the last index, 4, comes 0 again.
    _currentEnviromentIndex = (_currentEnviromentIndex + 1) % Count;
    PlayerRegistry::SetEvironmentIndex(_currentEnviromentIndex);
    SetBackground();
    SetPassthrough(_currentEnviromentIndex == OwnRoom);
    _late.End();
    // For another place the old one stays until Keep replaces it.
    if (_currentEnviromentIndex < FirstPlace)
        return Release();
    // Several loads can overlap when the user goes on quickly. With two under way, the first to
    // finish leaves 1 and the screen stays; the second leaves 0 and takes it away.
    ++_loads;
    LoadingUIManager::Instance()->EnableLoadingScreen(true);
    CoroutineInvoker::Instance()->Start(Spawn([self = Handle(this)] {
        if (!self || --self->_loads == 0)
            LoadingUIManager::Instance()->EnableLoadingScreen(false);
    }));
}

Routine EnvironmentManager::Spawn(Action<> onComplete) {
    // Remembered for this load, as the member may have moved on by the time the object arrives.
    const std::int32_t index = _currentEnviromentIndex;
    // The manager may be gone before the load ends; the new object then has no owner and is
    // destroyed here.
    const auto keep = [self = Handle(this), index](SceneObject& environment) {
        if (self)
            self->Keep(environment, index);
        else
            environment.Destroy();
    };
    _late = Errand(*this);
    const auto comeLater =
        _late.Answer([this, isWanted = _late.Watched(),
                      waived = Runtime::Current().RemoteAssets().Waived()](const std::string& address) {
            // Spawn reads the index afresh, so a late start brings the place chosen by then.
            const auto spawn = [this] { CoroutineInvoker::Instance()->Start(Spawn({})); };
            if (!LateContent::Instance()->Bring({address}, waived, isWanted, spawn))
                LateContent::TellThatItLacks();
        });
    co_await RemoteContentLoader::InstatiateObject(_environmentAddresses[index], keep, comeLater);
    onComplete();
}

void EnvironmentManager::Keep(SceneObject& environment, std::int32_t index) {
    if (!_isRunning || index != _currentEnviromentIndex) // the user has gone on meanwhile
        return environment.Destroy();
    // Going once round the table during a load can bring the same place twice. Both pass the check
    // above, and the second replaces the first.
    Release();
    _currentEnviromentObject = environment;
    environment.SetActive(true);
}

void EnvironmentManager::Release() {
    if (_currentEnviromentObject)
        _currentEnviromentObject->Destroy();
    _currentEnviromentObject = nullptr;
}

void EnvironmentManager::SetBackground() const {
    const Handle<Camera> eyes = Session::Current().PlayerCamera();
    if (!eyes)
        return;
    constexpr Color Transparent{0, 0, 0, 0}, Black{0, 0, 0, 1};
    // Own room needs a transparent background for the passthrough picture; the theme's colour is
    // used only when nothing surrounds the user.
    eyes->SetBackground(_currentEnviromentIndex == Nothing
                            ? ThemeManager::Instance()->_CurrentTheme._CameraBackground
                        : _currentEnviromentIndex == OwnRoom ? Transparent
                                                             : Black);
}

void EnvironmentManager::SetPassthrough(bool status) const {
    const Handle<Camera> eyes = Session::Current().PlayerCamera();
    if (const auto room = eyes ? eyes->Object().Get<PassthroughReferences>() : nullptr)
        room->SetPassthrough(status);
}

void EnvironmentManager::DisableEnvironmentOnVideoLoading(bool status) {
    if (_currentEnviromentObject)
        _currentEnviromentObject->SetActive(status);
}
