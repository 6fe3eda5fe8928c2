/*
 * Shows and hides a cover with a progress bar, texts, an optional splash and an optional button to
 * leave. Every opening and closing passes through EnableLoadingScreen, which raises the events and
 * switches the object. Called alone, that keeps a new cover transparent for a second, while
 * OpenLoadingScreen shows it at once. Waits for the host of a room arrive through RoomActions and
 * end by themselves after a minute or when the room is gone.
 */
#include "ui/services/LoadingUIManager.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/Text.h"
#include "engine/ui/GroupFade.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"

using namespace Engine;

namespace {

Handle<LoadingUIManager> s_instance;

} // namespace

Handle<LoadingUIManager> LoadingUIManager::Instance() { return s_instance; }

// True also during the transparent second of AppearLater, since the alpha isn't asked for.
bool LoadingUIManager::IsShown() { return s_instance && s_instance->IsActive(); }

void LoadingUIManager::TryRunInstanceMethod(const Action<LoadingUIManager&>& method) {
    if (s_instance)
        method(*s_instance);
}

void LoadingUIManager::OnCreated() {
    // A second one leaves before it follows the action, so that no message is handled twice.
    if (s_instance)
        return Destroy();
    s_instance = this;
    FollowAction(
        *this, RoomActions::LoadingScreen, [this](bool isShown, const std::optional<std::string>& message) {
            constexpr std::size_t LongestMessage = 500; // that anybody would read
            // Cuts by code points, not bytes, so that no character is split: 600 times "ä" becomes
            // 500 letters in 1000 bytes.
            WaitForHost(isShown, ToUtf8(ToCodePoints(message.value_or("")).substr(0, LongestMessage)));
        });
}

void LoadingUIManager::WaitForHost(bool waits, const std::string& message) {
    if (waits && _isForHost) // which neither takes the way out away nor begins the wait anew
        return SetProgressDescription(message);
    if (waits) {
        LoadingPercent(0);
        // Must come before the next three steps: it hides the button, clears `_isForHost` and
        // stops all routines, the time limit among them.
        OpenLoadingScreen(false, "", message);
        OfferWayOut([] { NetworkManager::Instance()->LeaveRoom(); }, "QX0097");
        _isForHost = true;
        Start(GoOnWithoutHost());
        return;
    }
    CloseLoadingScreen();
    if (!message.empty())
        DialogueUIManager::Instance()->OpenOkDialogue(message);
}

/// He may have gone, or never say that it is over.
Routine LoadingUIManager::GoOnWithoutHost() {
    constexpr double Longest = 60;
    // A wait that begins at second 100 ends once the time is past 160, or earlier without a room.
    const double latest = Runtime::Current().Time() + Longest;
    co_await Until([latest] {
        return Runtime::Current().Time() > latest || !NetworkManager::Instance()->CheckIfRoom();
    });
    CloseLoadingScreen();
}

void LoadingUIManager::OpenLoadingScreen(bool hasSplashScreen, const std::string& totalProgress,
                                         const std::string& description) {
    EnableLoadingScreen(true);
    // Ends the AppearLater that may just have begun, and a GoOnWithoutHost from an earlier wait,
    // which would close this new screen.
    StopRoutines();
    _isForHost = false;
    SetVisible(true);
    SetTotalProgress(totalProgress);
    SetProgressDescription(description);
    ShowSplash(hasSplashScreen);
    HideWayOut();
}

void LoadingUIManager::OfferWayOut(Action<> onTaken, const std::string& textId) {
    if (!_WayOut)
        return;
    // The button serves one wait at a time; without this, a click would also run the actions of
    // earlier ones.
    _WayOut->OnClicked.Clear();
    _WayOut->OnClicked.Add(std::move(onTaken));
    _WayOut->Object().SetActive(true);
    _WayOut->Object().FindInChildren<Label>()->SetText(Languages::Translated(textId));
}

void LoadingUIManager::HideWayOut() {
    if (_WayOut)
        _WayOut->Object().SetActive(false);
}

void LoadingUIManager::Cover(const std::string& textId) {
    OpenLoadingScreen(false, "", Languages::Translated(textId));
}

void LoadingUIManager::CloseLoadingScreen() {
    EnableLoadingScreen(false);
    // Otherwise the next wait for the host would only change the text and open nothing.
    _isForHost = false;
    SetTotalProgress("");
    SetProgressDescription("");
    ShowSplash(false);
}

void LoadingUIManager::EnableLoadingScreen(bool status) {
    (status ? _OnLoadingStarted : _OnLoadingFinished)();
    if (!status)
        HideWayOut();
    // A repeated call ends here, so the delay of AppearLater doesn't start over.
    if (status == Object().IsSwitchedOn())
        return;
    Object().SetActive(status);
    if (status)
        Start(AppearLater());
}

Routine LoadingUIManager::AppearLater() {
    constexpr float Delay = 1; // what ends sooner would only hide the model for a moment
    SetVisible(false);
    co_await Seconds(Delay);
    SetVisible(true);
}

void LoadingUIManager::SetVisible(bool visible) {
    if (const Handle<GroupFade> fade = Object().Get<GroupFade>())
        fade->SetAlpha(visible ? 1 : 0);
    if (_WayOut)
        _WayOut->SetInteractable(visible); // nobody means to press what isn't seen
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
