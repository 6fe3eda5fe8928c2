#include "accounts/login/LoginScreen_UI_RandomImageSeq.h"

#include "engine/Runtime.h"

using namespace Engine;

void LoginScreen_UI_RandomImageSeq::TransitionImage() { Start(Cycle()); }

void LoginScreen_UI_RandomImageSeq::CallNewImage() { Start(SetNewImage()); }

Routine LoginScreen_UI_RandomImageSeq::Cycle() {
    const auto now = [] { return Runtime::Current().Time(); };
    for (double next = now() + 3;; next += 10) { // to the second, also after hours, as the clip beside it
        co_await Seconds(float(next - now()));
        CallNewImage();
    }
}

Routine LoginScreen_UI_RandomImageSeq::SetNewImage() {
    for (std::size_t i = 0; i < 3 && i < Images.size(); ++i) {
        Show(i);
        co_await Seconds(FadeTimer + 0.2f);
    }
}

void LoginScreen_UI_RandomImageSeq::Show(std::size_t picture) {
    Trg_Image->SetSprite(Images[picture]);
    Trg_Image->SetColor(Color::White()); // it can't be seen before
}
