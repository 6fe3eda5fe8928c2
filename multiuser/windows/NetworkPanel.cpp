/*
 * Lists the rooms that suit this program and opens the windows for a new room and for the profile.
 * Changes of rooms, players and role lead to RefreshRooms, which reads the connection anew,
 * matches the rows by room name and then sets the create button and the message. ShowBelow opens
 * one of the two lower windows and closes the other. Joining closes this panel before
 * NetworkUIManager is asked.
 */
#include "multiuser/windows/NetworkPanel.h"

#include "multiuser/NetworkUIManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/windows/KeepRows.h"
#include "multiuser/windows/RoomModules.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>

using namespace Engine;

void NetworkPanel::OnStarted() {
    _Close->OnClicked.Add(*this, [this] { ClosePanel(false); });
    _Create->OnClicked.Add(*this, [this] { ShowBelow(_CreateNetworkRoomPanel); });
    _Profile->OnClicked.Add(*this, [this] { ShowBelow(_ProfileNetworkPanel); });
    // That window can close by itself, without ShowBelow, and the create button has to become free
    // again.
    _CreateNetworkRoomPanel->OnClosed.Add(*this, [this] { ShowWhetherFree(); });
    _CreateNetworkRoomPanel->OnRoomAsked.Add(*this, [this] { ClosePanel(false); });
    NetworkUIManager::Instance()->OnReset.Add(*this, [this] { ClosePanel(false); });
    OnOpened.Add(*this, [this] {
        NetworkManager::Instance()->LookAtRooms();
        RefreshRooms(); // the service may have gone
    });
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->OnRoomsChanged.Add(*this, [this] { RefreshRooms(); });
    network->OnPlayersChanged.Add(*this, [this] { RefreshRooms(); });
    network->OnRoleChanged.Add(*this, [this] { RefreshRooms(); });
    RefreshRooms();
}

void NetworkPanel::OnLateUpdate(float) {
    if (IsPanelActive())
        NetworkManager::Instance()->LookAtRooms();
    // Read in each frame, so a changed name shows without an event. The label may be missing.
    if (_UserName)
        _UserName->SetText(NetworkManager::Instance()->PlayerName());
}

void NetworkPanel::ClosePanel(bool CloseObject) {
    // Several events close this panel, such as a reset and a request for a room. OnClosed is
    // raised only if it was open.
    if (!IsPanelActive())
        return;
    // Null matches neither window, so both are closed.
    ShowBelow(nullptr);
    PanelBase::ClosePanel(CloseObject);
    OnClosed();
}

void NetworkPanel::ShowBelow(const Handle<PanelBase>& window) {
    for (const Handle<PanelBase>& each :
         {Handle<PanelBase>(_CreateNetworkRoomPanel), Handle<PanelBase>(_ProfileNetworkPanel)}) {
        // The wanted window is left alone, so that it isn't closed and opened again if it is there
        // already.
        if (each != window)
            each->SetPanelActive(false, false);
    }
    if (window)
        window->SetPanelActive(true, false);
    ShowWhetherFree();
}

/// For a new room.
void NetworkPanel::ShowWhetherFree() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // Needs all three: no role in a room, a connection, and the window for a new room not open
    // yet.
    _Create->SetInteractable(!network->Role() && network->Connection().IsConnected() &&
                             !_CreateNetworkRoomPanel->IsPanelActive());
}

void NetworkPanel::RefreshRooms() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const bool isInRoom = network->CheckIfRoom(), isFree = !network->Role();
    // In a room the list holds that one alone, otherwise what the service offers.
    std::vector<RoomInfo> rooms =
        isInRoom ? std::vector{network->Connection().Room()} : network->Connection().Rooms();
    std::erase_if(rooms, [](const RoomInfo& room) { return !SuitsThisProgram(room); });

    KeepRows(_rows, rooms, [&](const RoomInfo& room) -> RoomUIInfo& {
        RoomUIInfo& row = RowOf(room.name);
        row.UpdateInfo(room, isFree);
        return row;
    });
    ShowWhetherFree();
    // Comes after KeepRows, as it goes by the new rows. While the connection is waking up, an
    // empty list doesn't yet mean that there are no rooms.
    ShowMessage(_rows.empty() && !network->Connection().IsWakingUp());
}

// Like its counterpart in NetworkInfoPanel, it leaves it to KeepRows to put a new row into
// `_rows`, and adds the handler only once for each row.
RoomUIInfo& NetworkPanel::RowOf(const std::string& room) {
    const auto known = std::ranges::find_if(_rows, [&](const auto& row) { return row->Info().name == room; });
    if (known != _rows.end())
        return **known;
    RoomUIInfo& row = *_Room.Instantiate<RoomUIInfo>(Scene(), &*_RoomsObjList);
    // The room and password are taken by value, so they last even if the row goes while the panel
    // closes.
    row._JoinRoom.Add(*this, [this](RoomInfo info, std::string password) {
        ClosePanel(false);
        NetworkUIManager::Instance()->JoinRoom(info, password);
    });
    return row;
}

void NetworkPanel::ShowMessage(bool isEmpty) {
    _Message->Object().SetActive(isEmpty);
    // An empty list has two reasons, and the connection tells which: no rooms, or no service to
    // ask.
    Languages::LanguagesController::Instance()->Translate(
        *_Message, NetworkManager::Instance()->Connection().IsConnected()
                       ? "No rooms yet. Create one with “+”."
                       : "The room service can’t be reached.");
}
