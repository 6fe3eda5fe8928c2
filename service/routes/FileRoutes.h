#pragma once

#include "service/Database.h"
#include "service/http/Router.h"

#include <filesystem>
#include <functional>
#include <string>

namespace Service {

using IsRoomOpen = std::function<bool(const std::string& room)>; // any thread may ask

/// Keeps users' files in the folder, lists and deletes them for their owners, and gives them to whoever knows
/// where they are. Copies for open rooms stand in no list (service/KeptFiles.h).
void AddFileRoutes(Router& router, Database& database, const std::filesystem::path& folder,
                   IsRoomOpen isRoomOpen);

} // namespace Service
