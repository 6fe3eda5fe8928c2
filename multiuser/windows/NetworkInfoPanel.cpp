#include "multiuser/windows/NetworkInfoPanel.h"

#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomActions.h"
#include "multiuser/bus/RoomProperties.h"
#include "multiuser/windows/KeepRows.h"

#include <algorithm>

using namespace Engine;

// It has to hear of the room while its object is switched off.
void NetworkInfoPanel::OnCreated() {
    InactivableGOPanel::OnCreated();
    _Minimize->OnValueChanged.Add(*this, [this](bool isMinimized) { Minimize(isMinimized); });
    _width = AsRect(&Transform())->Width();
    Minimize(_Minimize->IsOn());
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->_OnJoinedRoom.Add(*this, [this] { FollowRoom(); });
    network->OnPlayersChanged.Add(*this, [this] { RefreshClients(); });
    network->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    FollowRoom();
}

void NetworkInfoPanel::FollowRoom() {
    const bool isInRoom = NetworkManager::Instance()->CheckIfRoom();
    if (isInRoom)
        RefreshClients();
    SetPanelActive(isInRoom && !_hasToGo, false);
}

void NetworkInfoPanel::MakeRoom(bool isNeeded) {
    _hasToGo = isNeeded;
    FollowRoom();
}

void NetworkInfoPanel::Minimize(bool isMinimized) {
    for (const Handle<SceneObject>& part : _Opened)
        part->SetActive(!isMinimized);
    AsRect(&Transform())->SetWidth(isMinimized && _MinimizedWidth > 0 ? _MinimizedWidth : _width);
}

void NetworkInfoPanel::RefreshClients() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const RoomInfo room = network->Connection().Room();
    const std::string host = RoomProperties::Of(room, RoomProperties::HostId),
                      self = network->Connection().UserId();
    _NetworkInfoTitle->SetText(RoomProperties::Of(room, RoomProperties::Title));
    KeepRows(_rows, network->Connection().Players(), [&](const Player& player) -> ClientUI& {
        ClientUI& row = RowOf(player.userId);
        row.Show(player, {.isHost = player.userId == host,
                          .isOneself = player.userId == self,
                          .mayBeGivenRights = network->Role() == Wire::Role::Host && player.userId != self});
        return row;
    });
}

ClientUI& NetworkInfoPanel::RowOf(const std::string& userId) {
    const auto known = std::ranges::find_if(_rows, [&](const auto& row) { return row->UserID == userId; });
    if (known != _rows.end())
        return **known;
    ClientUI& row = *ClientTemplate.Instantiate<ClientUI>(Scene(), &*ClientList);
    row.OnRightsSwitched.Add(*this, [](const std::string& id) {
        const Player player{.userId = id};
        SendAction(RoomActions::SwitchRights.Key(), RoomActions::SwitchRights.Named(), &player);
    });
    return row;
}
