/*
 * Keeps the text of an entry field, shows it through a label and handles its keys, pointer and
 * focus. Typed and pasted text is filtered by Accepted and put into a TextEdit; TakeText then
 * carries the result of user edits and of SetText alike into _text, the label and the listeners.
 * ShowText builds the shown string, and ShowCaret places the marks and scrolls the label. Places
 * are bytes of _text, but a password is shown as dots, so they are converted in both directions.
 */
#include "engine/ui/InputField.h"

#include "engine/HostPage.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Sight.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Engine {

namespace {

// Three bytes in UTF-8, so places in a password are multiplied or divided by its size.
constexpr std::string_view Dot = "\u2022";
constexpr float BlinkSeconds = 0.5f;
constexpr double TypingPause = 1; // seconds; what is typed after it is taken back by itself

// Bytes of the UTF-8 character that begins at `at`, which must lie inside the text. Following
// bytes of the form 10xxxxxx belong to it, so é, stored as C3 A9, gives 2. The result is at least
// 1, which keeps the loops that step by it moving.
std::size_t LengthOfCharacter(std::string_view text, std::size_t at) {
    std::size_t end = at + 1;
    while (end < text.size() && (static_cast<unsigned char>(text[end]) & 0xC0) == 0x80)
        ++end;
    return end - at;
}

std::size_t CountCharacters(std::string_view text) {
    std::size_t count = 0;
    for (std::size_t at = 0; at < text.size(); at += LengthOfCharacter(text, at))
        ++count;
    return count;
}

} // namespace

/// Caret and selection. They are a part of the label's object and move with it. Their places are bytes of the
/// shown text, which has dots for a password and holds what an input method is composing.
class InputField::Marks : public Graphic {
public:
    // Starts the blinking afresh, so the caret is lit right after a move. Equal `from` and `to`
    // paint no selection.
    void Show(Handle<Label> label, std::size_t caret, std::size_t from, std::size_t to) {
        _label = std::move(label);
        _caret = caret;
        _from = from;
        _to = to;
        _seconds = 0;
        MarkChanged();
    }
    void Hide() {
        _label = nullptr;
        MarkChanged();
    }
    void Blink(float seconds) {
        const bool wasLit = IsLit();
        _seconds += seconds;
        if (wasLit != IsLit())
            MarkChanged();
    }

    void Paint(Painter& painter) const override {
        if (!_label)
            return;
        const TextLayout& layout = _label->Layout();
        const Color color = _label->ShownColor();
        const float height = LineHeight(layout);
        const std::vector<TextCaret> carets = _label->Carets();
        for (std::size_t i = 0; i + 1 < carets.size(); ++i) {
            const TextCaret &here = carets[i], &next = carets[i + 1];
            // Each selected character is filled from its own stop to the next. Where the next stop
            // lies in another line the distance between them is no width, so the character before
            // a break gets no fill.
            if (here.byte < _from || here.byte >= _to || next.position.y != here.position.y)
                continue;
            const Vector2 place = Corner(*_label) + here.position;
            painter.Fill({place.x, place.y, next.position.x - here.position.x, height},
                         color.WithAlpha(0.3f));
        }
        const Vector2 place = Corner(*_label) + PlaceOf(_caret, carets);
        if (IsLit())
            painter.Fill({place.x - Width / 2, place.y, Width, height}, color);
    }

    static constexpr float Width = 1.5f;
    static float LineHeight(const TextLayout& layout) {
        return layout.size.y / float(std::max(layout.lines, 1));
    }
    /// The text's upper left, in the label's space.
    static Vector2 Corner(const Label& label) {
        return CornerOf(label.Layout(), label.Area().LocalRect(), label.Alignment());
    }
    /// A caret's lower end, from the text's upper left.
    static Vector2 PlaceOf(std::size_t caret, const std::vector<TextCaret>& carets) {
        // The stops must rise in bytes, since the search ends at the first one beyond the caret.
        // With stops at 0, 2 and 3, a caret at 1 gets the place of 0.
        Vector2 place{0};
        for (const TextCaret& stop : carets) {
            if (stop.byte > caret)
                break;
            place = stop.position;
        }
        return place;
    }

private:
    bool IsLit() const { return std::fmod(_seconds, 2 * BlinkSeconds) < BlinkSeconds; }

    Handle<Label> _label; // while the field is edited
    std::size_t _caret = 0, _from = 0, _to = 0;
    float _seconds = 0; // since the caret has moved
};

void InputField::SetText(const std::string& text) { Replace(text, true); }

void InputField::SetTextWithoutNotify(const std::string& text) { Replace(text, false); }

// An equal text returns at once, which also ends the chain when a listener sets the same text
// again. While TakeEdit tells the listeners, a new text counts as a correction of the user's edit,
// otherwise as a fresh text.
void InputField::Replace(const std::string& text, bool notify) {
    if (text == _text)
        return;
    _isTellingEdit ? _edit.Correct(text) : _edit.SetText(text);
    TakeText(notify);
}

void InputField::TakeEdit() {
    _isTellingEdit = true;
    TakeText(true);
    _isTellingEdit = false;
}

// When only the caret or selection has changed, nothing is told. Otherwise _text and the label are
// brought up to date before the listeners run, and the end of editing becomes due to be told
// again.
void InputField::TakeText(bool notify) {
    if (_edit.Text() == _text)
        return ShowCaret();
    _text = _edit.Text();
    _endIsTold = false;
    ShowText();
    if (notify)
        OnValueChanged(std::string(_text)); // a handler may set another one
}

// Only the showing changes; text that is already there doesn't pass through Accepted again.
void InputField::SetKind(InputKind kind) {
    if (kind == _kind)
        return;
    _kind = kind;
    ShowText();
}

void InputField::SetSelection(std::size_t from, std::size_t to) {
    _edit.Select(from, to);
    ShowCaret();
}

std::string InputField::Accepted(std::string_view text) const {
    // The selection gives way to what comes in, so it doesn't count: with a limit of 5 and "cd"
    // selected in "abcd", 2 are kept and 3 have room. For a text over the limit, min keeps the
    // unsigned difference at 0. Without a limit the byte count is enough, as characters are never
    // more than bytes.
    const std::size_t kept = CountCharacters(_text) - CountCharacters(_edit.Selected());
    std::size_t room = _limit > 0 ? std::size_t(_limit) - std::min(std::size_t(_limit), kept) : text.size();
    std::string accepted;
    for (std::size_t at = 0, length; at < text.size() && room > 0; at += length) {
        length = LengthOfCharacter(text, at);
        // Replaced before the checks: in a field of one line "a\r\nb" becomes "a b", since \r
        // falls out as a control character. Number and Email then drop the space too.
        const char first = text[at] == '\n' && _lines <= 1 ? ' ' : text[at];
        const bool isControl = static_cast<unsigned char>(first) < 0x20 && first != '\n';
        const bool isForeign = (_kind == InputKind::Number && !std::strchr("0123456789.-+", first)) ||
                               (_kind == InputKind::Email && first == ' ');
        if (isControl || isForeign)
            continue;
        accepted += first;
        accepted += text.substr(at + 1, length - 1);
        --room;
    }
    return accepted;
}

void InputField::Enter(std::string_view text, TextEdit::Run run) {
    _edit.Insert(Accepted(text), run);
    TakeEdit();
}

void InputField::MoveCaret(std::size_t to, bool selects) {
    _edit.MoveTo(to, selects);
    ShowCaret();
}

// Seeks the stop nearest sideways in the line above or below. y grows upwards, so with lines of 20
// and the caret at -20, going down looks at stops within 10 of -40. Without such a line the result
// is the end of the text, or its start when going up.
std::size_t InputField::InOtherLine(int direction) const {
    const float height = Marks::LineHeight(_label->Layout());
    const std::vector<TextCaret> carets = _label->Carets();
    const Vector2 from = Marks::PlaceOf(_edit.Caret(), carets);
    std::size_t best = direction > 0 ? _text.size() : 0;
    float least = INFINITY;
    for (const TextCaret& caret : carets) {
        const float distance = std::abs(caret.position.x - from.x);
        if (std::abs(caret.position.y - from.y + float(direction) * height) < height / 2 &&
            distance < least) {
            least = distance;
            best = caret.byte;
        }
    }
    return best;
}

std::size_t InputField::CaretAt(const PointerEvent& event) const {
    const std::optional<Vector2> point = _label ? event.PointOn(_label->Area()) : std::nullopt;
    if (!point)
        return _edit.Caret();
    const TextLayout& layout = _label->Layout();
    // Stops lie at the lower end of their line, so the point is lowered by half a line to compare
    // it with line middles. With lines of 20, a click at -10 in the first line becomes -20 and
    // meets its stops exactly.
    const Vector2 inText = *point - Marks::Corner(*_label) - Vector2(0, Marks::LineHeight(layout) / 2);
    std::size_t best = 0;
    Vector2 least{INFINITY};
    for (const TextCaret& caret : _label->Carets()) { // the nearest line first, in it the nearest place
        const Vector2 distance = glm::abs(caret.position - inText);
        if (distance.y < least.y - 0.5f || (distance.y < least.y + 0.5f && distance.x < least.x)) {
            least = distance;
            best = caret.byte;
        }
    }
    if (_kind != InputKind::Password)
        return best;
    // From dots back to bytes of _text: in "añb", best 6 means two dots, and stepping over a and ñ
    // gives place 3.
    std::size_t place = 0;
    for (std::size_t left = best / Dot.size(); left > 0 && place < _text.size(); --left)
        place += LengthOfCharacter(_text, place);
    return place;
}

void InputField::ShowText() {
    std::string shown = _text;
    std::size_t caret = _edit.Caret();
    if (_kind == InputKind::Password) {
        shown.clear();
        for (std::size_t left = CountCharacters(_text); left > 0; --left)
            shown += Dot;
        caret = CountCharacters(std::string_view(_text).substr(0, caret)) * Dot.size();
    }
    shown.insert(caret, _composing);
    if (_placeholder)
        _placeholder->SetEnabled(shown.empty());
    if (_label)
        _label->SetText(std::move(shown));
    ShowCaret();
}

void InputField::ShowCaret() {
    if (!_label || !_marks)
        return;
    const auto toShown = [this](std::size_t place) {
        return _kind == InputKind::Password
                   ? CountCharacters(std::string_view(_text).substr(0, place)) * Dot.size()
                   : place;
    };
    const std::size_t caret = toShown(_edit.Caret()) + _composing.size();
    if (!_editing)
        _marks->Hide();
    else if (_composing.empty())
        _marks->Show(_label, caret, toShown(_edit.SelectionBegin()), toShown(_edit.SelectionEnd()));
    else
        _marks->Show(_label, caret, 0, 0);

    // Scrolled only where the text is larger than its place, and so that the caret can be seen.
    AnchoredRect& area = _label->Area();
    const Rect place = area.LocalRect();
    const TextLayout& layout = _label->Layout();
    const Vector2 text = Marks::Corner(*_label) - Vector2(0, layout.size.y), end{Marks::Width, 0};
    const Vector2 from = Marks::Corner(*_label) + Marks::PlaceOf(caret, _label->Carets()),
                  to = from + Vector2(end.x, Marks::LineHeight(layout));
    Vector2 way = area.AnchoredPosition() - _labelPlace;
    for (const int axis : {0, 1}) {
        const float low = place.Position()[axis], high = low + place.Size()[axis];
        // The bounds of the shift: at `most` the text's left or lower edge meets that of its
        // place, at `least` the opposite edges meet, with room for the caret. A text 160 wide in a
        // place of 100, both starting at 0, can move between -61.5 and 0.
        const float most = low - text[axis], least = high - text[axis] - layout.size[axis] - end[axis];
        // A text that fits goes back to its resting place. One of exactly 100 in 100 has `least`
        // at -1.5 and still counts as fitting. Past this test `least` is below `most`, as clamp
        // requires.
        if (least >= most - end[axis] - 0.01f) {
            way[axis] = 0;
            continue;
        }
        // Moves just far enough to bring the caret inside: at the end of that text its right edge
        // is 161.5, so the shift becomes -61.5.
        if (_editing)
            way[axis] = std::max(std::min(way[axis], high - to[axis]), low - from[axis]);
        way[axis] = std::clamp(way[axis], least, most);
    }
    area.SetAnchoredPosition(_labelPlace + way);
}

// Focus, pointer and text may each ask for this, as a repeated call has no effect. The keyboard
// gets the area in shares of the screen: a left edge at 200 of 800 is 0.25.
void InputField::BeginEditing() {
    if (_editing || !IsUsable())
        return;
    _editing = true;
    _endIsTold = false;
    ResumeUpdates();
    ShowCaret();
    Screen& screen = Runtime::Current().Screen();
    const Rect area = AreaOnScreen(Object());
    screen.BeginTextEntry(area);
    const Vector2 place = area.Position() / screen.Size(), size = area.Size() / screen.Size();
    ShowKeyboard({place.x, place.y, size.x, size.y}, NameOf(_kind));
}

// Lost focus and disabling both lead here, and exchange lets only the first through. The
// composition is emptied before ShowText so that unfinished letters leave the label. The listeners
// come last, when the field no longer counts as edited.
void InputField::EndEditing() {
    if (!std::exchange(_editing, false))
        return;
    _composing.clear();
    ShowText();
    Runtime::Current().Screen().EndTextEntry();
    HideKeyboard();
    TellEnd();
}

// A field without the focus has to tell its end too, hence the second step. If losing the focus
// has told it already, _endIsTold keeps this one silent.
void InputField::FinishEditing() {
    Pointing& pointing = Runtime::Current().Pointing();
    if (pointing.Focused() == &Object())
        pointing.Focus(nullptr);
    TellEnd();
}

// The flag is set before the listeners run, so one that ends the editing itself causes no second
// message.
void InputField::TellEnd() {
    if (!std::exchange(_endIsTold, true) && IsAlive())
        OnEndEdit(std::string(_text));
}

void InputField::OnFocused(bool byKeys) {
    Selectable::OnFocused(byKeys);
    BeginEditing();
    // Only by keys; after a press OnPointerDown places the caret instead.
    if (byKeys)
        SetSelection(0, _text.size());
}

void InputField::OnFocusLost() {
    Selectable::OnFocusLost();
    EndEditing();
}

void InputField::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!IsUsable())
        return;
    BeginEditing();
    MoveCaret(CaretAt(event), Runtime::Current().Input().IsDown(Key::Shift));
}

void InputField::OnDrag(const PointerEvent& event) {
    if (_editing)
        MoveCaret(CaretAt(event), true);
}

void InputField::OnClick(const PointerEvent& event) {
    if (!_editing || event.clicks < 2)
        return;
    // In a password two clicks take everything, since a single word's bounds would show through
    // the dots.
    if (event.clicks == 2 && _kind != InputKind::Password)
        _edit.SelectWord();
    else
        _edit.SelectAll();
    ShowCaret();
}

bool InputField::OnKey(const InputEvent& event) {
    if (!IsUsable())
        return false;
    const double time = Runtime::Current().Time();
    if (time - std::exchange(_typedAt, time) > TypingPause)
        _edit.EndRun();
    switch (event.kind) {
    case InputEvent::Kind::Text:
        if (Runtime::Current().Pointing().Focused() == &Object()) // else a keyboard on the screen has it
            BeginEditing();
        // Emptied before the insertion, else ShowText would show the composed letters beside the
        // final ones.
        _composing.clear();
        // A longer one is pasted, or a word that an input method has chosen.
        Enter(event.text, CountCharacters(event.text) == 1 ? TextEdit::Run::Typing : TextEdit::Run::None);
        return true;
    case InputEvent::Kind::Composing:
        _composing = event.text;
        ShowText();
        return true;
    case InputEvent::Kind::KeyDown:
        break;
    default:
        return false;
    }
    if (!_composing.empty())
        return true; // the keys are the input method's
    const Input& input = Runtime::Current().Input();
    const bool isShortcut = input.IsDown(Key::Control) || input.IsDown(Key::Command);
    const bool withShift = input.IsDown(Key::Shift), withAlt = input.IsDown(Key::Alt);
    if (isShortcut && !withAlt && TakeShortcut(event.key, withShift)) // with both, keys type further letters
        return true;
    return TakeKey(event.key, withShift, isShortcut || withAlt);
}

bool InputField::TakeShortcut(Key key, bool withShift) {
    Screen& screen = Runtime::Current().Screen();
    switch (key) {
    case Key::A:
        SetSelection(0, _text.size());
        return true;
    case Key::C:
    case Key::X:
        // The key is used up even so, and the clipboard keeps what it has.
        if (_kind == InputKind::Password || !_edit.HasSelection())
            return true;
        screen.SetClipboard(_edit.Selected());
        if (key == Key::X)
            Enter("");
        return true;
    case Key::V:
        BeginEditing();
        Enter(screen.Clipboard());
        return true;
    case Key::Y:
    case Key::Z:
        key == Key::Z && !withShift ? _edit.Undo() : _edit.Redo();
        TakeEdit();
        return true;
    default:
        return false;
    }
}

bool InputField::TakeKey(Key key, bool selects, bool byWords) {
    using Step = TextEdit::Step;
    // Steps by words would tell where those of a password end.
    const Step step = !byWords ? Step::Character : _kind == InputKind::Password ? Step::Line : Step::Word;
    // A plain arrow leaves a selection at its edge instead of going one further: with bytes 2 to 5
    // selected, Left goes to 2 and Right to 5.
    const bool leavesSelection = _edit.HasSelection() && !selects && !byWords;
    switch (key) {
    case Key::Left:
        MoveCaret(leavesSelection ? _edit.SelectionBegin() : _edit.Next(-1, step), selects);
        return true;
    case Key::Right:
        MoveCaret(leavesSelection ? _edit.SelectionEnd() : _edit.Next(1, step), selects);
        return true;
    case Key::Up:
    case Key::Down:
        // Not used up in a field of one line, which leaves these arrows to others.
        if (_lines <= 1 || !_label)
            return false;
        MoveCaret(InOtherLine(key == Key::Down ? 1 : -1), selects);
        return true;
    case Key::Home:
        MoveCaret(byWords ? 0 : _edit.Next(-1, Step::Line), selects);
        return true;
    case Key::End:
        MoveCaret(byWords ? _text.size() : _edit.Next(1, Step::Line), selects);
        return true;
    case Key::Backspace:
    case Key::Delete:
        _edit.Erase(key == Key::Delete ? 1 : -1, step);
        TakeEdit();
        return true;
    case Key::Enter:
        if (_lines > 1 && !byWords) {
            Enter("\n", TextEdit::Run::Typing);
            return true;
        }
        OnSubmitted(std::string(_text));
        // The end isn't told again when the focus goes, unless the text changes before that.
        TellEnd();
        return false; // a dialogue around it accepts
    default:          // letters come as texts; nobody else may take them for a command
        // The comparison relies on Key listing letters and digits in one stretch from A to Digit9.
        return key == Key::Space || (key >= Key::A && key <= Key::Digit9);
    }
}

void InputField::OnUpdate(float seconds) {
    Selectable::OnUpdate(seconds);
    if (!_editing)
        return;
    ResumeUpdates(); // the caret blinks on when nothing else moves
    if (_marks)
        _marks->Blink(seconds);
}

// Hands the recorded text to the editor without telling listeners. Without a label there are no
// marks, and ShowCaret then does nothing.
void InputField::OnCreated() {
    Selectable::OnCreated();
    _edit.SetText(_text);
    _edit.MoveTo(_text.size(), false);
    if (!_label)
        return;
    AnchoredRect& area = _label->Area();
    // Taken before ShowText first runs, because ShowCaret measures every shift from here.
    _labelPlace = area.AnchoredPosition();
    _label->SetWraps(_lines > 1);
    _label->SetHyphenates(false);
    // The mask belongs on the parent, since the label itself moves when it scrolls.
    if (AnchoredRect* window = area.ParentRect(); window && !window->Object().Get<RectMask>())
        window->Object().Add<RectMask>();
    SceneObject& marks = Scene().CreateRect("Marks", &area);
    AsRect(&marks.Transform())->Fill();
    marks.Add<LayoutElement>().SetIgnored(true);
    _marks = marks.Add<Marks>();
    _marks->SetTakesRays(false);
    ShowText();
}

void InputField::OnDisabled() {
    EndEditing();
    Selectable::OnDisabled();
}

} // namespace Engine
