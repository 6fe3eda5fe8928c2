#pragma once

#include "service/Database.h"
#include "service/http/Router.h"

#include <filesystem>

namespace Service {

/// Keeps users' files in the folder, lists and deletes them for their owners, and gives them to whoever knows
/// where they are.
void AddFileRoutes(Router& router, Database& database, const std::filesystem::path& folder);

} // namespace Service
