#include "engine/ui/InputField.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectMask.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstring>

namespace Engine {

namespace {

constexpr std::string_view Dot = "\u2022";
constexpr float BlinkSeconds = 0.5f;

bool IsContinuation(char byte) { return (static_cast<unsigned char>(byte) & 0xC0) == 0x80; }

std::size_t CountCharacters(std::string_view text) {
    return std::size_t(
        std::count_if(text.begin(), text.end(), [](char byte) { return !IsContinuation(byte); }));
}

bool IsBlank(char byte) { return byte == ' ' || byte == '\n' || byte == '\t'; }
bool IsInWord(char byte) {
    const auto letter = static_cast<unsigned char>(byte);
    return letter >= 0x80 || std::isalnum(letter) || letter == '_';
}

} // namespace

/// Caret and selection. They move with the label, as parts of it.
class InputField::Marks : public Graphic {
public:
    const InputField* field = nullptr; // which this is a part of
    void Paint(Painter& painter) const override {
        if (field->_editing && field->_label)
            PaintOn(painter, *field->_label);
    }
    void Repaint() { MarkChanged(); }

private:
    void PaintOn(Painter& painter, const Label& label) const {
        const TextLayout& layout = label.Layout();
        const float height = layout.lines > 0 ? layout.size.y / float(layout.lines) : 0;
        const std::size_t caret = field->ToShown(field->_caret) + field->_composing.size();
        const std::size_t from = field->ToShown(std::min(field->_caret, field->_anchor)),
                          to = field->ToShown(std::max(field->_caret, field->_anchor));
        const Vector2 corner = CornerOf(layout, label.Area().LocalRect(), label.Alignment());
        const Color color = label.ShownColor();
        for (std::size_t i = 0; field->_composing.empty() && i + 1 < layout.carets.size(); ++i) {
            const auto &here = layout.carets[i], &next = layout.carets[i + 1];
            if (here.byte < from || here.byte >= to || next.position.y != here.position.y)
                continue;
            const Vector2 place = corner + here.position;
            painter.Fill({place.x, place.y, next.position.x - here.position.x, height},
                         color.WithAlpha(0.3f));
        }
        if (std::fmod(field->_blink, 2 * BlinkSeconds) < BlinkSeconds) {
            const Vector2 place = field->PlaceOf(caret);
            painter.Fill({place.x - 0.75f, place.y, 1.5f, height}, color);
        }
    }
};

void InputField::SetContent(InputContent content) {
    if (content == _content)
        return;
    _content = content;
    ShowText();
}

void InputField::Set(std::string text, bool notify) {
    if (text == _text)
        return;
    _text = std::move(text);
    const auto onCharacter = [this](std::size_t byte) {
        byte = std::min(byte, _text.size());
        while (byte < _text.size() && IsContinuation(_text[byte]))
            ++byte;
        return byte;
    };
    _caret = onCharacter(_caret);
    _anchor = onCharacter(_anchor);
    ShowText();
    if (notify)
        OnValueChanged(std::string(_text)); // a handler may set it again
}

void InputField::SetSelection(std::size_t from, std::size_t to) {
    _anchor = std::min(from, _text.size());
    _caret = std::min(to, _text.size());
    ShowCaret();
}

std::string InputField::SelectedText() const {
    const std::size_t from = std::min(_caret, _anchor);
    return _text.substr(from, std::max(_caret, _anchor) - from);
}

std::string InputField::Accepted(std::string_view text) const {
    std::string accepted;
    std::size_t room =
        _limit > 0 ? std::size_t(_limit) - std::min(std::size_t(_limit),
                                                    CountCharacters(_text) - CountCharacters(SelectedText()))
                   : text.size();
    for (std::size_t i = 0; i < text.size();) {
        std::size_t end = i + 1;
        while (end < text.size() && IsContinuation(text[end]))
            ++end;
        std::string_view character = text.substr(i, end - i);
        if (character == "\n" && _lines <= 1)
            character = " ";
        const char first = character[0];
        i = end;
        const bool isControl = static_cast<unsigned char>(first) < 0x20 && first != '\n';
        const bool isRefused = (_content == InputContent::Number &&
                                (character.size() > 1 || !std::strchr("0123456789.-+", first))) ||
                               (_content == InputContent::Email && IsBlank(first));
        if (isControl || isRefused)
            continue;
        if (room-- == 0)
            break;
        accepted += character;
    }
    return accepted;
}

void InputField::Insert(std::string_view text) {
    const std::string accepted = Accepted(text);
    const std::size_t from = std::min(_caret, _anchor), length = std::max(_caret, _anchor) - from;
    std::string changed = _text;
    changed.replace(from, length, accepted);
    _caret = _anchor = from + accepted.size();
    _blink = 0;
    if (changed == _text)
        return ShowCaret();
    // The caret is right before anybody hears of the new text.
    _text = std::move(changed);
    ShowText();
    OnValueChanged(std::string(_text));
}

void InputField::Erase(int direction, Step step) {
    if (_caret == _anchor)
        _anchor = Next(_caret, direction, step);
    Insert("");
}

void InputField::MoveCaret(std::size_t to, bool selects) {
    _caret = to;
    if (!selects)
        _anchor = to;
    _blink = 0;
    ShowCaret();
}

std::size_t InputField::Next(std::size_t from, int direction, Step step) const {
    const auto at = [&](std::size_t place) { return _text[direction > 0 ? place : place - 1]; };
    const auto isAtEnd = [&](std::size_t place) {
        return direction > 0 ? place >= _text.size() : place == 0;
    };
    std::size_t to = from;
    const auto skip = [&](auto&& goesOn) {
        while (!isAtEnd(to) && goesOn(at(to)))
            to += std::size_t(direction);
    };
    switch (step) {
    case Step::Character:
        if (_content != InputContent::Password && _label && _composing.empty()) { // as a user sees characters
            const std::vector<TextLayout::Caret>& carets = _label->Layout().carets;
            std::size_t best = direction > 0 ? _text.size() : 0;
            for (const TextLayout::Caret& caret : carets) {
                if (direction > 0 ? caret.byte > from && caret.byte < best
                                  : caret.byte < from && caret.byte > best)
                    best = caret.byte;
            }
            return best;
        }
        if (!isAtEnd(to))
            to += std::size_t(direction);
        while (to > 0 && to < _text.size() && IsContinuation(_text[to]))
            to += std::size_t(direction);
        return to;
    case Step::Word:
        if (_content == InputContent::Password)
            return direction > 0 ? _text.size() : 0; // steps would tell where its words end
        if (direction > 0) {
            const bool isInWord = !isAtEnd(to) && IsInWord(at(to));
            skip([&](char byte) { return !IsBlank(byte) && IsInWord(byte) == isInWord; });
            skip(IsBlank);
        } else {
            skip(IsBlank);
            const bool isInWord = !isAtEnd(to) && IsInWord(at(to));
            skip([&](char byte) { return !IsBlank(byte) && IsInWord(byte) == isInWord; });
        }
        return to;
    case Step::Line:
        skip([](char byte) { return byte != '\n'; });
        return to;
    }
    return to;
}

std::size_t InputField::InOtherLine(int direction) const {
    if (!_label)
        return _caret;
    const TextLayout& layout = _label->Layout();
    const float height = layout.size.y / float(std::max(layout.lines, 1));
    const Vector2 corner = CornerOf(layout, _label->Area().LocalRect(), _label->Alignment());
    const Vector2 from = PlaceOf(ToShown(_caret)) - corner;
    const float wanted = from.y - float(direction) * height;
    std::size_t best = direction > 0 ? _text.size() : 0;
    float bestDistance = INFINITY;
    for (const TextLayout::Caret& caret : layout.carets) {
        const float distance = std::abs(caret.position.x - from.x);
        if (std::abs(caret.position.y - wanted) < height / 2 && distance < bestDistance) {
            bestDistance = distance;
            best = FromShown(caret.byte);
        }
    }
    return best;
}

std::size_t InputField::ToShown(std::size_t byte) const {
    return _content == InputContent::Password
               ? CountCharacters(std::string_view(_text).substr(0, byte)) * Dot.size()
               : byte;
}

std::size_t InputField::FromShown(std::size_t byte) const {
    if (_content != InputContent::Password)
        return std::min(byte, _text.size());
    std::size_t at = 0;
    for (std::size_t left = byte / Dot.size(); left > 0 && at < _text.size(); --left) {
        do
            ++at;
        while (at < _text.size() && IsContinuation(_text[at]));
    }
    return at;
}

Vector2 InputField::PlaceOf(std::size_t shownByte) const {
    const TextLayout& layout = _label->Layout();
    Vector2 place{0};
    for (const TextLayout::Caret& caret : layout.carets) {
        if (caret.byte > shownByte)
            break;
        place = caret.position;
    }
    return CornerOf(layout, _label->Area().LocalRect(), _label->Alignment()) + place;
}

std::size_t InputField::CaretAt(const Vector2& pixel) const {
    const std::optional<Vector2> point = _label ? PixelToElement(_label->Area(), pixel) : std::nullopt;
    if (!point)
        return _caret;
    const TextLayout& layout = _label->Layout();
    const float height = layout.size.y / float(std::max(layout.lines, 1));
    const Vector2 inText = *point - CornerOf(layout, _label->Area().LocalRect(), _label->Alignment());
    std::size_t best = 0;
    Vector2 bestDistance{INFINITY};
    for (const TextLayout::Caret& caret : layout.carets) {
        // The nearest line first, in it the nearest place.
        const Vector2 distance{std::abs(caret.position.x - inText.x),
                               std::abs(caret.position.y + height / 2 - inText.y)};
        const bool isNearerLine = distance.y < bestDistance.y - 0.5f;
        if (isNearerLine || (distance.y < bestDistance.y + 0.5f && distance.x < bestDistance.x)) {
            bestDistance = distance;
            best = caret.byte;
        }
    }
    return FromShown(best);
}

void InputField::ShowText() {
    std::string shown = _text;
    if (_content == InputContent::Password) {
        shown.clear();
        for (std::size_t left = CountCharacters(_text); left > 0; --left)
            shown += Dot;
    }
    shown.insert(std::min(ToShown(_caret), shown.size()), _composing);
    if (_placeholder)
        _placeholder->SetEnabled(shown.empty());
    if (_label)
        _label->SetText(std::move(shown));
    ShowCaret();
}

void InputField::ShowCaret() {
    if (!_label)
        return;
    if (_marks)
        _marks->Repaint();
    AnchoredRect& area = _label->Area();
    const AnchoredRect* window = area.ParentRect();
    if (!window)
        return;
    // Only as much as the text is larger than its place, and so that the caret is seen.
    const Rect place = area.LocalRect();
    const TextLayout& layout = _label->Layout();
    const Vector2 text = CornerOf(layout, place, _label->Alignment()) - Vector2(0, layout.size.y);
    const Vector2 caret = PlaceOf(ToShown(_caret) + _composing.size());
    const Vector2 caretSize{2, layout.size.y / float(std::max(layout.lines, 1))};
    Vector2 way = area.AnchoredPosition() - _labelPlace;
    for (const int axis : {0, 1}) {
        const float low = place.Position()[axis], high = low + place.Size()[axis];
        if (layout.size[axis] <= place.Size()[axis] + 0.01f) {
            way[axis] = 0;
            continue;
        }
        if (_editing) {
            way[axis] = std::min(way[axis], high - caretSize[axis] - caret[axis]);
            way[axis] = std::max(way[axis], low - caret[axis]);
        }
        const float most = low - text[axis],
                    least = high - caretSize[axis] * float(axis == 0) - text[axis] - layout.size[axis];
        way[axis] = std::clamp(way[axis], std::min(least, most), most);
    }
    area.SetAnchoredPosition(_labelPlace + way);
}

void InputField::BeginEditing() {
    if (_editing || !IsUsable())
        return;
    _editing = true;
    _blink = 0;
    ResumeUpdates();
    ShowCaret();
    if (!Runtime::Exists())
        return;
    const Rect area = static_cast<AnchoredRect&>(Transform()).LocalRect();
    const Handle<Canvas> canvas = Canvas::Of(Transform());
    const auto toScreen = [&](const Vector2& point) {
        return canvas->CanvasToScreen(
            Vector2(canvas->Transform().PointToLocal(Transform().PointToWorld({point, 0}))));
    };
    const Vector2 low = canvas ? toScreen(area.Position()) : Vector2(0),
                  high = canvas ? toScreen(area.Position() + area.Size()) : Vector2(0);
    Runtime::Current().Screen().BeginTextEntry({low.x, low.y, high.x - low.x, high.y - low.y});
}

void InputField::EndEditing() {
    if (!std::exchange(_editing, false))
        return;
    if (!_composing.empty()) {
        _composing.clear();
        ShowText();
    }
    ShowCaret();
    if (Runtime::Exists())
        Runtime::Current().Screen().EndTextEntry();
    OnEndEdit(std::string(_text));
}

void InputField::OnFocused(bool byKeys) {
    Selectable::OnFocused(byKeys);
    BeginEditing();
    if (byKeys)
        SetSelection(0, _text.size());
}

void InputField::OnFocusLost() {
    Selectable::OnFocusLost();
    EndEditing();
}

void InputField::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (event.button != MouseButton::Left || !IsUsable())
        return;
    BeginEditing();
    MoveCaret(CaretAt(event.position), Runtime::Current().Input().IsDown(Key::Shift));
}

void InputField::OnDrag(const PointerEvent& event) {
    if (event.button == MouseButton::Left && _editing)
        MoveCaret(CaretAt(event.position), true);
}

void InputField::OnClick(const PointerEvent& event) {
    if (!_editing || event.clicks < 2)
        return;
    if (event.clicks > 2 || _content == InputContent::Password)
        return SetSelection(0, _text.size());
    std::size_t from = _caret, to = _caret; // the word around it
    while (from > 0 && IsInWord(_text[from - 1]))
        --from;
    while (to < _text.size() && IsInWord(_text[to]))
        ++to;
    SetSelection(from, to);
}

bool InputField::OnKey(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    if (event.kind != Kind::KeyDown && event.kind != Kind::Text && event.kind != Kind::Composing)
        return false;
    if (!IsUsable())
        return false;
    if (event.kind == Kind::Text) {
        BeginEditing();
        _composing.clear();
        Insert(event.text);
        return true;
    }
    if (event.kind == Kind::Composing) {
        _composing = event.text;
        ShowText();
        return true;
    }
    if (!_composing.empty())
        return true; // the keys are the input method's
    const Input& input = Runtime::Current().Input();
    const bool isShortcut = input.IsDown(Key::Control) || input.IsDown(Key::Command);
    if (isShortcut && TakeShortcut(event.key))
        return true;
    return TakeKey(event.key, input.IsDown(Key::Shift), isShortcut || input.IsDown(Key::Alt));
}

bool InputField::TakeShortcut(Key key) {
    Screen& screen = Runtime::Current().Screen();
    const bool isReadable = _content != InputContent::Password;
    switch (key) {
    case Key::A:
        SetSelection(0, _text.size());
        return true;
    case Key::C:
    case Key::X:
        if (isReadable && _caret != _anchor) {
            screen.SetClipboard(SelectedText());
            if (key == Key::X)
                Insert("");
        }
        return true;
    case Key::V:
        BeginEditing();
        Insert(screen.Clipboard());
        return true;
    default:
        return false;
    }
}

bool InputField::TakeKey(Key key, bool selects, bool byWords) {
    const Step step = byWords ? Step::Word : Step::Character;
    const bool leavesSelection = _caret != _anchor && !selects && !byWords;
    switch (key) {
    case Key::Left:
        MoveCaret(leavesSelection ? std::min(_caret, _anchor) : Next(_caret, -1, step), selects);
        return true;
    case Key::Right:
        MoveCaret(leavesSelection ? std::max(_caret, _anchor) : Next(_caret, 1, step), selects);
        return true;
    case Key::Up:
    case Key::Down:
        if (_lines <= 1)
            return false;
        MoveCaret(InOtherLine(key == Key::Down ? 1 : -1), selects);
        return true;
    case Key::Home:
        MoveCaret(byWords ? 0 : Next(_caret, -1, Step::Line), selects);
        return true;
    case Key::End:
        MoveCaret(byWords ? _text.size() : Next(_caret, 1, Step::Line), selects);
        return true;
    case Key::Backspace:
        Erase(-1, step);
        return true;
    case Key::Delete:
        Erase(1, step);
        return true;
    case Key::Enter:
        if (_lines > 1 && !byWords) {
            Insert("\n");
            return true;
        }
        OnSubmitted(std::string(_text));
        EndEditing();
        return false; // a dialogue around it accepts
    case Key::Tab:
    case Key::Escape:
        return false;
    default: // letters come as texts; nobody else may take them for a command
        return !byWords && (key == Key::Space || (key >= Key::A && key <= Key::Digit9));
    }
}

void InputField::OnUpdate(float seconds) {
    Selectable::OnUpdate(seconds);
    if (!_editing)
        return;
    ResumeUpdates();
    const bool wasShown = std::fmod(_blink, 2 * BlinkSeconds) < BlinkSeconds;
    _blink += seconds;
    if (_marks && wasShown != std::fmod(_blink, 2 * BlinkSeconds) < BlinkSeconds)
        _marks->Repaint();
}

void InputField::OnCreated() {
    Selectable::OnCreated();
    if (!_label)
        return;
    AnchoredRect& area = _label->Area();
    _labelPlace = area.AnchoredPosition();
    _label->SetWraps(_lines > 1);
    if (AnchoredRect* window = area.ParentRect()) {
        if (!window->Object().Get<RectMask>())
            window->Object().Add<RectMask>();
    }
    SceneObject& marks = Scene().CreateRect("Marks", &area);
    AsRect(&marks.Transform())->Fill();
    marks.Add<LayoutElement>().SetIgnored(true);
    _marks = marks.Add<Marks>();
    _marks->field = this;
    _marks->SetTakesRays(false);
    _caret = _anchor = _text.size();
    ShowText();
}

void InputField::OnDisabled() {
    EndEditing();
    Selectable::OnDisabled();
}

} // namespace Engine
