#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// A text under edit: caret, selection, the steps in which keys lead through it, and those that can be taken
/// back. Places are bytes.
class TextEdit {
public:
    enum class Step { Character, Word, Line };

    const std::string& Text() const { return _now.text; }
    /// Another text. Caret and selection stay where they were, as far as there is still text, and nothing of
    /// the old one can be brought back.
    void SetText(std::string text);
    /// What the last edit has led to, put right.
    void Correct(std::string text);

    std::size_t Caret() const { return _now.caret; }
    std::size_t SelectionBegin() const { return std::min(_now.caret, _now.anchor); }
    std::size_t SelectionEnd() const { return std::max(_now.caret, _now.anchor); }
    bool HasSelection() const { return _now.caret != _now.anchor; }
    std::string Selected() const {
        return Text().substr(SelectionBegin(), SelectionEnd() - SelectionBegin());
    }
    /// The caret stands at `to`.
    void Select(std::size_t from, std::size_t to);
    void SelectAll() { Select(0, Text().size()); }
    void SelectWord();
    /// Keeps the selection's other end when `selects`.
    void MoveTo(std::size_t place, bool selects);

    /// From the caret, backwards when `direction` is below 0. Characters are those that a user sees; words
    /// are left at their beginning, in scripts without blanks too; a line ends where its author broke it.
    std::size_t Next(int direction, Step step) const;

    /// Edits of one kind that follow each other, at the same place, are taken back together.
    enum class Run { None, Typing, Erasing };
    /// In place of the selection.
    void Insert(std::string_view text, Run run = Run::None);
    /// What is selected, or else as far as that step leads.
    void Erase(int direction, Step step);
    void EndRun() { _run = Run::None; }

    /// With the selection that was there. Nothing happens where there is no such edit.
    void Undo();
    void Redo();

private:
    struct State {
        std::string text;
        std::size_t anchor = 0, caret = 0; // what lies between them is selected
    };
    struct Edit {
        State before, after;
    };

    std::size_t OnCharacter(std::size_t place) const;
    void Replace(std::string_view text, const State& before, Run run);

    State _now;
    std::vector<Edit> _edits; // those that were taken back are behind the others
    std::size_t _done = 0;
    Run _run = Run::None;
};

} // namespace Engine
