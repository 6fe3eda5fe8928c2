#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"

/// A thin line between two groups of a menu.
class MenuDivider : public Engine::Component {
public:
    RECORD(MenuDivider, _lineRectTransform)

    Engine::Handle<Engine::AnchoredRect> _lineRectTransform;

    /// Moves the line along x.
    void SetLineOffset(float lineOffset);
};
