#pragma once

#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

#include <string>
#include <vector>

namespace Engine {

class Toggle;

struct DropdownOption {
    std::string text;
    RECORD(DropdownOption, text)
};

/// One of several. Its list opens over everything else on the canvas and closes with a choice, a press
/// elsewhere, or Escape. The list's object stays switched off in the template, and so does the entry in it,
/// of which one is copied for each option; the copies look as that one does when the list opens.
class Dropdown : public Selectable, public ClickHandler {
public:
    RECORD_ON(Selectable, Dropdown, _options, _value, _list, _entry, _caption, _entryLabel)

    Event<int> OnValueChanged;

    const std::vector<DropdownOption>& Options() const { return _options; }
    void SetOptions(std::vector<DropdownOption> options);
    void AddOptions(const std::vector<DropdownOption>& options);
    int Value() const { return _value; }
    void SetValue(int value) { Set(value, true); }
    void SetValueWithoutNotify(int value) { Set(value, false); }
    Handle<Label> Caption() const { return _caption; }
    Handle<Label> EntryLabel() const { return _entryLabel; }
    Handle<AnchoredRect> List() const { return _list; }

    bool IsOpen() const { return _isOpen; }
    void Open();
    void Close();

    void OnClick(const PointerEvent& event) override;
    bool OnSubmit() override;
    bool OnKey(const InputEvent& event) override;

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    struct Place {
        Vector2 anchorMin{0}, anchorMax{0}, position{0}, size{0}, pivot{0};
    };

    void Set(int value, bool notify);
    void ShowCaption();
    void AddEntries();
    /// Below the field, or above it where there is more room.
    void PlaceList();
    void PutBeforeAll(SceneObject& object) const;
    void Choose(int option);
    void Highlight(int option);

    std::vector<DropdownOption> _options;
    int _value = 0;
    Handle<AnchoredRect> _list;
    Template _entry; // with a toggle; its checkmark shows the present choice
    Handle<Label> _caption, _entryLabel;
    std::vector<Handle<Toggle>> _entries;
    Handle<SceneObject> _elsewhere; // takes the presses beside the list
    Place _authoredPlace;           // of the list
    int _highlighted = -1;          // by keys
    bool _isOpen = false;
};

} // namespace Engine
