#pragma once

#include "tools/LineData.h"
#include "tools/ScreenNoteData.h"
#include "tools/ToolArtifactGroup.h"

#include <cstddef>
#include <vector>

/// How much of what users leave on the model there is at once, whoever brings it: far beyond what a lesson
/// needs, and little enough that the program goes on. The tools stop there, marks and lines that others in a
/// room add take the place of the oldest, of whatever else comes from there the rest is left out, and no
/// scene with more is opened.
namespace Brantor::Tools::Limits {

constexpr std::size_t Notes = 100, LettersOfNote = 4000;  // the latter as its field in ScreenNote.xml
constexpr std::size_t Marks = 5000;                       // of all marking tools
constexpr std::size_t Lines = 2000, LinePoints = 100'000; // of all lines

// They keep the first ones, and say whether there were more.
bool Shorten(ScreenNoteData& note);
bool Shorten(std::vector<ScreenNoteData>& notes);
bool Shorten(std::vector<Anatomy::ToolArtifact>& marks, std::vector<Anatomy::ToolArtifactGroup>& strokes);
bool Shorten(std::vector<LineData>& lines);

/// To a user whose tool has stopped there.
void Tell();

} // namespace Brantor::Tools::Limits
