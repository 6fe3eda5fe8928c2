#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/Toggle.h"

/// Beside a toggle: lets others flip it as a user does.
class EditorFToggle : public Engine::Component {
public:
    RECORD(EditorFToggle)

    Engine::Handle<Engine::Toggle> TG; // its own

    void TriggerToggle() { TG->SetIsOn(!TG->IsOn()); }

protected:
    void OnStarted() override { TG = Object().Get<Engine::Toggle>(); }
};
