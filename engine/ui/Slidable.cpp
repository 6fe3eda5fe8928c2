/*
 * Decides whether a finger moves the element or the list around it. Without such a list a press
 * takes hold at once; with one, OnPointerDown only waits, and OnDragBegin or OnPointerUp settles
 * it.
 */
#include "engine/ui/Slidable.h"

#include "engine/ui/ScrollView.h"

#include <utility>

namespace Engine {

Handle<ScrollView> Slidable::ListFor(const PointerEvent& press) const {
    const Handle<ScrollView> list = press.byFinger ? Object().FindInParents<ScrollView>() : nullptr;
    // The list matters only if it, or a view around it, scrolls across this element's axis.
    return list && list->Scrolls(1 - Axis()) ? list : nullptr;
}

void Slidable::OnPointerDown(const PointerEvent& event) {
    _isWaiting = bool(ListFor(event));
    if (!_isWaiting && IsMeant(event))
        Take(event);
    Selectable::OnPointerDown(event);
}

void Slidable::OnPointerUp(const PointerEvent& event) {
    // Still waiting means that no drag began, so the tap takes effect now.
    if (std::exchange(_isWaiting, false) && IsMeant(event))
        Take(event);
    Selectable::OnPointerUp(event);
}

void Slidable::OnDragBegin(const PointerEvent& event) {
    if (!std::exchange(_isWaiting, false))
        return;
    const auto& own = static_cast<const AnchoredRect&>(Transform());
    const Vector2 way =
        glm::abs(event.PointOn(own).value_or(Vector2(0)) - event.PressPointOn(own).value_or(Vector2(0)));
    // On a horizontal element, a way of (4, 10) goes to the list; a tie stays here.
    if (way[1 - Axis()] > way[Axis()]) {
        _list = ListFor(event);
        return _list ? _list->OnDragBegin(event) : void();
    }
    PointerEvent press = event;
    // Take must see the spot first pressed, not the one reached when the drag began.
    press.aim = event.pressAim;
    if (IsMeant(press))
        Take(press);
}

void Slidable::OnDrag(const PointerEvent& event) {
    if (_list)
        _list->OnDrag(event);
    else if (IsMeant(event))
        Follow(event);
}

void Slidable::OnDragEnd(const PointerEvent& event) {
    if (const Handle<ScrollView> list = std::exchange(_list, nullptr))
        list->OnDragEnd(event);
}

} // namespace Engine
