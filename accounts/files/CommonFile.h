#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CloudRecords.h"

#include <optional>
#include <string>

/// A file of the user's in a list of all, wherever it is kept.
struct CommonFile {
    std::optional<AssetFile> _AssetFile; // the copy on this device
    std::optional<FileData> _FileData;   // the copy in the cloud

    // Only there.
    bool _IsLocal() const { return _AssetFile && !_FileData; }
    bool _IsRemote() const { return _FileData && !_AssetFile; }
    bool _IsRemoteAndLocal() const { return _AssetFile && _FileData; }

    const std::string& Name() const { return _AssetFile ? _AssetFile->_Name : _FileData->name; }
    /// By which others get it. Empty for a file that is only here.
    std::string ShareCode() const { return _FileData ? _FileData->unique_hash : ""; }
    /// Whether it was the same one in an earlier list; its copy in the cloud may be another one by now. One
    /// here and one in the cloud can have the same name.
    bool IsStill(const CommonFile& earlier) const {
        return Name() == earlier.Name() && _AssetFile.has_value() == earlier._AssetFile.has_value();
    }
};
