#pragma once

#include "engine/text/TextEdit.h"
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

#include <string>
#include <string_view>

namespace Engine {

enum class InputKind { Plain, Password, Number, Email };
ENUMERATION(InputKind, Plain, Password, Number, Email)

/// Text entry with selection, clipboard, undo and input methods. What doesn't fit scrolls inside the label's
/// parent.
class InputField : public Selectable, public ClickHandler, public DragHandler {
public:
    RECORD_ON(Selectable, InputField, _text, _label, _placeholder, _kind, _lines, _limit)

    /// Raised whenever the text changes, also from code.
    Event<const std::string&> OnValueChanged;
    /// Enter, or the focus went elsewhere. Not twice for the same text.
    Event<const std::string&> OnEndEdit;
    /// Enter alone.
    Event<const std::string&> OnSubmitted;

    const std::string& Text() const { return _text; }
    /// The user can't take it back. A listener that puts right what he has typed changes that alone.
    void SetText(const std::string& text);
    void SetTextWithoutNotify(const std::string& text);
    Handle<Label> TextLabel() const { return _label; }
    Handle<Label> Placeholder() const { return _placeholder; }
    InputKind Kind() const { return _kind; }
    void SetKind(InputKind kind);
    /// Bytes of the text; the caret stands at `to`.
    void SetSelection(std::size_t from, std::size_t to);
    bool IsEditing() const { return _editing; }
    /// Not after Enter, until the user goes on typing.
    bool IsTypedIn() const { return _editing && !_endIsTold; }
    /// As when the focus goes elsewhere, also for a text that didn't come from the keyboard.
    void FinishEditing();

    void OnClick(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnFocused(bool byKeys) override;
    void OnFocusLost() override;
    bool OnKey(const InputEvent& event) override;

protected:
    void OnCreated() override;
    void OnDisabled() override;
    void OnUpdate(float seconds) override;
    /// Scrolls to it, or back where there is room for all. After its place has got another size.
    void ShowCaret();

private:
    class Marks;

    void BeginEditing();
    void EndEditing();
    void TellEnd();
    bool TakeShortcut(Key key, bool withShift);
    bool TakeKey(Key key, bool selects, bool byWords);
    void Enter(std::string_view text, TextEdit::Run run = TextEdit::Run::None);
    /// Without what can't stand in this field, and what is too much.
    std::string Accepted(std::string_view text) const;
    void MoveCaret(std::size_t to, bool selects);
    std::size_t InOtherLine(int direction) const;
    std::size_t CaretAt(const PointerEvent& event) const;

    void Replace(const std::string& text, bool notify);
    /// After the user has edited it.
    void TakeEdit();
    /// After the edited text has changed.
    void TakeText(bool notify);
    void ShowText();

    std::string _text;
    Handle<Label> _label, _placeholder;
    InputKind _kind = InputKind::Plain;
    int _lines = 1;
    int _limit = 0; // characters; 0: none
    TextEdit _edit; // of `_text`
    std::string _composing;
    double _typedAt = 0;
    bool _editing = false;
    bool _isTellingEdit = false; // to those who may put it right
    bool _endIsTold = false;
    Vector2 _labelPlace{0}; // while nothing is scrolled
    Handle<Marks> _marks;
};

} // namespace Engine
