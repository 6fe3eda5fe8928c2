#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Pointing.h"

/// Changes a window's size by dragging a handle at its lower right corner.
class WindowScaler : public Engine::Component, public Engine::DragHandler {
public:
    RECORD(WindowScaler, dragArea, dragObject, topOnClick, _minHeight, _minWidth)

    Engine::Handle<Engine::AnchoredRect> dragArea;   // the outermost rectangle when left out
    Engine::Handle<Engine::AnchoredRect> dragObject; // its own rectangle when left out
    bool topOnClick = true;
    Engine::Action<const Engine::Vector2&> onDrag; // gets the new size

    void Initialize(Engine::Handle<Engine::AnchoredRect> canvasTransform,
                    Engine::Handle<Engine::AnchoredRect> targetTransform, float minWidth, float minHeight,
                    Engine::Action<const Engine::Vector2&> onDragCallback);
    void InitializeOnSelf(Engine::Handle<Engine::AnchoredRect> canvasTransform);
    void SetMinLimits(float minWidth, float minHeight);
    Engine::AnchoredRect& DragObjectInternal() const;
    Engine::AnchoredRect& DragAreaInternal() const;
    void ClampToArea();

    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;

private:
    float _minHeight = 0, _minWidth = 0;
    Engine::Vector2 originalLocalPointerPosition{0}, originalDeltaSize{0};
};
