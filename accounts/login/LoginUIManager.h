#pragma once

#include "core/scheduling/IFeature.h"
#include "engine/Handle.h"

#include <string>

class LoginReferencies;

/// Builds the sign-in window into its template.
class LoginUIManager : public Engine::Tracked, public Brantor::Scheduling::Coroutines::IFeature {
public:
    static Engine::Handle<LoginUIManager> Instance();

    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

    void NotifyUICredentials(const std::string& email, const std::string& password);
    void OpenAutoLoginPanel(bool status);
    void SetTimerText(int timer);
    void CancelAutoLogin();
    void CloseMenu();

private:
    Engine::Routine LoadPictures(Engine::Handle<LoginReferencies> window);
    void CreateFields(LoginReferencies& window);
    void CreateButtons(LoginReferencies& window);
    void CreateServerChoice(LoginReferencies& window);
    void CreateTexts(LoginReferencies& window);
    void PrepareCountdown(LoginReferencies& window);
};
