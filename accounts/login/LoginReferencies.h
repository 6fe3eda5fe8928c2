#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

/// The parts of the sign-in scene.
class LoginReferencies : public Engine::Component {
public:
    RECORD(LoginReferencies, canvas, signInButton, languagesButton, signInText, languagesText, versionText,
           copyrightText, warningText)

    Engine::Handle<Engine::AnchoredRect> canvas;
    Engine::Handle<Engine::Button> signInButton, languagesButton;
    Engine::Handle<Engine::Label> signInText, languagesText, versionText, copyrightText, warningText;
};
