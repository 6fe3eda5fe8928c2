#include "multiuser/windows/InRoomPanel.h"

#include "engine/AnchoredRect.h"
#include "multiuser/bus/NetworkManager.h"

using namespace Engine;

// It has to hear of the room while its object is switched off.
void InRoomPanel::OnCreated() {
    InactivableGOPanel::OnCreated();
    _Minimize->OnValueChanged.Add(*this, [this](bool isMinimized) { Minimize(isMinimized); });
    _width = AsRect(&Transform())->Width();
    Minimize(_Minimize->IsOn());
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->_OnJoinedRoom.Add(*this, [this] { FollowRoom(); });
    network->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    FollowRoom();
}

void InRoomPanel::FollowRoom() {
    const bool isInRoom = NetworkManager::Instance()->CheckIfRoom();
    if (isInRoom)
        ShowRoom();
    SetPanelActive(isInRoom && !_hasToGo, false);
}

void InRoomPanel::MakeRoom(bool isNeeded) {
    _hasToGo = isNeeded;
    FollowRoom();
}

void InRoomPanel::Minimize(bool isMinimized) {
    const bool isNarrow = isMinimized && _MinimizedWidth > 0;
    for (const Handle<SceneObject>& part : _Opened)
        part->SetActive(!isMinimized);
    _Title->SetActive(!isNarrow);
    AsRect(&Transform())->SetWidth(isNarrow ? _MinimizedWidth : _width);
    if (!isMinimized && _InsteadOf)
        _InsteadOf->_Minimize->SetIsOn(true);
    OnMinimized(isMinimized);
}
