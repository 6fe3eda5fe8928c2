#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"

#include <string>

enum class TypeOfComponent { button, toggle };
ENUMERATION(TypeOfComponent, button, toggle)

/// An author's mark on a control, to tell it from others like it.
class EventBasedUIComponentID : public Engine::Component {
public:
    RECORD(EventBasedUIComponentID, _toggleComp, _buttonComp, _typeOfComponent, _objectToDisableWhenToggleOn,
           _ID)

    Engine::Handle<Engine::Toggle> _toggleComp;
    Engine::Handle<Engine::Button> _buttonComp;
    TypeOfComponent _typeOfComponent = TypeOfComponent::button;
    Engine::Handle<Engine::SceneObject> _objectToDisableWhenToggleOn;
    std::string _ID;
};
