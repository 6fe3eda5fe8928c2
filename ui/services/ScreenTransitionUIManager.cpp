/*
 * Fades a canvas group over the screen in and out and lets it catch the input meanwhile. Input is
 * caught from the start of the darkening to the end of the brightening, so nothing below reacts
 * during either fade.
 */
#include "ui/services/ScreenTransitionUIManager.h"

#include "core/util/LerpFunctions.h"

using namespace Engine;

namespace {

Handle<ScreenTransitionUIManager> s_instance;

} // namespace

Handle<ScreenTransitionUIManager> ScreenTransitionUIManager::Instance() { return s_instance; }

void ScreenTransitionUIManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void ScreenTransitionUIManager::TurnScreenOff(float duration) {
    // Two fades at once would both set the alpha.
    StopRoutines();
    Start(TurnScreenOffEnumerator(duration));
}

void ScreenTransitionUIManager::TurnScreenOn(float duration) {
    StopRoutines();
    Start(TurnScreenOnEnumerator(duration));
}

Routine ScreenTransitionUIManager::TurnScreenOffEnumerator(float duration) {
    CatchInput(true);
    co_await Fade(0, 1, duration);
}

Routine ScreenTransitionUIManager::TurnScreenOnEnumerator(float duration) {
    // Input is given back only after the fade; a stopped routine doesn't get that far.
    co_await Fade(1, 0, duration);
    CatchInput(false);
}

void ScreenTransitionUIManager::CatchInput(bool catches) {
    _transitionCanvasGroup->SetBlocksRays(catches);
    _transitionCanvasGroup->SetInteractable(catches);
}

Routine ScreenTransitionUIManager::Fade(float from, float to, float duration) {
    // Holds its own handle instead of `this`, and checks it at each step in case the group goes
    // during the fade.
    return LerpFunctions::LerpFloat(from, to, duration, [group = _transitionCanvasGroup](float alpha) {
        if (group)
            group->SetAlpha(alpha);
    });
}
