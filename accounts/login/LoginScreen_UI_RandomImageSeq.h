#pragma once

#include "engine/Record.h"
#include "engine/Sprite.h"
#include "engine/ui/Image.h"

#include <vector>

/// Shows the pictures beside the sign-in, one after another.
class LoginScreen_UI_RandomImageSeq : public Engine::Component {
public:
    RECORD(LoginScreen_UI_RandomImageSeq, Trg_Image, Fade_Img, EndColor, StartColor, FadeTimer, FadeInDelay,
           selected)

    Engine::Handle<Engine::Image> Trg_Image;
    Engine::Handle<Engine::Image> Fade_Img; // lies over it
    std::vector<Engine::SpriteRef> Images;
    Engine::Color EndColor{1, 1, 1, 1}, StartColor{0, 0, 0, 0};
    float FadeTimer = 1; // seconds that each picture stays, and 0.2 more
    float FadeInDelay = 1;
    int selected = 0;

    /// Begins after 3 s, and again every 10 s.
    void TransitionImage();
    void CallNewImage();

    /// The next picture, at once.
    void SelectImage();
    /// What lies over the picture, from its first colour (0) to its last one (1), or back.
    void updateColor(float val);
    void updateColorend(float val);

private:
    Engine::Routine Cycle();
    Engine::Routine SetNewImage();
    void Show(std::size_t picture);
};
