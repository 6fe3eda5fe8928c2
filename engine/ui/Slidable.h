#pragma once

#include "engine/ui/Selectable.h"

namespace Engine {

class ScrollView;

/// What slides along an axis under the pointer. In a list that scrolls across this axis, the first direction
/// of a finger tells which of both it means, and nothing moves before.
class Slidable : public Selectable, public DragHandler {
public:
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool DragsAtOnce(const PointerEvent& press) const override { return !ListFor(press); }

protected:
    /// 0: x, 1: y.
    virtual int Axis() const = 0;
    /// Takes hold of what is there, or brings it there.
    virtual void Take(const PointerEvent& event) = 0;
    virtual void Follow(const PointerEvent& event) = 0;

private:
    bool IsMeant(const PointerEvent& event) const { return event.button == MouseButton::Left && IsUsable(); }
    Handle<ScrollView> ListFor(const PointerEvent& press) const;

    bool _isWaiting = false;  // for the finger's direction
    Handle<ScrollView> _list; // while the finger scrolls that
};

} // namespace Engine
