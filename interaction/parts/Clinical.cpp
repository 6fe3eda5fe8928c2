/*
 * Picks the disease notes of the selected part's system out of a list of ids for all systems.
 * LoadClinicalXml fills that list, and until then Refresh finds nothing. Each Refresh builds the
 * heading and the notes anew, all folded, and Flip turns one of them over, here and in the room.
 */
#include "interaction/parts/Clinical.h"

#include "anatomy/ContentLists.h"
#include "anatomy/ListedIds.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Log.h"
#include "multiuser/bus/RoomActions.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// Needs at least two characters. Refresh asks BelongsTo first, which demands four.
bool IsHeading(const std::string& id) { return id[1] == 'S'; }

/// "NC01001" belongs to the system of "N01710190".
bool BelongsTo(const std::string& id, const std::string& partId) {
    // In the example, "01" from index 2 of the first id equals "01" from index 1 of the second.
    return id.size() >= 4 && partId.size() >= 3 && id.compare(2, 2, partId, 1, 2) == 0;
}

} // namespace

Routine Clinical::LoadClinicalXml() {
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Deseases.xml", [this](const std::string& text) {
            ClinicalHolder table;
            if (const Result<> read = table.LoadClinicalXml(text); !read)
                return Log::Error(read.Why());
            for (const std::string& id : table.DataDiseaseID) {
                if (!IsListed(_ids, id))
                    _ids.push_back(id);
            }
        });
}

void Clinical::FollowRoom() {
    FollowAction(*this, RoomActions::ClinicalNote, [this](int place) {
        // Place 6 is note 3; an odd place is no note's and is ignored.
        if (place >= 0 && place % PlacesOfNote == 0)
            Flip(std::size_t(place / PlacesOfNote));
    });
}

void Clinical::Refresh(const std::string& partId) {
    _heading.clear();
    _notes.clear();
    for (const std::string& id : _ids) {
        if (!BelongsTo(id, partId))
            continue;
        if (IsHeading(id))
            _heading = id;
        else
            _notes.push_back({id});
    }
    OnNotesChanged();
}

void Clinical::Flip(std::size_t note) {
    if (note >= _notes.size())
        return;
    _notes[note].isUnfolded = !_notes[note].isUnfolded;
    OnFlipped(note);
    ShareAction(RoomActions::ClinicalNote, PlaceInRoom(note));
}

} // namespace Brantor::Anatomy
