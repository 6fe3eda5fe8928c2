#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Pointing.h"
#include "engine/ui/Scrollbar.h"

namespace Engine {

/// A window onto something larger. Wheel, drag with inertia, scroll bars that hide when all is in view.
class ScrollView : public Component, public DragHandler, public WheelHandler {
public:
    RECORD(ScrollView, _content, _viewport, _horizontal, _vertical, _horizontalBar, _verticalBar, _wheelStep)

    Event<const Vector2&> OnValueChanged;

    Handle<AnchoredRect> Content() const { return _content; }
    Handle<AnchoredRect> Viewport() const { return _viewport; }
    bool IsHorizontal() const { return _horizontal; }
    bool IsVertical() const { return _vertical; }
    void SetDirections(bool horizontal, bool vertical);
    /// (0, 0) is the lower left end, (1, 1) the upper right.
    Vector2 Position() const;
    void SetPosition(const Vector2& position);
    /// Scrolls as far as needed to have all of it in view.
    void Show(const AnchoredRect& element);

    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    void MoveContent(const Vector2& position);
    void ShowBars();

    Handle<AnchoredRect> _content, _viewport;
    bool _horizontal = false, _vertical = true;
    Handle<Scrollbar> _horizontalBar, _verticalBar;
    float _wheelStep = 60;
    Vector2 _velocity{0}, _dragStart{0}, _contentStart{0};
    bool _dragging = false;
    Handle<Component> _outer; // a view around this one that took the drag, since it goes the other way
};

} // namespace Engine
