/*
 * Holds what visible elements share: setters that report real changes only, and the rectangle they
 * require.
 */
#include "engine/ui/Graphic.h"

#include "engine/Scene.h"

namespace Engine {

void Graphic::SetColor(const Color& color) {
    if (color == _color)
        return;
    _color = color;
    MarkChanged();
}

void Graphic::SetTint(const Color& tint) {
    if (tint == _tint)
        return;
    _tint = tint;
    MarkChanged();
}

AnchoredRect& Graphic::Area() const {
    AnchoredRect* area = AsRect(&Transform());
    Require(area != nullptr, "What a canvas shows stands in a rectangle");
    return *area;
}

void Graphic::MarkChanged(News news) {
    Transform().Announce(news);
    // News is announced even while inactive, but only an active graphic marks a visible change.
    if (IsActive())
        Scene().MarkVisibleChange();
}

} // namespace Engine
