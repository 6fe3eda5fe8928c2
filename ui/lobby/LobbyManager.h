#pragma once

#include "core/AppModule.h"
#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"

class LobbyUIManager;

/// The start screen, from which the modules are opened.
class LobbyManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(LobbyManager, _LobbyUiVr, LobbyUiPc, _LobbyUIMobile)

    static Engine::Handle<LobbyManager> Instance();

    Engine::Template _LobbyUiVr, LobbyUiPc, _LobbyUIMobile;
    Engine::Handle<LobbyUIManager> _LobbyUIManager;

    // Each leaves the lobby; what is asked for after the first is ignored.
    void OpenAnatomy();
    void OpenDICOM();
    void OpenUltrasound();
    void OpenQuiz();

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    enum class Fade { No, ToBlack };
    void Open(const std::string& usage, Fade fade, Brantor::AppModule module);
};
