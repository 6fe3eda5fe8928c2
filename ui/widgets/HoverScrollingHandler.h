/*
 * Turns the pointer's coming and going into events that other objects can listen to.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "engine/input/Pointing.h"

/// Tells others when the pointer comes and goes.
class HoverScrollingHandler : public Engine::Component,
                              public Engine::PointerEnterHandler,
                              public Engine::PointerExitHandler {
public:
    RECORD(HoverScrollingHandler)

    Engine::Event<> HoverEnter, HoverExit;

    void OnPointerEnter(const Engine::PointerEvent& event) override {
        // A drag from beside raises no `HoverEnter`, yet its leaving raises `HoverExit`; listeners
        // must bear an exit without an enter.
        if (!event.DragsFromBeside(*Engine::AsRect(&Transform())))
            HoverEnter();
    }
    void OnPointerExit(const Engine::PointerEvent& event) override { HoverExit(); }
};
