/*
 * Finds the toggle that is on in a group and switches off the others, or the whole group.
 */
#include "engine/ui/ToggleGroup.h"

#include "engine/ui/Toggle.h"

namespace Engine {

Handle<Toggle> ToggleGroup::Active() const {
    for (const Handle<Toggle>& toggle : _toggles) {
        if (toggle && toggle->IsOn())
            return toggle;
    }
    return nullptr;
}

void ToggleGroup::SetAllOff(bool notify) {
    // Toggle::Set refuses to empty a group that may not be empty, so this is lifted until the loop
    // ends.
    const bool mayBeEmpty = std::exchange(_mayBeEmpty, true);
    const std::vector<Handle<Toggle>> toggles = _toggles; // handlers may add and remove some
    for (const Handle<Toggle>& toggle : toggles) {
        if (toggle)
            toggle->Set(false, notify);
    }
    _mayBeEmpty = mayBeEmpty;
}

void ToggleGroup::SwitchOthersOff(const Toggle& toggle, bool notify) {
    const std::vector<Handle<Toggle>> toggles = _toggles;
    for (const Handle<Toggle>& other : toggles) {
        if (!other || other == &toggle || !other->_isOn)
            continue;
        // Written directly, since Set would refuse to switch off the last one.
        other->_isOn = false;
        other->ShowCheckmark();
        if (notify)
            other->OnValueChanged(false);
    }
}

} // namespace Engine
