#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// What a user's file is to hold.
struct AssetFileContent {
    using Take = std::function<Engine::Result<>(std::string_view piece)>;

    /// Gives the document piece by piece, as it may be large. Runs on a background task.
    std::function<Engine::Result<>(const Take&)> document;
    std::string metaData;
    std::optional<std::string> resources;
};

/// A document that a user keeps on this device, with what belongs to it.
struct AssetFile {
    static constexpr std::string_view MetaDataSuffix = ".metadata", ResourcesSuffix = ".res";

    std::string _Name, _FileType;
    std::string _FilePath, _MetaDataPath;
    std::optional<std::string> _ResoursesPath;

    /// With resources if there are any.
    static AssetFile In(const std::filesystem::path& folder, const std::string& name,
                        const std::string& fileType);
    /// A document without its metadata doesn't count.
    bool IsThere() const;

    Engine::Result<std::string> GetMetaDataString() const;

    /// An old content goes only when the new one is on the disk as a whole.
    Engine::Result<> Write(const AssetFileContent& content) const;
    Engine::Result<> Delete() const;
};
