/*
 * Scales a window down to its share of the canvas's width, and back up to 1 at most.
 */
#include "ui/windows/FitsWidth.h"

#include "engine/AnchoredRect.h"

#include <algorithm>

using namespace Engine;

void FitsWidth::OnLateUpdate(float) {
    AnchoredRect& own = *AsRect(&Transform());
    // (1000 - 100) / 2 leaves 450, so a width of 600 gets 0.75.
    const float room = (own.ParentRect()->Width() - _beside) / float(_fellows),
                scale = std::min(room / own.Width(), 1.0f);
    if (scale > 0 && own.LocalScale().x != scale)
        own.SetLocalScale({scale, scale, 1});
}
