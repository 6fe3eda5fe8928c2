#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

/// On the loading screen: says when it only waits for a broken connection or for room on the disk, and lets
/// the user go on without all that is missing while the screen is there, unless that has a way out of its
/// own.
class WaitForConnection : public Engine::Component {
public:
    RECORD(WaitForConnection, _news, _text, _button, _buttonText, _wayOut)

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnDisabled() override;

private:
    bool _isWaived = false; // what this screen waits for
    Engine::Handle<Engine::SceneObject> _news, _wayOut;
    Engine::Handle<Engine::Label> _text, _buttonText;
    Engine::Handle<Engine::Button> _button;
};
