#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace Content {

struct BodyAsset {
    std::string address, kind, label, bytes;
};

/// All that programs fetch to show a body.
struct BodyContent {
    std::vector<BodyAsset> assets;
    std::string english, latin; // names and definitions, as documents
};

/// From a folder as `BodySource` reads it. `onProgress` hears the share that is done, from 0 to 1, on any
/// thread, but never twice at a time.
Engine::Result<BodyContent> MakeBodyContent(const std::filesystem::path& folder,
                                            const std::function<void(float)>& onProgress);

} // namespace Content
