#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "multiuser/wire/RoomMessages.h"

#include <string>

/// Somebody in the room. The host can give and take others' rights here.
class ClientUI : public Engine::Component {
public:
    RECORD(ClientUI, _Name, _ClientUserIcon, _ClientMasterIcon, _ClientFunctionsToggle)

    struct Part {
        bool isHost, isOneself, mayBeGivenRights;
    };
    void Show(const Wire::Player& player, const Part& part);

    std::string UserID;
    Engine::Event<const std::string&> OnRightsSwitched; // with the user's id

protected:
    void OnCreated() override;

private:
    Engine::Handle<Engine::Label> _Name;
    Engine::Handle<Engine::SceneObject> _ClientUserIcon, _ClientMasterIcon;
    Engine::Handle<Engine::Toggle> _ClientFunctionsToggle;
};
