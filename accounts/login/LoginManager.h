#pragma once

#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Routine.h"

#include <string>

namespace Brantor {

/// Knows who uses the program, and leads from the sign-in to the lobby.
class LoginManager : public Engine::Tracked {
public:
    std::string Email, Password;

    /// Takes what was remembered.
    Engine::Routine InitializeFeature();
    /// Opens the lobby with this user's folder.
    void OpenLobby();
    /// Forgets the e-mail and the password, on the device too.
    void Logout();
};

} // namespace Brantor
