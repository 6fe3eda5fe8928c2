#pragma once

#include "core/scheduling/IFeature.h"
#include "engine/Handle.h"
#include "engine/SceneObject.h"

class LobbyButtonInfo;
class LobbyCanvasRefereces;

/// Builds the lobby's screen: a large button for each module. Another one for each visit to the lobby.
class LobbyUIManager : public Engine::Tracked, public Brantor::Scheduling::Coroutines::IFeature {
public:
    static Engine::Handle<LobbyUIManager> Instance();

    Engine::Handle<Engine::SceneObject> _canvas;
    Engine::Handle<LobbyCanvasRefereces> _lobbyCanvasRefereces;

    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;
    /// After a choice: nothing else can be chosen.
    void Disable();

    /// Gives a button the light that runs over it while the pointer is there.
    Engine::Routine CreateRawImage(Engine::Handle<LobbyButtonInfo> button);
    void PointerEnter(LobbyButtonInfo& button);
    void PointerExit(LobbyButtonInfo& button);

private:
    Engine::Routine LoadPictures();
};
