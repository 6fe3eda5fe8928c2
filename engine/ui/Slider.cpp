/*
 * Turns a pointer position or an arrow key into a value between two limits and shows it by moving
 * the anchors of a handle and a filled part. Both kinds of input end in Set, which limits the
 * value, stores it, shows it and then raises the event. Positions pass through AlongDirection, so
 * the arithmetic is the same for the four directions.
 */
#include "engine/ui/Slider.h"

#include <algorithm>
#include <cmath>

namespace Engine {

// Its own inverse, so it serves both ways: with RightToLeft, 0.25 becomes 0.75 and 0.75 becomes
// 0.25.
float AlongDirection(Direction direction, float share) {
    return direction == Direction::RightToLeft || direction == Direction::TopToBottom ? 1 - share : share;
}

void SetSpan(AnchoredRect& element, int axis, float from, float to) {
    Vector2 min{0}, max{1};
    min[axis] = from;
    max[axis] = to;
    element.SetAnchors(min, max);
}

void Slider::SetRange(float min, float max) { SetRange(min, max, _value); }

// The limits come first because Set clamps to them. ShowValue follows because Set returns early
// when the value stays the same, though its place may not: 5 is halfway in 0 to 10, but a quarter
// of the way in 0 to 20.
void Slider::SetRange(float min, float max, float value) {
    _min = min;
    _max = max;
    Set(value, true);
    ShowValue();
}

void Slider::SetRangeWithoutNotify(float min, float max, float value) {
    _min = min;
    _max = max;
    Set(value, false);
    ShowValue();
}

void Slider::SetWholeNumbers(bool whole) {
    _wholeNumbers = whole;
    Set(_value, true);
}

void Slider::Set(float value, bool notify) {
    // The limits may be given in reverse, but std::clamp needs the lower one first.
    value = std::clamp(value, std::min(_min, _max), std::max(_min, _max));
    if (_wholeNumbers)
        value = std::round(value);
    // NaN passes through the clamp, so it is turned away here.
    if (value == _value || std::isnan(value))
        return;
    _value = value;
    ShowValue();
    if (notify)
        OnValueChanged(value);
}

float Slider::Share() const {
    // Equal limits would divide by zero. Reversed ones work: 4 between 10 and 0 gives -6 / -10 =
    // 0.6.
    return _max == _min ? 0 : std::clamp((_value - _min) / (_max - _min), 0.0f, 1.0f);
}

void Slider::ShowValue() {
    const int axis = AxisOf(_direction);
    const float place = AlongDirection(_direction, Share());
    if (_handle)
        SetSpan(*_handle, axis, place, place);
    if (_filled)
        SetSpan(*_filled, axis, 0, place); // up to the handle, whichever way the value grows
}

AnchoredRect& Slider::Track() const {
    AnchoredRect* track = _handle ? _handle->ParentRect() : nullptr;
    return track ? *track : static_cast<AnchoredRect&>(Transform());
}

void Slider::Follow(const PointerEvent& event) {
    const AnchoredRect& track = Track();
    const int axis = AxisOf(_direction);
    const Rect area = track.LocalRect();
    const std::optional<Vector2> point = event.PointOn(track);
    if (!point || area.Size()[axis] <= 0)
        return;
    // On a track that starts at -100 and is 200 long, a pointer at 50 gives 150 / 200 = 0.75, or
    // 7.5 in a range from 0 to 10.
    const float share = ((*point - _grabbedAt)[axis] - area.Position()[axis]) / area.Size()[axis];
    Set(_min + (_max - _min) * AlongDirection(_direction, std::clamp(share, 0.0f, 1.0f)), true);
}

void Slider::Take(const PointerEvent& event) {
    // Whoever takes hold of the handle beside its middle doesn't want it to jump.
    _grabbedAt = Vector2(0);
    const std::optional<Vector2> onHandle = _handle ? event.PointOn(*_handle) : std::nullopt;
    if (onHandle && _handle->LocalRect().Contains(*onHandle))
        _grabbedAt = *onHandle - _handle->LocalRect().Center();
    else
        Follow(event);
}

bool Slider::OnKey(const InputEvent& event) {
    constexpr Key Back[] = {Key::Left, Key::Down}, Forth[] = {Key::Right, Key::Up};
    const int axis = AxisOf(_direction);
    if (event.kind != InputEvent::Kind::KeyDown || (event.key != Back[axis] && event.key != Forth[axis]))
        return false;
    if (IsUsable()) {
        // A twentieth of the range, but at least 1 for whole numbers, as a smaller step could be
        // rounded away.
        const float step =
            _wholeNumbers ? std::max(1.0f, std::round((_max - _min) / 20)) : (_max - _min) / 20;
        // Keys follow the screen: with RightToLeft, Right gives 0 here and so lowers the value.
        const float way = AlongDirection(_direction, event.key == Forth[axis] ? 1 : 0);
        Set(_value + (way > 0 ? step : -step), true);
    }
    return true;
}

void Slider::OnCreated() {
    Selectable::OnCreated();
    ShowValue();
}

} // namespace Engine
