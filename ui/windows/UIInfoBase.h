#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"

/// Names the parts of an interface element, so that they can be filled in and painted again later.
class UIInfoBase : public Engine::Component {
public:
    RECORD(UIInfoBase)

    /// Paints the element in the current theme's colours.
    Engine::Action<> _OnChangeTheme;
};
