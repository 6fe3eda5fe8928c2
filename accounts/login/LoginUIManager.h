#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Handle.h"

#include <string>

class LoginReferencies;

/// Builds the sign-in window into its template.
class LoginUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<LoginUIManager> Instance();

    void NotifyUICredentials(const std::string& email, const std::string& password);
    void OpenAutoLoginPanel(bool status);
    void SetTimerText(int timer);
    void CancelAutoLogin();
    void CloseMenu();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Routine LoadPictures(Engine::Handle<LoginReferencies> window);
    void CreateFields(LoginReferencies& window);
    void CreateButtons(LoginReferencies& window);
    void CreateServerChoice(LoginReferencies& window);
    void CreateTexts(LoginReferencies& window);
    void PrepareCountdown(LoginReferencies& window);
};
