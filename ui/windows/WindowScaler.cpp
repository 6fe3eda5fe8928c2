#include "ui/windows/WindowScaler.h"

#include "engine/ui/Canvas.h"
#include "ui/windows/DragArea.h"

#include <algorithm>

using namespace Engine;

void WindowScaler::Initialize(Handle<AnchoredRect> canvasTransform, Handle<AnchoredRect> targetTransform,
                              float minWidth, float minHeight, Action<const Vector2&> onDragCallback) {
    dragArea = canvasTransform;
    dragObject = targetTransform;
    SetMinLimits(minWidth, minHeight);
    onDrag = std::move(onDragCallback);
}

void WindowScaler::InitializeOnSelf(Handle<AnchoredRect> canvasTransform) {
    dragArea = canvasTransform;
    dragObject = Object().Get<AnchoredRect>();
}

void WindowScaler::SetMinLimits(float minWidth, float minHeight) {
    _minWidth = minWidth;
    _minHeight = minHeight;
}

AnchoredRect& WindowScaler::DragObjectInternal() const {
    return dragObject ? *dragObject : static_cast<AnchoredRect&>(Transform());
}

AnchoredRect& WindowScaler::DragAreaInternal() const {
    return dragArea ? *dragArea : OutermostRect(Transform());
}

void WindowScaler::ClampToArea() {
    KeepInside(DragAreaInternal(), DragObjectInternal(), DragObjectInternal());
}

void WindowScaler::OnDragBegin(const PointerEvent& event) {
    AnchoredRect& window = DragObjectInternal();
    originalLocalPointerPosition = PixelToElement(DragAreaInternal(), event.position).value_or(Vector2(0));
    originalDeltaSize = window.Size();
    if (topOnClick && window.Parent())
        window.SetSiblingIndex(int(window.Parent()->Children().size()) - 1);
}

void WindowScaler::OnDrag(const PointerEvent& event) {
    AnchoredRect& window = DragObjectInternal();
    if (const auto pointer = PixelToElement(DragAreaInternal(), event.position)) {
        const Rect area = DragAreaInternal().LocalRect();
        if (pointer->x > area.Right() || pointer->y < area.y)
            return;
        const Vector2 moved = *pointer - originalLocalPointerPosition;
        window.SetSize({std::max(_minWidth, originalDeltaSize.x + moved.x),
                        std::max(_minHeight, originalDeltaSize.y - moved.y)});
    }
    onDrag(window.Size());
}
