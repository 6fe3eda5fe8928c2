/*
 * Fits an element's lower and upper edges between two sets of windows in each late update. SeenOn
 * brings what is visible of a window into the parent's space; windows from below then raise the
 * bottom, and those from above lower the top. The work starts from the authored offsets each time,
 * so the edges return when windows go.
 */
#include "ui/windows/BetweenWindows.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/SlidingArrow.h"

#include <algorithm>
#include <utility>

using namespace Engine;

std::optional<Rect> BetweenWindows::SeenOn(const AnchoredRect& element, const SceneObject& window) {
    const std::optional<Sight> sight = SightOf(window);
    if (!sight)
        return std::nullopt;
    Vector2 low = sight->area.Position(), high = low + sight->area.Size();
    // Only direct children are looked at; a control that sticks out of its window widens the area.
    for (const Engine::Transform* child : window.Transform().Children()) {
        if (!child->Object().Get<Selectable>())
            continue;
        const Rect control = AreaOnScreen(child->Object());
        low = glm::min(low, control.Position());
        high = glm::max(high, control.Position() + control.Size());
    }
    const std::optional<Vector2> from = PointOn(element, low), to = PointOn(element, high);
    if (!from || !to)
        return std::nullopt;
    return Rect{from->x, from->y, to->x - from->x, to->y - from->y};
}

void BetweenWindows::OnCreated() {
    const AnchoredRect& own = *AsRect(&Transform());
    _bottom = own.OffsetMin().y;
    _top = own.OffsetMax().y;
}

void BetweenWindows::OnLateUpdate(float) {
    constexpr float Least = 200; // of its height
    AnchoredRect& own = *AsRect(&Transform());
    const Rect canvas = own.ParentRect()->LocalRect();
    const float left = own.LocalPosition().x + own.LocalRect().x, right = left + own.Width();
    // Windows that merely touch a side count as beside.
    const auto isBeside = [&](const Rect& window) { return window.Right() <= left || window.x >= right; };
    float bottom = canvas.y + _bottom, top = canvas.Top() + _top;
    for (const Handle<AnchoredRect>& window : _Below) {
        const std::optional<Rect> seen = SeenOn(*own.ParentRect(), window->Object());
        if (seen && !isBeside(*seen))
            bottom = std::max(bottom, seen->Top() + _Gap);
    }
    // With the top at 900 there is room up to a bottom of 700. The windows above have no say in
    // this, since top is lowered later.
    const bool hasRoom = bottom <= top - Least;
    const auto arrow = _List ? _List->FindInChildren<SlidingArrow>() : nullptr;
    // The arrow hears of changes only. While there is no arrow, _hasRoom keeps its old value, so
    // the change is still reported once one is found.
    if (arrow && std::exchange(_hasRoom, hasRoom) != hasRoom)
        arrow->MakeRoom(*this, !hasRoom);
    // The least height is kept even if the element then overlaps a window below.
    bottom = std::min(bottom, top - Least);
    for (const Handle<AnchoredRect>& window : _Above) {
        const std::optional<Rect> seen = SeenOn(*own.ParentRect(), window->Object());
        // A window that would leave less than the least height is passed over.
        if (seen && !isBeside(*seen) && seen->y - _Gap - bottom >= Least)
            top = std::min(top, seen->y - _Gap);
    }
    own.SetOffsetMin({own.OffsetMin().x, bottom - canvas.y});
    own.SetOffsetMax({own.OffsetMax().x, top - canvas.Top()});
}
