#include "ui/widgets/FocusFadePanel.h"

#include "core/util/LerpFunctions.h"
#include "engine/ui/FingerRoom.h"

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
    _canvasGroup->SetBlocksRays(true);
    co_await LerpFunctions::LerpFloat(_canvasGroup->Alpha(), 1, FADE_DURATION,
                                      [this](float alpha) { _canvasGroup->SetAlpha(alpha); });
}

Routine FocusFadePanel::FadeOut() {
    if (DELAY > 0)
        co_await Seconds(DELAY);
    while (StaysWhile && StaysWhile())
        co_await Seconds(FADE_DURATION);
    // A finger can't bring it back before it presses, so it means what lies behind.
    _canvasGroup->SetBlocksRays(!FingerRoom::Current().IsNeeded());
    co_await LerpFunctions::LerpFloat(_canvasGroup->Alpha(), MIN_FADE, FADE_DURATION,
                                      [this](float alpha) { _canvasGroup->SetAlpha(alpha); });
}

Routine FocusFadePanel::FadeBothWays() {
    co_await FadeIn();
    co_await FadeOut();
}
