#pragma once

#include "engine/Handle.h"
#include "interaction/pointer/IHoverable.h"

/// What one pointer is over. Tells things when it comes and goes.
class Hovering {
public:
    /// Null: over nothing.
    void MoveTo(Engine::Handle<IHoverable> hoverable) {
        if (_last && _last != hoverable)
            _last->OnHoverEnd(); // first: one may be marked as a piece of the other
        if (hoverable && !hoverable->_IsHovered())
            hoverable->OnHover(false);
        _last = hoverable;
    }

private:
    Engine::Handle<IHoverable> _last;
};
