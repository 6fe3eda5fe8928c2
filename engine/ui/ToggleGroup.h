#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

#include <vector>

namespace Engine {

class Toggle;

/// At most one of its toggles is on; the old one goes off, with its event, before the new one's event. In a
/// closed window several can be; when it opens, the last one that was switched on stays.
class ToggleGroup : public Component {
public:
    RECORD(ToggleGroup, _mayBeEmpty)

    /// Off: a click on the toggle that is on leaves it on.
    bool MayBeEmpty() const { return _mayBeEmpty; }
    void SetMayBeEmpty(bool may) { _mayBeEmpty = may; }
    Handle<Toggle> Active() const;
    void SetAllOff(bool notify = true);

private:
    friend class Toggle;
    void SwitchOthersOff(const Toggle& toggle, bool notify);

    bool _mayBeEmpty = false;
    std::vector<Handle<Toggle>> _toggles; // those that can be seen
    Handle<Toggle> _last;                 // that was switched on, perhaps while it couldn't
};

} // namespace Engine
