#pragma once

#include "engine/Result.h"

#include <algorithm>
#include <any>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

namespace Engine {

/// What assets can be asked for as.
struct AssetType {
    std::vector<std::string_view> kinds; // of assets that can be had as it
    /// Beside the frame loop. `where` names the asset in messages.
    Result<std::any> (*read)(std::string bytes, const std::string& where);

    bool CanBe(std::string_view kind) const { return std::ranges::find(kinds, kind) != kinds.end(); }
};

/// Of those that `RemoteAssets` names.
const AssetType& AssetTypeOf(std::type_index type);

} // namespace Engine
