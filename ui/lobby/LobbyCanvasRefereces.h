#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

/// One large button of the lobby.
struct LobbyCard {
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Label> header;
    RECORD(LobbyCard, button, header)
};

/// What the lobby's canvases have in common.
class LobbyCanvasRefereces : public Engine::Component {
public:
    RECORD(LobbyCanvasRefereces, anatomy, dicom, ultrasound, quiz)

    LobbyCard anatomy, dicom, ultrasound, quiz;
};
