#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

#include <string>
#include <string_view>

namespace Engine {

enum class InputContent { Plain, Password, Number, Email };
ENUMERATION(InputContent, Plain, Password, Number, Email)

/// Text entry with selection, clipboard and input methods. What doesn't fit scrolls inside the label's
/// parent.
class InputField : public Selectable, public ClickHandler, public DragHandler {
public:
    RECORD_ON(Selectable, InputField, _text, _label, _placeholder, _content, _lines, _limit)

    /// Raised whenever the text changes, also from code.
    Event<const std::string&> OnValueChanged;
    /// Enter, or the focus went elsewhere.
    Event<const std::string&> OnEndEdit;
    /// Enter alone.
    Event<const std::string&> OnSubmitted;

    const std::string& Text() const { return _text; }
    void SetText(const std::string& text) { Set(text, true); }
    void SetTextWithoutNotify(const std::string& text) { Set(text, false); }
    Handle<Label> TextLabel() const { return _label; }
    Handle<Label> Placeholder() const { return _placeholder; }
    void SetContent(InputContent content);
    /// Bytes of the text; the caret stands at `to`.
    void SetSelection(std::size_t from, std::size_t to);
    std::string SelectedText() const;
    bool IsEditing() const { return _editing; }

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

private:
    class Marks;
    enum class Step { Character, Word, Line };

    void Set(std::string text, bool notify);
    void BeginEditing();
    void EndEditing();
    bool TakeShortcut(Key key);
    bool TakeKey(Key key, bool selects, bool byWords);
    /// In place of what is selected.
    void Insert(std::string_view text);
    std::string Accepted(std::string_view text) const;
    void Erase(int direction, Step step);
    void MoveCaret(std::size_t to, bool selects);
    std::size_t Next(std::size_t from, int direction, Step step) const;
    std::size_t InOtherLine(int direction) const;
    std::size_t CaretAt(const Vector2& pixel) const;

    void ShowText();
    void ShowCaret();
    /// The shown text has dots for a password, and holds what an input method is composing.
    std::size_t ToShown(std::size_t byte) const;
    std::size_t FromShown(std::size_t byte) const;
    /// The lower end of the caret in the label's space.
    Vector2 PlaceOf(std::size_t shownByte) const;

    std::string _text;
    Handle<Label> _label, _placeholder;
    InputContent _content = InputContent::Plain;
    int _lines = 1;
    int _limit = 0; // characters; 0: none
    std::string _composing;
    std::size_t _caret = 0, _anchor = 0; // bytes; what lies between them is selected
    bool _editing = false;
    float _blink = 0; // seconds since the caret was last moved
    Vector2 _labelPlace{0};
    Handle<Marks> _marks;
};

} // namespace Engine
