#pragma once

#include "service/http/Router.h"

#include <filesystem>
#include <mutex>
#include <optional>

namespace Service {

/// Packs answers that are texts, which shrink to a tenth. All browsers understand it; programs on the same
/// machine don't ask for it.
class Packing {
public:
    /// Packed files are made once, and stay in the folder, which is cleared.
    explicit Packing(std::filesystem::path folder);

    void Pack(Answer& answer);

private:
    /// None for what doesn't shrink.
    std::optional<std::filesystem::path> PackedFile(const std::filesystem::path& file);

    std::filesystem::path _folder;
    std::mutex _mutex; // one after another, as each takes memory
};

} // namespace Service
