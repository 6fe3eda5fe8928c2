/*
 * Keeps a text with its caret and selection, and a history of whole states. Insert and Erase both
 * end in Replace, which stores the states before and after as an edit, or extends the last edit
 * while a run goes on. _done counts the edits in force: Undo and Redo move it, and a new edit
 * drops those behind it. A run needs a last edit to go on from, so what shortens the history or
 * steps through it outside Replace also ends the run.
 */
#include "engine/text/TextEdit.h"

#include "engine/Require.h"

#include <unicode/brkiter.h>
#include <unicode/utext.h>

#include <algorithm>
#include <memory>
#include <utility>

namespace Engine {

namespace {

/// Unicode's boundaries in a text; places are bytes.
class Boundaries {
public:
    enum class Kind { Character, Word };

    // The text is read where it lies, so it must outlive this object unchanged. ICU's calls do
    // nothing once error holds a failure, so one check covers those before it.
    Boundaries(std::string_view text, Kind kind) : _end(std::int32_t(text.size())) {
        UErrorCode error = U_ZERO_ERROR;
        _breaker.reset(kind == Kind::Word
                           ? icu::BreakIterator::createWordInstance(icu::Locale::getRoot(), error)
                           : icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), error));
        _text = utext_openUTF8(nullptr, text.data(), std::int64_t(text.size()), &error);
        Require(U_SUCCESS(error), "Unicode's rules for breaking texts are installed");
        _breaker->setText(_text, error);
    }
    ~Boundaries() { utext_close(_text); }
    // A copy would close the same UText a second time.
    Boundaries(const Boundaries&) = delete;
    Boundaries& operator=(const Boundaries&) = delete;

    std::int32_t After(std::int32_t place) { return place >= _end ? _end : _breaker->following(place); }
    std::int32_t Before(std::int32_t place) { return place <= 0 ? 0 : _breaker->preceding(place); }
    // following stops at the end of the piece that begins at from, and getRuleStatus then tells
    // its kind; blanks and punctuation lie below UBRK_WORD_NUMBER.
    bool IsWord(std::int32_t from) {
        return from < _end && _breaker->following(from) > 0 && _breaker->getRuleStatus() >= UBRK_WORD_NUMBER;
    }

private:
    std::int32_t _end;
    std::unique_ptr<icu::BreakIterator> _breaker;
    UText* _text = nullptr;
};

} // namespace

std::size_t TextEdit::OnCharacter(std::size_t place) const {
    place = std::min(place, Text().size());
    // Bytes of the form 10xxxxxx continue a character: place 1, within the two bytes of é, becomes
    // 2.
    while (place < Text().size() && (static_cast<unsigned char>(Text()[place]) & 0xC0) == 0x80)
        ++place;
    return place;
}

void TextEdit::SetText(std::string text) {
    _now.text = std::move(text);
    Select(_now.anchor, _now.caret);
    _edits.clear();
    _done = 0;
    EndRun();
}

void TextEdit::Correct(std::string text) {
    _now.text = std::move(text);
    Select(_now.anchor, _now.caret);
    if (_done == 0)
        return;
    // Redo then brings back the corrected text, and typing can go on in the same edit, as Replace
    // compares the caret with this state.
    _edits[_done - 1].after = _now;
    if (_edits[_done - 1].before.text == Text()) { // nothing has come of it
        _edits.resize(--_done);
        EndRun();
    }
}

void TextEdit::Select(std::size_t from, std::size_t to) {
    MoveTo(from, false);
    MoveTo(to, true);
}

void TextEdit::SelectWord() {
    Boundaries words(Text(), Boundaries::Kind::Word);
    const std::int32_t end = words.After(std::int32_t(_now.caret));
    Select(std::size_t(words.Before(end)), std::size_t(end));
}

void TextEdit::MoveTo(std::size_t place, bool selects) {
    _now.caret = OnCharacter(place);
    if (!selects)
        _now.anchor = _now.caret;
}

std::size_t TextEdit::Next(int direction, Step step) const {
    if (step == Step::Line) {
        if (direction > 0)
            return std::min(Text().find('\n', _now.caret), Text().size());
        // At 0 nothing stands before the caret, and 0 - 1 would wrap round and search the whole
        // text.
        const std::size_t lineBreak =
            _now.caret == 0 ? std::string::npos : Text().rfind('\n', _now.caret - 1);
        return lineBreak == std::string::npos ? 0 : lineBreak + 1;
    }
    using Kind = Boundaries::Kind;
    Boundaries boundaries(Text(), step == Step::Word ? Kind::Word : Kind::Character);
    const auto next = [&](std::int32_t from) {
        return direction > 0 ? boundaries.After(from) : boundaries.Before(from);
    };
    const std::int32_t last = direction > 0 ? std::int32_t(Text().size()) : 0;
    std::int32_t place = next(std::int32_t(_now.caret));
    // From 0 in "one two" the first stop is the blank at 3, which is no word, and the next is 4.
    while (step == Step::Word && place != last && !boundaries.IsWord(place))
        place = next(place);
    return std::size_t(place);
}

void TextEdit::Insert(std::string_view text, Run run) { Replace(text, State(_now), run); }

void TextEdit::Erase(int direction, Step step) {
    const State before = _now;
    // Moving the caret alone selects what is to go, while before keeps the old caret for Undo. At
    // the end of the text nothing gets selected, and Replace returns at once.
    if (!HasSelection())
        _now.caret = Next(direction, step);
    Replace("", before, before.caret == before.anchor ? Run::Erasing : Run::None);
}

void TextEdit::Replace(std::string_view text, const State& before, Run run) {
    constexpr std::size_t MostEdits = 200;
    if (!HasSelection() && text.empty())
        return;
    State after = _now;
    const std::size_t begin = SelectionBegin();
    after.text.replace(begin, SelectionEnd() - begin, text);
    after.anchor = after.caret = begin + text.size();

    const auto stands = [](const State& state) { return std::pair(state.anchor, state.caret); };
    // Typing a and then b gives one edit, whose before stays and whose after grows. A caret that
    // stands elsewhere than the last edit left it begins a new one.
    const bool goesOn = run != Run::None && run == _run && stands(before) == stands(_edits.back().after);
    if (!goesOn) {
        _edits.resize(_done);
        _edits.push_back({before, {}});
        if (_edits.size() > MostEdits)
            _edits.erase(_edits.begin());
        _done = _edits.size();
    }
    _now = _edits.back().after = std::move(after);
    _run = run;
}

void TextEdit::Undo() {
    if (_done == 0)
        return;
    _now = _edits[--_done].before;
    EndRun();
}

void TextEdit::Redo() {
    if (_done == _edits.size())
        return;
    _now = _edits[_done++].after;
    EndRun();
}

} // namespace Engine
