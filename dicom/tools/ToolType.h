#pragma once

#include "engine/Record.h"

namespace Brantor::Tools {

/// Rooms send these by their numbers, and saved scenes name them.
enum class ToolType {
    Multiselect,
    Growth,
    Spur,
    Pain,
    Dissolve,
    Paint,
    Explode,
    Notes,
    Video,
    Screenshot,
    Web,
    Pin,
    Distance,
    None
};
ENUMERATION(ToolType, Multiselect, Growth, Spur, Pain, Dissolve, Paint, Explode, Notes, Video, Screenshot,
            Web, Pin, Distance, None)

} // namespace Brantor::Tools
