/*
 * Registers the component types of rooms with the engine in one call, so that templates can hold
 * them.
 */
#include "multiuser/Components.h"

#include "engine/Template.h"
#include "multiuser/RoomLocks.h"
#include "multiuser/avatars/AvatarController.h"
#include "multiuser/avatars/PlaceInRoom.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/voice/VoiceChatManager.h"
#include "multiuser/windows/CreateNetworkRoomPanel.h"
#include "multiuser/windows/NetworkChatPanel.h"
#include "multiuser/windows/NetworkInfoPanel.h"
#include "multiuser/windows/NetworkPanel.h"
#include "multiuser/windows/ProfileNetworkPanel.h"

void RegisterRoomComponents() {
    // Whatever a template is to bring along belongs in this list. NetAvatar isn't here, since
    // AvatarController adds it in code to an object that it has just created.
    Engine::RegisterComponents<AvatarController, ChatMessageInfo, ClientUI, CreateNetworkRoomPanel,
                               NetworkChatPanel, NetworkInfoPanel, NetworkLockUIManager, NetworkManager,
                               NetworkPanel, PartialLabel, PlaceInRoom, ProfileNetworkPanel, RoomUIInfo,
                               VoiceChatManager>();
}
