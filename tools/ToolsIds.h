#pragma once

#include "engine/Record.h"

#include <algorithm>
#include <iterator>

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

/// Those that leave marks on parts.
constexpr ToolsIds MarkingTools[] = {ToolsIds::Growth, ToolsIds::Spur, ToolsIds::Pain};
constexpr bool IsMarking(ToolsIds tool) {
    return std::ranges::find(MarkingTools, tool) != std::end(MarkingTools);
}

} // namespace Brantor::Anatomy
