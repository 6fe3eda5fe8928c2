#pragma once

#include "engine/AnchoredRect.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Scrollbar.h"

namespace Engine {

/// A window onto something larger. Wheel, drag with inertia, scroll bars that hide when all is in view. A
/// drag across its own directions goes to the view around it.
class ScrollView : public Component, public DragHandler, public WheelHandler, public LaidOutHandler {
public:
    RECORD(ScrollView, _content, _viewport, _horizontal, _vertical, _horizontalBar, _verticalBar, _wheelStep,
           _roams)

    Event<const Vector2&> OnValueChanged;

    Handle<AnchoredRect> Content() const { return _content; }
    Handle<AnchoredRect> Viewport() const { return _viewport; }
    /// (0, 0) is the lower left end, (1, 1) the upper right.
    Vector2 Position() const;
    void SetPosition(const Vector2& position);
    /// Moves the content, up to its ends. A drag goes on from there.
    void MoveBy(const Vector2& way);
    /// Scrolls as far as needed to have all of it in view.
    void Show(const AnchoredRect& element);
    /// 0: x, 1: y. Whether that way leads to more, here or in a view around it.
    bool Scrolls(int axis) const;
    /// Whether any of it is in view, or no further away than its own size.
    bool IsNear(const AnchoredRect& element) const;

    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;
    void OnLaidOut() override;

protected:
    void OnCreated() override;
    void OnDisabled() override;
    void OnUpdate(float seconds) override;

private:
    /// Of the content, in the viewport's space.
    Rect ContentArea() const;
    /// How much of the content is out of view; 0 along an axis that doesn't scroll.
    Vector2 Hidden() const;
    void MoveTo(const Vector2& lowerLeft);
    /// Where the element lies, in the viewport's space.
    Rect InView(const AnchoredRect& element) const;
    void ShowBars();
    Handle<ScrollView> Outer() const;

    Handle<AnchoredRect> _content, _viewport; // the viewport is its own rectangle when left out
    bool _horizontal = false, _vertical = true;
    Handle<Scrollbar> _horizontalBar, _verticalBar;
    float _wheelStep = 60;
    bool _roams = false; // the content may be put beyond its ends, from where it can only be pushed back
    Vector2 _velocity{0}, _lastPlace{0}; // units a second
    Vector2 _grabbedAt{0};               // from the content's lower left corner
    bool _dragging = false;
    Handle<ScrollView> _taker; // the view around this one, while the drag is its
};

} // namespace Engine
