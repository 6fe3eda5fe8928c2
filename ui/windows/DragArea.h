#pragma once

#include "engine/AnchoredRect.h"

// What dragging and scaling a window have in common.

/// Through all parents that are rectangles.
Engine::AnchoredRect& OutermostRect(Engine::Transform& from);
/// Moves the window so that `part` of it lies in the area.
void KeepInside(const Engine::AnchoredRect& area, Engine::AnchoredRect& window,
                const Engine::AnchoredRect& part);
