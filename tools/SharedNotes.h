#pragma once

#include "multiuser/bus/RoomActions.h"
#include "tools/ScreenNoteData.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Brantor::Tools {

/// What of a note changes by itself, so that one can move it while another one writes.
enum class NoteSide { Place, Text, Color, Part };
ENUMERATION(NoteSide, Place, Text, Color, Part)
void CopySide(NoteSide side, const ScreenNoteData& from, ScreenNoteData& to);
bool IsSame(NoteSide side, const ScreenNoteData& one, const ScreenNoteData& other);

/// One note, by its name in the room. Behind a dot stands the side that has changed; without one, it is all
/// of it. Notes without data are closed, also several with spaces between.
inline constexpr RoomAction<std::string, std::optional<ScreenNoteData>> ChangedNote{
    AllStateactions::SetSceneData, {"Name", "ScreenNoteData"}, {"IsNote", true}, 2};

/// All notes, as a part of the sender's scene that comes by itself.
inline constexpr RoomAction<std::vector<ScreenNoteData>, std::string> SharedNotes{
    AllStateactions::SetSceneData, {"ScreenNoteData", "Names"}, {"IsPart", true}, 1};

/// Others may send anything.
bool IsNoteName(std::string_view name);
// The names of notes travel beside them, as one text. Those without one go.
std::string NamesOf(const std::vector<ScreenNoteData>& notes);
void SetNames(std::vector<ScreenNoteData>& notes, std::string_view names);

} // namespace Brantor::Tools
