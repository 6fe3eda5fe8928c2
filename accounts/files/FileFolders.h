#pragma once

#include "accounts/files/AssetFile.h"
#include "engine/Result.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Where a user's files lie, each type in a folder of its own, except that all kinds of DICOM scenes share
/// one.
struct FileFolders {
    /// Those of this kind of device.
    static std::vector<std::string> FileTypes();
    static std::filesystem::path GetFileTypeDirectory(const std::filesystem::path& user,
                                                      const std::string& fileType);

    /// Whether a file can have this name in its folder, and is still found by it later.
    static bool IsName(std::string_view name);
    /// What the user is told of a name that a new file can't have.
    static const char* WhyNot(std::string_view name);
    /// The nearest that can be one, for something that was named elsewhere.
    static std::string NameFor(std::string name);
    /// Whether it is a scene of a scan that only the other devices list: headsets have their own, and all
    /// lie in one folder.
    static bool IsOfOtherDevices(const AssetFile& file);
    /// The oldest first. The folder is made if it isn't there.
    static std::vector<AssetFile> List(const std::filesystem::path& folder, const std::string& fileType);
};
