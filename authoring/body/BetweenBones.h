#pragma once

#include "authoring/body/BodyShapes.h"

#include <array>
#include <functional>
#include <vector>

namespace Content {

/// What joins two bones and comes with them: a disc, the pubic symphysis.
struct BetweenBones {
    const SourceItem* part;
    std::array<const SourceItem*, 2> bones;
};

/// The bones are those that touch most of it. A part that doesn't join two isn't found.
std::vector<BetweenBones> FindBetweenBones(const std::function<bool(const SourceItem&)>& isMeant,
                                           const BodySource& source, const BodyShapes& shapes);

} // namespace Content
