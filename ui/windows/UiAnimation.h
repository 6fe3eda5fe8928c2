#pragma once

#include "engine/ui/Animator.h"

/// Lets a control switch its object's animation on and off.
class UiAnimation : public Engine::Component {
public:
    RECORD(UiAnimation)

    void Toggle(bool value) { anim->Trigger(value ? "On" : "Off"); }

protected:
    void OnStarted() override { anim = Object().Get<Engine::Animator>(); }

private:
    Engine::Handle<Engine::Animator> anim;
};
