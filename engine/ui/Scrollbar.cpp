/*
 * Turns a value from 0 to 1 into the place of a handle on its track, and a pointer on the track
 * back into a value. OnPointerDown notes where the handle was caught, OnDrag keeps that spot under
 * the pointer, and Set clamps, shows and, if asked, reports the result.
 */
#include "engine/ui/Scrollbar.h"

#include "engine/ui/FingerRoom.h"

#include <algorithm>

namespace Engine {

namespace {

constexpr float LeastHandle = 0.06f; // of the bar, or it can't be caught

} // namespace

void Scrollbar::Set(float value, bool notify) {
    value = std::clamp(value, 0.0f, 1.0f);
    if (value == _value)
        return;
    _value = value;
    ShowValue();
    if (notify)
        OnValueChanged(value);
}

void Scrollbar::SetShown(float share) {
    share = std::clamp(share, LeastHandle, 1.0f);
    if (share == _shown)
        return;
    _shown = share;
    ShowValue();
}

void Scrollbar::ShowValue() {
    if (!_handle)
        return;
    // The handle's start has only the rest of the bar to move in: value 0.5 with a share of 0.2
    // spans 0.4 to 0.6.
    const float start = _value * (1 - _shown);
    const float one = AlongDirection(_direction, start), other = AlongDirection(_direction, start + _shown);
    // The ends are sorted, since a direction that runs against its axis swaps them.
    SetSpan(*_handle, AxisOf(_direction), std::min(one, other), std::max(one, other));
}

std::optional<float> Scrollbar::ShareAt(const PointerEvent& event) const {
    const auto* track = _handle ? _handle->ParentRect() : nullptr;
    const std::optional<Vector2> point = track ? event.PointOn(*track) : std::nullopt;
    const int axis = AxisOf(_direction);
    if (!point || track->Size()[axis] <= 0)
        return std::nullopt;
    const Rect area = track->LocalRect();
    return AlongDirection(_direction, ((*point)[axis] - area.Position()[axis]) / area.Size()[axis]);
}

void Scrollbar::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    const std::optional<float> at = ShareAt(event);
    if (event.button != MouseButton::Left || !IsUsable() || !at)
        return;
    const float start = _value * (1 - _shown);
    const bool isOnHandle = *at >= start && *at <= start + _shown;
    // A press beside the handle centres it there: at 0.8 with a share of 0.2, the value becomes
    // (0.8 - 0.1) / 0.8 = 0.875.
    _grabbedAt = isOnHandle ? *at - start : _shown / 2;
    if (!isOnHandle)
        OnDrag(event);
}

void Scrollbar::OnDrag(const PointerEvent& event) {
    const std::optional<float> at = ShareAt(event);
    // A handle that fills the bar has no way to go, and the division would be by zero.
    if (at && event.button == MouseButton::Left && _shown < 1 && IsUsable())
        Set((*at - _grabbedAt) / (1 - _shown), true);
}

void Scrollbar::OnCreated() {
    Selectable::OnCreated();
    if (FingerRoom::Current().size > 0) { // they push the view itself; the bar only shows where it is
        for (const Handle<Graphic>& graphic : Object().FindAllInChildren<Graphic>(Inactive::Include))
            graphic->SetTakesRays(false);
    }
    ShowValue();
}

} // namespace Engine
