#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Routine.h"

#include <string>

class LoginReferencies;

namespace Brantor {

/// Signs the user in, remembers who it was, and leads to the lobby.
class LoginManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<LoginManager> Instance();

    Engine::Handle<LoginReferencies> _LoginReferencies; // of the present sign-in window
    /// What the sign-in window shows, also while it is being typed.
    std::string Email, Password;
    int SelectedServerIndex = 0; // 1: China; any other: global

    Engine::Event<const std::string&, const std::string&> NotifyUICredentials; // they were cleared
    Engine::Event<bool> OpenAutoLogin;                                         // shows or hides the countdown
    Engine::Event<int> NotifyTimer;
    Engine::Running AutoLoginEnumarator; // the countdown

    /// With `Email` and `Password`. Ignored while a sign-in is on its way.
    void Login();
    /// Forgets the e-mail and the password, on the device too.
    void Logout();
    /// Counts down and signs the remembered user in.
    void StartAutoLogin();
    void StopAutoLogin();
    void SelectServerByIndex(int index);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    std::string Address(const std::string& email, const std::string& password) const;
    /// A dialogue that ends the attempt. `then` follows its answer.
    void Refuse(const std::string& message, Engine::Action<> then = {});
    void LoginOffline();
    void OpenLobby();
    Engine::Routine AutoLogin();

    bool _isSigningIn = false; // until the lobby is on its way or a dialogue says why not
};

} // namespace Brantor
