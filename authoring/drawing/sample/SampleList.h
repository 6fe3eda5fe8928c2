#pragma once

#include "authoring/body/BodySource.h"
#include "authoring/drawing/body/Part.h"

#include <set>

namespace Drawing {

std::string MeshFileOf(const std::string& id);

/// Whether all of the body is drawn or only some of its parts.
enum class Extent { Whole, Some };

/// The sample's list of groups and parts. The table holds only the left one of a pair, whose other side
/// follows from it. Refuses a part that is drawn but has no row, and of the whole body a row whose part isn't
/// drawn.
Engine::Result<std::string> ListSample(const Content::BodySource& table, const std::set<std::string>& drawn,
                                       Extent extent);

/// The landmarks of all parts, as `Content::ReadLandmarks` takes them.
std::string ListLandmarks(const Parts& parts);

} // namespace Drawing
