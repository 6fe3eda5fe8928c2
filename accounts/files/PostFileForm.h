#pragma once

#include "accounts/files/AssetFile.h"
#include "engine/Result.h"
#include "engine/network/Requests.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// A file on its way into the cloud.
struct PostFileForm {
    std::string file;
    std::string name;
    std::string thumbnail;                           // the metadata
    std::optional<std::string> additional_resources; // packed
    std::string file_type;
    std::string replaces; // the hash of the file that goes for it; services refuse any other of its name

    /// Reads all of it, which may take a while.
    static Engine::Result<PostFileForm> Of(const AssetFile& file);

    std::vector<Engine::FormPart> ToMultipartForm() &&;
    /// Whether it would be too much, both in KiB.
    bool CheckStorageSize(std::int64_t currentStorage, std::int64_t maximumStorage) const;
};
