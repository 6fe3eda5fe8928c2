#include "engine/text/TextEdit.h"

#include "engine/Require.h"

#include <unicode/brkiter.h>
#include <unicode/utext.h>

#include <algorithm>
#include <memory>

namespace Engine {

namespace {

/// Unicode's boundaries in a text; places are bytes.
class Boundaries {
public:
    enum class Kind { Character, Word };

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
    Boundaries(const Boundaries&) = delete;
    Boundaries& operator=(const Boundaries&) = delete;

    std::int32_t After(std::int32_t place) { return place >= _end ? _end : _breaker->following(place); }
    std::int32_t Before(std::int32_t place) { return place <= 0 ? 0 : _breaker->preceding(place); }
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
    place = std::min(place, _text.size());
    while (place < _text.size() && (static_cast<unsigned char>(_text[place]) & 0xC0) == 0x80)
        ++place;
    return place;
}

void TextEdit::SetText(std::string text) {
    _text = std::move(text);
    Select(_anchor, _caret);
}

void TextEdit::Select(std::size_t from, std::size_t to) {
    _anchor = OnCharacter(from);
    _caret = OnCharacter(to);
}

void TextEdit::SelectWord() {
    Boundaries words(_text, Boundaries::Kind::Word);
    const std::int32_t end = words.After(std::int32_t(_caret));
    Select(std::size_t(words.Before(end)), std::size_t(end));
}

void TextEdit::MoveTo(std::size_t place, bool selects) {
    _caret = OnCharacter(place);
    if (!selects)
        _anchor = _caret;
}

std::size_t TextEdit::Next(int direction, Step step) const {
    if (step == Step::Line) {
        if (direction > 0)
            return std::min(_text.find('\n', _caret), _text.size());
        const std::size_t lineBreak = _caret == 0 ? std::string::npos : _text.rfind('\n', _caret - 1);
        return lineBreak == std::string::npos ? 0 : lineBreak + 1;
    }
    using Kind = Boundaries::Kind;
    Boundaries boundaries(_text, step == Step::Word ? Kind::Word : Kind::Character);
    const auto next = [&](std::int32_t from) {
        return direction > 0 ? boundaries.After(from) : boundaries.Before(from);
    };
    const std::int32_t last = direction > 0 ? std::int32_t(_text.size()) : 0;
    std::int32_t place = next(std::int32_t(_caret));
    while (step == Step::Word && place != last && !boundaries.IsWord(place))
        place = next(place);
    return std::size_t(place);
}

void TextEdit::Insert(std::string_view text) {
    const std::size_t begin = SelectionBegin();
    _text.replace(begin, SelectionEnd() - begin, text);
    _caret = _anchor = begin + text.size();
}

void TextEdit::Erase(int direction, Step step) {
    if (!HasSelection())
        _caret = Next(direction, step);
    Insert("");
}

} // namespace Engine
