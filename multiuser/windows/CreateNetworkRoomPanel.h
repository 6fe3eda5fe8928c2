#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/InactivableGOPanel.h"

#include <string>

/// What one tells about a new room.
class CreateNetworkRoomPanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, CreateNetworkRoomPanel, _RoomNameInput, _ClientsInput, _PasswordInput,
              _IsPrivate, _Create, _Back, AllowedMaxClients)

    /// How many players a room takes, its host among them, for what was typed there.
    static int SizeFor(const std::string& typed, int largest);

    void ClosePanel(bool CloseObject) override;
    Engine::Event<> OnClosed, OnRoomAsked;

protected:
    void OnStarted() override;

private:
    void CreateRoom();

    Engine::Handle<Engine::InputField> _RoomNameInput, _ClientsInput, _PasswordInput;
    Engine::Handle<Engine::Toggle> _IsPrivate;
    Engine::Handle<Engine::Button> _Create, _Back;
    int AllowedMaxClients = 40;
};
