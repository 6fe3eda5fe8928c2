#pragma once

#include <filesystem>
#include <functional>
#include <utility>

namespace Service {

/// Tells how much the disk has that the service's data is on. Where that can't be told there is enough, and
/// writing shows the rest.
using Disk = std::function<std::filesystem::space_info()>;

inline Disk DiskOf(std::filesystem::path folder) {
    return [folder = std::move(folder)] {
        std::error_code unknown;
        return std::filesystem::space(folder, unknown);
    };
}

} // namespace Service
