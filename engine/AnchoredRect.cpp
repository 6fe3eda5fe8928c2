#include "engine/AnchoredRect.h"

#include "engine/SceneObject.h"

namespace Engine {

namespace {

/// True when the value is new.
bool Change(Vector2& value, const Vector2& wanted) {
    if (value == wanted)
        return false;
    value = wanted;
    return true;
}

} // namespace

void AnchoredRect::SetAnchors(const Vector2& min, const Vector2& max) {
    const bool changed = Change(_anchorMin, min);
    if (!Change(_anchorMax, max) && !changed)
        return;
    MarkChanged();
    Announce(News::Size);
}

void AnchoredRect::SetAnchoredPosition(const Vector2& position) {
    if (Change(_anchoredPosition, position))
        MarkChanged();
}

void AnchoredRect::SetSizeDelta(const Vector2& delta) {
    if (!Change(_sizeDelta, delta))
        return;
    MarkChanged();
    Announce(News::Size);
}

void AnchoredRect::SetPivot(const Vector2& pivot) {
    if (Change(_pivot, pivot))
        MarkChanged();
}

void AnchoredRect::PlaceLike(const AnchoredRect& other) {
    SetAnchors(other._anchorMin, other._anchorMax);
    SetPivot(other._pivot);
    SetSizeDelta(other._sizeDelta);
    SetAnchoredPosition(other._anchoredPosition);
}

Vector2 AnchoredRect::OffsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
Vector2 AnchoredRect::OffsetMax() const { return _anchoredPosition + _sizeDelta * (Vector2(1) - _pivot); }

void AnchoredRect::SetOffsetMin(const Vector2& offset) {
    const Vector2 max = OffsetMax();
    SetSizeDelta(max - offset);
    SetAnchoredPosition(offset + _sizeDelta * _pivot);
}

void AnchoredRect::SetOffsetMax(const Vector2& offset) {
    const Vector2 min = OffsetMin();
    SetSizeDelta(offset - min);
    SetAnchoredPosition(min + _sizeDelta * _pivot);
}

void AnchoredRect::Fill() {
    SetAnchors({0, 0}, {1, 1});
    SetSizeDelta({0, 0});
    SetAnchoredPosition({0, 0});
}

Vector2 AnchoredRect::Size() const {
    if (_anchorMin == _anchorMax)
        return _sizeDelta;
    const AnchoredRect* parent = ParentRect();
    return _sizeDelta + (parent ? parent->Size() * (_anchorMax - _anchorMin) : Vector2(0));
}

void AnchoredRect::SetSize(const Vector2& size) { SetSizeDelta(_sizeDelta + size - Size()); }

bool AnchoredRect::TakeResized() { return Change(_knownSize, Size()); }

Rect AnchoredRect::LocalRect() const {
    const Vector2 size = Size(), corner = -size * _pivot;
    return {corner.x, corner.y, size.x, size.y};
}

void AnchoredRect::SetLocalPosition(const Vector3& position) {
    SetAnchoredPosition(Vector2(position) - Reference());
    if (position.z != _position.z) {
        _position.z = position.z;
        MarkChanged();
    }
}

void AnchoredRect::DerivePosition() const {
    const Vector2 position = Reference() + _anchoredPosition;
    _position.x = position.x;
    _position.y = position.y;
}

AnchoredRect* AnchoredRect::ParentRect() const { return AsRect(Parent()); }

Vector2 AnchoredRect::Reference() const {
    const AnchoredRect* parent = ParentRect();
    if (!parent)
        return Vector2(0);
    const Rect area = parent->LocalRect();
    return area.Position() + area.Size() * (_anchorMin + (_anchorMax - _anchorMin) * _pivot);
}

} // namespace Engine
