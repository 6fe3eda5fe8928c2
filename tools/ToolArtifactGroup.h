#pragma once

#include "anatomy/ToolArtifact.h"

#include <vector>

namespace Brantor::Anatomy {

/// The marks of one stroke.
struct ToolArtifactGroup {
    std::vector<ToolArtifact> Group;
    RECORD(ToolArtifactGroup, Group)
    WIRE_FORM(251, 0)

    /// Two groups; none for a single mark.
    std::vector<ToolArtifactGroup> Halves() const {
        if (Group.size() < 2)
            return {};
        const auto middle = Group.begin() + long(Group.size() / 2);
        return {{{Group.begin(), middle}}, {{middle, Group.end()}}};
    }
};

} // namespace Brantor::Anatomy
