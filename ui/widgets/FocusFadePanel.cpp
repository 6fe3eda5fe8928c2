/*
 * Fades a group in and out with routines, of which each new one replaces those still running. Once
 * a fade out has ended, `_isFaint` hands the opacity over to `OnLateUpdate`, which then follows
 * `IsInWay` in each frame.
 */
#include "ui/widgets/FocusFadePanel.h"

#include "core/util/LerpFunctions.h"

using namespace Engine;

void FocusFadePanel::OnCreated() {
    _canvasGroup = Object().Get<GroupFade>();
    // The handle is tested first, as the function may be asked after this panel has gone.
    _canvasGroup->IsOpenAt = [self = Handle(this)](const Aim& aim) {
        return self && self->_isFaint && self->IsBeforeThing && self->IsBeforeThing(aim);
    };
}

void FocusFadePanel::FadeInThenOut() {
    StopRoutines();
    Start(FadeBothWays());
}

void FocusFadePanel::OnPointerEnter(const PointerEvent& event) {
    // A drag that began elsewhere and merely passes over doesn't wake the panel.
    if (event.DragsFromBeside(*AsRect(&Transform())))
        return;
    StopRoutines();
    Start(FadeIn());
}

void FocusFadePanel::OnPointerExit(const PointerEvent&) {
    StopRoutines();
    Start(FadeOut());
}

void FocusFadePanel::OnLateUpdate(float) {
    if (_isFaint)
        _canvasGroup->SetAlpha(StepBack());
}

float FocusFadePanel::StepBack() {
    const bool hasToGo = IsInWay && IsInWay();
    _canvasGroup->SetBlocksRays(!hasToGo);
    return hasToGo ? 0 : MIN_FADE;
}

Routine FocusFadePanel::FadeIn() {
    // First of all, or `OnLateUpdate` would overwrite each step of the fade.
    _isFaint = false;
    _canvasGroup->SetBlocksRays(true);
    co_await LerpFunctions::LerpFloat(_canvasGroup->Alpha(), 1, FADE_DURATION,
                                      [this](float alpha) { _canvasGroup->SetAlpha(alpha); });
}

Routine FocusFadePanel::FadeOut() {
    if (DELAY > 0)
        co_await Seconds(DELAY);
    // Asks again every 0.2 seconds, so the fade may begin that much late.
    while (StaysWhile && StaysWhile())
        co_await Seconds(FADE_DURATION);
    co_await LerpFunctions::LerpFloat(_canvasGroup->Alpha(), StepBack(), FADE_DURATION,
                                      [this](float alpha) { _canvasGroup->SetAlpha(alpha); });
    _isFaint = true;
}

Routine FocusFadePanel::FadeBothWays() {
    co_await FadeIn();
    co_await FadeOut();
}
