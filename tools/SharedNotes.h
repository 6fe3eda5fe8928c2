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
/// of it. Notes without data are closed, also several with spaces between. With the spot on its part, and
/// whether it is loose.
inline constexpr RoomAction<std::string, std::optional<ScreenNoteData>, std::optional<Engine::Vector3>,
                            std::optional<bool>>
    ChangedNote{
        AllStateactions::SetSceneData, {"Name", "ScreenNoteData", "Spot", "Loose"}, {"IsNote", true}, 2};

/// All notes, as a part of the sender's scene that comes by itself.
inline constexpr RoomAction<std::vector<ScreenNoteData>, std::string,
                            std::optional<std::vector<Engine::Vector3>>, std::optional<std::string>>
    SharedNotes{
        AllStateactions::SetSceneData, {"ScreenNoteData", "Names", "Spots", "Loose"}, {"IsPart", true}, 1};

/// Others may send anything.
bool IsNoteName(std::string_view name);
// The spots to which lines lead travel beside the notes. Zero is the part's origin.
Engine::Vector3 SpotOf(const ScreenNoteData& note);
void SetSpot(ScreenNoteData& note, const Engine::Vector3& spot);
std::vector<Engine::Vector3> SpotsOf(const std::vector<ScreenNoteData>& notes);
void SetSpots(std::vector<ScreenNoteData>& notes, const std::vector<Engine::Vector3>& spots);
// So do their names, as one text. Those without one go, so the spots come first.
std::string NamesOf(const std::vector<ScreenNoteData>& notes);
void SetNames(std::vector<ScreenNoteData>& notes, std::string_view names);
// And the names of those that are loose.
std::string LooseOf(std::vector<ScreenNoteData> notes);
void SetLoose(std::vector<ScreenNoteData>& notes, std::string_view names);

} // namespace Brantor::Tools
