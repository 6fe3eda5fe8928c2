#include "multiuser/Components.h"

#include "engine/Template.h"
#include "multiuser/RoomLocks.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/windows/CreateNetworkRoomPanel.h"
#include "multiuser/windows/NetworkInfoPanel.h"
#include "multiuser/windows/NetworkPanel.h"
#include "multiuser/windows/ProfileNetworkPanel.h"

void RegisterRoomComponents() {
    Engine::RegisterComponents<ClientUI, CreateNetworkRoomPanel, NetworkInfoPanel, NetworkLockUIManager,
                               NetworkManager, NetworkPanel, ProfileNetworkPanel, RoomUIInfo>();
}
