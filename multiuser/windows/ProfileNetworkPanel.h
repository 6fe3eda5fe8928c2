#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "ui/windows/InactivableGOPanel.h"

/// How others see the user in rooms: the name, which is taken when the window closes, and among headsets the
/// avatar.
class ProfileNetworkPanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, ProfileNetworkPanel, _UserNameInput, _Back, AvatarHolder)

    void OpenPanel(bool OpenObject) override;
    void ClosePanel(bool CloseObject) override;

protected:
    void OnStarted() override;

private:
    void ShowAvatars();

    Engine::Handle<Engine::InputField> _UserNameInput;
    Engine::Handle<Engine::Button> _Back;
    Engine::Handle<Engine::SceneObject> AvatarHolder; // toggles, named like the models; null without avatars
    bool _isFresh = false;                            // the focus has just come to the name
};
