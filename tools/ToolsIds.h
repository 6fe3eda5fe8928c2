#pragma once

#include "engine/Record.h"

namespace Brantor::Anatomy {

/// The tools for the body. Saved scenes hold their names, rooms their numbers.
enum class ToolsIds {
    Growth,
    Spur,
    Pain,
    Paint,
    Dissolve,
    Explode,
    Screenshot,
    Record,
    Favorites,
    Notes,
    Web,
    ScreenNotes,
    Multiselect,
    Share,
    none
};
ENUMERATION(ToolsIds, Growth, Spur, Pain, Paint, Dissolve, Explode, Screenshot, Record, Favorites, Notes, Web,
            ScreenNotes, Multiselect, Share, none)

} // namespace Brantor::Anatomy
