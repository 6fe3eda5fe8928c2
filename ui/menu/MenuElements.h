#pragma once

#include "engine/ui/FingerRoom.h"
#include "ui/factory/ElementParts.h"

/// What fingers can touch is much larger than its icon.
inline void FitForFingers(Engine::Image& icon) {
    if (Engine::FingerRoom::Current().IsNeeded())
        ElementParts::Center(icon, 28);
}
