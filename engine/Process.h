#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

/// Where this program itself lies.
std::filesystem::path FolderOfProgram();

/// Starts a program that may outlive this one, and waits for the first line that it writes: call it beside
/// the frame loop.
Result<std::string> StartProgram(const std::filesystem::path& program,
                                 const std::vector<std::string>& arguments);

} // namespace Engine
