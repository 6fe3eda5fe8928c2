/*
 * Keeps an on/off state, shows it through the checkmark's opacity and settles with a group which
 * toggle stays on. Clicks and submits reach Set through SetIsOn. Set changes the state first, has
 * the group switch the others off, and raises its own event last. A toggle is in its group's list
 * only between OnEnabled and OnDisabled, but it keeps its handle to the group to join again.
 */
#include "engine/ui/Toggle.h"

namespace Engine {

void Toggle::SetIsOn(bool on) { Set(on, true); }
void Toggle::SetIsOnWithoutNotify(bool on) { Set(on, false); }

void Toggle::Set(bool on, bool notify) {
    if (on == _isOn)
        return;
    ToggleGroup* group = IsActive() && _group && _group->IsActive() ? _group.Get() : nullptr;
    if (group && !on && !group->_mayBeEmpty && notify)
        return; // a click on the one that is on
    _isOn = on;
    ShowCheckmark();
    // Noted even while this toggle is inactive, so that JoinGroup can later tell which one was
    // switched on last.
    if (_group && on)
        _group->_last = this;
    if (group && on)
        group->SwitchOthersOff(*this, notify);
    if (notify && IsAlive() && _isOn == on) // unless one of the others' handlers has decided otherwise
        OnValueChanged(on);
}

void Toggle::SetGroup(Handle<ToggleGroup> group) {
    if (group == _group)
        return;
    // Must come before the assignment, as it removes this toggle from whatever _group refers to.
    LeaveGroup();
    _group = std::move(group);
    if (IsActive())
        JoinGroup();
}

void Toggle::JoinGroup() {
    if (!_group)
        return;
    _group->_toggles.push_back(this);
    if (!_isOn || !_group->IsActive())
        return;
    const Handle<Toggle> last = _group->_last;
    // The last one wins only if it is still on, active and in this group. Otherwise the toggle
    // that joins stays on.
    const bool isOlder = last && last->_isOn && last->IsActive() && last->_group == _group;
    _group->SwitchOthersOff(isOlder ? *last : *this, true);
}

void Toggle::LeaveGroup() {
    if (_group)
        std::erase(_group->_toggles, Handle<Toggle>(this));
}

void Toggle::ShowCheckmark() {
    if (_checkmark)
        _checkmark->SetTint(Color::White().WithAlpha(_isOn ? 1 : 0));
}

void Toggle::OnClick(const PointerEvent& event) {
    if (event.button == MouseButton::Left)
        OnSubmit();
}

bool Toggle::OnSubmit() {
    if (IsActive() && IsUsable())
        SetIsOn(!_isOn);
    return true;
}

void Toggle::OnCreated() {
    Selectable::OnCreated();
    ShowCheckmark();
}

void Toggle::OnEnabled() {
    Selectable::OnEnabled();
    JoinGroup();
}

void Toggle::OnDisabled() {
    LeaveGroup();
    Selectable::OnDisabled();
}

} // namespace Engine
