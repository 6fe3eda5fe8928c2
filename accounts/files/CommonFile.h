#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CloudRecords.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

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

/// Each item of a list has its `file`. Those whose file is gone go, too; `change` gets new ones, and those
/// whose copy in the cloud is another one now.
template <typename Item, typename Change>
void BringUpToDate(std::vector<Item>& items, const std::vector<CommonFile>& files, const Change& change) {
    std::erase_if(items, [&](const Item& item) {
        return std::ranges::none_of(files, [&](const CommonFile& file) { return file.IsStill(item.file); });
    });
    for (const CommonFile& file : files) {
        const auto known =
            std::ranges::find_if(items, [&](const Item& item) { return file.IsStill(item.file); });
        if (known != items.end() && known->file.ShareCode() == file.ShareCode())
            continue;
        Item& item = known == items.end() ? items.emplace_back() : *known;
        item.file = file;
        change(item);
    }
}
