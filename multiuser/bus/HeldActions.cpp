/*
 * Keeps actions of the room in their order until they can be replayed, as long as their messages
 * together stay within Wire::LargestFrame. Hold fills the list, Forget thins it out and Replay
 * empties it into NetworkManager.
 */
#include "multiuser/bus/HeldActions.h"

#include "engine/Log.h"
#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/wire/ActionFrame.h"

using namespace Engine;

bool HeldActions::IsAboutPeople(int key) {
    switch (key / AllStateactions::KeysPerReceiver) {
    case AllStateactions::SetClientFunctions:
    case AllStateactions::SetClientMic:
    case AllStateactions::SetChangeClientNameColor:
    case AllStateactions::SetSyncAvatarPart:
    case AllStateactions::SetSpawnAvatarFromNet:
    case AllStateactions::SetDicomModelLoaded:
    case AllStateactions::SetLoadingScreen:
        return true;
    default:
        return false;
    }
}

void HeldActions::Hold(int key, const NetValues& values) {
    const Result<std::string> message = Wire::ToMessage({.key = key, .values = values});
    // Dropped messages count too, so after the first overflow nothing more is held until Forget or
    // Replay resets the sum. Only the action that crosses the limit is logged.
    const std::size_t before = std::exchange(_bytes, _bytes + (message ? message->size() : 0));
    if (_bytes <= Wire::LargestFrame)
        _actions.emplace_back(key, values);
    else if (before <= Wire::LargestFrame)
        Log::Warning("The room sent more than can wait");
}

void HeldActions::Forget(int except) {
    std::erase_if(_actions, [except](const auto& action) {
        return action.first / AllStateactions::KeysPerReceiver != except;
    });
    _bytes = 0; // what is left is short
}

void HeldActions::Replay() {
    _bytes = 0;
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // The list is taken out first, so that an action held again during the replay goes into a
    // fresh one.
    for (const auto& [key, values] : std::exchange(_actions, {})) {
        if (network->CheckIfRoom())
            network->NetValuesTransfer(key, values);
    }
}
