#include "accounts/login/LoginScreen_UI_RandomImageSeq.h"

using namespace Engine;

void LoginScreen_UI_RandomImageSeq::TransitionImage() { Start(Cycle()); }

Routine LoginScreen_UI_RandomImageSeq::Cycle() {
    co_await Seconds(3);
    for (;;) {
        Start(SetNewImage());
        co_await Seconds(10);
    }
}

Routine LoginScreen_UI_RandomImageSeq::SetNewImage() {
    for (std::size_t i = 0; i < 3 && i < Images.size(); ++i) {
        Trg_Image->SetSprite(Images[i]);
        co_await Seconds(FadeTimer + 0.2f);
    }
}
