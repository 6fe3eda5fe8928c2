#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"

#include <vector>

/// Names the parts of an interface element, so that they can be filled in and painted again later.
class UIInfoBase : public Engine::Component {
public:
    RECORD(UIInfoBase)

    /// Paints the element in the current theme's colours.
    Engine::Action<> _OnChangeTheme;
};

/// After another theme has been chosen. Elements that no longer exist are forgotten.
inline void Repaint(std::vector<Engine::Handle<UIInfoBase>>& elements) {
    std::erase(elements, nullptr);
    for (const Engine::Handle<UIInfoBase>& element : elements)
        element->_OnChangeTheme();
}
