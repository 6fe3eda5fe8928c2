#pragma once

#include "engine/input/Pointing.h"
#include "engine/ui/GroupFade.h"

#include <functional>

/// Fully there while the pointer is over it, faint otherwise. While it would be in the way then, it isn't
/// there at all. What is seen through a faint one can be pointed at.
class FocusFadePanel : public Engine::Component,
                       public Engine::PointerEnterHandler,
                       public Engine::PointerExitHandler {
public:
    RECORD(FocusFadePanel)

    static constexpr float MIN_FADE = 0.2f;
    static constexpr float FADE_DURATION = 0.2f; // seconds, as the next
    static constexpr float DELAY = 0;            // before it fades out

    void FadeInThenOut();
    std::function<bool()> StaysWhile; // it is needed without the pointer, too
    std::function<bool()> IsInWay;
    std::function<bool(const Engine::Aim&)> IsBeforeThing; // which one sees through it

    void OnPointerEnter(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Routine FadeIn();
    Engine::Routine FadeOut();
    Engine::Routine FadeBothWays();

    /// The pointer reaches what lies below, or not. How faint it is then.
    float StepBack();

    Engine::Handle<Engine::GroupFade> _canvasGroup;
    bool _isFaint = false;
};
