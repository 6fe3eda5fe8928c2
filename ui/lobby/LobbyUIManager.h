#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Handle.h"
#include "engine/SceneObject.h"

class LobbyButtonInfo;
class LobbyCanvasRefereces;

/// Builds the lobby's screen: a large button for each module. Another one for each visit to the lobby.
class LobbyUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<LobbyUIManager> Instance();

    Engine::Handle<Engine::SceneObject> _canvas;
    Engine::Handle<LobbyCanvasRefereces> _lobbyCanvasRefereces;

    /// After a choice: nothing else can be chosen.
    void Disable();

    /// Gives a button the light that runs over it while the pointer is there.
    Engine::Routine CreateRawImage(Engine::Handle<LobbyButtonInfo> button);
    void PointerEnter(LobbyButtonInfo& button);
    void PointerExit(LobbyButtonInfo& button);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Routine LoadPictures();
};
