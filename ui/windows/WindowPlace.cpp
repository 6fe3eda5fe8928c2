#include "ui/windows/WindowPlace.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"

#include <algorithm>

using namespace Engine;

namespace {

float SeenWidth(const AnchoredRect& window) {
    const std::optional<Sight> sight = SightOf(window.Object());
    return sight ? sight->area.width / Canvas::Of(window)->Scale() : 0;
}

} // namespace

void WindowPlace::OnLateUpdate(float) {
    constexpr float Gap = 16;
    AnchoredRect& own = *AsRect(&Transform());
    if (_place && own.AnchoredPosition() != *_place)
        return; // the user has dragged it
    const bool isTaken = std::ranges::any_of(
        _Others, [](const Handle<PanelBase>& other) { return other && other->IsPanelActive(); });
    const AnchoredRect& place = isTaken ? *_Aside : *_Home;
    _place = place.AnchoredPosition();
    if (_Above && _Above->Object().IsActive() && !isTaken && _Above->Height() > 0)
        _place->y = std::min(_place->y, _Above->AnchoredPosition().y - _Above->Height() - Gap);
    if (_Edge && isTaken)
        _place->x -= SeenWidth(*_Edge);
    own.SetAnchors(place.AnchorMin(), place.AnchorMax());
    own.SetAnchoredPosition(*_place);
}
