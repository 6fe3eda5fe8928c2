#pragma once

#include <optional>
#include <string>

/// A document that a user keeps on this device, with what belongs to it.
struct AssetFile {
    std::string _Name, _FileType;
    std::string _FilePath, _MetaDataPath;
    std::optional<std::string> _ResoursesPath;
};
