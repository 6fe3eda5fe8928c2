#pragma once

#include "multiuser/bus/RoomActions.h"
#include "tools/ScreenNoteData.h"

#include <vector>

namespace Brantor::Tools {

/// All notes, as a part of the sender's scene that comes by itself.
inline constexpr RoomAction<std::vector<ScreenNoteData>> SharedNotes{
    AllStateactions::SetSceneData, {"ScreenNoteData"}, {"IsPart", true}, 1};

} // namespace Brantor::Tools
