/*
 * Fades a button in by its group's alpha, later the higher its number. A start asked for while it
 * is inactive is only noted, and OnEnabled makes up for it.
 */
#include "ui/windows/AnatomyButtonInfo.h"

#include "engine/Runtime.h"
#include "engine/ui/GroupFade.h"

using namespace Engine;

void AnatomyButtonInfo::StartLerp(int num) {
    _num = num;
    _fadesIn = true;
    if (!IsActive())
        return;
    // Otherwise two fades would write the same alpha.
    StopRoutines();
    Start(FadeIn(float(_num) * 0.1f));
}

void AnatomyButtonInfo::OnEnabled() {
    if (const auto group = Object().Get<GroupFade>())
        group->SetAlpha(0);
    if (_fadesIn)
        StartLerp(_num);
}

Routine AnatomyButtonInfo::FadeIn(float delay) {
    if (delay > 0)
        co_await Seconds(delay);
    for (float time = 0; time < 1; time += Runtime::Current().FrameSeconds()) {
        if (const auto group = Object().Get<GroupFade>())
            group->SetAlpha(time * time * (3 - 2 * time));
        co_await NextFrame();
    }
    // The loop ends without having written a full 1.
    if (const auto group = Object().Get<GroupFade>())
        group->SetAlpha(1);
}
