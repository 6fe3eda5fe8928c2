#pragma once

#include "multiuser/bus/RoomActions.h"

#include <string>
#include <vector>

/// What users with headsets tell each other about themselves.
namespace AvatarActions {

using All = AllStateactions;

/// The model of the head, and whether it is to be seen.
inline constexpr RoomAction<std::string, std::string, bool> Shown{All::SetSpawnAvatarFromNet,
                                                                  {"AvatarID", "UserID", "AvatarVisible"}};
/// Where the left hand, the right hand and the head are in the world.
inline constexpr RoomAction<std::string, std::vector<Engine::Vector3>, std::vector<Engine::Quaternion>> Poses{
    All::SetSyncAvatarPart, {"UserID", "ObjPositions", "ObjRotations"}};

} // namespace AvatarActions
