/*
 * Sorts action keys by their receiver, which is the key divided by KeysPerReceiver, and rules on
 * who may send them. MaySend weighs the sender's role and, for some receivers, the addressee or
 * the place of the key within its hundred. The other functions classify a key without checking its
 * range.
 */
#include "multiuser/wire/ActionKeys.h"

namespace Wire {

bool MaySend(Role role, std::int32_t key, std::string_view to) {
    // Has to come before the division, which rounds towards 0: -50 / 100 gives 0 and would pass
    // for SetMode.
    if (!IsKey(key))
        return false;
    switch (key / KeysPerReceiver) { // whose other keys would do the same
    case SetClientFunctions:
    case SetClientMic:
    case SetChangeClientNameColor:
    case SetLoadDicomFile:
    case SetLoadDicomScene:
    case SetLoadingScreen:
        return role == Role::Host;
    case SetDicomModelLoaded:
        // Any role may tell MasterClient, but only the host may tell one named player, and nobody
        // may tell all others at once.
        return key % KeysPerReceiver == 0 && (to == MasterClient || (role == Role::Host && !to.empty()));
    case SetSyncAvatarPart:
    case SetSpawnAvatarFromNet:
        return key % KeysPerReceiver == 0; // everybody's, and the others remember the last of each key
    default:
        return role != Role::Member;
    }
}

bool IsScan(std::int32_t key) {
    const int receiver = key / KeysPerReceiver;
    return receiver == SetLoadDicomFile || receiver == SetLoadDicomScene;
}

bool IsAboutPeople(std::int32_t key) {
    switch (key / KeysPerReceiver) {
    case SetClientFunctions:
    case SetClientMic:
    case SetChangeClientNameColor:
    case SetSyncAvatarPart:
    case SetSpawnAvatarFromNet:
    case SetDicomModelLoaded:
    case SetLoadingScreen:
        return true;
    default:
        return false;
    }
}

bool IsAboutSender(std::int32_t key) { return IsAvatar(key) || key / KeysPerReceiver == SetDicomModelLoaded; }

bool IsAvatar(std::int32_t key) {
    const int receiver = key / KeysPerReceiver;
    return receiver == SetSyncAvatarPart || receiver == SetSpawnAvatarFromNet;
}

} // namespace Wire
