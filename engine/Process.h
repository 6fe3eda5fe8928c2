#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

/// Where this program itself lies.
std::filesystem::path FolderOfProgram();

/// Begins this program anew in its own place, with these words on its command line. Returns only when that
/// fails.
void BeginAnew(std::vector<std::string> words);

/// Starts a program that may outlive this one, and waits for the first line that it writes: call it beside
/// the frame loop.
Result<std::string> StartProgram(const std::filesystem::path& program,
                                 const std::vector<std::string>& arguments);

} // namespace Engine
