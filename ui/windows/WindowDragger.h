#pragma once

#include "engine/AnchoredRect.h"
#include "engine/input/Pointing.h"

/// Moves a window by dragging it, and keeps it where it can be reached again.
class WindowDragger : public Engine::Component, public Engine::DragHandler {
public:
    RECORD(WindowDragger, dragArea, dragObject, topOnClick, _AlwaysLast, HeaderOveride)

    Engine::Handle<Engine::AnchoredRect> dragArea;      // the outermost rectangle when left out
    Engine::Handle<Engine::AnchoredRect> dragObject;    // its own rectangle when left out
    bool topOnClick = true;                             // a drag brings the window to the front
    bool _AlwaysLast = false;                           // in front of all, not only of all but one
    Engine::Handle<Engine::AnchoredRect> HeaderOveride; // only this has to stay inside the area

    void Initialize(Engine::Handle<Engine::AnchoredRect> canvasTransform,
                    Engine::Handle<Engine::AnchoredRect> targetTransform, bool TopOnClick, bool AlwaysTop);
    void InitializeOnSelf(Engine::Handle<Engine::AnchoredRect> canvasTransform, bool TopOnClick);
    Engine::AnchoredRect& DragObjectInternal() const;
    Engine::AnchoredRect& DragAreaInternal() const;
    void ClampToArea();

    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;

protected:
    Engine::Vector2 originalLocalPointerPosition{0}; // when the drag began

private:
    Engine::Vector3 originalPanelLocalPosition{0};
};
