#pragma once

#include "engine/ui/Selectable.h"
#include "engine/ui/ToggleGroup.h"

namespace Engine {

/// On or off. Its checkmark shows while it is on.
class Toggle : public Selectable, public ClickHandler {
public:
    RECORD_ON(Selectable, Toggle, _isOn, _checkmark, _group)

    /// Raised whenever the value changes, also from code.
    Event<bool> OnValueChanged;

    bool IsOn() const { return _isOn; }
    void SetIsOn(bool on);
    /// Shows a state that came from elsewhere. So it can leave a group with none on.
    void SetIsOnWithoutNotify(bool on);
    Handle<Graphic> Checkmark() const { return _checkmark; }
    Handle<ToggleGroup> Group() const { return _group; }
    /// Raises nothing for a toggle that is off.
    void SetGroup(Handle<ToggleGroup> group);

    void OnClick(const PointerEvent& event) override;
    bool OnSubmit() override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class ToggleGroup;
    void Set(bool on, bool notify);
    void JoinGroup();
    void LeaveGroup();
    void ShowCheckmark();

    bool _isOn = false;
    Handle<Graphic> _checkmark;
    Handle<ToggleGroup> _group;
};

} // namespace Engine
