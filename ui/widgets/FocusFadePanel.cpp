#include "ui/widgets/FocusFadePanel.h"

#include "core/util/LerpFunctions.h"

using namespace Engine;

void FocusFadePanel::FadeInThenOut() {
    StopRoutines();
    Start(FadeBothWays());
}

void FocusFadePanel::OnPointerEnter(const PointerEvent&) {
    StopRoutines();
    Start(FadeIn());
}

void FocusFadePanel::OnPointerExit(const PointerEvent&) {
    StopRoutines();
    Start(FadeOut());
}

Routine FocusFadePanel::FadeIn() {
    co_await LerpFunctions::LerpFloat(_canvasGroup->Alpha(), 1, FADE_DURATION,
                                      [this](float alpha) { _canvasGroup->SetAlpha(alpha); });
}

Routine FocusFadePanel::FadeOut() {
    if (DELAY > 0)
        co_await Seconds(DELAY);
    while (StaysWhile && StaysWhile())
        co_await Seconds(FADE_DURATION);
    co_await LerpFunctions::LerpFloat(_canvasGroup->Alpha(), MIN_FADE, FADE_DURATION,
                                      [this](float alpha) { _canvasGroup->SetAlpha(alpha); });
}

Routine FocusFadePanel::FadeBothWays() {
    co_await FadeIn();
    co_await FadeOut();
}
