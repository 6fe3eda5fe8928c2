#pragma once

#include "authoring/body/BodyRegions.h"

#include <string>
#include <vector>

namespace Content {

/// Muscles that don't reach a bone where a map shows their attachment, and vessels that lead neither to the
/// heart nor, as veins of the bowel, to the liver. A sentence each.
std::vector<std::string> FindLooseEnds(const std::vector<DividedPart>& maps, const BodySource& source,
                                       const BodyShapes& shapes);

} // namespace Content
