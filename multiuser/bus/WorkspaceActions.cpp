/*
 * Replays the collected actions to a player in the order they were added, after a head that gives
 * their number.
 */
#include "multiuser/bus/WorkspaceActions.h"

void WorkspaceActions::SendTo(const Player& player) const {
    constexpr int Head = AllStateactions::SetSceneData * AllStateactions::KeysPerReceiver;
    SendAction(Head,
               {{"Known", NetworkManager::Instance()->KnownActions()}, {"Behind", std::int32_t(_all.size())}},
               &player);
    for (const auto& [key, values] : _all)
        SendAction(key, values, &player);
}
