#pragma once

#include "engine/Record.h"
#include "engine/Sprite.h"
#include "engine/ui/Image.h"

#include <vector>

/// Shows the pictures behind the sign-in, one after another.
class LoginScreen_UI_RandomImageSeq : public Engine::Component {
public:
    RECORD(LoginScreen_UI_RandomImageSeq, Trg_Image, FadeTimer)

    std::vector<Engine::SpriteRef> Images;

    /// Begins after 3 s, and again every 10 s.
    void TransitionImage();

private:
    Engine::Routine Cycle();
    Engine::Routine SetNewImage();

    Engine::Handle<Engine::Image> Trg_Image;
    float FadeTimer = 1; // seconds that each stays, and 0.2 more
};
