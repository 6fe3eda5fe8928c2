#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Notes on the diseases of the selected part's body system. The user unfolds them one by one.
class Clinical : public Engine::Tracked {
public:
    struct Note {
        std::string id; // of the text that names it
        bool isUnfolded = false;
    };

    Engine::Routine LoadClinicalXml();
    void FollowRoom();
    /// After another part has been selected.
    void Refresh(const std::string& partId);

    const std::string& Heading() const { return _heading; } // a text's id
    const std::vector<Note>& Notes() const { return _notes; }
    /// What a user does. The others in the room see it too, and what they do comes the same way.
    void Flip(std::size_t note);
    /// In rooms a note goes by its place in a list that has its text too.
    static int PlaceInRoom(std::size_t note) { return int(note) * PlacesOfNote; }

    Engine::Event<> OnNotesChanged;
    Engine::Event<std::size_t> OnFlipped;

private:
    static constexpr int PlacesOfNote = 2;

    std::vector<std::string> _ids; // of all systems
    std::string _heading;
    std::vector<Note> _notes;
};

} // namespace Brantor::Anatomy
