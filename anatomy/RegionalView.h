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
        /// In the body's space. Only what lies on its positive side is shown.
        std::optional<Engine::Vector4> cut;
    };
    std::vector<Part> parts;
    std::optional<DevelopmentTools::SavedPose> pose; // older documents have none

    static Engine::Result<RegionalView> Read(std::string_view text);
};

} // namespace Brantor::Anatomy
