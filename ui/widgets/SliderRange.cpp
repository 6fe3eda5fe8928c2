/*
 * Keeps a low and a high value within two bounds and shows them as two handles and a filled part.
 * Values become places from 0 to 1 through `PlaceOf`, and `AlongDirection` turns these into shares
 * of the track; a pointer goes the opposite way through `Follow` and `ValueAt`. `Take` decides
 * which part is held, and the later calls of `Follow` move that part. Changes of a value end in
 * `Set` or `SetMax`, which clamp, redraw and then send the event.
 */
#include "ui/widgets/SliderRange.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Engine;

namespace {

// The limit grows with the bounds: around 1000, a length below 0.001 counts as nothing. The second
// term keeps the limit above 0 when both bounds are 0.
bool IsNothing(float length, float around) {
    return std::abs(length) <
           std::max(0.000001f * std::abs(around), 8 * std::numeric_limits<float>::denorm_min());
}

enum class Place { Keep, Change };

// Both change what lies within, and the place of that; the element itself stays where it is.
void SwapAxes(AnchoredRect& area, Place place = Place::Keep) {
    const auto swapped = [](const Vector2& vector) { return Vector2(vector.y, vector.x); };
    area.SetPivot(swapped(area.Pivot()));
    area.SetSizeDelta(swapped(area.SizeDelta()));
    if (place == Place::Change) {
        area.SetAnchors(swapped(area.AnchorMin()), swapped(area.AnchorMax()));
        area.SetAnchoredPosition(swapped(area.AnchoredPosition()));
    }
    for (Transform* child : area.Children()) {
        if (AnchoredRect* rect = AsRect(child))
            SwapAxes(*rect, Place::Change);
    }
}

void Mirror(AnchoredRect& area, int axis, Place place = Place::Keep) {
    Vector2 pivot = area.Pivot(), position = area.AnchoredPosition(), min = area.AnchorMin(),
            max = area.AnchorMax();
    pivot[axis] = 1 - pivot[axis];
    area.SetPivot(pivot);
    if (place == Place::Change) {
        position[axis] = -position[axis];
        // Anchors of 0.2 and 0.5 become 0.5 and 0.8. Both are read from the area, because `min`
        // has already been overwritten when `max` is worked out.
        min[axis] = 1 - area.AnchorMax()[axis];
        max[axis] = 1 - area.AnchorMin()[axis];
        area.SetAnchors(min, max);
        area.SetAnchoredPosition(position);
    }
    for (Transform* child : area.Children()) {
        if (AnchoredRect* rect = AsRect(child))
            Mirror(*rect, axis, Place::Change);
    }
}

} // namespace

void SliderRange::OnCreated() {
    Selectable::OnCreated();
    OnEnabled();
}

void SliderRange::OnEnabled() {
    Selectable::OnEnabled();
    // Stored values may lie outside the bounds, so they are clamped here without events. Both
    // setters return early when nothing changes, hence the drawing at the end.
    Set(m_Value, false);
    SetMax(m_ValueMax, false);
    UpdateVisuals();
}

void SliderRange::SetBounds(float minimum, float maximum) {
    // Both bounds are in place before a value is clamped, so no value is held to a mixture of old
    // and new ones.
    m_MinValue = minimum;
    m_MaxValue = maximum;
    Set(m_Value);
    SetMax(m_ValueMax);
    // A value can stay the same while its place changes: 5 lies at 0.5 between 0 and 10, but at
    // 0.25 between 0 and 20.
    UpdateVisuals();
}

void SliderRange::SetWholeNumbers(bool wholeNumbers) {
    m_WholeNumbers = wholeNumbers;
    Set(m_Value);
    SetMax(m_ValueMax);
}

void SliderRange::SetDirection(Direction direction, bool includeRectLayouts) {
    const Direction before = std::exchange(m_Direction, direction);
    AnchoredRect* area = AsRect(&Transform());
    if (includeRectLayouts && area) {
        const auto isReversed = [](Direction way) { return AlongDirection(way, 0) > 0; };
        // The axes are swapped first, since the mirroring then works along the new axis.
        if (AxisOf(direction) != AxisOf(before))
            SwapAxes(*area);
        if (isReversed(direction) != isReversed(before))
            Mirror(*area, AxisOf(direction));
    }
    UpdateVisuals();
}

void SliderRange::SetFillRect(Rect rect) {
    m_FillRect = rect;
    UpdateVisuals();
}

void SliderRange::SetHandleRect(Rect rect) {
    m_HandleRect = rect;
    UpdateVisuals();
}

void SliderRange::SetHandleMaxRect(Rect rect) {
    m_HandleMaxRect = rect;
    UpdateVisuals();
}

float SliderRange::ClampValue(float input) const {
    // The bounds may be given as 10 and 0, but `std::clamp` needs the lower one first.
    const float inside =
        std::clamp(input, std::min(m_MinValue, m_MaxValue), std::max(m_MinValue, m_MaxValue));
    return m_WholeNumbers ? std::nearbyint(inside) : inside;
}

void SliderRange::Set(float input, bool sendCallback) {
    const float wanted = ClampValue(input);
    // NaN passes through the clamping and equals nothing, so it needs its own check. An unchanged
    // value sends no event, which also ends a circle of listeners that set the same value again.
    if (std::isnan(wanted) || wanted == m_Value)
        return;
    m_Value = wanted;
    UpdateVisuals();
    if (sendCallback)
        onValueChanged(wanted);
}

void SliderRange::SetMax(float input, bool sendCallback) {
    const float wanted = ClampValue(input);
    if (std::isnan(wanted) || wanted == m_ValueMax)
        return;
    m_ValueMax = wanted;
    UpdateVisuals();
    if (sendCallback)
        onValueMaxChanged(wanted);
}

float SliderRange::PlaceOf(float value) const {
    const float length = m_MaxValue - m_MinValue;
    if (IsNothing(length, std::max(std::abs(m_MinValue), std::abs(m_MaxValue))))
        return 0;
    // This also holds for falling bounds: from 10 to 0, the value 8 lies at -2 / -10 = 0.2, and
    // `ValueAt(0.2)` gives 8 again.
    return std::clamp((value - m_MinValue) / length, 0.0f, 1.0f);
}

float SliderRange::ValueAt(float place) const {
    return m_MinValue + std::clamp(place, 0.0f, 1.0f) * (m_MaxValue - m_MinValue);
}

void SliderRange::UpdateVisuals() {
    const int axis = AxisOf(m_Direction);
    const float low = AlongDirection(m_Direction, normalizedValue()),
                high = AlongDirection(m_Direction, normalizedValueMax());
    // In a reversed direction, or when the values have passed each other, `low` is the greater
    // share, so the span's ends are put in order. The handles get spans without length.
    if (m_FillRect)
        SetSpan(*m_FillRect, axis, std::min(low, high), std::max(low, high));
    if (m_HandleRect)
        SetSpan(*m_HandleRect, axis, low, low);
    if (m_HandleMaxRect)
        SetSpan(*m_HandleMaxRect, axis, high, high);
}

void SliderRange::Grab(Handle part, const Rect& rect, const Vector2& offset) {
    m_SelectedHandle = part;
    m_Offset = offset;
    if (const auto picture = rect ? rect->Object().FindInChildren<Graphic>() : nullptr)
        SetTarget(picture);
}

bool SliderRange::GrabHandle(Handle part, const Rect& rect, const PointerEvent& event) {
    const auto point = rect ? event.PointOn(*rect) : std::nullopt;
    const bool isOn = point && rect->LocalRect().Contains(*point);
    // The point on the handle is kept as the offset, so the handle doesn't jump to put its pivot
    // under the pointer.
    if (isOn)
        Grab(part, rect, *point);
    return isOn;
}

void SliderRange::Take(const PointerEvent& event) {
    m_SelectedHandle = Handle::None;
    m_Offset = Vector2(0);
    // The low handle is asked first and wins where both overlap. A press on a handle changes no
    // value yet; any other press goes on to `SelectOnTrack`.
    if (!GrabHandle(Handle::Min, m_HandleRect, event) && !GrabHandle(Handle::Max, m_HandleMaxRect, event))
        Follow(event);
}

void SliderRange::Follow(const PointerEvent& event) {
    if (!m_HandleRect || !m_HandleRect->ParentRect())
        return;
    const AnchoredRect& track = *m_HandleRect->ParentRect();
    const int axis = AxisOf(m_Direction);
    const Engine::Rect area = track.LocalRect();
    const std::optional<Vector2> point = event.PointOn(track);
    if (!point || area.Size()[axis] <= 0)
        return;
    // On a track that begins at -100 and is 200 long, a pointer at 20 with an offset of 5 gives
    // (15 + 100) / 200 = 0.575.
    const float share = ((*point - m_Offset)[axis] - area.Position()[axis]) / area.Size()[axis];
    const float place = AlongDirection(m_Direction, std::clamp(share, 0.0f, 1.0f));
    switch (m_SelectedHandle) {
    case Handle::None:
        return SelectOnTrack(place, event);
    case Handle::Min:
        // A dragged handle stops at the other one, unlike a value set by code.
        return Set(ValueAt(std::min(place, normalizedValueMax())));
    case Handle::Max:
        return SetMax(ValueAt(std::max(place, normalizedValue())));
    case Handle::Drag:
        return MoveRange(place);
    }
}

void SliderRange::SelectOnTrack(float place, const PointerEvent& event) {
    // For a range from 0.3 to 0.6, a press at 0.1 brings the low handle there and one at 0.8 the
    // high handle. A press at 0.4 takes hold of the whole range, which moves only with the next
    // `Follow`.
    if (place < normalizedValue()) {
        Grab(Handle::Min, m_HandleRect, Vector2(0));
        Set(ValueAt(place));
    } else if (place > normalizedValueMax()) {
        Grab(Handle::Max, m_HandleMaxRect, Vector2(0));
        SetMax(ValueAt(place));
    } else {
        const auto point = m_FillRect ? event.PointOn(*m_FillRect) : std::nullopt;
        Grab(Handle::Drag, m_FillRect, point.value_or(Vector2(0)));
    }
}

// Also of a range whose low value is the higher one.
void SliderRange::MoveRange(float middle) {
    // The length is taken before either value changes. A range from 0.2 to 0.6 that is dragged to
    // 0.9 has its middle held at 0.8 and ends at 0.6 and 1. From 0.6 down to 0.2, `half` is -0.2,
    // and a middle of 0.5 gives 0.7 and 0.3.
    const float half = (normalizedValueMax() - normalizedValue()) / 2, reach = std::abs(half);
    const float place = std::clamp(middle, reach, 1 - reach);
    Set(ValueAt(place - half));
    SetMax(ValueAt(place + half));
}

bool SliderRange::OnKey(const InputEvent& event) {
    constexpr Key Back[] = {Key::Left, Key::Down}, Forth[] = {Key::Right, Key::Up};
    const int axis = AxisOf(m_Direction);
    const bool goesForth = event.key == Forth[axis];
    if (event.kind != InputEvent::Kind::KeyDown || (!goesForth && event.key != Back[axis]))
        return false;
    // In a reversed direction the end is at 0, so the key that goes forth lowers the value.
    const bool grows = AlongDirection(m_Direction, goesForth ? 1 : 0) > 0;
    if (IsUsable())
        Set(m_Value + (grows ? stepSize() : -stepSize()));
    // A key along the slider's axis counts as handled even while the slider can't be used.
    return true;
}
