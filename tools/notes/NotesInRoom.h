#pragma once

#include "engine/Handle.h"
#include "tools/SharedNotes.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Brantor::Tools {

class ScreenNoteManager;

/// Tells the others in a room which notes this user changes, and has him see what they do with theirs. All
/// know a note by the same name.
class NotesInRoom : public Engine::Tracked {
public:
    explicit NotesInRoom(ScreenNoteManager& notes);

    /// All that is new since the last time.
    void Share();
    /// The user has closed one, which looked like this to the others.
    void Close(const ScreenNoteData& note) { _closed.push_back(note); }
    bool HasClosed(std::string_view name) const;
    /// The others close all of them in another way.
    void ForgetClosed() { _closed.clear(); }

private:
    void FollowNote(std::string_view name, std::string_view side, const ScreenNoteData* theirs);
    void FollowRights();
    void GiveUpNews();

    ScreenNoteManager& _notes;           // whose this one is
    std::vector<ScreenNoteData> _closed; // of which the others haven't heard
};

} // namespace Brantor::Tools
