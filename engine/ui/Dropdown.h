#pragma once

#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

#include <string>
#include <vector>

namespace Engine {

struct DropdownOption {
    std::string text;
    SpriteRef sprite;
    RECORD(DropdownOption, text, sprite)
};

/// One of several. Its list opens over everything else and closes with a choice, a click elsewhere, or
/// Escape. The list's object stays hidden in the template; one entry of it is copied for each option.
class Dropdown : public Selectable, public ClickHandler {
public:
    RECORD_ON(Selectable, Dropdown, _options, _value, _list, _entry, _caption, _entryLabel)

    Event<int> OnValueChanged;

    const std::vector<DropdownOption>& Options() const { return _options; }
    void SetOptions(std::vector<DropdownOption> options);
    void AddOptions(const std::vector<DropdownOption>& options);
    int Value() const { return _value; }
    void SetValue(int value);
    void SetValueWithoutNotify(int value);
    Handle<Label> Caption() const { return _caption; }
    Handle<Label> EntryLabel() const { return _entryLabel; }
    Handle<AnchoredRect> List() const { return _list; }

    bool IsOpen() const;
    void Open();
    void Close();

    void OnClick(const PointerEvent& event) override;
    bool OnSubmit() override;
    bool OnKey(const InputEvent& event) override;

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    void Set(int value, bool notify);

    std::vector<DropdownOption> _options;
    int _value = 0;
    Handle<AnchoredRect> _list; // hidden until opened
    Template _entry;            // with a toggle; a checkmark shows the present choice
    Handle<Label> _caption, _entryLabel;
    std::vector<Handle<SceneObject>> _entries;
    Handle<SceneObject> _blocker; // takes the click elsewhere
};

} // namespace Engine
