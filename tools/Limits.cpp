/*
 * Cuts lists and texts down to the room there is, keeping what comes first and telling the caller
 * whether something was lost. Lists that share one limit draw in turn on a single remainder, so
 * the earlier ones are served first.
 */
#include "tools/Limits.h"

#include "engine/SceneObject.h"
#include "engine/Text.h"
#include "ui/services/ToastMessageUIManager.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Tools::Limits {

namespace {

/// To what is left.
template <class T> bool Shorten(std::vector<T>& list, std::size_t& left) {
    const bool isTooLong = list.size() > left;
    if (isTooLong)
        list.resize(left);
    // What this list keeps is gone for the next one: of 5000 marks, 4990 single ones leave 10, a
    // stroke of 8 leaves 2, and a stroke of 6 is cut to 2.
    left -= list.size();
    return isTooLong;
}

bool Shorten(std::string& text, std::size_t letters) {
    // A text never has more letters than bytes, so a short one needs no decoding. The cut itself
    // counts code points, so that none is split.
    if (text.size() <= letters)
        return false;
    const std::u32string all = ToCodePoints(text);
    if (all.size() <= letters)
        return false;
    text = ToUtf8(std::u32string_view(all).substr(0, letters));
    return true;
}

} // namespace

bool Shorten(ScreenNoteData& note) { return Shorten(note._Text, LettersOfNote); }

bool Shorten(std::vector<ScreenNoteData>& notes) {
    std::size_t left = Notes;
    bool wereMore = Shorten(notes, left);
    for (ScreenNoteData& note : notes)
        wereMore |= Shorten(note);
    return wereMore;
}

bool Shorten(std::vector<Anatomy::ToolArtifact>& marks, std::vector<Anatomy::ToolArtifactGroup>& strokes) {
    std::size_t left = Marks;
    bool wereMore = Shorten(marks, left);
    for (Anatomy::ToolArtifactGroup& stroke : strokes)
        wereMore |= Shorten(stroke.Group, left);
    // Strokes that got no room would stay behind as empty groups.
    std::erase_if(strokes, [](const Anatomy::ToolArtifactGroup& stroke) { return stroke.Group.empty(); });
    return wereMore;
}

bool Shorten(std::vector<LineData>& lines) {
    std::size_t left = Lines, points = LinePoints;
    bool wereMore = Shorten(lines, left);
    for (LineData& line : lines)
        wereMore |= Shorten(line._LinePoints, points);
    return wereMore;
}

void Tell() {
    constexpr float Seconds = 4;
    const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
    if (toast && !toast->Object().IsActive()) // some tools go on trying while they are held
        toast->ShowToastTranslatedMessage("There is no room for more. Delete something first.", Seconds);
}

} // namespace Brantor::Tools::Limits
