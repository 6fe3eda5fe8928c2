/*
 * Raises a window's lower edge above the highest of the listed windows that reach under it. Each
 * late update starts from the authored edge in _home, so it sinks back when they go.
 */
#include "ui/windows/EndsAbove.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Sight.h"

#include <algorithm>

using namespace Engine;

namespace {

/// A control may react to fingers above its window.
float TopOf(const AnchoredRect& window, float top) {
    for (const Transform* child : window.Children()) {
        if (child->Object().Get<Selectable>())
            top = std::max(top, AreaOnScreen(child->Object()).Top());
    }
    return top;
}

} // namespace

void EndsAbove::OnLateUpdate(float) {
    constexpr float Gap = 12, Least = 200; // of its height
    AnchoredRect& own = *AsRect(&Transform());
    const AnchoredRect& canvas = *own.ParentRect();
    float bottom = _home;
    for (const Handle<AnchoredRect>& window : _Windows) {
        const std::optional<Sight> sight = SightOf(window->Object());
        const auto corner =
            sight ? PointOn(canvas, Vector2(sight->area.Right(), TopOf(*window, sight->area.Top())))
                  : std::nullopt;
        // Takes this window to stand at the canvas's right edge: with that at 1000 and a width of
        // 300, only windows reaching beyond 700 count.
        if (corner && corner->x > canvas.LocalRect().Right() - own.Width()) // else it is beside this
            bottom = std::max(bottom, corner->y - canvas.LocalRect().y + Gap);
    }
    // Stops 200 below the canvas's top, even if a window reaches higher.
    own.SetOffsetMin({own.OffsetMin().x, std::min(bottom, canvas.Height() - Least)});
}
