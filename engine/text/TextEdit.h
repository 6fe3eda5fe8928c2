#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// A text under edit: caret, selection, and the steps in which keys lead through it. Places are bytes.
class TextEdit {
public:
    enum class Step { Character, Word, Line };

    const std::string& Text() const { return _text; }
    /// Caret and selection stay where they were, as far as there is still text.
    void SetText(std::string text);

    std::size_t Caret() const { return _caret; }
    std::size_t SelectionBegin() const { return _caret < _anchor ? _caret : _anchor; }
    std::size_t SelectionEnd() const { return _caret < _anchor ? _anchor : _caret; }
    bool HasSelection() const { return _caret != _anchor; }
    std::string Selected() const { return _text.substr(SelectionBegin(), SelectionEnd() - SelectionBegin()); }
    /// The caret stands at `to`.
    void Select(std::size_t from, std::size_t to);
    void SelectAll() { Select(0, _text.size()); }
    void SelectWord();
    /// Keeps the selection's other end when `selects`.
    void MoveTo(std::size_t place, bool selects);

    /// From the caret, backwards when `direction` is below 0. Characters are those that a user sees; words
    /// are left at their beginning, in scripts without blanks too; a line ends where its author broke it.
    std::size_t Next(int direction, Step step) const;

    /// In place of the selection.
    void Insert(std::string_view text);
    /// What is selected, or else as far as that step leads.
    void Erase(int direction, Step step);

private:
    std::size_t OnCharacter(std::size_t place) const;

    std::string _text;
    std::size_t _caret = 0, _anchor = 0; // what lies between them is selected
};

} // namespace Engine
