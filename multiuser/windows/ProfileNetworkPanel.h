#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "ui/windows/InactivableGOPanel.h"

/// The name under which others see the user in rooms. It is taken when the window closes.
class ProfileNetworkPanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, ProfileNetworkPanel, _UserNameInput, _Back)

    void OpenPanel(bool OpenObject) override;
    void ClosePanel(bool CloseObject) override;

protected:
    void OnStarted() override;

private:
    Engine::Handle<Engine::InputField> _UserNameInput;
    Engine::Handle<Engine::Button> _Back;
};
