/*
 * Copies and compares notes one side at a time, and turns single properties of a whole list into
 * points or a line of names and back. Spots go by position and loose flags by name. SetNames can
 * drop notes and so shift positions, which is why spots have to be set before it and loose flags
 * after it.
 */
#include "tools/SharedNotes.h"

#include "engine/Text.h"

#include <algorithm>
#include <iterator>
#include <set>

using namespace Engine;

namespace Brantor::Tools {

// The name and the picture's name belong to no side and are never copied.
void CopySide(NoteSide side, const ScreenNoteData& from, ScreenNoteData& to) {
    switch (side) {
    case NoteSide::Place:
        to._LocalPosition = from._LocalPosition;
        to._SizeDelta = from._SizeDelta;
        to._IsLoose = from._IsLoose;
        break;
    case NoteSide::Text:
        to._Text = from._Text;
        break;
    case NoteSide::Color:
        to._ColorIndex = from._ColorIndex;
        break;
    // The point is of use only with its part and flag, so they change together.
    case NoteSide::Part:
        to._PartId = from._PartId;
        to._Mode = from._Mode;
        to._Hitpos = from._Hitpos;
        to._NotesFromTools = from._NotesFromTools;
        break;
    }
}

bool IsSame(NoteSide side, const ScreenNoteData& one, const ScreenNoteData& other) {
    // Only the given side can make the copy differ, so the other fields don't matter.
    ScreenNoteData changed = one;
    CopySide(side, other, changed);
    return changed == one;
}

bool IsNoteName(std::string_view name) {
    // A name of 32 characters passes, one of 33 doesn't.
    constexpr std::size_t Longest = 32;
    return !name.empty() && name.size() <= Longest && name.find('.') == std::string_view::npos;
}

Vector3 SpotOf(const ScreenNoteData& note) { return note._NotesFromTools ? note._Hitpos : Vector3(0); }

void SetSpot(ScreenNoteData& note, const Vector3& spot) {
    note._Hitpos = spot;
    // Zero stands for no spot, matching what SpotOf gives without the flag.
    note._NotesFromTools = spot != Vector3(0);
}

std::vector<Vector3> SpotsOf(const std::vector<ScreenNoteData>& notes) {
    std::vector<Vector3> spots;
    std::ranges::transform(notes, std::back_inserter(spots), SpotOf);
    return spots;
}

void SetSpots(std::vector<ScreenNoteData>& notes, const std::vector<Vector3>& spots) {
    for (std::size_t i = 0; i < std::min(notes.size(), spots.size()); ++i)
        SetSpot(notes[i], spots[i]);
}

std::string NamesOf(const std::vector<ScreenNoteData>& notes) {
    std::string names;
    for (const ScreenNoteData& note : notes)
        names += (names.empty() ? "" : " ") + note._Name;
    return names;
}

void SetNames(std::vector<ScreenNoteData>& notes, std::string_view names) {
    const std::vector<std::string_view> each = Split(names, ' ');
    // Three notes with the names "a b" become two. Surplus names are ignored.
    notes.resize(std::min(notes.size(), each.size()));
    for (std::size_t i = 0; i < notes.size(); ++i)
        notes[i]._Name = each[i];
    std::erase_if(notes, [](const ScreenNoteData& note) { return !IsNoteName(note._Name); });
}

std::string LooseOf(std::vector<ScreenNoteData> notes) {
    // The list is a copy, so the caller keeps all its notes.
    std::erase_if(notes, [](const ScreenNoteData& note) { return !note._IsLoose; });
    return NamesOf(notes);
}

void SetLoose(std::vector<ScreenNoteData>& notes, std::string_view names) {
    const std::vector<std::string_view> each = Split(names, ' ');
    // The views point into names, which has to outlive the set.
    const std::set<std::string_view> loose(each.begin(), each.end()); // others may send any number
    for (ScreenNoteData& note : notes)
        note._IsLoose = loose.contains(note._Name);
}

} // namespace Brantor::Tools
