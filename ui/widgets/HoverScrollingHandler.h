#pragma once

#include "engine/input/Pointing.h"

/// Tells others when the pointer comes and goes.
class HoverScrollingHandler : public Engine::Component,
                              public Engine::PointerEnterHandler,
                              public Engine::PointerExitHandler {
public:
    RECORD(HoverScrollingHandler)

    Engine::Event<> HoverEnter, HoverExit;

    void OnPointerEnter(const Engine::PointerEvent& event) override { HoverEnter(); }
    void OnPointerExit(const Engine::PointerEvent& event) override { HoverExit(); }
};
