#pragma once

#include "engine/Record.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Image.h"

#include <vector>

/// Shows the pictures beside the sign-in, one after another.
class LoginScreen_UI_RandomImageSeq : public Engine::Component {
public:
    RECORD(LoginScreen_UI_RandomImageSeq, Trg_Image, FadeTimer)

    Engine::Handle<Engine::Image> Trg_Image;
    std::vector<Engine::SpriteRef> Images;
    float FadeTimer = 1; // seconds that each picture stays, and 0.2 more

    /// Begins after 3 s, and again every 10 s.
    void TransitionImage();
    void CallNewImage();

private:
    Engine::Routine Cycle();
    Engine::Routine SetNewImage();
    void Show(std::size_t picture);
};
