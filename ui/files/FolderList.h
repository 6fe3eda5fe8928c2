#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

/// What a folder holds, as a file browser shows it. All of it works beside the frame loop.
namespace FolderList {

struct Entry {
    std::string name;
    bool isFolder = false;
};

/// Whether a file is of the wanted kind.
using CanOpen = std::function<bool(const std::filesystem::path&)>;
/// By their names, in small or capital letters: ".dcm".
CanOpen WithExtension(std::initializer_list<std::string> extensions);

/// Folders first, in the order of their names, with numbers in them as numbers. Nothing that is hidden.
/// Without `keepsFile` all files.
Engine::Result<std::vector<Entry>> Read(const std::filesystem::path& folder, const CanOpen& keepsFile = {});
/// How many files a folder has; 0 when none of its first ones can be opened, or nobody may look inside.
int CountFiles(const std::filesystem::path& folder, const CanOpen& canOpen);

} // namespace FolderList
