#pragma once

#include "engine/Event.h"
#include "ui/windows/WindowDragger.h"

/// Resizes a window by its lower right corner, where it lies. The window is held by its upper left one.
class WindowScaler : public WindowDragger {
public:
    RECORD_ON(WindowDragger, WindowScaler, _minWidth, _minHeight)

    float _minWidth = 0, _minHeight = 0;
    Engine::Event<const Engine::Vector2&> onDrag; // the new size

    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;

private:
    Engine::Vector2 originalDeltaSize{0};
};
