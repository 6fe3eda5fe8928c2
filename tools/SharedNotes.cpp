#include "tools/SharedNotes.h"

#include "engine/Text.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Tools {

void CopySide(NoteSide side, const ScreenNoteData& from, ScreenNoteData& to) {
    switch (side) {
    case NoteSide::Place:
        to._LocalPosition = from._LocalPosition;
        to._SizeDelta = from._SizeDelta;
        break;
    case NoteSide::Text:
        to._Text = from._Text;
        break;
    case NoteSide::Color:
        to._ColorIndex = from._ColorIndex;
        break;
    case NoteSide::Part:
        to._PartId = from._PartId;
        to._Mode = from._Mode;
        break;
    }
}

bool IsSame(NoteSide side, const ScreenNoteData& one, const ScreenNoteData& other) {
    ScreenNoteData changed = one;
    CopySide(side, other, changed);
    return changed == one;
}

bool IsNoteName(std::string_view name) {
    constexpr std::size_t Longest = 32;
    return !name.empty() && name.size() <= Longest && name.find('.') == std::string_view::npos;
}

std::string NamesOf(const std::vector<ScreenNoteData>& notes) {
    std::string names;
    for (const ScreenNoteData& note : notes)
        names += (names.empty() ? "" : " ") + note._Name;
    return names;
}

void SetNames(std::vector<ScreenNoteData>& notes, std::string_view names) {
    const std::vector<std::string_view> each = Split(names, ' ');
    for (std::size_t i = 0; i < std::min(notes.size(), each.size()); ++i)
        notes[i]._Name = IsNoteName(each[i]) ? each[i] : "";
}

/// A known one with the same text at the same part is that note. One that has another text now is the first
/// that nothing else fits.
void GiveNames(std::vector<ScreenNoteData>& notes, std::vector<ScreenNoteData> known) {
    const auto isTaken = [&notes](const std::string& name) {
        return std::ranges::count(notes, name, &ScreenNoteData::_Name) > 0;
    };
    std::erase_if(known, [&](const ScreenNoteData& note) { return isTaken(note._Name); });
    const auto giveWhere = [&](auto fits) {
        for (ScreenNoteData& note : notes) {
            const auto found = std::ranges::find_if(
                known, [&](const ScreenNoteData& other) { return note._Name.empty() && fits(note, other); });
            if (found == known.end())
                continue;
            note._Name = found->_Name;
            known.erase(found);
        }
    };
    giveWhere([](const ScreenNoteData& note, const ScreenNoteData& other) {
        return note._Text == other._Text && note._PartId == other._PartId;
    });
    giveWhere([](const ScreenNoteData&, const ScreenNoteData&) { return true; });
    int number = 0;
    for (ScreenNoteData& note : notes) {
        while (note._Name.empty()) {
            const std::string name = std::to_string(++number) + "-"; // none is the beginning of another one
            note._Name = isTaken(name) ? "" : name;
        }
    }
}

} // namespace Brantor::Tools
