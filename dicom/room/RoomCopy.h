#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "engine/Event.h"
#include "engine/Result.h"

#include <string>

/// A file in the cloud where everybody in the room can fetch it.
struct RoomCopy {
    std::string hash;
    bool isTemporary = false; // it goes with the room

    using OnMade = Engine::Action<const Engine::Result<RoomCopy>&>;
    using OnProgress = UserAssetsManager::OnProgress;
    /// The one that the user has in his cloud, if it holds the same; else it is sent there under its name. A
    /// temporary one stands in where there is another file of that name, or no room.
    static void Make(const AssetFile& file, OnMade onMade, OnProgress onProgress);
    static void MakeTemporary(const AssetFile& file, OnMade onMade, OnProgress onProgress);
};
