#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace Engine {

/// What the system's user calls home.
std::filesystem::path HomeFolder();
/// Puts a picture among the user's own and tells where. In a browser it is a download. Beside the frame loop.
Result<std::string> KeepPicture(const std::string& name, std::string_view content);

} // namespace Engine
