#pragma once

#include "anatomy/SavedPart.h"
#include "anatomy/SavedViews.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Brantor::Anatomy {

/// An author's choice of parts.
struct RegionalView {
    using Part = SavedPart;
    std::vector<Part> parts;
    std::optional<DevelopmentTools::SavedPose> pose; // older documents have none

    static Engine::Result<RegionalView> Read(std::string_view text);
};

} // namespace Brantor::Anatomy
