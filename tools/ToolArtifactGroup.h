#pragma once

#include "anatomy/ToolArtifact.h"

#include <vector>

namespace Brantor::Anatomy {

/// The marks of one stroke.
struct ToolArtifactGroup {
    std::vector<ToolArtifact> Group;
    RECORD(ToolArtifactGroup, Group)
};

} // namespace Brantor::Anatomy
