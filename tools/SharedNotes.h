#pragma once

#include "multiuser/bus/RoomActions.h"
#include "tools/ScreenNoteData.h"

#include <vector>

namespace Brantor::Tools {

/// All notes, as a part of the sender's scene that comes by itself. The flag tells it from a whole one.
inline constexpr auto SharedNotes =
    RoomAction<std::vector<ScreenNoteData>, bool>{AllStateactions::SetSceneData, {"ScreenNoteData", "IsPart"}}
        .WithSubKey(1);

} // namespace Brantor::Tools
