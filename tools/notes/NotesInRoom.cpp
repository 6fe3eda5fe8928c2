/*
 * Keeps the notes of everyone in a room alike. Share sends what has changed here since the last
 * time, and the handlers set up in the constructor pass on what others send to the
 * ScreenNoteManager. Each note remembers what the others have, and only the difference to that is
 * sent. When the right to change things ends, unsent changes are undone, so that this user sees
 * the same as the others.
 */
#include "tools/notes/NotesInRoom.h"

#include "engine/Text.h"
#include "tools/Limits.h"
#include "tools/ScreenNoteManager.h"
#include "tools/notes/ScreenNote.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Tools {

NotesInRoom::NotesInRoom(ScreenNoteManager& notes) : _notes(notes) {
    FollowAction(*this, ChangedNote,
                 [this](const std::string& names, std::optional<ScreenNoteData> theirs,
                        const std::optional<Vector3>& spot, std::optional<bool> isLoose) {
                     // The spot and the looseness travel beside the data and may be missing; then
                     // they count as zero and false.
                     if (theirs) {
                         SetSpot(*theirs, spot.value_or(Vector3(0)));
                         theirs->_IsLoose = isLoose.value_or(false);
                     }
                     std::vector<std::string_view> entries = Split(names, ' ');
                     if (entries.size() > Limits::Notes) // nobody has more
                         entries.resize(Limits::Notes);
                     for (const std::string_view entry : entries) {
                         // "a.Text" speaks of one side of note a, while "a" alone means the whole
                         // note.
                         const auto [name, side] = SplitOnce(entry, '.');
                         FollowNote(name, side, theirs ? &*theirs : nullptr);
                     }
                 });
    FollowAction(*this, SharedNotes,
                 [this](std::vector<ScreenNoteData> notes, const std::string& names,
                        const std::optional<std::vector<Vector3>>& spots,
                        const std::optional<std::string>& loose) {
                     if (spots)
                         SetSpots(notes, *spots);
                     SetNames(notes, names);
                     SetLoose(notes, loose.value_or(""));
                     _notes.FollowNotes(std::move(notes));
                 });
    FollowRights();
}

void NotesInRoom::FollowNote(std::string_view name, std::string_view side, const ScreenNoteData* theirs) {
    const std::optional<NoteSide> changed = FromName<NoteSide>(side);
    // A side that is named but unknown is refused; otherwise it would pass for a change of the
    // whole note.
    if (!IsNoteName(name) || (!side.empty() && !changed))
        return;
    // No data means that the note was closed.
    if (!theirs)
        return _notes.LetGo(name);
    // A copy, because one message may name several entries that share the same data.
    ScreenNoteData note = *theirs;
    note._Name = name;
    Limits::Shorten(note);
    _notes.FollowNote(std::move(note), changed);
}

bool NotesInRoom::HasClosed(std::string_view name) const {
    return std::ranges::count(_closed, name, &ScreenNoteData::_Name) > 0;
}

void NotesInRoom::Share() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const std::vector<Handle<ScreenNote>> notes = _notes._ScreenNotes();
    if (!network->CheckIfRoom()) { // whoever comes gets them with the workspace
        // Outside a room the present state counts as known, so nothing old is sent as news later.
        _closed.clear();
        for (const Handle<ScreenNote>& note : notes)
            note->SetInRoom(note->GetScreenNoteData());
        return;
    }
    // Nothing has been marked as sent yet, so all news waits for the next call.
    if (!network->CheckNet())
        return; // the next time
    if (!_closed.empty())
        ShareAction(ChangedNote, NamesOf(std::exchange(_closed, {})), {}, {}, {});
    for (const Handle<ScreenNote>& note : notes) {
        const std::vector<NoteSide> news = note->News();
        if (news.empty())
            continue;
        const ScreenNoteData data = note->DataForRoom();
        // A note that the others don't have goes out whole, under its bare name. Otherwise there
        // is one message for each changed side; each carries all the data, but the receivers take
        // only the side it names.
        if (!note->InRoom())
            ShareAction(ChangedNote, note->Name(), data, SpotOf(data), data._IsLoose);
        else
            for (const NoteSide side : news)
                ShareAction(ChangedNote, note->Name() + "." + std::string(NameOf(side)), data, SpotOf(data),
                            data._IsLoose);
        note->SetInRoom(data);
    }
}

/// Whoever only watches can't change notes. When his rights end, nobody gets what he was about to write.
void NotesInRoom::FollowRights() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->OnRoleChanged.Add(*this, [this, network] {
        for (const Handle<ScreenNote>& note : _notes._ScreenNotes()) {
            note->SetLocked(ScreenNoteManager::AreLocked());
            if (note->InRoom() && network->IsEntitled())
                note->SetInRoom(*note->InRoom()); // wherever he has put it until now
        }
        if (!network->IsEntitled())
            GiveUpNews();
    });
    network->OnActingEnded.Add(*this, [this](const Player& player) {
        const std::vector<ScreenNoteData> notes = _notes.NotesForRoom();
        // Only one in the room answers, so the notes don't arrive several times.
        if (NetworkManager::State().isTrueMaster) // he may have others
            SendActionTo(&player, SharedNotes, notes, NamesOf(notes), SpotsOf(notes), LooseOf(notes));
    });
}

void NotesInRoom::GiveUpNews() {
    // A note that the others never got goes away, while a known one returns to what they have.
    for (const Handle<ScreenNote>& note : _notes._ScreenNotes())
        note->InRoom() ? note->GiveUpNews() : _notes.Remove(*note);
    // Notes closed here but still open for the others come back. The list is emptied first, so
    // HasClosed no longer counts them meanwhile.
    for (const ScreenNoteData& note : std::exchange(_closed, {}))
        _notes.FollowNote(note, {});
}

} // namespace Brantor::Tools
