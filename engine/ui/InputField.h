#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

#include <string>

namespace Engine {

enum class InputContent { Plain, Password, Number, Email };
ENUMERATION(InputContent, Plain, Password, Number, Email)

/// Text entry with selection, clipboard and input methods.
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
    void SetText(const std::string& text);
    void SetTextWithoutNotify(const std::string& text);
    Handle<Label> TextLabel() const { return _label; }
    Handle<Label> Placeholder() const { return _placeholder; }
    void SetContent(InputContent content);
    void SetSelection(std::size_t from, std::size_t to);
    bool IsEditing() const { return _editing; }

    void OnClick(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnFocused(bool byKeys) override;
    void OnFocusLost() override;
    bool OnKey(const InputEvent& event) override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    void Set(std::string text, bool notify);
    void Insert(const std::string& text);
    void ShowText();

    std::string _text;
    Handle<Label> _label, _placeholder;
    InputContent _content = InputContent::Plain;
    int _lines = 1;
    int _limit = 0; // characters; 0: none
    std::string _composing;
    std::size_t _caret = 0, _anchor = 0; // bytes
    bool _editing = false;
    float _blink = 0;
    Handle<AnchoredRect> _caretArea, _selectionArea;
};

} // namespace Engine
