#pragma once

#include "multiuser/bus/RoomConnection.h"

#include <optional>
#include <set>
#include <string>

/// A room as its creator describes it.
struct RoomData {
    std::string RoomName, RoomTitle, RoomHost, RoomModule, RoomMaxClients, RoomAccess;
    std::string RoomPassword; // a digest
    std::string RoomClients, RoomVR;
};

/// What the run knows about its room. Outside a room it stays as it begins.
struct RoomState {
    std::string UserID;
    bool isTrueMaster = false;         // the host
    bool ClientWithPrivileges = false; // a member who may act as the host does
    int StateCounter = 0;
    int RegionalMergeCounter = 0;

    std::optional<RoomInfo> JoinRoomFromLobby; // once its module has started
    std::optional<RoomData> CreateRoomFromLobby;
    std::string passwordFromLobby; // as it was typed for one of these

    std::optional<Player> PlayerToRestore;
    bool DicomRestorePending = false;        // somebody is being brought to the host's view of a scan
    std::set<std::string> DicomChecksNeeded; // whom the host waits for, by their ids
    bool AllDicomClientsChecked() const { return DicomChecksNeeded.empty(); }
};
