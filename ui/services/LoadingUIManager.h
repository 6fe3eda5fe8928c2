#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/Runtime.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

#include <optional>
#include <string>

/// Covers everything while something long goes on. Its texts are shown as they are given.
class LoadingUIManager : public Engine::Component {
public:
    RECORD(LoadingUIManager, _ProgressBar, _TotalProgress, _ProgressDescription, _LoadingSplashScreen,
           _WayOut)

    static Engine::Handle<LoadingUIManager> Instance();
    /// Does nothing while there is no loading screen.
    static void TryRunInstanceMethod(const Engine::Action<LoadingUIManager&>& method);

    /// Nothing behind it can be used then.
    static bool IsShown();

    /// Raised by every call that shows or hides it, also by repeated ones.
    Engine::Event<> _OnLoadingStarted, _OnLoadingFinished;

    void OpenLoadingScreen(bool hasSplashScreen, const std::string& totalProgress,
                           const std::string& description);
    /// Without the splash, and with a text by its id.
    void Cover(const std::string& textId = {});
    void CloseLoadingScreen();
    /// A button, until the screen is opened anew or goes, for a wait that may be longer than the user's
    /// patience.
    void OfferWayOut(Engine::Action<> onTaken, const std::string& textId = "QX0301");
    /// Leaves texts and splash as they are. Catches all input at once, but is seen only when it lasts.
    void EnableLoadingScreen(bool status);

    /// From 0 to 1; stays until the next call, also while the screen is closed.
    void LoadingPercent(float percent);
    void SetTotalProgress(const std::string& progress);
    void SetProgressDescription(const std::string& message);

protected:
    void OnCreated() override;
    void OnEnabled() override { _haste.emplace(); }
    void OnDisabled() override { _haste.reset(); }

private:
    /// In a room, while its host prepares something; the message comes afterwards too.
    void WaitForHost(bool waits, const std::string& message);
    Engine::Routine GoOnWithoutHost();
    Engine::Routine AppearLater();
    void SetVisible(bool visible);
    void ShowSplash(bool shown);
    void HideWayOut();

    std::optional<Engine::Runtime::Haste> _haste; // while it is there
    bool _isForHost = false;                      // a member waits for him
    Engine::Handle<Engine::Image> _ProgressBar;
    Engine::Handle<Engine::Label> _TotalProgress, _ProgressDescription;
    Engine::Handle<Engine::SceneObject> _LoadingSplashScreen; // may be none
    Engine::Handle<Engine::Button> _WayOut;                   // the same
};
