/*
 * Moves an element between its upright place and two sideways ones by exchanging its layout with
 * that of a sibling. Each late update picks a place from the parent's shape and the other window,
 * and acts only if that differs from the one in use.
 */
#include "ui/windows/SidewaysPlace.h"

#include "engine/AnchoredRect.h"
#include "engine/SceneObject.h"
#include "engine/ui/Sight.h"

#include <utility>

using namespace Engine;

namespace {

void Exchange(AnchoredRect& a, AnchoredRect& b) {
    const Vector2 low = a.AnchorMin(), high = a.AnchorMax(), position = a.AnchoredPosition(),
                  size = a.SizeDelta(), pivot = a.Pivot();
    a.PlaceLike(b);
    b.SetPivot(pivot);
    b.SetAnchors(low, high);
    b.SetAnchoredPosition(position);
    b.SetSizeDelta(size);
}

} // namespace

void SidewaysPlace::OnCreated() { _home = AsRect(&Transform())->AnchoredPosition(); }

bool SidewaysPlace::IsOtherThere() const {
    const std::optional<Sight> other = _Other ? SightOf(_Other->Object()) : std::nullopt;
    // While _Place is in use, this element stands there and the sibling holds the upright layout,
    // so its own area is measured.
    const Engine::Rect place = AreaOnScreen(_used == _Place ? Object() : _Place->Object());
    return other && other->area.x < place.Right() && other->area.Right() > place.x;
}

void SidewaysPlace::OnLateUpdate(float) {
    AnchoredRect& own = *AsRect(&Transform());
    const AnchoredRect& parent = *own.ParentRect();
    const Rect place = parent.Width() <= parent.Height() ? nullptr : IsOtherThere() ? _Beside : _Place;
    if (place == _used)
        return;
    const Vector2 aside = own.AnchoredPosition() - _home; // it may have made room for another window
    // The exchange must hand over the home position, without the shift, which is added again
    // afterwards.
    own.SetAnchoredPosition(_home);
    // The old exchange is undone before the new one: from _Place to _Beside, it swaps with _Place,
    // then with _Beside. An empty handle, for upright, is skipped.
    for (const Rect& other : {std::exchange(_used, place), place}) {
        if (other)
            Exchange(own, *other);
    }
    _home = own.AnchoredPosition();
    own.SetAnchoredPosition(_home + aside);
}
