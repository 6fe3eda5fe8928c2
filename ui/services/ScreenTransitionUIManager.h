#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"

/// Lets the screen go dark and come back. While it is dark, nothing below can be pointed at.
class ScreenTransitionUIManager : public Engine::Component {
public:
    RECORD(ScreenTransitionUIManager, _transitionImage, _transitionCanvasGroup)

    static Engine::Handle<ScreenTransitionUIManager> Instance();

    /// These stop each other.
    void TurnScreenOff(float duration);
    void TurnScreenOn(float duration);
    /// For the queue: they end with the fade, and stop no other one.
    Engine::Routine TurnScreenOffEnumerator(float duration);
    Engine::Routine TurnScreenOnEnumerator(float duration);

protected:
    void OnCreated() override;

private:
    void CatchInput(bool catches);
    Engine::Routine Fade(float from, float to, float duration);

    Engine::Handle<Engine::Image> _transitionImage;
    Engine::Handle<Engine::GroupFade> _transitionCanvasGroup;
};
