#pragma once

#include "core/scheduling/Manager.h"

/// The room windows of the lobby and of all modules that can be used together. Without rooms there are none.
class NetworkUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<NetworkUIManager> Instance();

    /// Enter or make the room that was chosen in the lobby, once its module has opened.
    Engine::Routine CheckForJoinLobbyRoom();
    Engine::Routine CheckForCreateLobbyRoom();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;
};
