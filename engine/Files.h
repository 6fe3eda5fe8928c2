#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace Engine {

enum class Readers { Everybody, Owner };

Result<std::string> ReadFile(const std::filesystem::path& file);
/// Written beside the old one, flushed, and moved into its place; missing folders are made.
Result<> WriteFile(const std::filesystem::path& file, std::string_view content,
                   Readers readers = Readers::Everybody);

} // namespace Engine
