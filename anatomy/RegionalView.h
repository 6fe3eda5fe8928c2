#pragma once

#include "anatomy/SavedViews.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Brantor::Anatomy {

/// An author's choice of parts.
struct RegionalView {
    struct Part {
        std::string id;
        bool isFaded = false;
        bool isHalved = false; // only its right half is shown
    };
    std::vector<Part> parts;
    std::optional<DevelopmentTools::SavedPose> pose; // older documents have none

    static Engine::Result<RegionalView> Read(std::string_view text);
};

} // namespace Brantor::Anatomy
