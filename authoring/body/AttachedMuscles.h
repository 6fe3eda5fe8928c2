#pragma once

#include "authoring/body/BodyRegions.h"

#include <string_view>
#include <vector>

namespace Content {

/// Whether a text has all words of a name. "transverse processes of C1" has those of "Transverse process".
bool HasWordsOf(std::string_view text, std::string_view name);

/// The parts that a map shows attached to a bone, on both sides: those whose names have all words of the
/// attachment's, and the fewest others.
std::vector<const SourceItem*> MusclesOf(const BodyRegion& attachment, const BodySource& source);

} // namespace Content
