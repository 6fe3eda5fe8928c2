#pragma once

#include "core/AppModule.h"
#include "core/scheduling/IFeature.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"

class LobbyUIManager;

/// The start screen, from which the modules are opened.
class LobbyManager : public Engine::Component, public Brantor::Scheduling::Coroutines::IFeature {
public:
    RECORD(LobbyManager, _LobbyUiVr, LobbyUiPc, _LobbyUIMobile)

    static Engine::Handle<LobbyManager> Instance();

    Engine::Template _LobbyUiVr, LobbyUiPc, _LobbyUIMobile;
    Engine::Handle<LobbyUIManager> _LobbyUIManager;

    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

    // Each leaves the lobby; what is asked for after the first is ignored.
    void OpenAnatomy();
    void OpenDICOM();
    void OpenUltrasound();
    void OpenQuiz();

protected:
    void OnCreated() override;

private:
    enum class Fade { No, ToBlack };
    void Open(const std::string& usage, Fade fade, Brantor::AppModule module);
};
