#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/InputField.h"

#include <vector>

class KeyboardManager;

/// On a field: brings the keyboard in the air when the field gets the focus. Other canvases can't be used for
/// as long as it has that.
class OpenKeyboard : public Engine::Component {
public:
    RECORD(OpenKeyboard)

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;
    void OnDisabled() override { UnlockCanvases(); }
    void OnDestroyed() override { UnlockCanvases(); }

private:
    void Open();
    void TakeKeyboard();
    void LockCanvases();
    /// Only those that were locked here.
    void UnlockCanvases();

    Engine::Handle<KeyboardManager> Keyboard;
    Engine::Handle<Engine::InputField> _field;
    std::vector<Engine::Handle<Engine::GroupFade>> _locked;
    bool KeyOpened = false;
};
