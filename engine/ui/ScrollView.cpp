/*
 * Moves a content rectangle behind a viewport, by drag, wheel, bars or a call. These ways end in
 * MoveTo, which holds the content within its ends, refreshes the bars and reports the new
 * position. OnDragBegin settles whether this view or the one around it gets the drag; OnDrag then
 * keeps the content under the pointer while OnUpdate measures its speed, and after OnDragEnd
 * OnUpdate lets it roll out.
 */
#include "engine/ui/ScrollView.h"

#include "engine/Scene.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

constexpr float SpeedLeft = 0.08f;   // of the speed, after a second of rolling out
constexpr float SlowestSpeed = 8;    // units a second; slower looks like a fault
constexpr float SpeedMemory = 0.05f; // seconds over which a drag's speed is taken

} // namespace

// Position and scale are relative to the content's parent, so this holds while that parent is the
// viewport and the content isn't rotated. A local rectangle from -300 to 0 at scale 2 and position
// 200 runs from -400 to 200.
Rect ScrollView::ContentArea() const {
    const Rect area = _content->LocalRect();
    const Vector2 scale = _content->LocalScale();
    const Vector2 corner = Vector2(_content->LocalPosition()) + area.Position() * scale;
    return {corner.x, corner.y, area.width * scale.x, area.height * scale.y};
}

Vector2 ScrollView::Hidden() const {
    const Vector2 beyond = glm::max(ContentArea().Size() - _viewport->Size(), Vector2(0));
    return {_horizontal ? beyond.x : 0, _vertical ? beyond.y : 0};
}

Vector2 ScrollView::Position() const {
    if (!_content || !_viewport)
        return {0, 1};
    const Vector2 hidden = Hidden();
    // With 200 hidden and 50 of it passed, the position is 0.25. Where nothing is hidden there is
    // nothing to divide by, and the left or upper end is reported.
    const Vector2 passed = _viewport->LocalRect().Position() - ContentArea().Position();
    return {hidden.x > 0 ? std::clamp(passed.x / hidden.x, 0.0f, 1.0f) : 0,
            hidden.y > 0 ? std::clamp(passed.y / hidden.y, 0.0f, 1.0f) : 1};
}

void ScrollView::SetPosition(const Vector2& position) {
    if (!_content || !_viewport)
        return;
    // Hidden() needs the present size, or the position would be a share of the old length.
    LayOutNow(*_content);
    _velocity = Vector2(0);
    MoveTo(_viewport->LocalRect().Position() - Hidden() * position);
}

void ScrollView::MoveBy(const Vector2& way) {
    const Vector2 before = ContentArea().Position();
    MoveTo(before + way);
    const Vector2 moved = ContentArea().Position() - before;
    // The way really gone may be shorter than the one asked for. Shifting both by it keeps the
    // next OnDrag from undoing the move, and OnUpdate from counting it as the drag's speed.
    _grabbedAt -= moved;
    _lastPlace += moved;
}

void ScrollView::MoveTo(const Vector2& lowerLeft) {
    const Rect view = _viewport->LocalRect(), content = ContentArea();
    Vector2 way{0};
    for (const int axis : {0, 1}) {
        if (!(axis == 0 ? _horizontal : _vertical))
            continue;
        // In a view from 0 to 100, content 300 long has a room of -200 and may start anywhere from
        // -200 to 0. Content 40 long with its pivot at 1 has a room of 60 and is held at 60.
        const float start = view.Position()[axis], room = view.Size()[axis] - content.Size()[axis];
        const float now = content.Position()[axis];
        float least = start + room, most = start;
        if (room >= 0 && _roams)
            least = most = std::clamp(now, start, start + room);
        else if (room >= 0) // content that fits stays at the end where its pivot is
            least = most = start + room * _content->Pivot()[axis];
        // The present place widens the range: content at 30, past an end at 0, may stay or go
        // back, but not on to 40.
        if (_roams)
            least = std::min(least, now), most = std::max(most, now);
        way[axis] = std::clamp(lowerLeft[axis], least, most) - now;
    }
    if (AlmostEqual(way, Vector2(0)))
        return;
    _content->SetAnchoredPosition(_content->AnchoredPosition() + way);
    ShowBars();
    OnValueChanged(Position());
}

Rect ScrollView::InView(const AnchoredRect& element) const {
    const Rect area = element.LocalRect();
    const auto inView = [&](const Vector2& point) {
        return Vector2(_viewport->PointToLocal(element.PointToWorld({point, 0})));
    };
    // Two opposite corners are enough only while the element isn't rotated against the viewport.
    const Vector2 low = inView(area.Position()), size = inView(area.Position() + area.Size()) - low;
    return {low.x, low.y, size.x, size.y};
}

bool ScrollView::IsNear(const AnchoredRect& element) const {
    if (!_viewport)
        return true;
    const Rect view = _viewport->LocalRect(), area = InView(element);
    return area.x < view.Right() + area.width && area.Right() > view.x - area.width &&
           area.y < view.Top() + area.height && area.Top() > view.y - area.height;
}

void ScrollView::Show(const AnchoredRect& element) {
    if (!_content || !_viewport)
        return;
    LayOutNow(*_content);
    const Rect view = _viewport->LocalRect(), area = InView(element);
    // Where it doesn't fit, its left and upper ends count.
    Vector2 way{0};
    if (area.x < view.x)
        way.x = view.x - area.x;
    else if (area.Right() > view.Right())
        way.x = std::max(view.Right() - area.Right(), view.x - area.x);
    // Height is handled the other way round, upper end first. In a view from 0 to 100, an element
    // from -60 to 70 needs 60 for its lower end, but 30 already brings its top to the edge, and
    // the smaller wins.
    if (area.Top() > view.Top())
        way.y = view.Top() - area.Top();
    else if (area.y < view.y)
        way.y = std::min(view.y - area.y, view.Top() - area.Top());
    MoveBy(way);
}

Handle<ScrollView> ScrollView::Outer() const {
    const Engine::Transform* parent = Transform().Parent();
    return parent ? parent->Object().FindInParents<ScrollView>() : nullptr;
}

bool ScrollView::Scrolls(int axis) const {
    const Handle<ScrollView> outer = Outer();
    return (_content && _viewport && Hidden()[axis] > 0) || (outer && outer->Scrolls(axis));
}

void ScrollView::OnDragBegin(const PointerEvent& event) {
    if (!_content || !_viewport)
        return;
    const std::optional<Vector2> grabbed = event.PressPointOn(*_viewport), now = event.PointOn(*_viewport);
    const Vector2 way = grabbed && now ? glm::abs(*now - *grabbed) : Vector2(0), hidden = Hidden();
    // Movement mostly along an axis with nothing hidden belongs to the outer view, which makes the
    // same choice in turn. Without an outer view this one keeps the drag.
    const bool isAcross = (way.x > way.y && hidden.x <= 0) || (way.y > way.x && hidden.y <= 0);
    _taker = isAcross ? Outer() : nullptr;
    if (_taker)
        return _taker->OnDragBegin(event);
    _dragging = grabbed.has_value();
    _lastPlace = ContentArea().Position();
    // Taken from the press point, so the first OnDrag makes up for the way gone before the drag
    // began.
    _grabbedAt = grabbed.value_or(Vector2(0)) - _lastPlace;
    _velocity = Vector2(0);
    ResumeUpdates();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (_taker)
        return _taker->OnDrag(event);
    if (!_dragging || !_content || !_viewport)
        return;
    if (const std::optional<Vector2> point = event.PointOn(*_viewport))
        MoveTo(*point - _grabbedAt);
}

void ScrollView::OnDragEnd(const PointerEvent& event) {
    if (_taker)
        return std::exchange(_taker, nullptr)->OnDragEnd(event);
    _dragging = false;
}

void ScrollView::OnWheel(const PointerEvent& event) {
    if (!_content || !_viewport)
        return;
    const Vector2 hidden = Hidden();
    const Handle<ScrollView> outer = Outer();
    Vector2 steps = event.wheel;
    if (hidden.y <= 0 && !outer) // then it can only mean the one direction there is
        steps.x -= std::exchange(steps.y, 0.0f);
    // With nothing hidden along the wheel's way, the outer view gets the event as it came. A view
    // that is merely at its end keeps it.
    if ((steps.x == 0 || hidden.x <= 0) && (steps.y == 0 || hidden.y <= 0)) {
        if (outer)
            outer->OnWheel(event);
        return;
    }
    _velocity = Vector2(0);
    MoveBy(-steps * _wheelStep);
}

void ScrollView::OnUpdate(float seconds) {
    if (!_content || !_viewport || seconds <= 0)
        return;
    const Vector2 place = ContentArea().Position();
    if (_dragging) {
        // A frame of 0.01 seconds brings the speed a fifth of the way to the latest one. A pointer
        // held still thus wears it down before the release.
        const float weight = std::min(1.0f, seconds / SpeedMemory);
        _velocity += ((place - _lastPlace) / seconds - _velocity) * weight;
        _lastPlace = place;
        return;
    }
    // The power makes the slowing independent of the frame rate: 1000 units a second become 80
    // after one second, and the content stops after about 1.9.
    _velocity *= std::pow(SpeedLeft, seconds);
    if (glm::length(_velocity) < SlowestSpeed) {
        _velocity = Vector2(0);
        return Component::OnUpdate(seconds);
    }
    MoveBy(_velocity * seconds);
    if (AlmostEqual(ContentArea().Position(), place))
        _velocity = Vector2(0); // it has reached the end
}

void ScrollView::OnLaidOut() {
    if (!_content || !_viewport)
        return;
    MoveBy(Vector2(0)); // what has become shorter may end above the view's end
    // MoveTo refreshes the bars only when something moved, but a new size changes them without
    // that.
    ShowBars();
}

void ScrollView::ShowBars() {
    const Vector2 hidden = Hidden(), position = Position();
    const Handle<Scrollbar> bars[] = {_horizontalBar, _verticalBar};
    for (const int axis : {0, 1}) {
        const Handle<Scrollbar>& bar = bars[axis];
        if (!bar)
            continue;
        const float length = _viewport->Size()[axis];
        bar->SetShown(length / std::max(length + hidden[axis], 1.0f));
        // A notification would come back through SetPosition, which stops the rolling.
        bar->SetValueWithoutNotify(position[axis]);
        bar->Object().SetActive(hidden[axis] > 0.5f);
    }
}

void ScrollView::OnCreated() {
    if (!_viewport)
        _viewport = AsRect(&Transform());
    if (_horizontalBar)
        _horizontalBar->OnValueChanged.Add(*this,
                                           [this](float value) { SetPosition({value, Position().y}); });
    if (_verticalBar)
        _verticalBar->OnValueChanged.Add(*this, [this](float value) { SetPosition({Position().x, value}); });
}

void ScrollView::OnDisabled() {
    _dragging = false;
    _velocity = Vector2(0);
}

} // namespace Engine
