#include "ui/windows/WindowDragger.h"

#include "engine/ui/Canvas.h"
#include "ui/windows/DragArea.h"

#include <algorithm>

using namespace Engine;

void WindowDragger::Initialize(Handle<AnchoredRect> canvasTransform, Handle<AnchoredRect> targetTransform,
                               bool TopOnClick, bool AlwaysTop) {
    dragArea = canvasTransform;
    dragObject = targetTransform;
    topOnClick = TopOnClick;
    _AlwaysLast = AlwaysTop;
}

void WindowDragger::InitializeOnSelf(Handle<AnchoredRect> canvasTransform, bool TopOnClick) {
    dragArea = canvasTransform;
    dragObject = Object().Get<AnchoredRect>();
    topOnClick = TopOnClick;
}

AnchoredRect& WindowDragger::DragObjectInternal() const {
    return dragObject ? *dragObject : static_cast<AnchoredRect&>(Transform());
}

AnchoredRect& WindowDragger::DragAreaInternal() const {
    return dragArea ? *dragArea : OutermostRect(Transform());
}

void WindowDragger::ClampToArea() {
    KeepInside(DragAreaInternal(), DragObjectInternal(),
               HeaderOveride ? *HeaderOveride : DragObjectInternal());
}

void WindowDragger::OnDragBegin(const PointerEvent& event) {
    AnchoredRect& window = DragObjectInternal();
    originalPanelLocalPosition = window.LocalPosition();
    originalLocalPointerPosition = PixelToElement(DragAreaInternal(), event.position).value_or(Vector2(0));
    if (!topOnClick || !window.Parent())
        return;
    const int siblings = int(window.Parent()->Children().size());
    window.SetSiblingIndex(_AlwaysLast ? siblings - 1 : std::max(siblings - 2, 0));
}

void WindowDragger::OnDrag(const PointerEvent& event) {
    if (const auto pointer = PixelToElement(DragAreaInternal(), event.position)) {
        const Vector2 moved = *pointer - originalLocalPointerPosition;
        DragObjectInternal().SetLocalPosition(originalPanelLocalPosition + Vector3(moved, 0));
    }
    _OnDragAction();
    ClampToArea();
}
