#pragma once

#include "core/AppModule.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/InactivableGOPanel.h"

#include <string>
#include <vector>

/// What one tells about a new room.
class CreateNetworkRoomPanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, CreateNetworkRoomPanel, _RoomNameInput, _ClientsInput, _PasswordInput,
              _IsPrivate, _PrivateIsOn, _Create, _Back, _ModuleChoice, _Modules, AllowedMaxClients)

    /// How many players a room takes, its host among them, for what was typed there.
    static int SizeFor(const std::string& typed, int largest);

    void ClosePanel(bool CloseObject) override;
    Engine::Event<> OnClosed, OnRoomAsked;

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void CreateRoom();
    /// The open one; in the lobby the user chooses.
    Brantor::AppModule SelectedNetModule() const;

    Engine::Handle<Engine::InputField> _RoomNameInput, _ClientsInput, _PasswordInput;
    Engine::Handle<Engine::Toggle> _IsPrivate;
    Engine::Handle<Engine::SceneObject> _PrivateIsOn; // the picture of a switch
    Engine::Handle<Engine::Button> _Create, _Back;
    Engine::Handle<Engine::SceneObject> _ModuleChoice;
    std::vector<Engine::Handle<Engine::Toggle>> _Modules; // in the order of `RoomModules`
    int AllowedMaxClients = 40;
};
