#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/InputField.h"

/// What the user writes beside a pin. It is seen while he points at the pin or writes.
class PinLabel : public Engine::Component {
public:
    RECORD(PinLabel, _Label, _LabelText)

    Engine::Handle<Engine::SceneObject> _Label;
    Engine::Handle<Engine::InputField> _LabelText;
    bool _labelRemains = false;
};
