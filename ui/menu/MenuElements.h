#pragma once

#include "engine/ui/Image.h"

/// For fingers: what can be touched is much larger than its icon.
inline void ShowAsTouchIcon(Engine::Image& icon) {
    icon.Area().SetAnchors(Engine::Vector2(0.5f), Engine::Vector2(0.5f));
    icon.Area().SetPivot(Engine::Vector2(0.5f));
    icon.Area().SetAnchoredPosition(Engine::Vector2(0));
    icon.Area().SetSizeDelta(Engine::Vector2(28));
}
