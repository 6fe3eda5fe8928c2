#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "multiuser/wire/RoomMessages.h"

#include <optional>
#include <string>

/// Somebody in the room. The host switches microphones here, and others' rights.
class ClientUI : public Engine::Component {
public:
    RECORD(ClientUI, _Name, _ClientUserIcon, _ClientMasterIcon, _ClientVoiceToggle, _ClientFunctionsToggle)

    struct Part {
        bool isHost, isOneself, isShownToHost;
        bool canHaveRights; // in this module
        bool hasReturned;   // the user, whom nobody may have heard before
    };
    void Show(const Wire::Player& player, const Part& part);

    /// Whether his microphone is on.
    void ShowVoice(bool isOn);

    std::string UserID;
    // With the user's id.
    Engine::Event<const std::string&> OnRightsSwitched;
    Engine::Event<const std::string&, bool> OnVoiceSwitched;

protected:
    void OnCreated() override;

private:
    Engine::Handle<Engine::Label> _Name;
    Engine::Handle<Engine::SceneObject> _ClientUserIcon, _ClientMasterIcon;
    Engine::Handle<Engine::Toggle> _ClientVoiceToggle, _ClientFunctionsToggle;
    std::optional<bool> _chosenRights; // until the room has them
};
