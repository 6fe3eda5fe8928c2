#include "ui/windows/SidewaysPlace.h"

#include "engine/AnchoredRect.h"
#include "engine/SceneObject.h"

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

void SidewaysPlace::OnLateUpdate(float) {
    AnchoredRect& own = *AsRect(&Transform());
    const AnchoredRect& parent = *own.ParentRect();
    const bool isSideways = parent.Width() > parent.Height();
    if (std::exchange(_isSideways, isSideways) == isSideways)
        return;
    const Vector2 aside = own.AnchoredPosition() - _home; // it may have made room for another window
    own.SetAnchoredPosition(_home);
    Exchange(own, *_Place);
    _home = own.AnchoredPosition();
    own.SetAnchoredPosition(_home + aside);
}
