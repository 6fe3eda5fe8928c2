#include "multiuser/windows/ProfileNetworkPanel.h"

#include "engine/ui/Toggle.h"
#include "multiuser/avatars/AvatarController.h"
#include "multiuser/bus/NetworkManager.h"

using namespace Engine;

void ProfileNetworkPanel::OnStarted() {
    _Back->OnClicked.Add(*this, [this] { ClosePanel(false); });
    _UserNameInput->OnSubmitted.Add(*this, [this](const std::string&) { ClosePanel(false); });
    if (AvatarHolder)
        ShowAvatars();
}

void ProfileNetworkPanel::ShowAvatars() {
    const Handle<AvatarController> avatars = AvatarController::Current();
    for (const Handle<Toggle>& toggle : AvatarHolder->FindAllInChildren<Toggle>(Inactive::Include)) {
        const std::string name = toggle->Object().Name();
        toggle->SetIsOnWithoutNotify(name == avatars->ActiveAvatarID());
        toggle->OnValueChanged.Add(*this, [avatars, name](bool isOn) {
            if (isOn && avatars)
                avatars->ChooseAvatar(name);
        });
    }
}

void ProfileNetworkPanel::OpenPanel(bool OpenObject) {
    _UserNameInput->SetText(NetworkManager::Instance()->PlayerName());
    InactivableGOPanel::OpenPanel(OpenObject);
}

void ProfileNetworkPanel::ClosePanel(bool CloseObject) {
    if (IsPanelActive())
        NetworkManager::Instance()->SetPlayerName(_UserNameInput->Text());
    InactivableGOPanel::ClosePanel(CloseObject);
}
