#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "multiuser/wire/RoomMessages.h"

#include <string>

/// A room in the list, with the way into it.
class RoomUIInfo : public Engine::Component {
public:
    RECORD(RoomUIInfo, _Title, _Host, _Module, _Clients, _passwordInput, _joinButton)

    /// What somebody types meanwhile stays.
    void UpdateInfo(const Wire::RoomInfo& room, bool mayJoin);
    const Wire::RoomInfo& Info() const { return _info; }
    /// Whether the typed password is that of the room.
    bool CheckPass() const;
    bool CheckClientLimit() const { return _info.players < _info.mostPlayers; }

    Engine::Event<Wire::RoomInfo, std::string> _JoinRoom; // with the typed password

protected:
    void OnCreated() override;

private:
    void ShowWhetherOpen();

    Engine::Handle<Engine::Label> _Title, _Host, _Module, _Clients;
    Engine::Handle<Engine::InputField> _passwordInput;
    Engine::Handle<Engine::Button> _joinButton;
    Wire::RoomInfo _info;
    bool _mayJoin = true;
};
