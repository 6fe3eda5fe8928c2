/*
 * Lets a drag on one element change the height of another, within limits that depend on the
 * canvas.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/input/Pointing.h"

/// A handle below an area: dragged down, it makes the area higher.
class PartToolsScrollViewScaler : public Engine::Component, public Engine::DragHandler {
public:
    RECORD(PartToolsScrollViewScaler)

    void Initialize(Engine::Handle<Engine::AnchoredRect> canvasTransform,
                    Engine::Handle<Engine::AnchoredRect> targetTransform);

    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;

private:
    // Set by Initialize, which has to run before the first drag, as the handlers dereference them.
    Engine::Handle<Engine::AnchoredRect> dragArea, dragObject;
    float _heightAtBegin = 0;
};
