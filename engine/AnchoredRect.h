#pragma once

#include "engine/Transform.h"

namespace Engine {

/// The place of an interface element: a rectangle held by its parent's. Anchors are shares of the parent's
/// size; the stored truth is these five values, and local position and size follow from them.
class AnchoredRect : public Transform {
public:
    AnchoredRect() { _isRect = true; }

    const Vector2& AnchorMin() const { return _anchorMin; }
    const Vector2& AnchorMax() const { return _anchorMax; }
    /// Where the pivot stands, measured from the point between the anchors that has the pivot's share.
    const Vector2& AnchoredPosition() const { return _anchoredPosition; }
    /// The size itself where both anchors are the same; otherwise what is added to their distance.
    const Vector2& SizeDelta() const { return _sizeDelta; }
    const Vector2& Pivot() const { return _pivot; }
    void SetAnchors(const Vector2& min, const Vector2& max);
    void SetAnchoredPosition(const Vector2& position);
    void SetSizeDelta(const Vector2& delta);
    void SetPivot(const Vector2& pivot);
    /// Copies anchors, position, size and pivot.
    void PlaceLike(const AnchoredRect& other);

    /// The distances of the corners from the anchors, lower left and upper right.
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    void SetOffsetMin(const Vector2& offset);
    void SetOffsetMax(const Vector2& offset);
    /// Over the whole parent.
    void Fill();

    Vector2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    /// Changes the size and keeps the anchors.
    void SetSize(const Vector2& size);
    void SetWidth(float width) { SetSize({width, Height()}); }
    void SetHeight(float height) { SetSize({Width(), height}); }

    /// In its own space, where the pivot is the origin.
    Rect LocalRect() const;
    void SetLocalPosition(const Vector3& position) override;
    /// The parent's rectangle, if it has one.
    AnchoredRect* ParentRect() const;
    /// Whether the size differs from the one at the last call. For layouts alone.
    bool TakeResized();

protected:
    void DerivePosition() const override;

private:
    /// Where the pivot would stand at `_anchoredPosition` (0, 0), in the parent's space.
    Vector2 Reference() const;

    Vector2 _anchorMin{0.5f}, _anchorMax{0.5f}, _anchoredPosition{0}, _sizeDelta{100}, _pivot{0.5f};
    Vector2 _knownSize{-1};
};

/// Null for a plain transform, and for none.
inline AnchoredRect* AsRect(Transform* transform) {
    return transform && transform->IsRect() ? static_cast<AnchoredRect*>(transform) : nullptr;
}

} // namespace Engine
