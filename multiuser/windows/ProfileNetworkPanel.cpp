#include "multiuser/windows/ProfileNetworkPanel.h"

#include "multiuser/bus/NetworkManager.h"

using namespace Engine;

void ProfileNetworkPanel::OnStarted() {
    _Back->OnClicked.Add(*this, [this] { ClosePanel(false); });
    _UserNameInput->OnSubmitted.Add(*this, [this](const std::string&) { ClosePanel(false); });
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
