#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CloudRecords.h"

#include <optional>

/// A file of the user's in a list of all, wherever it is kept.
struct CommonFile {
    std::optional<AssetFile> _AssetFile; // the copy on this device
    std::optional<FileData> _FileData;   // the copy in the cloud

    // Only there.
    bool _IsLocal() const { return _AssetFile && !_FileData; }
    bool _IsRemote() const { return _FileData && !_AssetFile; }
    bool _IsRemoteAndLocal() const { return _AssetFile && _FileData; }
};
