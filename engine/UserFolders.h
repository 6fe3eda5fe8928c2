#pragma once

#include <filesystem>

namespace Engine {

/// What the system's user calls home.
std::filesystem::path HomeFolder();
/// Where the user's pictures lie.
std::filesystem::path PicturesFolder();

} // namespace Engine
